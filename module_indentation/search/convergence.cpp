/*
 * Moves one model of a group step by step along a fixed direction and stops before it would hit
 * something. The direction is chosen once, from the contacts of the model or from the place of its
 * nearest neighbour outside the group. While it walks, the model is tested without its group;
 * afterwards the group as a whole is tested to record the contacts at the end. The state before
 * the walk is saved first and becomes an undo step only if the model has moved.
 */
#include "module_indentation/search/convergence.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/memento.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/command/undoredomanager.h"
#include "module_collision/handler.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/contactprobe.h"

#include <shared_mutex>

using namespace zeb::trajectory;
using zeb::log::logError;
using zeb::log::warn;
using zeb::main::refuse;
using zeb::scene::SceneElement;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::indentation {

namespace {

/// Normals whose mean is shorter have cancelled each other but for rounding.
constexpr double ShortestNormal = 1e-6;

using GroupHandle = zeb::util::ZPointer<SceneTrajectoryGroup>;

GroupHandle findGroup(const WalkRequest& request)
{
    // Finds the unit that contains the mover. When that unit is no trajectory group, the cast
    // gives null, and converge() refuses as it does when there is no unit at all.
    for (const auto& [unit, models] : request.byUnit)
        if (models->count(request.mover))
            return dynamic_cast<SceneTrajectoryGroup*>(unit.get());
    return {};
}

/// The mean over the contact faces of the first time step, in the scene's axes. Under the lock.
std::optional<Vector4> findMeanNormal(const SceneElement& model, const zeb::collision::GroupList& firstStep)
{
    Vector4 sum;
    std::size_t count = 0;
    for (const zeb::collision::CollisionGroup* const group : firstStep)
        for (const zeb::scene::CFaceO* const face : group->getFaces()) {
            // Normalized first, so that each face has the same weight whatever the length of its
            // stored normal. The fourth component is 0, so the matrices turn the normal but do not
            // shift it.
            sum += Vector4(face->N()[0], face->N()[1], face->N()[2], 0).normalized();
            ++count;
        }
    if (count == 0) {
        logError("no faces found for average normal - but faces not empty!?");
        return std::nullopt;
    }
    const Vector4 mean = sum / double(count);
    // Opposite normals such as (0, 0, 1) and (0, 0, -1) have the mean 0. The zero vector returned
    // then makes a step of length 0, which converge() reports.
    return mean.length() < ShortestNormal ? Vector4() : model.getTransformMatrix() * model.getOrigin() * mean;
}

Vector4 getPlace(const SceneElement& element)
{
    return element.getCompleteTransformMatrix() * Vector4(0, 0, 0, 1);
}

/// The way leads to the nearest model outside the group, the first of several.
std::optional<Vector4> findWayToOthers(const WalkRequest& request, const GroupHandle& group)
{
    const Vector4 place = getPlace(*request.mover);
    std::optional<Vector4> nearest;
    for (const auto& [unit, models] : request.byUnit) {
        if (unit == group)
            continue;
        // The strict comparison keeps the earlier of two models at the same distance.
        for (const auto& model : *models)
            if (const Vector4 way = getPlace(*model) - place; !nearest || way.length() < nearest->length())
                nearest = way;
    }
    // A model at the very same place gives a way of length 0, which has no direction.
    if (!nearest || nearest->length() == 0) {
        logError("could not find opposite element");
        return std::nullopt;
    }
    return nearest->normalized();
}

/// None, with a message, when there is nothing to go by.
std::optional<Vector4> findDirection(const WalkRequest& request, const GroupHandle& group)
{
    const auto contacts = zeb::collision::Handler::getInstance()->findCollisionGroups(request.mover.get());
    if (!contacts) {
        logError("no collisiongroups found for selected element");
        return std::nullopt;
    }
    // Held until the function returns, because findMeanNormal() still reads the groups of the
    // first step.
    const std::shared_lock lock(contacts->getLock());
    const auto* const firstStep = contacts->getCollisionGroupTimeT(0);
    if (!firstStep || firstStep->empty())
        return findWayToOthers(request, group);
    zeb::log::Logger::log(
        4000, "there is collision data available for the selected scene element - using collision based approach");
    return findMeanNormal(*request.mover, *firstStep);
}

/// Returns the number of steps made.
std::uint64_t walk(WalkRequest request, const GroupHandle& group, const Vector4& step, double radius)
{
    // Without its group, the model is tested against the other members too.
    reBuildPartAndVCGMaps(group, request.mover, request.byUnit, request.byModel, false);
    ContactProbe probe(request);
    // Rounding must not decide whether the fourth step of 0.05 fits into 0.2.
    const double mostSteps = radius / step.length() * (1 + 1e-9);
    std::uint64_t count = 0;
    // With a radius of 0.2 and steps of 0.06 the quotient is about 3.33, so the counts 0, 1 and 2
    // pass and the walk ends after three steps.
    while (count + 1 <= mostSteps && !request.isStopped()) {
        request.updateText(QString("trying to move: %1").arg(count));
        // Read anew in each round, so a step starts from the last place that was free. Only the
        // translation column changes, and the model keeps its orientation.
        Matrix4 transform = request.mover->getTransformMatrix();
        for (unsigned row = 0; row < 3; ++row)
            transform(row, 3) += step[row];
        // The probe tries the place before the model gets it. On contact the model therefore stays
        // where it was, and nothing has to be taken back.
        probe.place(transform);
        if (!probe.isFree()) {
            request.updateText("movement failed");
            break;
        }
        request.mover->setTransformMatrix(transform);
        request.updateText("movement succeeded");
        ++count;
    }
    return count;
}

void appendTimeStep(WalkRequest request, const GroupHandle& group)
{
    request.updateText("calculating final collision data");
    // Now the group is the mover, so its contacts with the rest of the scene are found and not
    // those of the one model.
    request.mover = group;
    const ContactProbe probe(request);
    // Only reported: the time step is appended all the same.
    if (!probe.isFree())
        logError("collision found but no collision should have happened");
    if (!probe.appendTimeStep())
        warn("a model has come or gone, so the contacts are not kept");
}

} // namespace

bool converge(const WalkRequest& request)
{
    const GroupHandle group = findGroup(request);
    if (!group) {
        refuse(4000, "selected element is not part of a group");
        return false;
    }
    const auto motion = group->findProperMotion(*request.mover);
    if (!motion) {
        logError("no proper motion info found for the selected element");
        return false;
    }
    // Written as a negation so that NaN is refused too, as with the length of the step below.
    if (!(motion->stepping > 0)) {
        warn("stepping is <= 0");
        return false;
    }
    const auto direction = findDirection(request, group);
    if (!direction)
        return false;
    // Step and radius get the same scale, so it does not change how many steps fit. A stepping of
    // 0.1, a radius of 1 and a scale of 2 give steps of 0.2 within 2, which are ten, as without
    // the scale.
    const Vector4 step = *direction * (motion->stepping * request.scale);
    if (!(step.length() > zeb::math::NumericTraits<double>::Epsilon)) {
        logError("a step would not move the model: its contact normals cancel each other, or its stepping is tiny");
        return false;
    }

    // Has to be taken before walk() changes the model. If no step succeeds, it is destroyed here
    // and the user gets no empty undo step; otherwise release() hands it over.
    std::unique_ptr<zeb::main::Memento> before(group->getMemento());
    if (walk(request, group, step, motion->radius * request.scale) == 0)
        return false;
    zeb::main::UndoRedoManager::addMemento(before.release());
    group->updateBoundingBox();
    appendTimeStep(request, group);
    return true;
}

} // namespace zeb::indentation
