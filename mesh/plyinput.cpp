/*
 * Reads a regular file from a given offset through one buffer that moves along. Users look at
 * buffered(), take what they have used and call fill for more, which shifts the untaken bytes to
 * the front before it reads behind them. So views into the buffer hold only until the next fill,
 * and the File must outlive its Input.
 */
#include "mesh/plyinput.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace zeb::mesh::ply {

namespace {

/// Large enough to keep all cores busy with what is in it, small enough for their caches.
constexpr std::size_t BufferSize = 4 << 20;

} // namespace

File::File(const char* path)
    : m_Descriptor(open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK)) // a pipe would wait
{
    struct stat status;
    if (!isOpen())
        return;
    if (fstat(m_Descriptor, &status) == 0 && S_ISREG(status.st_mode)) {
        m_Size = std::uint64_t(status.st_size);
        return;
    }
    // Only a regular file has a size that rest() can count on. The -1 makes isOpen() false and
    // keeps the destructor from closing twice.
    close(m_Descriptor);
    m_Descriptor = -1;
}

File::~File()
{
    if (isOpen())
        close(m_Descriptor);
}

std::size_t File::read(char* to, std::size_t bytes, std::uint64_t offset) const
{
    std::size_t done = 0;
    while (done < bytes) {
        const ssize_t count = pread(m_Descriptor, to + done, bytes - done, off_t(offset + done));
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            break;
        done += std::size_t(count);
    }
    return done;
}

Input::Input(const File& file, std::uint64_t begin, std::function<bool()> goesOn)
    : m_File(file)
    , m_NextRead(begin)
    , m_GoesOn(std::move(goesOn))
{
}

/// Moves what is buffered to the beginning of a buffer with room for that many bytes.
void Input::makeRoom(std::size_t bytes)
{
    const std::string_view kept = buffered();
    if (bytes > m_Capacity) {
        std::unique_ptr<char[]> buffer(new char[bytes]);
        std::copy(kept.begin(), kept.end(), buffer.get());
        m_Buffer = std::move(buffer);
        m_Capacity = bytes;
    } else if (!kept.empty()) {
        // The two ranges may overlap, which memmove allows.
        std::memmove(m_Buffer.get(), kept.data(), kept.size());
    }
    m_Begin = m_Buffer.get();
    m_End = m_Buffer.get() + kept.size();
}

bool Input::fill(std::uint64_t bytes)
{
    // Checked before makeRoom, so that a huge size from a broken record takes no memory.
    if (bytes > rest())
        return false;
    makeRoom(std::size_t(std::max(bytes, std::min<std::uint64_t>(BufferSize, rest()))));
    // Fills all the room, not just the bytes asked for, so that small records don't cost a read
    // each.
    const std::size_t wanted = std::size_t(std::min<std::uint64_t>(m_Capacity, rest()));
    while (buffered().size() < wanted) {
        if (!m_GoesOn())
            return false;
        const std::size_t count = m_File.read(m_End, std::min(BufferSize, wanted - buffered().size()), m_NextRead);
        if (count == 0)
            return false; // the file has shrunk
        m_NextRead += count;
        m_End += count;
    }
    return true;
}

} // namespace zeb::mesh::ply
