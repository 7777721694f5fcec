/*
 * Keeps all data of a result in one guarded snapshot, so that readers get lists that belong
 * together. New steps, deletions and rescaling edit it through change and are announced only
 * afterwards, outside the lock, so listeners can read the new state. showPosition stores a
 * position, moves the scene to the poses of that step and then announces it, while positions
 * announced by others are only stored. The same code serves points and triangles; they differ in
 * their events and in which list counts the steps.
 */
#include "module_trajectory/results/stepresult.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_collision/state/arrangement.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/results/displacements.h"
#include "module_trajectory/trajectoryevents.h"

#include <optional>

using zeb::main::Event;
using zeb::math::Vector4;
using zeb::scene::Pose;

namespace zeb::trajectory {

namespace {

/// The point, or the column of a matrix, has four values.
void scaleCleanly(double* point, double factor)
{
    // With a factor of 0.5, (2, 4, 6, 1) becomes (1, 2, 3, 1): the fourth value marks a point and
    // must not shrink with the others.
    for (unsigned i = 0; i < 3; ++i)
        point[i] = Vector4::clean(point[i] * factor);
    point[3] = 1;
}

void scale(Vector4& point, double factor)
{
    for (unsigned i = 0; i < 3; ++i)
        point[i] *= factor;
}

void scale(ResultTriangle& triangle, double factor)
{
    for (unsigned corner = 0; corner < 3; ++corner)
        scaleCleanly(&triangle(0, corner), factor);
}

void scale(Poses& poses, double factor)
{
    // Only the last column of each matrix holds lengths, so the rotation stays as it is.
    for (auto& [element, pose] : poses) {
        scaleCleanly(&pose.transform(0, 3), factor);
        scaleCleanly(&pose.origin(0, 3), factor);
    }
}

template <class T>
StepList<T> scaled(const StepList<T>& list, double factor)
{
    std::deque<T> values(list.begin(), list.end());
    for (T& value : values)
        scale(value, factor);
    return values;
}

/// Where the elements go at that step; nothing when the result has none to move.
std::optional<Poses> findPoses(const ResultSnapshot<Vector4>& result, unsigned long position)
{
    if (!result.element)
        return std::nullopt;
    // Recorded poses take precedence over the points. With 4 matrices and 10 points, step 2 comes
    // from its map and step 7 is computed from its point. The caller must have checked the
    // position against the number of steps.
    if (position < result.matrices.size())
        return result.matrices[position];
    return zeb::scene::trajectory::getPosesAt(*result.element, result.steps[position]);
}

std::optional<Poses> findPoses(const ResultSnapshot<ResultTriangle>& result, unsigned long position)
{
    return result.matrices[position];
}

} // namespace

template <class Step>
StepResult<Step>::StepResult()
{
    zeb::main::listen(this, events::TIMESTEP_DELETED, &StepResult::timestepDeleted);
    zeb::main::listen(this, events::ALLTIMESTEPS_DELETED, &StepResult::allTimestepsDeleted);
    // The getter is final in this class, so calling it during construction already gives the right
    // event.
    zeb::main::listen(this, getPositionEvent(), &StepResult::positionChanged);
}

template <class Step>
StepResult<Step>::~StepResult()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

template <class Step>
unsigned long StepResult<Step>::getPointsEvent() const
{
    return Snapshot::HasPoints ? events::POINTS_CHANGED : events::ADVANCEDPOINTS_CHANGED;
}

template <class Step>
unsigned long StepResult<Step>::getPositionEvent() const
{
    return Snapshot::HasPoints ? events::POSITION_CHANGED : events::ADVANCEDPOSITION_CHANGED;
}

template <class Step>
void StepResult<Step>::setLambda(double lambda)
{
    change([lambda](Snapshot& state) { state.lambda = lambda; });
}

template <class Step>
void StepResult<Step>::empty(double lambda)
{
    // This drops the element as well, and nothing is announced.
    Snapshot state;
    state.lambda = lambda;
    m_State = state;
}

template <class Step>
void StepResult<Step>::setSteps(const StepList<Step>& steps, const StepList<Poses>& matrices, const DeltaMap& deltas,
                                const StepList<bool>& isProperMotion)
{
    change([&](Snapshot& state) {
        state.steps = steps;
        state.matrices = matrices;
        state.deltas = deltas;
        state.isProperMotion = isProperMotion;
        // The position has to be derived after the new lists are in, since they determine the
        // number of steps.
        state.position = state.getNumberOfSteps() > 0 ? 0 : NoPosition;
        // Later changes of the element do not alter who made these matrices; getMover relies on
        // that.
        state.elementThen = state.element;
    });
    // Noted before the announcement, so that listeners who ask for displaced members find this run
    // included.
    noteDisplacements(matrices);
    announcePoints();
}

template <class Step>
auto StepResult<Step>::storePosition(unsigned long position) -> Snapshot
{
    return change([position](Snapshot& state) {
        // Checked under the lock, because a deletion on another thread could shorten the lists
        // between a check and the storing.
        if (position < state.getNumberOfSteps())
            state.position = position;
    });
}

template <class Step>
bool StepResult<Step>::haveModelsLeft() const
{
    const Snapshot state = getSnapshot();
    const auto poses = state.position < state.getNumberOfSteps() ? findPoses(state, state.position) : std::nullopt;
    if (!poses)
        return false;
    // As for the contacts, all models may be turned together.
    const auto models = zeb::collision::Handler::getInstance()->getCollisionGroups();
    // A model that the step does not mention takes part with its present pose.
    const auto poseThen = [&poses](const zeb::scene::SceneElement* model) {
        const auto found = poses->find(model);
        return std::make_shared<Pose>(found == poses->end() ? getPose(*model) : found->second);
    };
    // If the comparison gives no answer, the models count as not having left.
    return !zeb::collision::Arrangement(models).isAlike(poseThen).value_or(true);
}

template <class Step>
void StepResult<Step>::showPosition(unsigned long position)
{
    // The former snapshot will do, as storing changes nothing but the position. It also keeps the
    // lists alive if the result is replaced while the scene is being moved.
    const Snapshot before = storePosition(position);
    if (position >= before.getNumberOfSteps())
        return;
    const std::optional<Poses> poses = findPoses(before, position);
    // Without anything to move, the position remains stored but is not announced.
    if (!poses)
        return;
    zeb::scene::lookAtPoses(*poses, &zeb::scene::trajectory::areAnyStoredPosesTaken);
    announcePosition(position);
}

template <class Step>
void StepResult<Step>::rescale(double factor)
{
    if (!Snapshot::HasPoints && getSnapshot().steps.empty())
        return;
    change([factor](Snapshot& state) {
        state.steps = scaled(state.steps, factor);
        state.matrices = scaled(state.matrices, factor);
        for (auto& [element, delta] : state.deltas)
            scaleCleanly(delta.data(), factor);
    });
    announcePoints();
}

template <class Step>
void StepResult<Step>::timestepDeleted(const Event* event)
{
    const unsigned int deleted = *static_cast<const unsigned int*>(event->getData());
    change([&](Snapshot& state) {
        // Taken before the first list shrinks, since that would change the count for the others.
        const std::size_t count = state.getNumberOfSteps();
        // Cutting first removes surplus entries: with 5 steps and 7 flags, deleting step 2 leaves
        // 4 of each. A list too short to have that step stays as it is.
        state.steps = state.steps.cutTo(count).without(deleted);
        state.matrices = state.matrices.cutTo(count).without(deleted);
        state.isProperMotion = state.isProperMotion.cutTo(count).without(deleted);
        const std::size_t left = state.getNumberOfSteps();
        // Of 5 steps, deleting step 1 moves position 3 to 2, which is still the same step.
        // Deleting the current step 2 leaves position 2, now its successor; deleting the current
        // step 4 falls back to 3.
        if (state.position != NoPosition && state.position > deleted)
            --state.position;
        if (state.position >= left)
            state.position = left > 0 ? left - 1 : NoPosition;
    });
    announcePoints();
}

template <class Step>
void StepResult<Step>::allTimestepsDeleted(const Event*)
{
    // The element and lambda survive for the next run, while elementThen is not listed and so
    // becomes null.
    change([](Snapshot& state) { state = {{}, {}, {}, {}, state.element, state.lambda, 0}; });
    announcePoints();
}

template <class Step>
void StepResult<Step>::positionChanged(const Event* event)
{
    if (event->getSender() == this)
        return;
    const unsigned long position = *static_cast<const unsigned long*>(event->getData());
    // The returned state is the former one, but storing a position does not alter the number of
    // steps, so it still tells whether the position was accepted.
    if (position < storePosition(position).getNumberOfSteps())
        return;
    zeb::log::warn(QString("received position %1 oversizes points").arg(position));
}

// The members are defined in this source, so another step type would need its own line here and in
// the header.
template class StepResult<Vector4>;
template class StepResult<ResultTriangle>;

} // namespace zeb::trajectory
