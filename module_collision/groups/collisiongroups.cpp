/*
 * Keeps a model's contact groups as a row of steps, each with overlay colour, pose and outdated
 * mark, and links groups to those they overlap in the step before. Steps enter through pushStep,
 * which adopts their groups: adopt sets container and place, and raises the revision. When groups
 * change places, renumber follows, because the next step's predecessor lists are sorted too.
 * Public methods that touch steps take m_Lock and call one another while holding it, so it has to
 * be re-entrant; private helpers rely on the caller's lock. Groups to be destroyed are parked in a
 * local list declared before the lock.
 */
#include "module_collision/groups/collisiongroups.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/groups/hues.h"
#include "module_collision/groups/stepindex.h"

using zeb::log::Logger;
using zeb::log::warn;

namespace zeb::collision {

namespace {

constexpr Qt::GlobalColor DefaultOverlayColor = Qt::red;

// The sum has the type that the getter returns. The list and its groups are read without a lock
// here, so the caller holds one over the whole call. An empty step gives 0 as well, but without
// the warning.
template <class Value>
Value sumOver(const GroupList* groups, Value (CollisionGroup::*valueOf)() const, const char* warningForNone)
{
    if (!groups) {
        warn(warningForNone);
        return 0;
    }
    Value sum = 0;
    for (const CollisionGroup* group : *groups)
        sum += (group->*valueOf)();
    return sum;
}

/// A vertex that has a distance in several groups keeps that of the first.
DistanceField gatherDistances(const GroupList& groups)
{
    // The entries are strung together in group order, and toSet sorts them stably, so the earliest
    // group wins: with 0.5 for a vertex in the first group and 0.2 in the second, 0.5 stays.
    // Sorting once also avoids shifting a sorted vector for every insert.
    DistanceField::sequence_type all;
    for (const CollisionGroup* group : groups)
        all.insert(all.end(), group->getDistanceField().begin(), group->getDistanceField().end());
    return toSet<DistanceField>(std::move(all));
}

} // namespace

const zeb::scene::CMeshO& meshOf(const zeb::scene::SceneVCGModel& model)
{
    // Static, so that the returned reference stays valid after the call.
    static const zeb::scene::CMeshO none;
    return model.getMeshModel() ? model.getMeshModel()->m_Mesh : none;
}

// Shared by all containers, and atomic because no single container's m_Lock could guard them.
std::atomic<bool> CollisionGroups::m_CalculatePredecessors{true};
std::atomic<bool> CollisionGroups::m_UseFaceAdjacency{false};
std::atomic<std::uint64_t> CollisionGroups::m_FillCount{0};

CollisionGroups::CollisionGroups(const zeb::scene::SceneVCGModel* model)
    : m_Model(const_cast<zeb::scene::SceneVCGModel*>(model))
{
}

// Resetting here lets the groups die while the container still has all its members and its row of
// steps is already empty.
CollisionGroups::~CollisionGroups()
{
    reset();
}

void CollisionGroups::readSettings()
{
    m_CalculatePredecessors = settings::CalculatePredecessors.read();
    m_UseFaceAdjacency = settings::UseFaceAdjacency.read();
}

unsigned long CollisionGroups::getCollisionTimes() const
{
    const std::shared_lock lock(m_Lock);
    return m_Steps.size();
}

const GroupList* CollisionGroups::getCollisionGroupTimeT(unsigned long t) const
{
    // Covers just the lookup. The pointer leads into m_Steps, so a caller without a lock of its
    // own could see the list change or vanish under it.
    const std::shared_lock lock(m_Lock);
    return t < m_Steps.size() ? &m_Steps[t].groups : nullptr;
}

// Takes no lock, since the reference would outlive it; callers hold it for writing. They call this
// before they change anything, so a throw leaves the container as it was.
GroupList& CollisionGroups::requireStep(unsigned long t)
{
    if (t >= m_Steps.size())
        throw zeb::Exception("times out of sync");
    return m_Steps[t].groups;
}

unsigned long CollisionGroups::findTimeStep(const CollisionGroup* group) const
{
    const std::shared_lock lock(m_Lock);
    for (unsigned long t = 0; t < m_Steps.size(); ++t)
        if (m_Steps[t].groups.contains(group))
            return t;
    return NoTimeStep;
}

QColor CollisionGroups::getOverlayColorTimeT(unsigned long t) const
{
    const std::shared_lock lock(m_Lock);
    return m_Steps.at(t).overlayColor;
}

void CollisionGroups::setOverlayColorTimeT(unsigned long t, const QColor& color)
{
    const std::unique_lock lock(m_Lock);
    if (t >= m_Steps.size())
        return;
    m_Steps[t].overlayColor = color;
    ++m_Revision;
}

CollisionGroups::PosePointer CollisionGroups::getPoseTimeT(unsigned long t) const
{
    const std::shared_lock lock(m_Lock);
    return t < m_Steps.size() ? m_Steps[t].pose : nullptr;
}

void CollisionGroups::setPoseTimeT(unsigned long t, PosePointer pose)
{
    const std::unique_lock lock(m_Lock);
    if (t < m_Steps.size())
        m_Steps[t].pose = std::move(pose);
}

// Steps that share a pose share the scaled one afterwards: for P, P, Q two poses are made, and the
// first two steps get the same one. Poses are replaced and not altered, so a pointer handed out
// earlier keeps its old lengths.
void CollisionGroups::scalePoses(double factor)
{
    const std::unique_lock lock(m_Lock);
    PosePointer before, scaled;
    for (unsigned long t = 0; t < m_Steps.size(); ++t) {
        PosePointer& pose = m_Steps[t].pose;
        if (pose && pose != before)
            scaled = std::make_shared<zeb::scene::Pose>(pose->scaled(factor));
        // Has to remember the unscaled pointer, before it is replaced below. Compared with the
        // scaled one, the next step of the run would not match and would get a copy of its own.
        before = pose;
        if (pose)
            pose = scaled;
    }
}

bool CollisionGroups::isOutdatedTimeT(unsigned long t) const
{
    const std::shared_lock lock(m_Lock);
    return t < m_Steps.size() && m_Steps[t].isOutdated;
}

void CollisionGroups::outdate(unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    if (t < m_Steps.size())
        m_Steps[t].isOutdated = true;
}

void CollisionGroups::outdate()
{
    // Held around the whole loop, so that other threads see either none or all of the new marks;
    // outdate(t) takes it again.
    const std::unique_lock lock(m_Lock);
    for (unsigned long t = 0; t < m_Steps.size(); ++t)
        outdate(t);
}

/// That of the last step, if it is the same.
CollisionGroups::PosePointer CollisionGroups::sharePose(const zeb::scene::Pose& pose) const
{
    // Compares by value but returns the old pointer, which is what lets scalePoses recognise a run
    // of resting steps. Takes no lock, so the caller must hold it.
    const PosePointer last = m_Steps.empty() ? nullptr : m_Steps[m_Steps.size() - 1].pose;
    return last && *last == pose ? last : std::make_shared<zeb::scene::Pose>(pose);
}

void CollisionGroups::setUseOverlayColor(bool use)
{
    // The exchange yields the old value in one step, so setting the same value again does not
    // raise the revision.
    if (m_UseOverlayColor.exchange(use) != use)
        ++m_Revision;
}

void CollisionGroups::initOverlayColors()
{
    const std::unique_lock lock(m_Lock);
    for (unsigned long t = 0; t < m_Steps.size(); ++t)
        m_Steps[t].overlayColor = DefaultOverlayColor;
    ++m_Revision;
}

// Also raises the revision, so pushStep and renumber need not. It must run again whenever the
// order in the list changes, or m_PlaceInStep no longer matches the position.
void CollisionGroups::adopt(GroupList& groups)
{
    std::size_t place = 0;
    for (CollisionGroup* group : groups) {
        group->mp_Container = this;
        group->m_PlaceInStep = place++;
        group->m_FiresEvents = true;
    }
    ++m_Revision;
}

/// After the groups of a step have changed places.
void CollisionGroups::renumber(unsigned long t)
{
    // The new places must be set before the next step's predecessors are sorted, as these are
    // ordered by their place in this step.
    adopt(m_Steps[t].groups);
    if (t + 1 < m_Steps.size())
        for (CollisionGroup* next : m_Steps[t + 1].groups)
            std::sort(next->m_PreCursors.begin(), next->m_PreCursors.end(), &CollisionGroup::comesFirstInStep);
}

void CollisionGroups::pushStep(GroupList groups, const QColor& overlayColor, PosePointer pose)
{
    // Static, so it rises for a step of any model. An empty step counts too.
    ++m_FillCount;
    m_Steps.push_back({std::move(groups), overlayColor, std::move(pose)});
    adopt(m_Steps.back().groups);
}

void CollisionGroups::addCollisionGroupsAndIncTimeT(GroupList groups)
{
    const std::unique_lock lock(m_Lock);
    pushStep(std::move(groups), DefaultOverlayColor);
    // Renumbering the step before sorts the predecessors that the new groups brought along: with
    // three steps now, renumber(1) puts those in step 2 in order.
    if (m_Steps.size() > 1)
        renumber(m_Steps.size() - 2);
}

std::unique_ptr<GroupList> CollisionGroups::notchLastGroups()
{
    const std::unique_lock lock(m_Lock);
    if (m_Steps.empty()) {
        Logger::log(1000, "timestep to notch does not exist");
        return nullptr;
    }
    auto groups = std::make_unique<GroupList>(std::move(m_Steps.back().groups));
    m_Steps.pop_back();
    // The groups live on outside, so they must not point to this container or to groups of a step
    // they no longer follow.
    for (CollisionGroup* group : *groups) {
        group->mp_Container = nullptr;
        group->clearGroupReferences();
    }
    ++m_Revision;
    return groups;
}

void CollisionGroups::latchAsLastGroups(std::unique_ptr<GroupList> groups)
{
    const std::unique_lock lock(m_Lock);
    pushStep(groups ? std::move(*groups) : GroupList(), DefaultOverlayColor);
    // Groups that come from notchLastGroups have lost their predecessors, so they are searched for
    // anew.
    if (m_CalculatePredecessors)
        reCalculatePredecessors(m_Steps.size() - 1);
}

/// Copies first and appends then, so that no thread holds the locks of both.
void CollisionGroups::appendFrom(const CollisionGroups* other)
{
    if (other->m_Model != m_Model) {
        Logger::log(1000, "Could not append data for difference SceneVCGModels");
        return;
    }
    std::vector<Step> copies;
    {
        // Ends with this block, before the own lock is taken. Two threads that append two
        // containers to each other would otherwise wait for one another; it also lets a container
        // be appended to itself.
        const std::shared_lock lock(other->m_Lock);
        for (unsigned long t = 0; t < other->m_Steps.size(); ++t) {
            const Step& step = other->m_Steps[t];
            copies.push_back({GroupList(), step.overlayColor, step.pose, step.isOutdated});
            for (const CollisionGroup* group : step.groups)
                copies.back().groups.append(group->clone())->clearVertexAdjacencySet();
        }
    }
    const std::unique_lock lock(m_Lock);
    for (Step& copy : copies) {
        pushStep(std::move(copy.groups), copy.overlayColor, std::move(copy.pose));
        // pushStep starts every step as not outdated, so the mark is carried over afterwards.
        m_Steps.back().isOutdated = copy.isOutdated;
        if (m_CalculatePredecessors)
            reCalculatePredecessors(m_Steps.size() - 1);
    }
}

// Groups die only when the container is whole again, since listeners of their end may look at it.

void CollisionGroups::deleteTimestep(unsigned long t)
{
    // Declared before the lock and so destroyed after it, at a point where the step is gone and
    // the links to it are cut.
    GroupList doomed;
    const std::unique_lock lock(m_Lock);
    if (t >= m_Steps.size()) {
        Logger::log(1000, "timestep to delete does not exist");
        return;
    }
    doomed = std::move(m_Steps[t].groups);
    m_Steps.erase(t);
    // After the erase, t is the step that used to follow: with step 2 of 0 to 4 deleted, the
    // former step 3 is now at 2. Its predecessors are about to die, so the references go first.
    if (t < m_Steps.size())
        for (CollisionGroup* next : m_Steps[t].groups)
            next->clearGroupReferences();
    ++m_Revision;
}

void CollisionGroups::reset()
{
    GapDeque<Step> doomed;
    const std::unique_lock lock(m_Lock);
    // The swap leaves m_Steps empty at once, so whoever looks at the container while the old
    // groups die finds no steps.
    std::swap(doomed, m_Steps);
    m_OpenStep.reset();
    m_GroupNameCounter = 0;
    ++m_Revision;
}

void CollisionGroups::deleteGroupsIf(unsigned long t, const std::function<bool(const CollisionGroup*)>& test)
{
    GroupList doomed;
    const std::unique_lock lock(m_Lock);
    std::vector<CollisionGroup*>& groups = requireStep(t).m_Groups;
    // The test is negated so that the groups to keep come first: A, B, C, D with B and D to go
    // becomes A, C, B, D, and firstDoomed points to B. Without a match nothing is marked or
    // renumbered.
    const auto firstDoomed = std::stable_partition(groups.begin(), groups.end(), std::not_fn(test));
    if (firstDoomed == groups.end())
        return;
    // The lists hold plain pointers, so the erase below destroys nothing; doomed now owns these
    // groups.
    doomed.m_Groups.assign(firstDoomed, groups.end());
    groups.erase(firstDoomed, groups.end());
    outdate(t);
    // The null container doubles as the mark by which hasLeft finds the dying groups among the
    // predecessors. That is why they must still be alive during the loop below.
    for (CollisionGroup* group : doomed)
        group->mp_Container = nullptr;

    const auto hasLeft = [](const CollisionGroup* group) { return !group->mp_Container; };
    if (t + 1 < m_Steps.size())
        for (CollisionGroup* next : m_Steps[t + 1].groups) {
            std::vector<CollisionGroup*>& before = next->m_PreCursors;
            before.erase(std::remove_if(before.begin(), before.end(), hasLeft), before.end());
        }
    renumber(t);
}

void CollisionGroups::deleteGroup(CollisionGroup* group, unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    // Compares addresses only, so a group that is not in step t simply matches nothing. A missing
    // step throws here, before sort could warn.
    deleteGroupsIf(t, [group](const CollisionGroup* candidate) { return candidate == group; });
    sort(t);
}

long CollisionGroups::getGroupNameCounter() const
{
    const std::shared_lock lock(m_Lock);
    return m_GroupNameCounter;
}

void CollisionGroups::setGroupNameCounter(long counter)
{
    const std::unique_lock lock(m_Lock);
    ++m_FillCount;
    m_GroupNameCounter = counter;
}

CollisionGroup* CollisionGroups::addGroupFromFaces(FaceSet faces, unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    GroupList& groups = requireStep(t);
    auto made = std::make_unique<CollisionGroup>(m_GroupNameCounter++, m_UseFaceAdjacency);
    made->setColor(nextRandomColor());
    made->initWithFaceSet(std::move(faces));
    // Distances are gathered while the groups still have the faces, and the faces are taken away
    // afterwards.
    made->applyDistanceField(gatherDistances(groups));
    for (CollisionGroup* group : groups)
        group->removeFaces(made->getFaces(), true);

    // Appended only after the loop, which would otherwise take the faces from the new group as
    // well.
    CollisionGroup* const added = groups.append(std::move(made));
    outdate(t);
    sort(t);
    reCalculatePredecessors(t);
    // Step t + 1 may overlap the new group and no longer overlap those that lost faces. If t is
    // the last step, the call returns at once.
    reCalculatePredecessors(t + 1);
    return added;
}

void CollisionGroups::findGroupAndreLink(CollisionGroup* old, CollisionGroup* replacement, unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    for (CollisionGroup* group : requireStep(t))
        group->changePreCursorIfNecessary(old, replacement);
}

void CollisionGroups::reCalculatePredecessors(unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    // The first step has nothing before it, so its groups are left as they are.
    if (t == 0 || t >= m_Steps.size() || m_Steps[t].groups.empty())
        return;
    // One index over the step before serves all groups of this one. If that step is empty, the
    // groups end up without predecessors.
    StepIndex before(meshOf(*m_Model), m_Steps[t - 1].groups);
    for (CollisionGroup* group : m_Steps[t].groups) {
        group->m_PreCursors.clear();
        for (const StepIndex::Overlap& overlap : before.findOverlaps(group->getFaces()))
            group->m_PreCursors.push_back(overlap.group);
    }
    ++m_Revision;
}

void CollisionGroups::reCalculatePredecessors()
{
    const std::unique_lock lock(m_Lock);
    for (unsigned long t = 1; t < m_Steps.size(); ++t)
        reCalculatePredecessors(t);
}

void CollisionGroups::sort(unsigned long t)
{
    const std::unique_lock lock(m_Lock);
    if (t >= m_Steps.size())
        return warn("timestep not available");
    std::vector<CollisionGroup*>& groups = m_Steps[t].groups.m_Groups;
    // Stable, so that groups with one name keep their order and sorting twice changes nothing.
    std::stable_sort(groups.begin(), groups.end(),
                     [](const CollisionGroup* a, const CollisionGroup* b) { return a->m_Name < b->m_Name; });
    renumber(t);
}

void CollisionGroups::sort()
{
    const std::unique_lock lock(m_Lock);
    for (unsigned long t = 0; t < m_Steps.size(); ++t)
        sort(t);
}

void CollisionGroups::clearDistFields()
{
    const std::unique_lock lock(m_Lock);
    for (unsigned long t = 0; t < m_Steps.size(); ++t)
        for (CollisionGroup* group : m_Steps[t].groups)
            group->clearDistField();
}

double CollisionGroups::getCollisonAreaForTimeT(unsigned long t) const
{
    // Held until the sum is done, because getCollisionGroupTimeT gives its own lock back before
    // the groups are read.
    const std::shared_lock lock(m_Lock);
    return sumOver(getCollisionGroupTimeT(t), &CollisionGroup::getArea, "wrong time index");
}

double CollisionGroups::getCollisonAreaForSelectedFacesForTimeT(unsigned long t) const
{
    const std::shared_lock lock(m_Lock);
    return sumOver(getCollisionGroupTimeT(t), &CollisionGroup::getAreaOfSelectedFaces, "wrong time index");
}

unsigned int CollisionGroups::getCollidingFacesForTimestep(unsigned long t) const
{
    const std::shared_lock lock(m_Lock);
    return sumOver(getCollisionGroupTimeT(t), &CollisionGroup::getNumberOfFaces, "times out of sync");
}

} // namespace zeb::collision
