#pragma once

#include "kernel/math/box4.h"
#include "mesh/types.h"
#include "module_collision/octrees/octreebase.h"

namespace zeb::collision {

struct BoxCell
{
    zeb::math::Box4 box;

    const zeb::math::Vector4& getCenter() const { return box.getCenter(); }
    BoxCell getOctant(int octant) const;
    BoxCell transformed(const zeb::math::Matrix4& matrix) const { return {box.transformed(matrix)}; }
    /// Touching counts; boxes have no margin.
    bool meets(const BoxCell& other, double) const;
};

/// Whether the vertex lies in the cell, or on its border.
bool takes(const BoxCell& cell, const zeb::scene::CVertexO* vertex);

/// Boxes over vertices, built complete and then pruned.
class Octree : public BasicOctree<BoxCell, const zeb::scene::CVertexO*>
{
public:
    Octree(unsigned int depth, const zeb::math::Box4& box)
        : BasicOctree(depth, {box}, false)
    {
    }
    /// Filled and pruned, with the depth and the box of the mesh.
    explicit Octree(const zeb::scene::CMeshO& mesh);

    /// Inserts the live ones. A vertex on the border between leaves goes into each; one outside the box into none.
    void insertVertices(const zeb::scene::CMeshO::VertexArray& vertices);
    void prune() { optimize(); }
    Pairs getCollisions(Octree* other) { return getCollisionNodes(other); }
    void clearElements() { m_Root.clearElements(); }

    // As placed

    zeb::math::Box4 getBox() const { return m_Root.getCell().box; }
    bool overlaps(const zeb::math::Box4& box) const { return m_Root.getCell().meets({box}, 0); }
    /// What those leaves hold that overlap the box.
    ItemLists getElementsIn(const zeb::math::Box4& box) const;
};

using OctreeNode = Octree::Node;

/// The least depth from 1 to 7 at which a leaf has fewer than 240 vertices on average.
unsigned int octreeDepthFor(const zeb::scene::CMeshO& mesh);

} // namespace zeb::collision
