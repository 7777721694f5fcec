#pragma once

#include "module_collision/groups/collisiongroup.h"

namespace zeb::collision {

/// The groups of one model at one time step. It owns them, and hands them out as plain pointers.
class GroupList
{
public:
    using value_type = CollisionGroup*;
    using const_iterator = std::vector<CollisionGroup*>::const_iterator;

    GroupList() = default;
    GroupList(GroupList&& other) noexcept { m_Groups.swap(other.m_Groups); }
    GroupList& operator=(GroupList&& other) noexcept
    {
        m_Groups.swap(other.m_Groups);
        return *this;
    }
    ~GroupList()
    {
        for (CollisionGroup* group : m_Groups)
            delete group;
    }

    const_iterator begin() const { return m_Groups.begin(); }
    const_iterator end() const { return m_Groups.end(); }
    std::size_t size() const { return m_Groups.size(); }
    bool empty() const { return m_Groups.empty(); }
    CollisionGroup* operator[](std::size_t i) const { return m_Groups[i]; }
    /// Compares addresses only, so it may be asked about a group that has died.
    bool contains(const CollisionGroup* group) const { return std::find(begin(), end(), group) != end(); }

    CollisionGroup* append(std::unique_ptr<CollisionGroup> group)
    {
        m_Groups.push_back(group.get());
        return group.release();
    }

private:
    friend class CollisionGroups;

    std::vector<CollisionGroup*> m_Groups;
};

} // namespace zeb::collision
