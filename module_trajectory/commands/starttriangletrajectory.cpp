#include "module_trajectory/commands/starttriangletrajectory.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/util/timeconversion.h"
#include "module_collision/handler.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/search/trianglesteps.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectorystart.h"

using namespace zeb::main;
using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

const bool m_Registered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<StartTriangleTrajectory>();

constexpr std::size_t CoordinatesPerTriangle = 9;

} // namespace

StartTriangleTrajectory::StartTriangleTrajectory()
    : TrajectoryCommand(new CommandDescriptor("Starts a triangle trajectory calculation for a model", CommandName),
                        "Scene element selected does not exist")
{
    addParameterSets(
        QString(), "The name of the scene element",
        {new Parameter<double>("radius one", "The maximal translation/rotation radius for the first joint"),
         new Parameter<double>("radius two", "The maximal translation/rotation radius for the second joint"),
         new Parameter<double>("apex angle from", "The apex angle from (above the triangle plane) in radian"),
         new Parameter<double>("apex angle to", "The apex angle to (below the triangle plane) in radian")});
}

void StartTriangleTrajectory::execute()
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
    if (!readLimits())
        return refuse(4000, "Parameter failure");
    calculate(arguments, std::move(undo));
}

bool StartTriangleTrajectory::readLimits()
{
    const ParameterSet* const set = getSelectedParameterSet();
    return readParameter(set, 3, m_RadiusOne) && readParameter(set, 4, m_RadiusTwo) &&
           readParameter(set, 5, m_ApexFrom) && readParameter(set, 6, m_ApexTo);
}

std::vector<TrianglePointer> StartTriangleTrajectory::createVertices(std::vector<Vector4> points) const
{
    std::vector<Triangle> triangles;
    for (std::size_t i = 0; i < points.size(); i += 3)
        triangles.emplace_back(new JointAxisTriangle(points[i], points[i + 1], points[i + 2]));
    return triangles;
}

double StartTriangleTrajectory::countWayPoints(const Triangle& from, const Triangle& to, double lambda) const
{
    return double(countTriangleSteps(*from, *to, lambda));
}

std::unique_ptr<TriangleWalk> StartTriangleTrajectory::createWalk(WalkRequest request,
                                                                  std::vector<Triangle> vertices) const
{
    return createTriangleWalk(std::move(request), std::move(vertices), {m_RadiusOne, m_RadiusTwo, m_ApexFrom, m_ApexTo},
                              zeb::collision::Handler::getInstance()->getSubordinatedFaces());
}

void StartTriangleTrajectory::logDuration(double seconds) const
{
    zeb::log::Logger::log(4000, "time for trajectory execution: %s",
                          qPrintable(zeb::util::TimeConversion::timeConversion(qint64(seconds * 1000))));
}

void StartTriangleTrajectory::announce(const WalkResult<Triangle>& result, const zeb::scene::SceneElement&) const
{
    std::deque<ResultTriangle> triangles;
    for (const Triangle& step : result.steps)
        triangles.push_back(step->getCorners());
    EventManager::fireEvent(zeb::events::trajectory::NewAdvancedPathEvent(&triangles, &result.deltas, &result.matrices,
                                                                          &result.properMotion));
}

} // namespace zeb::commands::trajectory
