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
        if (!isWanted(vertex))
            return;
        Point sum;
        for (const std::uint32_t corner : corners)
            sum += areaNormal(mesh.face[corner / 4]);
        mesh.vert[vertex].N() = normalized(sum);
    });
}

} // namespace zeb::mesh
