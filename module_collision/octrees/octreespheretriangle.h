#pragma once

#include "module_collision/groups/collisionmaps.h"
#include "module_collision/octrees/sphere.h"

namespace zeb::collision {

/// A face with the sphere through its corners, in the mesh's own frame. That of a flat face is not a number.
struct TriangleSphere
{
    const zeb::scene::CFaceO* face;
    Sphere sphere;

    static TriangleSphere createInfo(const zeb::scene::CFaceO* face);
    /// Its sphere holds the placed face, also when the matrix scales or stretches.
    TriangleSphere placed(const zeb::math::Matrix4& matrix) const;
    static bool spheresInterlap(const TriangleSphere& a, const TriangleSphere& b)
    {
        return a.sphere.meets(b.sphere, 0);
    }
};

inline bool takes(const Sphere& cell, const TriangleSphere& face)
{
    return cell.meets(face.sphere, 0);
}

/// Spheres over faces. A face is in every leaf that its own sphere meets.
class OctreeSphereTriangle : public SphereOctree<TriangleSphere>
{
public:
    using SphereOctree::SphereOctree;

    // For a lazy tree

    void addOptimizedFace(const zeb::scene::CFaceO* face);
    /// Adds all live faces. The depth becomes the real one.
    void fillUpOptimizedOctreeLeafs(const zeb::scene::CMeshO* mesh);

    /// Fills a complete tree with all live faces.
    void fillUpOctreeLeafs(const zeb::scene::CMeshO* mesh);

    Pairs getCollisions(OctreeSphereTriangle* other) { return getCollisionNodes(other); }
    /// Whether, in any pair, a face of one node intersects a face of the other, each placed by the matrix of its
    /// model. Faces of a model without one are left out with a warning.
    static bool hasCollision(const Pairs& pairs, const ElementMatrixMap& matrices);
};

using OctreeSphereTriangleNode = OctreeSphereTriangle::Node;

} // namespace zeb::collision
