#pragma once

#include "module_collision/groups/collisiongroups.h"

#include <deque>

namespace zeb::collision {

/// Makes time steps, model by model, for an algorithm that finds its contact vertices one by one. Between the
/// start and the end of a model any number of threads may add vertices. Needs the meshes' adjacency.
class QueueGrouping
{
public:
    explicit QueueGrouping(CollisionGroupsMap groups)
        : m_Groups(std::move(groups))
    {
    }

    void startNewQueueWorker(const ElementHandle& model) { groupsOf(model).startNewCollisionForTimeT(); }
    /// False when the step has all faces around the vertex already.
    bool addToGroup(const zeb::scene::CVertexO* vertex, const ElementHandle& model)
    {
        bool isNew = false;
        for (zeb::scene::Corner at = vertex->firstCorner(); at.face; at = at.face->nextCorner(at.index))
            isNew |= groupsOf(model).addNewCollisonFace(at.face);
        return isNew;
    }
    void addToGroup(const std::deque<const zeb::scene::CVertexO*>& vertices, const ElementHandle& model)
    {
        for (const zeb::scene::CVertexO* vertex : vertices)
            addToGroup(vertex, model);
    }
    void endQueueWorker(const ElementHandle& model) { groupsOf(model).finishNewCollisionForTimeT(); }

private:
    CollisionGroups& groupsOf(const ElementHandle& model) const { return *m_Groups.at(model.get()); }

    const CollisionGroupsMap m_Groups;
};

} // namespace zeb::collision
