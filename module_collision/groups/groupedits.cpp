/*
 * Carries out the user's edits on the groups of a model, in one time step or through several. A
 * given group may be gone already, so it is looked up in its step by address, and changes go
 * through the pointer found there. The functions that change something do this under the write
 * lock. Some of them nest, as rename() calls carryForward() and removeFacesFromSteps() calls
 * removeFaces(), so the lock must let its writer in again.
 */
#include "module_collision/groups/groupedits.h"

#include <unordered_set>

namespace zeb::collision::edits {

namespace {

using GroupSet = std::unordered_set<const CollisionGroup*>;

// Links are read backwards: a later group knows its predecessors, so the walk forward tests the
// groups of the next step against those just changed.
bool continuesOneOf(const CollisionGroup& group, const GroupSet& earlier)
{
    const auto& predecessors = group.getPreCursors();
    return std::any_of(predecessors.begin(), predecessors.end(),
                       [&](const CollisionGroup* predecessor) { return earlier.count(predecessor) > 0; });
}

// Changes the group, then its successors step by step. With names A, A, A, B, A at steps 3 to 7,
// each linked to the one before, setting C at step 4 changes steps 4 and 5. Step 6 has another
// value, so nothing changes there and the walk ends before step 7.
template <class Value, class Setter>
bool carryForward(CollisionGroups& groups, unsigned long t, const CollisionGroup* wanted,
                  Value (CollisionGroup::*get)() const, Setter set, const Value& value)
{
    const std::unique_lock writing(groups.getLock());
    CollisionGroup* const group = find(groups, t, wanted);
    if (!group)
        return false;
    // Taken before the change, because successors are compared with what the group had until now.
    const Value old = (group->*get)();
    (group->*set)(value);

    for (GroupSet changed{group}; !changed.empty() && ++t < groups.getCollisionTimes();) {
        // The set holds groups of one step at a time: the last pass's changes become the
        // predecessors to look for, and the new ones are gathered afresh. When none is added, the
        // loop ends.
        const GroupSet earlier = std::exchange(changed, {});
        for (CollisionGroup* later : *groups.getCollisionGroupTimeT(t)) {
            if ((later->*get)() == old && continuesOneOf(*later, earlier)) {
                (later->*set)(value);
                changed.insert(later);
            }
        }
    }
    return true;
}

/// The given groups up to the first that the step does not hold.
std::vector<CollisionGroup*> findLeading(const CollisionGroups& groups, unsigned long t, const Groups& wanted)
{
    std::vector<CollisionGroup*> found;
    for (const CollisionGroup* group : wanted) {
        CollisionGroup* const living = find(groups, t, group);
        // Callers compare the length of the result with that of the list. For A, B, C with B gone
        // the result is just A, though C may still be there.
        if (!living)
            break;
        found.push_back(living);
    }
    return found;
}

// With nothing doomed the step is not even sorted.
void destroy(CollisionGroups& groups, unsigned long t, const GroupSet& doomed)
{
    if (doomed.empty())
        return;
    groups.deleteGroupsIf(t, [&](const CollisionGroup* group) { return doomed.count(group) > 0; });
    groups.sort(t);
}

} // namespace

// Compares addresses and does not look into the group, so a pointer to a destroyed one may be
// given. The result comes from the step's own list and is not const, which is how the edits get a
// group they can change.
CollisionGroup* find(const CollisionGroups& groups, unsigned long t, const CollisionGroup* group)
{
    const GroupList* const step = groups.getCollisionGroupTimeT(t);
    if (!step)
        return nullptr;
    const auto found = std::find(step->begin(), step->end(), group);
    return found == step->end() ? nullptr : *found;
}

bool rename(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QString& name)
{
    // Held until the sorting is done, so that no other thread reads the new names in steps that
    // still have the old order.
    const std::unique_lock writing(groups.getLock());
    if (!carryForward(groups, t, group, &CollisionGroup::getName, &CollisionGroup::setName, name))
        return false;
    groups.sort();
    return true;
}

bool setColor(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QColor& color)
{
    // Needs no lock here, since carryForward() holds it from the lookup to the last change and
    // nothing follows.
    return carryForward(groups, t, group, &CollisionGroup::getColor, &CollisionGroup::setColor, color);
}

bool setNormalInverted(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, bool inverted)
{
    return carryForward(groups, t, group, &CollisionGroup::isNormalInverted, &CollisionGroup::setNormalInverted,
                        inverted);
}

bool setRightAligned(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, bool rightAligned)
{
    return carryForward(groups, t, group, &CollisionGroup::isRightAligned, &CollisionGroup::setRightAligned,
                        rightAligned);
}

// Stays with this one group; its successors keep their comments.
bool setComment(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QString& comment)
{
    const std::unique_lock writing(groups.getLock());
    CollisionGroup* const living = find(groups, t, group);
    if (living)
        living->setCollisionComment(comment);
    return living != nullptr;
}

bool merge(CollisionGroups& groups, unsigned long t, const Groups& merged)
{
    const std::unique_lock writing(groups.getLock());
    const std::vector<CollisionGroup*> living = findLeading(groups, t, merged);
    GroupSet emptied;
    // Starts at 1, because the first group is the one that takes. With one group found, or none,
    // nothing is merged.
    for (std::size_t i = 1; i < living.size(); ++i) {
        // Comes before the destruction below, as groups of the next step refer to their
        // predecessors by pointer. The last step has no next one to relink.
        if (t + 1 < groups.getCollisionTimes())
            groups.findGroupAndreLink(living[i], living.front(), t + 1);
        living.front()->merge(living[i]);
        emptied.insert(living[i]);
    }
    destroy(groups, t, emptied);
    // If the third of three groups is gone, the second has been merged nonetheless, and 2 == 3
    // gives false. An empty list gives true.
    return living.size() == merged.size();
}

bool deleteGroups(CollisionGroups& groups, unsigned long t, const Groups& deleted)
{
    const std::unique_lock writing(groups.getLock());
    const std::vector<CollisionGroup*> living = findLeading(groups, t, deleted);
    destroy(groups, t, {living.begin(), living.end()});
    return living.size() == deleted.size();
}

bool moveFaces(CollisionGroups& groups, unsigned long t, const CollisionGroup* target, const FaceSet& faces)
{
    const std::unique_lock writing(groups.getLock());
    // A group that is found also proves that the step exists, so its list can be dereferenced
    // below.
    if (!find(groups, t, target))
        return false;
    for (CollisionGroup* group : *groups.getCollisionGroupTimeT(t)) {
        if (group == target)
            group->addFaces(faces);
        else
            group->removeFaces(faces, true);
    }
    groups.outdate(t);
    return true;
}

bool moveFacesToNewGroup(CollisionGroups& groups, unsigned long t, const FaceSet& faces)
{
    const std::unique_lock writing(groups.getLock());
    // Check and adding share one lock, so the step cannot vanish between them.
    return t < groups.getCollisionTimes() && groups.addGroupFromFaces(faces, t);
}

bool removeFaces(CollisionGroups& groups, unsigned long t, const FaceSet& faces)
{
    const std::unique_lock writing(groups.getLock());
    // Gathered without leaving the loop early: several groups can hold the same face, and each has
    // to give it up.
    bool hasRemoved = false;
    if (const GroupList* const step = groups.getCollisionGroupTimeT(t))
        for (CollisionGroup* group : *step)
            hasRemoved |= group->removeFaces(faces, true);
    if (hasRemoved)
        groups.outdate(t);
    return hasRemoved;
}

void removeFacesFromSteps(CollisionGroups& groups, unsigned long first, unsigned long last, const FaceSet& faces)
{
    const std::unique_lock writing(groups.getLock());
    // The number of steps bounds the loop as well, so last may lie far beyond the end, even at the
    // largest unsigned long.
    for (unsigned long t = first; t <= last && t < groups.getCollisionTimes(); ++t)
        removeFaces(groups, t, faces);
}

void deleteEmptyGroups(CollisionGroups& groups, unsigned long first, unsigned long last)
{
    const std::unique_lock writing(groups.getLock());
    for (unsigned long t = first; t <= last && t < groups.getCollisionTimes(); ++t)
        groups.deleteGroupsIf(t, [](const CollisionGroup* group) { return group->getFaces().empty(); });
}

void scaleDistances(CollisionGroups& groups, double factor)
{
    const std::unique_lock writing(groups.getLock());
    for (unsigned long t = 0; t < groups.getCollisionTimes(); ++t)
        for (CollisionGroup* group : *groups.getCollisionGroupTimeT(t)) {
            // A copy, because the group's own field is cleared before the scaled values go in.
            // With a factor of 10, a distance of 0.5 goes back as 5.
            DistanceField distances = group->getDistanceField();
            for (auto& [vertex, distance] : distances)
                distance *= factor;
            group->clearDistField();
            group->applyDistanceField(distances);
        }
}

FaceSet getSelectedFaces(const CollisionGroups& groups)
{
    const auto selected = groups.getSceneElement()->copySelectedFaces();
    // The tag promises Boost a range that is sorted and free of duplicates, so it does not sort
    // again. In another order, later lookups could miss faces.
    return FaceSet(boost::container::ordered_unique_range, selected.begin(), selected.end());
}

} // namespace zeb::collision::edits
