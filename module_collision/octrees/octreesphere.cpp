/*
 * Sorts live vertices into overlapping spheres, either a sample into a tree that grows on the way
 * or all of them into a complete one.
 */
#include "module_collision/octrees/octreesphere.h"

#include "mesh/contact/sample.h"

using zeb::scene::CMeshO;
using zeb::scene::CVertexO;

namespace zeb::collision {

bool takes(const Sphere& cell, const CVertexO* vertex)
{
    return (toPoint(vertex->P()) - cell.center).length() <= cell.radius + 0.000001;
}

void OctreeSphere::fillUpOptimizedOctreeLeafs(const CMeshO* mesh, int percent)
{
    const zeb::mesh::contact::Sample sample(mesh->vn, percent);
    std::uint32_t rank = 0;
    // The rank advances for live vertices alone, chosen or not, so deleted ones do not shift the
    // sample.
    for (const CVertexO& vertex : mesh->vert)
        if (!vertex.isDeleted() && sample.contains(rank++))
            m_Root.addOptimizedPoint(&vertex, m_Depth);
    // Comes last, because m_Depth is the target level while the tree is being filled.
    updateDepth();
}

void OctreeSphere::fillUpOctreeLeafs(const CMeshO* mesh)
{
    for (const CVertexO& vertex : mesh->vert)
        if (!vertex.isDeleted())
            m_Root.addPoint(&vertex);
}

} // namespace zeb::collision
