/*
 * Writes a mesh as binary PLY: a text header, then a record for each live vertex, then one for
 * each face with live corners. Deleted vertices are left out, so faces name their corners by the
 * place among the written vertices. The choice between float and double is made once, before the
 * header, because header and records have to agree. The output is called in file order from the
 * caller's thread, and its first false ends the writing.
 */
#include "mesh/internals.h"
#include "mesh/ply.h"

#include <cstring>
#include <string>

namespace zeb::mesh {

namespace {

constexpr char Colors[] = "property uchar red\n"
                          "property uchar green\n"
                          "property uchar blue\n"
                          "property uchar alpha\n";

/// Whether single precision would move a vertex by more than a hundred-thousandth of the mesh's size. It does far from
/// the origin, as in survey coordinates.
bool needsDoubles(const CMeshO& mesh, const parallel::Numbers& vertices)
{
    vcg::Box3<double> box;
    double furthest = 0;
    for (const std::uint32_t i : vertices) {
        const vcg::Point3<double>& place = mesh.vert[i].P();
        box.add(place);
        furthest = std::max(furthest, vcg::length(vcg::Point3<double>(vcg::Point3<float>(place)) - place));
    }
    // For example, 5000000.3 becomes 5000000.5 as a float. In a mesh of size 10 this shift of 0.2
    // is far above the limit of 0.0001.
    return furthest > 1e-5 * vcg::length(box.max - box.min);
}

std::string headerFor(std::size_t vertices, std::size_t faces, bool hasDoubles, bool hasFaceColors)
{
    const std::string type = hasDoubles ? "double" : "float";
    return "ply\n"
           "format binary_little_endian 1.0\n"
           "comment VCGLIB generated\n"
           "element vertex " +
           std::to_string(vertices) +
           "\n"
           "property " +
           type + " x\nproperty " + type + " y\nproperty " + type + " z\n" + Colors + "element face " +
           std::to_string(faces) +
           "\n"
           "property list uchar int vertex_indices\n" +
           (hasFaceColors ? Colors : "") + "end_header\n";
}

template <class T>
char* put(char* to, const T& value)
{
    // Records are packed, so a value may start at any address; hence the copy by bytes. They keep
    // the machine's order, which has to be little endian to match the header.
    std::memcpy(to, &value, sizeof value);
    return to + sizeof value;
}

/// Writes records of equal size, which putRecord(number, to) prepares on all cores.
template <class PutRecord>
bool writeRecords(const PlyOutput& output, const parallel::Numbers& numbers, std::size_t recordSize,
                  const PutRecord& putRecord)
{
    constexpr std::size_t Stretch = 1 << 18;
    // Reused for each stretch: 600000 records go out as 262144, 262144 and 75712.
    std::vector<char> buffer(std::min(numbers.size(), Stretch) * recordSize);
    for (std::size_t begin = 0; begin < numbers.size(); begin += Stretch) {
        const std::size_t size = std::min(numbers.size() - begin, Stretch);
        // Each record has a slot of its own, so the cores need no lock. putRecord has to fill
        // exactly recordSize bytes.
        parallel::forEach(size, [&](std::size_t i) { putRecord(numbers[begin + i], &buffer[i * recordSize]); });
        if (!output(buffer.data(), size * recordSize))
            return false;
    }
    return true;
}

} // namespace

bool writePly(const CMeshO& mesh, const PlyOutput& output)
{
    const parallel::Numbers vertices = liveVertices(mesh), faces = facesWithLiveCorners(mesh);
    const parallel::Numbers newNumbers = parallel::placesIn(vertices, mesh.vert.size());
    const bool hasFaceColors = mesh.isEnabled(CMeshO::FaceColor);
    const bool hasDoubles = needsDoubles(mesh, vertices);
    const auto putVertex = [&](std::size_t i, char* to) {
        const CVertexO& vertex = mesh.vert[i];
        to = hasDoubles ? put(to, vertex.P()) : put(to, vcg::Point3<float>(vertex.P()));
        put(to, vertex.C());
    };
    const auto putFace = [&](std::size_t i, char* to) {
        to = put(to, std::uint8_t(3));
        for (int corner = 0; corner < 3; ++corner)
            to = put(to, newNumbers[std::size_t(mesh.vert.indexOf(mesh.face[i].V(corner)))]);
        if (hasFaceColors)
            put(to, mesh.faceColor(i));
    };
    const std::string header = headerFor(vertices.size(), faces.size(), hasDoubles, hasFaceColors);
    // A vertex takes 3 * 8 + 4 = 28 or 3 * 4 + 4 = 16 bytes, a face 1 + 3 * 4 = 13, or 17 with its
    // colour. These sizes have to change together with headerFor() and the two functions above.
    return output(header.data(), header.size()) && writeRecords(output, vertices, hasDoubles ? 28 : 16, putVertex) &&
           writeRecords(output, faces, hasFaceColors ? 17 : 13, putFace);
}

} // namespace zeb::mesh
