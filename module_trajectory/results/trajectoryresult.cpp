#include "module_trajectory/results/trajectoryresult.h"

#include "kernel/main/event/fire.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using zeb::main::fire;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

bool TrajectoryResult::areDeltasZero() const
{
    const DeltaMap deltas = getDeltaMap();
    return std::all_of(deltas.begin(), deltas.end(),
                       [](const auto& entry) { return entry.second == zeb::math::Vector4(0, 0, 0, 1); });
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

void TrajectoryResult::announcePoints() const
{
    fire(getPointsEvent(), this, this);
}

void TrajectoryResult::announcePosition(unsigned long position) const
{
    fire(getPositionEvent(), &position, this);
}

void placeElements(const ElementMatrixMap& transforms)
{
    const QString& groupType = SceneTrajectoryGroup::TypeName;
    ElementSet groups;
    for (const auto& [element, transform] : transforms) {
        if (element->getTypeName() == groupType)
            groups.insert(element);
        else if (element->getTransformMatrix() != transform)
            element->setTransformMatrix(transform);
        for (ElementHandle group = element; (group = group->findFirstParentOfType(groupType));)
            groups.insert(group);
    }
    for (const ElementHandle& group : groups)
        static_cast<SceneTrajectoryGroup&>(*group).updateBoundingBox();
}

} // namespace zeb::trajectory
