/*
 * Sorts the live vertices of a mesh into nested boxes and finds the leaves that meet a given box.
 * The complete tree is made first, then filled, then pruned, since a vertex is stored only in
 * leaves that already exist. Leaves hold pointers, so the vertex array must stay in place.
 */
#include "module_collision/octrees/octree.h"

#include "module_scene/tree/modelplacement.h"

using zeb::math::Box4;
using zeb::math::Vector4;
using zeb::scene::CMeshO;

namespace zeb::collision {

namespace {

Box4 toBox(const vcg::Box3<double>& box)
{
    const vcg::Point3<double> size = box.max - box.min, center = box.min + size / 2.0;
    return {{center[0], center[1], center[2], 1}, {size[0], size[1], size[2], 0}};
}

} // namespace

bool takes(const BoxCell& cell, const zeb::scene::CVertexO* vertex)
{
    for (int axis = 0; axis < 3; ++axis) {
        const double center = cell.box.getCenter()[axis], half = cell.box.getSize()[axis] / 2;
        // Halving rounds, and would drop the outermost vertices of the mesh.
        const double slack = 1e-14 * (std::abs(center) + half);
        // The negated comparison also turns away a coordinate that is not a number.
        if (!(std::abs(vertex->P()[axis] - center) <= half + slack))
            return false;
    }
    return true;
}

BoxCell BoxCell::getOctant(int octant) const
{
    // A box of size 8 around 0 gives octants of size 4, centred at ±2.
    const Vector4 size = box.getSize() * 0.5;
    Vector4 center = box.getCenter();
    for (int axis = 0; axis < 3; ++axis)
        center[axis] += octantSign(octant, axis) * size[axis] / 2;
    return {Box4(center, size)};
}

bool BoxCell::meets(const BoxCell& other, double) const
{
    return zeb::scene::boundingBoxesIntersect(box, other.box);
}

Octree::Octree(const CMeshO& mesh)
    : Octree(octreeDepthFor(mesh), toBox(mesh.bbox))
{
    insertVertices(mesh.vert);
    prune();
}

void Octree::insertVertices(const CMeshO::VertexArray& vertices)
{
    for (const zeb::scene::CVertexO& vertex : vertices)
        if (!vertex.isDeleted())
            m_Root.addFace(&vertex);
}

Octree::ItemLists Octree::getElementsIn(const Box4& box) const
{
    // Points to the leaves' own lists, which must not be used after the tree changes.
    ItemLists lists;
    m_Root.forAll([&](const Node& node) {
        if (node.isLeaf() && node.getCell().meets({box}, 0))
            lists.push_back(node.getElements());
    });
    return lists;
}

unsigned int octreeDepthFor(const CMeshO& mesh)
{
    unsigned int depth = 1;
    // 1919 vertices stay at depth 1, since 240 << 3 is 1920; 1920 vertices get depth 2.
    while (depth < 7 && mesh.vn >= 240 << 3 * depth)
        ++depth;
    return depth;
}

} // namespace zeb::collision
