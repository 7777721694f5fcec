#pragma once

#include "module_trajectory/results/stepresult.h"

namespace zeb::trajectory {

/// The result of the last run along a path of points. It has a flag for each point, and a map of matrices for each
/// point or for none; without matrices, going to a step puts the moving element to the point.
class TrajectoryInfo : public StepResult<zeb::math::Vector4>
{
public:
    StepList<zeb::math::Vector4> getPoints() const { return getSnapshot().steps; }
    /// The moving element, or null. Without one, going to a step moves and announces nothing.
    ElementHandle getSceneElement() const { return getSnapshot().element; }
    void setSceneElement(const zeb::scene::SceneElement* element);

    /// Drops matrices and deltas; element and lambda stay.
    void setPoints(std::deque<zeb::math::Vector4> points);
    /// Lists of unequal length are an error, and reset the result.
    void setPointsAndMatricies(std::deque<zeb::math::Vector4> points, std::deque<Poses> matrices,
                               const DeltaMap& deltas, std::deque<bool> isProperMotion);
};

} // namespace zeb::trajectory
