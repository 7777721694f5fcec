/*
 * Runs the calculation that carries a model or group along a path of triangles, turning it as the
 * triangle turns. The command checks the number of coordinates and lambda, reads four limits into
 * a member and then calls calculate. The overrides take part in the calculation from there: they
 * look for the starting poses in the scene's path, create the walk with the limits and publish the
 * result. The limits must therefore be complete before calculate is called.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/util/timeconversion.h"
#include "module_collision/handler.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/commands/trajectorycommand.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/elements/trianglestart.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryevents.h"

using namespace zeb::main;
using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

constexpr std::size_t CoordinatesPerTriangle = 9;

/// Whether the path of the scene begins with the triangle that the coordinates begin with.
bool beginsWith(const SceneTriangle& triangle, const std::vector<double>& coordinates, double lambda)
{
    // Coordinates run corner by corner, so i % 3 is the axis and i / 3 the corner: i = 5 compares
    // z of the second corner. The tolerance grows with lambda, and 0.5 allows a difference below
    // 0.0005. Writing the test as a negated "less than" makes a NaN count as a difference. At
    // least nine coordinates must be present, which execute ensures.
    const SceneTriangle::Corners corners = triangle.getMeasuredPoints();
    for (std::size_t i = 0; i < CoordinatesPerTriangle; ++i)
        if (!(std::abs(corners(i % 3, i / 3) - coordinates[i]) < 1e-3 * lambda))
            return false;
    return true;
}

/// Moves and turns a model or group, from where it stands, as a triangle does along a path of its poses.
class StartTriangleTrajectory : public TrajectoryCommand<TrianglePointer>
{
public:
    StartTriangleTrajectory()
        : TrajectoryCommand(
              new CommandDescriptor("Starts a triangle trajectory calculation for a model", "starttriangletrajectory"),
              "Scene element selected does not exist")
    {
        // The four limits follow the parameters that addParameterSets supplies itself. Their order
        // has to match m_Limits, because execute reads them one after the other by index.
        addParameterSets(
            QString(), "The name of the scene element",
            {new Parameter<double>("radius one", "The maximal translation/rotation radius for the first joint"),
             new Parameter<double>("radius two", "The maximal translation/rotation radius for the second joint"),
             new Parameter<double>("apex angle from", "The apex angle from (above the triangle plane) in radian"),
             new Parameter<double>("apex angle to", "The apex angle to (below the triangle plane) in radian")});
    }

    void execute() override
    {
        Arguments arguments;
        if (!readArguments(arguments))
            return;
        // Nine numbers make one triangle and a path needs two. So 9 numbers are refused here, 20
        // are refused by the next check because 2 are left over, and 18 or 27 pass both.
        if (arguments.coordinates.size() < 2 * CoordinatesPerTriangle)
            return refuse(4000, "You have to enter at least two triangles");
        if (arguments.coordinates.size() % CoordinatesPerTriangle != 0)
            return refuse(4000, "You have to enter [x,y,z,x,y,z...]");
        if (!checkLambda(arguments.lambda))
            return;
        // Index 3 is the first limit, behind the three parameters that come before it. A failure
        // part way leaves some limits already replaced, which does no harm because each run reads
        // them again before it calculates.
        std::size_t next = 3;
        for (double& limit : m_Limits)
            if (!readParameter(getSelectedParameterSet(), next++, limit))
                return refuse(4000, "Parameter failure");
        calculate(arguments);
    }

private:
    /// Only along the path that is laid out in the scene is it known how the mover stands at the first triangle.
    Poses getStart(SceneElement& mover, const Arguments& arguments) override
    {
        // Without a path the list of triangles is empty, and testing that first keeps the later
        // conditions from touching a missing path or a missing first triangle. Empty poses are
        // returned when there is no path, when it belongs to another element or when it begins
        // with a different triangle.
        const auto path = SceneTrianglePath::find(*_GlobalScene());
        const auto triangles = path ? path->getTriangles() : SceneTrianglePath::Triangles();
        if (triangles.empty() || path->getParentSceneElement() != &mover ||
            !beginsWith(*triangles.front(), arguments.coordinates, arguments.lambda))
            return {};
        return m_Start.find(*path);
    }

    std::unique_ptr<TriangleWalk> createWalk(WalkRequest request, std::vector<Vector4> corners) const override
    {
        return createTriangleWalk(std::move(request), corners, m_Limits,
                                  zeb::collision::Handler::getInstance()->getSubordinatedFaces());
    }

    void logDuration(double seconds) const override
    {
        // The cast drops fractions of a millisecond: 1.2345 seconds become 1234. The text behind
        // qPrintable lives until the end of this statement, long enough for the log call.
        zeb::log::Logger::log(4000, "time for trajectory execution: %s",
                              qPrintable(zeb::util::TimeConversion::timeConversion(qint64(seconds * 1000))));
    }

    void announce(const WalkResult<TrianglePointer>& result, const SceneElement&) const override
    {
        // The corners are copied into a local list whose address goes into the event. The list is
        // gone when this method returns, so a receiver has to copy what it wants to keep.
        std::deque<ResultTriangle> triangles;
        for (const TrianglePointer& step : result.steps)
            triangles.push_back(step->getCorners());
        EventManager::fireEvent(zeb::events::trajectory::NewAdvancedPathEvent(&triangles, &result.deltas,
                                                                              &result.matrices, &result.properMotion));
    }

    /// The limits of the present run, in scene lengths and radians.
    TriangleLimits m_Limits{};
    TriangleStart m_Start;
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<StartTriangleTrajectory>();

} // namespace

} // namespace zeb::commands::trajectory
