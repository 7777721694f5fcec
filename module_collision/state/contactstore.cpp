/*
 * Keeps the collision groups of each model and the comments on the time steps, and answers
 * questions about them. Most readers work on a copy of the map, which stays whole while models
 * come and go. Removing steps and adding or removing models takes m_DeleteLock for writing;
 * appending holds it for reading and then m_AppendLock for writing. Groups and comments share one
 * numbering of steps, so whatever deletes a step must treat both.
 */
#include "module_collision/state/contactstore.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "module_collision/state/arrangement.h"

using zeb::log::warn;
using zeb::scene::Pose;
using zeb::scene::Poses;
using zeb::scene::SceneElement;

namespace zeb::collision {

namespace {

// Entries are compared whole, so a model counts as common only with the same groups object.
bool haveGroupsInCommon(const CollisionGroupsMap& a, const CollisionGroupsMap& b)
{
    return std::find_first_of(a.begin(), a.end(), b.begin(), b.end()) != a.end();
}

/// To the bit that of a model that stands there.
Pose toPose(const SceneElement& model, const zeb::math::Matrix4& complete)
{
    const Pose present = zeb::scene::getPose(model);
    return complete == model.getCompleteTransformMatrix()
               ? present
               : Pose{model.modifyToTransformMatrix(complete), present.origin};
}

std::optional<bool> isArrangedAs(const Arrangement& arrangement, unsigned long t, const CollisionGroupsMap& all)
{
    // A model missing from the map gives null, just like one whose pose in that step is not known.
    return arrangement.isAlike([&](const SceneElement* model) {
        const auto groups = all.find(model);
        return groups == all.end() ? nullptr : groups->second->getPoseTimeT(t);
    });
}

} // namespace

/// By address, so that the model need not be alive.
CollisionGroupsPtr ContactStore::findCollisionGroups(const SceneElement* model) const
{
    return m_Groups.with([model](const CollisionGroupsMap& all) {
        const auto found = std::find_if(all.begin(), all.end(), [model](auto& entry) { return entry.first == model; });
        return found == all.end() ? CollisionGroupsPtr() : found->second;
    });
}

CollisionGroupsPtr ContactStore::getCollisionGroup(const SceneElement* model) const
{
    if (const CollisionGroupsPtr groups = findCollisionGroups(model))
        return groups;
    throw zeb::Exception("Could not find element");
}

CollisionGroupsPtr ContactStore::getCollisionGroup(const QString& name) const
{
    for (const auto& [model, groups] : getCollisionGroups())
        if (model->getName() == name)
            return groups;
    throw zeb::Exception("Could not find element");
}

ElementHandle ContactStore::findSceneElement(const CollisionGroup* group) const
{
    for (const auto& [model, groups] : getCollisionGroups())
        if (groups->findTimeStep(group) != NoTimeStep)
            return groups->getSceneElement();
    return {};
}

CollisionGroupsPtr ContactStore::getFirstGroups() const
{
    return m_Groups.with(
        [](const CollisionGroupsMap& all) { return all.empty() ? CollisionGroupsPtr() : all.begin()->second; });
}

unsigned long ContactStore::getNumberOfTimeSteps() const
{
    const CollisionGroupsPtr first = getFirstGroups();
    return first ? first->getCollisionTimes() : 0;
}

unsigned long ContactStore::getTimeStepCount() const
{
    const CollisionGroupsPtr first = getFirstGroups();
    // With models but no steps, 0 - 1 wraps round to the largest unsigned long; five steps give 4.
    return first ? first->getCollisionTimes() - 1 : 0;
}

unsigned long ContactStore::findStepToShow(unsigned long wanted) const
{
    const unsigned long count = getNumberOfTimeSteps();
    // Asking for step 7 of five gives 4. Without steps, count - 1 would wrap, hence the test.
    return count > 0 ? std::min(wanted, count - 1) : 0;
}

Poses ContactStore::getPoses(unsigned long t) const
{
    Poses poses;
    for (const auto& [model, groups] : getCollisionGroups())
        if (const auto pose = groups->getPoseTimeT(t))
            poses.emplace(groups->getSceneElement(), *pose);
    return poses;
}

void ContactStore::completePoses(unsigned long t, const Poses& poses)
{
    for (const auto& [element, pose] : poses)
        if (const auto groups = findCollisionGroups(element.get()); groups && !groups->getPoseTimeT(t))
            groups->setPoseTimeT(t, std::make_shared<Pose>(pose));
}

std::optional<bool> ContactStore::isArrangedAs(const Arrangement& arrangement, unsigned long t) const
{
    return collision::isArrangedAs(arrangement, t, getCollisionGroups());
}

bool ContactStore::haveModelsLeft(unsigned long t) const
{
    // The same copy serves the arrangement and the lookup, so both speak of the same models. An
    // unknown arrangement counts as not left.
    const CollisionGroupsMap all = getCollisionGroups();
    return !collision::isArrangedAs(Arrangement(all), t, all).value_or(true);
}

unsigned long ContactStore::findStepOfModels(unsigned long t) const
{
    const CollisionGroupsMap all = getCollisionGroups();
    const Arrangement now(all);
    const auto distance = [t](unsigned long step) { return step < t ? t - step : step - t; };
    unsigned long nearest = NoTimeStep;
    // The distance is compared first, which spares comparing poses for steps that could not win.
    // It must be strictly smaller, so the earlier of two equally near steps stays: for t = 3 with
    // matches at 1 and 5 the answer is 1.
    for (unsigned long step = 0, count = getNumberOfTimeSteps(); step < count; ++step)
        if ((nearest == NoTimeStep || distance(step) < distance(nearest)) &&
            collision::isArrangedAs(now, step, all).value_or(false))
            nearest = step;
    return nearest;
}

bool ContactStore::isOutdated(unsigned long t) const
{
    const CollisionGroupsMap all = getCollisionGroups();
    return std::any_of(all.begin(), all.end(), [t](const auto& entry) { return entry.second->isOutdatedTimeT(t); });
}

void ContactStore::outdateAllSteps()
{
    for (const auto& [model, groups] : getCollisionGroups())
        groups->outdate();
}

bool ContactStore::appendTimeStep(const CollisionGroupsMap& groups, ModelRegionsMap regions,
                                  const ElementMatrixMap& matrices, std::optional<unsigned> generation)
{
    // Reading is enough to keep models from coming and going, and lets the view go on drawing.
    const std::shared_lock lock(m_DeleteLock);
    // A model added and removed again leaves an equal map but raises the number by two, say from 3
    // to 5.
    if (generation && *generation != m_Generation)
        return false;
    // A copy {A, B} is refused once the store holds {A, B, C}, since they share A. Groups that
    // have nothing in common with the store are let through.
    if (m_Groups.with([&groups](const auto& all) { return all != groups && haveGroupsInCommon(all, groups); }))
        return false;
    const std::unique_lock appending(m_AppendLock);
    for (const auto& [model, ofModel] : groups) {
        const auto matrix = matrices.find(model);
        const Pose pose = matrix == matrices.end() ? zeb::scene::getPose(*model) : toPose(*model, matrix->second);
        // operator[] makes an empty entry for a model without regions, so that it gets an empty
        // step and the counts stay equal.
        ofModel->appendTimeStep(std::move(regions[model]), &pose);
    }
    return true;
}

QString ContactStore::getComment(unsigned long t) const
{
    return m_Comments.with([t](const Comments& comments) {
        const auto found = comments.find(t);
        return found == comments.end() ? QString() : found->second;
    });
}

void ContactStore::setComment(unsigned long t, const QString& text)
{
    m_Comments.with([&](Comments& comments) {
        if (text.isEmpty())
            comments.erase(t);
        else
            comments[t] = text;
    });
}

bool ContactStore::removeStep(unsigned long t)
{
    const std::unique_lock lock(m_DeleteLock);
    const CollisionGroupsMap all = getCollisionGroups();
    // Tested for all models before anything is deleted, so a refusal leaves no model with a step
    // less than the others.
    const auto lacksStep = [t](const auto& entry) { return t >= entry.second->getCollisionTimes(); };
    if (all.empty() || std::any_of(all.begin(), all.end(), lacksStep)) {
        warn(all.empty() ? "no timestep to delete" : "timestep to delete does not exist");
        return false;
    }
    for (const auto& [model, groups] : all) {
        groups->deleteTimestep(t);
        // Unless the last step went, index t now holds the former step t + 1, which follows
        // another step than before.
        groups->reCalculatePredecessors(t);
    }
    // Deleting step 3 with comments on 1, 3 and 4 keeps the one on 1, drops the one on 3 and moves
    // 4 to 3.
    m_Comments.with([t](Comments& comments) {
        Comments moved;
        for (const auto& [step, text] : comments)
            if (step != t)
                moved.emplace(step < t ? step : step - 1, text);
        comments.swap(moved);
    });
    return true;
}

void ContactStore::removeStepsFrom(unsigned long first)
{
    const std::unique_lock lock(m_DeleteLock);
    // From the end backwards, so no remaining step changes its number and the comments before
    // first can stay as they are.
    for (const auto& [model, groups] : getCollisionGroups())
        while (groups->getCollisionTimes() > first)
            groups->deleteTimestep(groups->getCollisionTimes() - 1);
    m_Comments.with([first](Comments& comments) { comments.erase(comments.lower_bound(first), comments.end()); });
}

void ContactStore::removeAllSteps()
{
    const std::unique_lock lock(m_DeleteLock);
    m_Comments = Comments();
    // Each of thousands of models asks for it when a scene is cleared.
    const std::uint64_t fillCount = CollisionGroups::getFillCount();
    // Resets the groups only when the fill count differs from that of the last removal, so a row
    // of calls with no filling in between does the work once.
    if (std::exchange(m_EmptiedAt, fillCount) != fillCount)
        for (const auto& [model, groups] : getCollisionGroups())
            groups->reset();
}

void ContactStore::fillUpSteps()
{
    const std::unique_lock lock(m_DeleteLock);
    const CollisionGroupsMap all = getCollisionGroups();
    unsigned long most = 0;
    for (const auto& [model, groups] : all)
        most = std::max(most, groups->getCollisionTimes());
    for (const auto& [model, groups] : all)
        while (groups->getCollisionTimes() < most)
            groups->addCollisionGroupsAndIncTimeT(GroupList());
}

CollisionGroupsPtr ContactStore::addModel(const zeb::scene::SceneVCGModel* model)
{
    const std::unique_lock lock(m_DeleteLock);
    return m_Groups.with([this, model](CollisionGroupsMap& all) {
        CollisionGroupsPtr& groups = all[model];
        if (!groups) {
            groups = new CollisionGroups(model);
            // Only new groups count as a model that comes; asking again for known ones leaves
            // running searches valid.
            ++m_Generation;
        }
        return groups;
    });
}

void ContactStore::removeModel(const SceneElement* model)
{
    // The last handle goes without the locks.
    const CollisionGroupsPtr leaving = findCollisionGroups(model);
    // Locals are destroyed in reverse order, so this lock is released before the handle above lets
    // go of the groups.
    const std::unique_lock lock(m_DeleteLock);
    ++m_Generation;
    // Takes m_DeleteLock again in the same thread, so the lock has to allow nesting.
    removeAllSteps();
    m_Groups.with([model](CollisionGroupsMap& all) { all.erase(model); });
}

} // namespace zeb::collision
