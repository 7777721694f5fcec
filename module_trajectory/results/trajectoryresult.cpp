/*
 * Does the emptying, comparing and announcing for a result, on top of virtual methods that supply
 * the data and the event numbers.
 */
#include "module_trajectory/results/trajectoryresult.h"

#include "kernel/main/event/fire.h"

using zeb::main::fire;

namespace zeb::trajectory {

namespace {

bool isZero(const zeb::math::Vector4& delta)
{
    return delta == zeb::math::Vector4(0, 0, 0, 1);
}

} // namespace

bool TrajectoryResult::areDeltasZero() const
{
    // One copy serves both iterators, since two calls would return two separate maps. An empty map
    // counts as zero.
    const DeltaMap deltas = getDeltaMap();
    return std::all_of(deltas.begin(), deltas.end(), [](const auto& entry) { return isZero(entry.second); });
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
    // Listeners get the address of this parameter, which is gone once the method returns.
    fire(getPositionEvent(), &position, this);
}

} // namespace zeb::trajectory
