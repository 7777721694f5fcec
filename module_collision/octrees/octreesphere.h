#pragma once

#include "module_collision/octrees/sphere.h"

namespace zeb::collision {

bool takes(const Sphere& cell, const zeb::scene::CVertexO* vertex);

/// Spheres over vertices. Spheres overlap; a vertex goes to the first that contains it.
class OctreeSphere : public SphereOctree<const zeb::scene::CVertexO*>
{
public:
    using SphereOctree::SphereOctree;

    /// Fills a lazy tree with a sample of the live vertices, that of the real-time test. The depth becomes the real
    /// one.
    void fillUpOptimizedOctreeLeafs(const zeb::scene::CMeshO* mesh, int percent);
    /// Fills a complete tree with all live vertices.
    void fillUpOctreeLeafs(const zeb::scene::CMeshO* mesh);

    /// The vertices of the leaves that come within the distance of the other tree.
    ItemLists getCollisions(OctreeSphere* other) { return getCollisionPoints(other); }
};

using OctreeSphereNode = OctreeSphere::Node;

} // namespace zeb::collision
