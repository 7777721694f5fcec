/*
 * Boxes around meshes, their movement and their joining. Movement and copying run in parallel
 * loops in which every step writes one element of its own. Appending picks the live vertices and
 * the faces with live corners, grows the target once, and then points the copied faces at the
 * copied vertices; appendElements does the same for lists that the caller has chosen.
 */
#include "mesh/operations.h"

#include "mesh/internals.h"

namespace zeb::mesh {
namespace {

constexpr double Identity3[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// Compares exactly, so a rounding error already counts as a turn. The shift in the fourth column
// is not looked at, so that a mere shift leaves all normals alone.
bool turnsNothing(const vcg::Matrix44<double>& matrix)
{
    for (int row = 0; row < 3; ++row) {
        if (!std::equal(Identity3[row], Identity3[row] + 3, matrix.m[row]))
            return false;
    }
    return true;
}

/// The direction that the matrix turns v to, with the length that v has.
vcg::Point3<double> turned(const vcg::Matrix44<double>& matrix, const vcg::Point3<double>& v)
{
    vcg::Point3<double> result;
    for (int row = 0; row < 3; ++row)
        result[row] = matrix.m[row][0] * v[0] + matrix.m[row][1] * v[1] + matrix.m[row][2] * v[2];
    // A matrix that doubles lengths makes (0, 0, 2) of (0, 0, 1), and the factor 1 / 2 undoes
    // that. A zero result stays, as there is no length to divide by.
    const double newLength = length(result);
    return newLength > 0 ? result * (length(v) / newLength) : result;
}

} // namespace

vcg::Box3<double> boxOf(const CMeshO& mesh)
{
    return boxAround(mesh.vert.size(), [&](std::size_t i) {
        const CVertexO& vertex = mesh.vert[i];
        const bool counts = !vertex.isDeleted() && vertex.P() == vertex.P(); // no box holds a NaN
        return counts ? std::optional(vertex.P()) : std::nullopt;
    });
}

void updateBox(CMeshO& mesh)
{
    mesh.bbox = boxOf(mesh);
}

void transform(CMeshO& mesh, const vcg::Matrix44<double>& matrix)
{
    const bool turns = !turnsNothing(matrix);
    parallel::forEach(mesh.vert.size(), [&](std::size_t i) {
        CVertexO& vertex = mesh.vert[i];
        if (vertex.isDeleted())
            return;
        vertex.P() = matrix * vertex.P();
        if (turns)
            vertex.N() = turned(matrix, vertex.N());
    });
    if (!turns)
        return;
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        CFaceO& face = mesh.face[i];
        if (!face.isDeleted())
            face.N() = turned(matrix, face.N());
    });
}

void append(CMeshO& target, const CMeshO& source)
{
    appendElements(target, source, liveVertices(source), facesWithLiveCorners(source));
}

void appendElements(CMeshO& target, const CMeshO& source, const parallel::Numbers& vertices,
                    const parallel::Numbers& faces)
{
    constexpr std::uint32_t NotCopied = VertexFlag::Visited;
    // One mask serves vertices and faces, which works only while both flags are the same bit.
    static_assert(NotCopied == FaceFlag::OverlaySelected);
    Internals::clearAdjacency(target);
    const std::size_t firstVertex = target.vert.size();
    const std::size_t firstFace = target.face.size();
    target.addVertices(int(vertices.size()));
    target.addFaces(int(faces.size()));

    parallel::forEach(vertices.size(), [&](std::size_t i) {
        const CVertexO& from = source.vert[vertices[i]];
        CVertexO& to = target.vert[firstVertex + i];
        to.P() = from.P();
        to.N() = from.N();
        to.C() = from.C();
        to.assignFlags(from.flags() & ~NotCopied);
    });
    // With vertices 2 and 5 copied behind 10 old ones, places[5] is 1 and a corner at 5 moves to
    // 11. A vertex that is not listed would also give 0, and so silently the first copy: the list
    // must hold every corner of the listed faces.
    const parallel::Numbers places = parallel::placesIn(vertices, source.vert.size());
    const bool hasColors = target.isEnabled(CMeshO::FaceColor) && source.isEnabled(CMeshO::FaceColor);
    parallel::forEach(faces.size(), [&](std::size_t i) {
        const CFaceO& from = source.face[faces[i]];
        CFaceO& to = target.face[firstFace + i];
        for (int corner = 0; corner < 3; ++corner)
            to.V(corner) = &target.vert[firstVertex + places[from.V(corner) - source.vert.begin()]];
        to.N() = from.N();
        to.assignFlags(from.flags() & ~NotCopied);
        if (hasColors)
            target.faceColor(firstFace + i) = source.faceColor(faces[i]);
    });
}

} // namespace zeb::mesh
