#include "module_collision/octrees/octreesphere.h"

#include "mesh/contact/sample.h"

using zeb::scene::CMeshO;
using zeb::scene::CVertexO;

namespace zeb::collision {

namespace {

auto containing(const CVertexO& vertex)
{
    return [point = toPoint(vertex.P())](const Sphere& sphere) {
        return (point - sphere.center).length() <= sphere.radius + 0.000001;
    };
}

} // namespace

void OctreeSphere::fillUpOptimizedOctreeLeafs(const CMeshO* mesh, int percent)
{
    const zeb::mesh::contact::Sample sample(mesh->vn, percent);
    std::uint32_t rank = 0;
    for (const CVertexO& vertex : mesh->vert)
        if (!vertex.isDeleted() && sample.contains(rank++))
            m_Root.growToFirst(&vertex, containing(vertex), m_Depth);
    m_Depth = m_Root.getHeight();
}

void OctreeSphere::fillUpOctreeLeafs(const CMeshO* mesh)
{
    for (const CVertexO& vertex : mesh->vert)
        if (!vertex.isDeleted())
            m_Root.add(&vertex, containing(vertex), false);
}

} // namespace zeb::collision
