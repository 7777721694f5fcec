#pragma once

#include "module_trajectory/commands/trajectorycommand.h"

namespace zeb::commands::trajectory {

/// Moves and turns a model or group, from where it stands, as a triangle does along a path of its poses.
class StartTriangleTrajectory : public TrajectoryCommand<zeb::trajectory::TrianglePointer>
{
public:
    static constexpr char CommandName[] = "starttriangletrajectory";

    StartTriangleTrajectory();
    void execute() override;

private:
    using Triangle = zeb::trajectory::TrianglePointer;

    bool readLimits();

    std::vector<Triangle> createVertices(std::vector<zeb::math::Vector4> points) const override;
    double countWayPoints(const Triangle& from, const Triangle& to, double lambda) const override;
    std::unique_ptr<zeb::trajectory::TriangleWalk> createWalk(zeb::trajectory::WalkRequest request,
                                                              std::vector<Triangle> vertices) const override;
    void logDuration(double seconds) const override;
    void announce(const zeb::trajectory::WalkResult<Triangle>& result,
                  const zeb::scene::SceneElement& mover) const override;

    // Of the present run, in scene lengths and radians.
    double m_RadiusOne = 0;
    double m_RadiusTwo = 0;
    double m_ApexFrom = 0;
    double m_ApexTo = 0;
};

} // namespace zeb::commands::trajectory
