#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/groups/collisiongroups.h"

namespace zeb::diagram::model {

/// Holds the groups of a model until that leaves the scene, so that no diagram keeps a removed mesh alive.
class GroupSource
{
public:
    explicit GroupSource(const zeb::collision::CollisionGroupsPtr& groups);
    ~GroupSource();
    GroupSource(const GroupSource&) = delete;
    GroupSource& operator=(const GroupSource&) = delete;

    /// Null once the model has left.
    zeb::collision::CollisionGroupsPtr get() const { return m_Groups.get(); }

private:
    void groupsRemoved(const zeb::main::Event* event);

    zeb::util::Guarded<zeb::collision::CollisionGroupsPtr> m_Groups;
};

/// The groups of one step, which cannot change while this lives.
class LockedStep
{
public:
    /// The groups may be null.
    LockedStep(const zeb::collision::CollisionGroupsPtr& groups, unsigned long step);

    /// Empty when the step does not exist.
    const zeb::collision::GroupList& getGroups() const;
    int getCount() const { return int(getGroups().size()); }
    /// In descending order of name; equal names keep their order.
    std::vector<zeb::collision::CollisionGroup*> getSortedGroups() const;
    /// Rises with every change of the groups of any step; 0 without groups.
    std::uint64_t getRevision() const { return m_Groups ? m_Groups->getRevision() : 0; }

private:
    const zeb::collision::CollisionGroupsPtr m_Groups;
    std::shared_lock<zeb::collision::ReadWriteLock> m_Lock;
    const zeb::collision::GroupList* mp_List = nullptr;
};

} // namespace zeb::diagram::model
