#include "mesh/internals.h"
#include "mesh/ply.h"
#include "mesh/plyformat.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>

namespace zeb::mesh {

using namespace ply;

namespace {

constexpr char Colors[] = "property uchar red\n"
                          "property uchar green\n"
                          "property uchar blue\n"
                          "property uchar alpha\n";

std::string headerFor(std::size_t vertices, std::size_t faces, bool hasFaceColors)
{
    return "ply\n"
           "format binary_little_endian 1.0\n"
           "comment VCGLIB generated\n"
           "element vertex " +
           std::to_string(vertices) +
           "\n"
           "property float x\n"
           "property float y\n"
           "property float z\n" +
           Colors + "element face " + std::to_string(faces) +
           "\n"
           "property list uchar int vertex_indices\n" +
           (hasFaceColors ? Colors : "") + "end_header\n";
}

template <class T>
char* put(char* to, const T& value)
{
    std::memcpy(to, &value, sizeof value);
    return to + sizeof value;
}

/// A file that gets its name only when it is complete, and disappears otherwise.
class NewFile
{
public:
    explicit NewFile(const char* path)
        : m_Path(path)
        , m_PartPath(m_Path + ".part")
        , m_Descriptor(open(m_PartPath.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666))
    {
    }

    ~NewFile()
    {
        if (isOpen())
            close(m_Descriptor);
        if (m_IsCreated && !m_IsComplete)
            unlink(m_PartPath.c_str());
    }

    bool isOpen() const { return m_Descriptor >= 0; }

    bool write(const char* data, std::size_t size)
    {
        while (size > 0) {
            const ssize_t count = ::write(m_Descriptor, data, size);
            if (count < 0 && errno == EINTR)
                continue;
            if (count <= 0)
                return false;
            data += count;
            size -= std::size_t(count);
        }
        return true;
    }

    /// Some file systems tell only when they close a file that it didn't fit.
    bool complete()
    {
        m_IsComplete = close(std::exchange(m_Descriptor, -1)) == 0 && rename(m_PartPath.c_str(), m_Path.c_str()) == 0;
        return m_IsComplete;
    }

private:
    const std::string m_Path;
    const std::string m_PartPath;
    int m_Descriptor;
    const bool m_IsCreated = isOpen();
    bool m_IsComplete = false;
};

/// Writes records of equal size, which putRecord(number, to) prepares on all cores.
template <class PutRecord>
bool writeRecords(NewFile& file, const parallel::Numbers& numbers, std::size_t recordSize, const PutRecord& putRecord)
{
    constexpr std::size_t Stretch = 1 << 18;
    std::vector<char> buffer(std::min(numbers.size(), Stretch) * recordSize);
    for (std::size_t begin = 0; begin < numbers.size(); begin += Stretch) {
        const std::size_t size = std::min(numbers.size() - begin, Stretch);
        parallel::forEach(size, [&](std::size_t i) { putRecord(numbers[begin + i], &buffer[i * recordSize]); });
        if (!file.write(buffer.data(), size * recordSize))
            return false;
    }
    return true;
}

bool isDirectory(const char* path)
{
    struct stat status;
    return stat(path, &status) == 0 && S_ISDIR(status.st_mode);
}

} // namespace

int writePly(const CMeshO& mesh, const char* path)
{
    if (isDirectory(path))
        return CannotOpen;
    NewFile file(path);
    if (!file.isOpen())
        return CannotOpen;

    const parallel::Numbers vertices =
        parallel::numbersWhere(mesh.vert.size(), [&](std::size_t i) { return !mesh.vert[i].isDeleted(); });
    const parallel::Numbers faces =
        parallel::numbersWhere(mesh.face.size(), [&](std::size_t i) { return hasLiveCorners(mesh, mesh.face[i]); });
    parallel::Numbers newNumbers(mesh.vert.size());
    parallel::forEach(vertices.size(), [&](std::size_t i) { newNumbers[vertices[i]] = std::uint32_t(i); });

    const bool hasFaceColors = mesh.isEnabled(CMeshO::FaceColor);
    const auto putVertex = [&](std::size_t i, char* to) {
        const CVertexO& vertex = mesh.vert[i];
        put(put(to, vcg::Point3<float>(vertex.P())), vertex.C());
    };
    const auto putFace = [&](std::size_t i, char* to) {
        to = put(to, std::uint8_t(3));
        for (int corner = 0; corner < 3; ++corner)
            to = put(to, newNumbers[std::size_t(mesh.vert.indexOf(mesh.face[i].V(corner)))]);
        if (hasFaceColors)
            put(to, mesh.faceColor(i));
    };
    const std::string header = headerFor(vertices.size(), faces.size(), hasFaceColors);
    const bool isWritten = file.write(header.data(), header.size()) && writeRecords(file, vertices, 16, putVertex) &&
                           writeRecords(file, faces, hasFaceColors ? 17 : 13, putFace) && file.complete();
    return isWritten ? NoError : CannotWrite;
}

} // namespace zeb::mesh
