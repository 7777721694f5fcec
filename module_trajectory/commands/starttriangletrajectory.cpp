#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/util/timeconversion.h"
#include "module_collision/handler.h"
#include "module_trajectory/commands/trajectorycommand.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectorystart.h"

using namespace zeb::main;
using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

constexpr std::size_t CoordinatesPerTriangle = 9;

/// Moves and turns a model or group, from where it stands, as a triangle does along a path of its poses.
class StartTriangleTrajectory : public TrajectoryCommand<TrianglePointer>
{
public:
    StartTriangleTrajectory()
        : TrajectoryCommand(
              new CommandDescriptor("Starts a triangle trajectory calculation for a model", "starttriangletrajectory"),
              "Scene element selected does not exist")
    {
        addParameterSets(
            QString(), "The name of the scene element",
            {new Parameter<double>("radius one", "The maximal translation/rotation radius for the first joint"),
             new Parameter<double>("radius two", "The maximal translation/rotation radius for the second joint"),
             new Parameter<double>("apex angle from", "The apex angle from (above the triangle plane) in radian"),
             new Parameter<double>("apex angle to", "The apex angle to (below the triangle plane) in radian")});
    }

    void execute() override
    {
        Undo undo = takeUndoOfStart();
        Arguments arguments;
        if (!readArguments(arguments))
            return;
        if (arguments.coordinates.size() < 2 * CoordinatesPerTriangle)
            return refuse(4000, "You have to enter at least two triangles");
        if (arguments.coordinates.size() % CoordinatesPerTriangle != 0)
            return refuse(4000, "You have to enter [x,y,z,x,y,z...]");
        if (!checkLambda(arguments.lambda))
            return;
        std::size_t next = 3;
        for (double& limit : m_Limits)
            if (!readParameter(getSelectedParameterSet(), next++, limit))
                return refuse(4000, "Parameter failure");
        calculate(arguments, std::move(undo));
    }

private:
    std::unique_ptr<TriangleWalk> createWalk(WalkRequest request, std::vector<Vector4> corners) const override
    {
        return createTriangleWalk(std::move(request), corners, m_Limits,
                                  zeb::collision::Handler::getInstance()->getSubordinatedFaces());
    }

    void logDuration(double seconds) const override
    {
        zeb::log::Logger::log(4000, "time for trajectory execution: %s",
                              qPrintable(zeb::util::TimeConversion::timeConversion(qint64(seconds * 1000))));
    }

    void announce(const WalkResult<TrianglePointer>& result, const zeb::scene::SceneElement&) const override
    {
        std::deque<ResultTriangle> triangles;
        for (const TrianglePointer& step : result.steps)
            triangles.push_back(step->getCorners());
        EventManager::fireEvent(zeb::events::trajectory::NewAdvancedPathEvent(&triangles, &result.deltas,
                                                                              &result.matrices, &result.properMotion));
    }

    /// The limits of the present run, in scene lengths and radians.
    TriangleLimits m_Limits{};
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<StartTriangleTrajectory>();

} // namespace

} // namespace zeb::commands::trajectory
