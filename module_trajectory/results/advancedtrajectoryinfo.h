#pragma once

#include "module_trajectory/results/stepresult.h"

namespace zeb::trajectory {

/// The result of the last run along a path of triangles. Its matrix maps count the steps; there may be fewer or more
/// triangles and flags.
class AdvancedTrajectoryInfo : public StepResult<ResultTriangle>
{
public:
    StepList<ResultTriangle> getTriangles() const { return getSnapshot().steps; }

    void setTrianglesAndMatrices(std::deque<ResultTriangle> triangles, std::deque<Poses> matrices,
                                 const DeltaMap& deltas, std::deque<bool> isProperMotion);
    /// The way of one element, without proper motion.
    void setTrianglesAndMatrices(const std::deque<zeb::math::Matrix4>& matrices, std::deque<ResultTriangle> triangles,
                                 const ElementHandle& element);
};

} // namespace zeb::trajectory
