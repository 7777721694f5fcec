/*
 * Fills the result of a run along points by way of the base class: the element through change(),
 * the steps through setSteps(), which gets points, matrices, deltas and flags in one call.
 */
#include "module_trajectory/results/trajectoryinfo.h"

#include "kernel/log/warn.h"

using zeb::log::logError;
using zeb::math::Vector4;
using zeb::scene::SceneElement;

namespace zeb::trajectory {

void TrajectoryInfo::setSceneElement(const SceneElement* element)
{
    change([element](Snapshot& state) { state.element = const_cast<SceneElement*>(element); });
}

void TrajectoryInfo::setPoints(std::deque<Vector4> points)
{
    // Made before the points are moved on; inside the call, size() might be read from a deque that
    // is already emptied.
    std::deque<bool> isProperMotion(points.size(), false);
    setSteps(std::move(points), {}, {}, std::move(isProperMotion));
}

void TrajectoryInfo::setPointsAndMatricies(std::deque<Vector4> points, std::deque<Poses> matrices,
                                           const DeltaMap& deltas, std::deque<bool> isProperMotion)
{
    const std::size_t count = points.size();
    if (count == matrices.size() && count == isProperMotion.size())
        return setSteps(std::move(points), std::move(matrices), deltas, std::move(isProperMotion));
    if (count != matrices.size())
        logError(QString("size of points (%1) and deque (%2) differs").arg(count).arg(matrices.size()));
    else
        logError(QString("size of points (%1) and haspropermotion-deque (%2) differs")
                     .arg(count)
                     .arg(isProperMotion.size()));
    // Five points with four matrices end here: the old steps, the element and the lambda go, and
    // the points event is fired.
    reset();
}

} // namespace zeb::trajectory
