/*
 * Presents a gzip file as a random-access device whose unpacked content is reached through
 * GzipBlocks. open() either starts an empty file or loads one; what load() does not accept is
 * inflated by zlib and packed again into a temporary file, so that later reads and seeks work the
 * same way on both. Reads and writes then go through one position of its own, and close() finishes
 * the blocks. Failures gather in a flag that outlasts close().
 */
#include "kernel/io/zgzfile.h"

#include "kernel/io/gzipblocks.h"
#include "kernel/io/temporaryfile.h"

#include <zlib.h>

#include <vector>

namespace zeb::io {

namespace {

constexpr int ChunkSize = 1024 * 1024;

using UnpackingCheck = std::function<bool(qint64)>;

/// A file made to fill the memory or the disk: far smaller than any real data packs, and not small.
bool isBomb(qint64 packed, qint64 content)
{
    constexpr qint64 Harmless = qint64(1) << 30;
    constexpr qint64 HighestRatio = 200;
    // Dividing avoids a product that could overflow. With 10,000,000 packed bytes, content up to
    // 2,000,000,199 passes and one byte more does not.
    return content > Harmless && content / HighestRatio > packed;
}

/// Inflates a file of any program into blocks.
class Inflater
{
public:
    Inflater(QFile& file, GzipBlocks& blocks, const UnpackingCheck& mayGoOn)
        : m_File(file)
        , m_Blocks(blocks)
        , m_MayGoOn(mayGoOn)
        , m_Output(ChunkSize)
    {
    }

    /// False when the file is damaged, cut off or a bomb, the disk is full, or it may not go on.
    bool run()
    {
        constexpr int GzipOnly = 16 + MAX_WBITS;
        if (inflateInit2(&m_Stream, GzipOnly) != Z_OK)
            return false;
        const bool complete = m_File.seek(0) && inflateMembers();
        inflateEnd(&m_Stream);
        return complete;
    }

private:
    bool inflateMembers()
    {
        int state = Z_OK;
        while (fillInput()) {
            // Like every gzip reader, ignore what follows the last member.
            if (state == Z_STREAM_END && (*m_Stream.next_in != 0x1f || inflateReset(&m_Stream) != Z_OK))
                return true;
            m_Stream.next_out = m_Output.data();
            m_Stream.avail_out = ChunkSize;
            state = inflate(&m_Stream, Z_NO_FLUSH);
            if (state != Z_OK && state != Z_STREAM_END)
                return false;
            const auto size = ChunkSize - m_Stream.avail_out;
            // Tested after each chunk of at most 1 MiB, so that a bomb or a refusal stops the work
            // early.
            if (!m_Blocks.append(reinterpret_cast<char*>(m_Output.data()), size) ||
                isBomb(m_File.size(), m_Blocks.size()) || (m_MayGoOn && !m_MayGoOn(m_Blocks.size())))
                return false;
        }
        // Input that ends inside a member, or an empty file, leaves another state and counts as
        // cut off.
        return state == Z_STREAM_END;
    }

    bool fillInput()
    {
        if (m_Stream.avail_in == 0) {
            m_Input = m_File.read(ChunkSize);
            m_Stream.next_in = reinterpret_cast<Bytef*>(m_Input.data());
            m_Stream.avail_in = m_Input.size();
        }
        return m_Stream.avail_in > 0;
    }

    QFile& m_File;
    GzipBlocks& m_Blocks;
    const UnpackingCheck& m_MayGoOn;
    z_stream m_Stream = {};
    QByteArray m_Input;
    std::vector<Bytef> m_Output;
};

/// Null when the file is damaged. A file of another program is packed anew, into a temporary one.
std::unique_ptr<GzipBlocks> loadBlocks(const QString& path, const UnpackingCheck& mayGoOn)
{
    auto file = std::make_unique<QFile>(path);
    if (!file->open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return nullptr;
    // Asked now, since the file belongs to the blocks afterwards.
    const qint64 packedSize = file->size();
    auto blocks = std::make_unique<GzipBlocks>(std::move(file), 0);
    if (blocks->load())
        return isBomb(packedSize, blocks->size()) ? nullptr : std::move(blocks);

    constexpr int Fastest = 1;
    QFile original(path);
    auto temporary = std::make_unique<TemporaryFile>();
    if (!original.open(QIODevice::ReadOnly) || !temporary->open())
        return nullptr;
    blocks = std::make_unique<GzipBlocks>(std::move(temporary), Fastest);
    return Inflater(original, *blocks, mayGoOn).run() ? std::move(blocks) : nullptr;
}

} // namespace

struct ZGZFile::Private
{
    QString path;
    int level = 6;
    UnpackingCheck mayGoOn;
    std::unique_ptr<GzipBlocks> blocks;
    // Where the next read or write takes place; seek() sets it.
    qint64 position = 0;
    bool failed = false;
};

ZGZFile::ZGZFile(const QString& path)
    : mp_Private(std::make_unique<Private>())
{
    mp_Private->path = path;
}

ZGZFile::~ZGZFile()
{
    close();
}

void ZGZFile::setCompressionLevel(int level)
{
    mp_Private->level = level;
}

void ZGZFile::setUnpackingCheck(const std::function<bool(qint64)>& mayGoOn)
{
    mp_Private->mayGoOn = mayGoOn;
}

bool ZGZFile::open(OpenMode mode)
{
    if (isOpen())
        return false;
    mp_Private->position = 0;
    mp_Private->failed = false;
    // ReadWrite contains this flag, so it begins a new file too.
    if (mode & WriteOnly) {
        auto file = std::make_unique<QFile>(mp_Private->path);
        if (file->open(ReadWrite | Truncate | Unbuffered))
            mp_Private->blocks = std::make_unique<GzipBlocks>(std::move(file), mp_Private->level);
        else
            setErrorString(file->errorString());
    } else {
        mp_Private->blocks = loadBlocks(mp_Private->path, mp_Private->mayGoOn);
    }
    // Only the access flags are passed on. Without a buffer in QIODevice, every read reaches the
    // blocks at the position kept here.
    return mp_Private->blocks && QIODevice::open((mode & ReadWrite) | Unbuffered);
}

void ZGZFile::close()
{
    if (!isOpen())
        return;
    // A failure here shows only in hasError(), since close() returns nothing.
    if (isWritable() && !mp_Private->blocks->finish())
        mp_Private->failed = true;
    mp_Private->blocks.reset();
    QIODevice::close();
}

bool ZGZFile::isSequential() const
{
    return false;
}

qint64 ZGZFile::size() const
{
    return mp_Private->blocks ? mp_Private->blocks->size() : 0;
}

bool ZGZFile::seek(qint64 position)
{
    // The end itself is allowed, for appending; beyond it a write would leave a gap.
    if (position > size() || !QIODevice::seek(position))
        return false;
    mp_Private->position = position;
    return true;
}

bool ZGZFile::hasError() const
{
    return mp_Private->failed;
}

qint64 ZGZFile::readData(char* data, qint64 size)
{
    const qint64 done = mp_Private->blocks->read(mp_Private->position, data, size);
    if (done < 0)
        mp_Private->failed = true;
    else
        mp_Private->position += done;
    return done;
}

qint64 ZGZFile::writeData(const char* data, qint64 size)
{
    GzipBlocks& blocks = *mp_Private->blocks;
    // After 300 bytes, seek(100) and a write of 50 leave 150: the rest is cut off first, as
    // append() adds at the end.
    const bool atEnd = mp_Private->position == blocks.size() || blocks.truncate(mp_Private->position);
    if (!atEnd || !blocks.append(data, size)) {
        mp_Private->failed = true;
        return -1;
    }
    mp_Private->position += size;
    return size;
}

} // namespace zeb::io
