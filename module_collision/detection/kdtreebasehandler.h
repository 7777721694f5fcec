#pragma once

#include "module_collision/detection/collisionhandler.h"

namespace zeb::collision::handler::kdtree {

/// Each mesh has its own, in its own frame: MeshModel::getContactShape().
using VertexKDTree = zeb::mesh::contact::Tree;

/// Tests the moving unit against every other one, and gives the contact vertices their distances.
class KDTreeBaseHandler : public CollisionHandler
{
public:
    /// With fewer than two models nothing happens. An unknown mover gets a warning and an empty step.
    void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) override;

    /// Whether a face around the first vertex intersects one around the second. Needs the meshes' adjacency.
    static bool facesAroundVerticesCollide(const zeb::math::Matrix4& placeA, const zeb::scene::CVertexO* a,
                                           const zeb::math::Matrix4& placeB, const zeb::scene::CVertexO* b);
    /// The same with the second vertex where its model stands now.
    static bool vertexFacesCollide(const zeb::math::Matrix4& placeA, const zeb::scene::CVertexO* a,
                                   const zeb::scene::CVertexO* b);
    /// The same for both orders, and for no other pair.
    static __uint128_t pairKey(std::int64_t a, std::int64_t b);

protected:
    KDTreeBaseHandler() = default;

    /// Tells that the search begins, and warns of an unknown mover.
    virtual void announce(const DetectionRequest& request);
};

/// "kdtree threaded pool list global"
class KDTreeHandlerThCPLIGL : public KDTreeBaseHandler
{
};

/// "octree kdtree threaded pool list global", the default. It finds the same: the boxes of a mesh's tree are its
/// coarse stage, since spheres placed by a scaling or stretching matrix would lose contacts.
class OctreeKDTreeHandlerThCPLIGL : public KDTreeBaseHandler
{
protected:
    void announce(const DetectionRequest& request) override;
};

} // namespace zeb::collision::handler::kdtree
