#include "module_trajectory/results/trajectoryresult.h"

#include "kernel/main/event/fire.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using namespace zeb::scene::trajectory;
using zeb::main::fire;

namespace zeb::trajectory {

namespace {

bool isZero(const zeb::math::Vector4& delta)
{
    return delta == zeb::math::Vector4(0, 0, 0, 1);
}

/// A group that goes along the path takes its members with it.
zeb::math::Matrix4 getPlaceInGroup(const Poses& step, const ElementHandle& model)
{
    const zeb::math::Matrix4& transform = step.at(model).transform;
    const auto group = step.find(model->findFirstParentOfType(SceneTrajectoryGroup::TypeName));
    return group == step.end() ? transform : group->second.transform.getInverse() * transform;
}

} // namespace

bool TrajectoryResult::areDeltasZero() const
{
    const DeltaMap deltas = getDeltaMap();
    return std::all_of(deltas.begin(), deltas.end(), [](const auto& entry) { return isZero(entry.second); });
}

bool TrajectoryResult::areElementsDisplaced() const
{
    const StepList<Poses> steps = getMatrixMapList();
    const DeltaMap deltas = getDeltaMap();
    return std::any_of(deltas.begin(), deltas.end(), [&steps](const auto& entry) {
        const ElementHandle& model = entry.first;
        const auto present = std::find_if(steps.begin(), steps.end(),
                                          [&model](const Poses& step) { return areTaken(selectPoses(step, {model})); });
        return !isZero(entry.second) && present != steps.end() &&
               !isSamePlace(getPlaceInGroup(*present, model), getPlaceInGroup(steps.front(), model));
    });
}

void TrajectoryResult::setPosition(unsigned long position)
{
    if (position != getPosition())
        showPosition(position);
}

void TrajectoryResult::reset()
{
    reInit();
    announcePoints();
}

void TrajectoryResult::removeSteps()
{
    empty(getLambda());
    announcePoints();
}

void TrajectoryResult::announcePoints() const
{
    fire(getPointsEvent(), this, this);
}

void TrajectoryResult::announcePosition(unsigned long position) const
{
    fire(getPositionEvent(), &position, this);
}

} // namespace zeb::trajectory
