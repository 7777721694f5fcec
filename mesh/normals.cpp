#include "mesh/cornertable.h"
#include "mesh/operations.h"

namespace zeb::mesh {
namespace {

using Point = vcg::Point3<double>;

/// Upright on the face, with twice its area as length.
Point areaNormal(const CFaceO& face)
{
    const Point& a = face.V(0)->P();
    return cross(face.V(1)->P() - a, face.V(2)->P() - a);
}

/// Some files have a sheet twice, once for each side. There the normals cancel each other, and those of the first
/// face's side count.
Point vertexNormal(const CMeshO& mesh, const Corners& corners)
{
    Point sum, first;
    double largest = 0;
    for (const std::uint32_t corner : corners) {
        const Point normal = areaNormal(mesh.face[corner / 4]);
        sum += normal;
        first = first == Point() ? normal : first;
        largest = std::max(largest, dot(normal, normal));
    }
    if (dot(sum, sum) > 0.01 * largest)
        return normalized(sum);
    Point ofSide;
    for (const std::uint32_t corner : corners)
        if (const Point normal = areaNormal(mesh.face[corner / 4]); dot(normal, first) > 0)
            ofSide += normal;
    return normalized(ofSide);
}

} // namespace

void updateNormals(CMeshO& mesh, Normals which)
{
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        if (vertexNumbers(mesh, mesh.face[i]))
            mesh.face[i].N() = normalized(areaNormal(mesh.face[i]));
    });
    const auto isWanted = [&](std::size_t vertex) {
        return !mesh.vert[vertex].isDeleted() && (which == Normals::All || mesh.vert[vertex].N() == Point());
    };
    if (which == Normals::FacesOnly || parallel::numbersWhere(mesh.vert.size(), isWanted).size() == 0)
        return;
    const CornerTable table(mesh);
    table.forEachVertex([&](std::size_t vertex, const Corners& corners) {
        if (isWanted(vertex))
            mesh.vert[vertex].N() = vertexNormal(mesh, corners);
    });
}

} // namespace zeb::mesh
