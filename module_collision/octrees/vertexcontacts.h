#pragma once

#include "mesh/contact/tree.h"
#include "module_collision/groups/collisiongroups.h"

#include <deque>

/// For an algorithm that finds its contact vertices one by one, which none does. All but pairKey() need the meshes'
/// adjacency.
namespace zeb::collision {

/// Each mesh has its own, in its own frame: MeshModel::getContactShape().
using VertexKDTree = zeb::mesh::contact::Tree;

/// Whether a face around the first vertex intersects one around the second.
bool facesAroundVerticesCollide(const zeb::math::Matrix4& placeA, const zeb::scene::CVertexO* a,
                                const zeb::math::Matrix4& placeB, const zeb::scene::CVertexO* b);
/// The same for a second vertex that is where its model stands now.
bool vertexFacesCollide(const zeb::math::Matrix4& placeA, const zeb::scene::CVertexO* a, const zeb::scene::CVertexO* b);
/// The same for both orders, and for no other pair.
__uint128_t pairKey(std::int64_t a, std::int64_t b);

/// Makes time steps, model by model. Between the start and the end of a model any number of threads may add vertices.
class QueueGrouping
{
public:
    explicit QueueGrouping(CollisionGroupsMap groups)
        : m_Groups(std::move(groups))
    {
    }

    void startNewQueueWorker(const ElementHandle& model) { groupsOf(model).startNewCollisionForTimeT(); }
    /// False when the step has all faces around the vertex already.
    bool addToGroup(const zeb::scene::CVertexO* vertex, const ElementHandle& model);
    void addToGroup(const std::deque<const zeb::scene::CVertexO*>& vertices, const ElementHandle& model);
    void endQueueWorker(const ElementHandle& model) { groupsOf(model).finishNewCollisionForTimeT(); }

private:
    CollisionGroups& groupsOf(const ElementHandle& model) const { return *m_Groups.at(model.get()); }

    const CollisionGroupsMap m_Groups;
};

} // namespace zeb::collision
