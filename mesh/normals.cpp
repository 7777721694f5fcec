#include "mesh/cornertable.h"
#include "mesh/operations.h"

namespace zeb::mesh {
namespace {

/// Upright on the face, with twice its area as length.
vcg::Point3<double> areaNormal(const CFaceO& face)
{
    const vcg::Point3<double>& a = face.V(0)->P();
    return cross(face.V(1)->P() - a, face.V(2)->P() - a);
}

} // namespace

void updateNormals(CMeshO& mesh, Normals which)
{
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        if (vertexNumbers(mesh, mesh.face[i]))
            mesh.face[i].N() = normalized(areaNormal(mesh.face[i]));
    });
    if (which == Normals::FacesOnly)
        return;
    const CornerTable table(mesh);
    table.forEachVertex([&](std::size_t vertex, const Corners& corners) {
        if (mesh.vert[vertex].isDeleted())
            return;
        vcg::Point3<double> sum;
        for (const std::uint32_t corner : corners)
            sum += areaNormal(mesh.face[corner / 4]);
        mesh.vert[vertex].N() = normalized(sum);
    });
}

} // namespace zeb::mesh
