/*
 * Keeps hold of a mesh's collision groups until an event reports their removal, and gives read
 * access to one step of them under a shared lock.
 */
#include "module_diagram/models/groupsource.h"

#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"

using namespace zeb::collision;

namespace zeb::diagram::model {

GroupSource::GroupSource(const CollisionGroupsPtr& groups)
    : m_Groups(groups)
{
    if (groups)
        zeb::main::listen(this, events::COLLISIONGROUPS_REMOVED, &GroupSource::groupsRemoved, groups.get());
}

GroupSource::~GroupSource()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void GroupSource::groupsRemoved(const zeb::main::Event*)
{
    m_Groups = CollisionGroupsPtr();
}

LockedStep::LockedStep(const CollisionGroupsPtr& groups, unsigned long step)
    : m_Groups(groups)
{
    if (!groups)
        return;
    // The lock comes before the lookup, so the list cannot change between finding and reading it.
    // It is released before m_Groups lets go of the groups, as members are destroyed in reverse
    // order of declaration.
    m_Lock = std::shared_lock(groups->getLock());
    mp_List = groups->getCollisionGroupTimeT(step);
}

const GroupList& LockedStep::getGroups() const
{
    static const GroupList none;
    return mp_List ? *mp_List : none;
}

std::vector<CollisionGroup*> LockedStep::getSortedGroups() const
{
    std::vector<CollisionGroup*> sorted(getGroups().begin(), getGroups().end());
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const CollisionGroup* a, const CollisionGroup* b) { return b->getName() < a->getName(); });
    return sorted;
}

} // namespace zeb::diagram::model
