#pragma once

#include "module_trajectory/commands/trajectorycommand.h"

namespace zeb::commands::trajectory {

/// Moves a model or group along a path of points: given ones, or those of the scene's path.
class StartTrajectory : public TrajectoryCommand<zeb::math::Vector4>
{
public:
    static constexpr char CommandName[] = "starttrajectory";

    StartTrajectory();
    void execute() override;

private:
    using Point = zeb::math::Vector4;

    void startAlongScenePath();

    std::vector<Point> createVertices(std::vector<Point> points) const override { return points; }
    double countWayPoints(const Point& from, const Point& to, double lambda) const override;
    std::unique_ptr<zeb::trajectory::PointWalk> createWalk(zeb::trajectory::WalkRequest request,
                                                           std::vector<Point> vertices) const override;
    void logDuration(double seconds) const override;
    void announce(const zeb::trajectory::WalkResult<Point>& result,
                  const zeb::scene::SceneElement& mover) const override;
};

} // namespace zeb::commands::trajectory
