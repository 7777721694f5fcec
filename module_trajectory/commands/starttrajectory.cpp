/*
 * Runs the calculation that moves a model or group along points. The selected parameter set
 * decides the way: with given points the arguments are read, checked and passed to calculate,
 * while the set for the scene's path only prepares a start that leads back into this command. The
 * overrides supply what is particular to a walk over points: the starting poses, the walk itself,
 * the log line and the event with the result.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/commands/trajectorycommand.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectorystart.h"

using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::log::warn;

namespace zeb::commands::trajectory {

namespace {

/// Moves a model or group along a path of points: given ones, or those of the scene's path.
class StartTrajectory : public TrajectoryCommand<Vector4>
{
public:
    StartTrajectory()
        : TrajectoryCommand(new CommandDescriptor("Starts trajectory calculation for a model", "starttrajectory"),
                            "Selected scene element does not exists.")
    {
        addParameterSets("Start trajectory", "The name of the scene element to move");
        ParameterSet set(AlongScenePath, "Start trajectory with set ScenePathPoints");
        // Takes over the parameters for name and lambda from the first set, so addParameterSets
        // must have run before. The order matters too, as startAlongScenePath reads them back as
        // name, then lambda.
        for (const std::size_t nameOrLambda : {0, 1})
            set.addParameter(getParameterSets().front().getParameterList()[nameOrLambda]);
        getParameterSets().push_back(set);
    }

    void execute() override
    {
        Arguments arguments;
        // Lambda is checked only once the arguments have been read, and calculate is reached only
        // if both steps succeed.
        if (getSelectedID() == AlongScenePath)
            startAlongScenePath();
        else if (readArguments(arguments) && checkLambda(arguments.lambda))
            calculate(arguments);
    }

private:
    // Serves as the ID of the extra set, by which execute tells the two ways apart, so it must
    // differ from the IDs of the sets added before it.
    static constexpr int AlongScenePath = 2;

    /// The start runs this command once more, with the path's points.
    void startAlongScenePath()
    {
        QString name;
        double lambda = 0;
        if (!readParameters(getSelectedParameterSet(), name, lambda))
            return refuse(4000, "Parameter failure");
        // It moves the element before the run begins, which must not happen under another calculation.
        if (!CalculationTurn(*this))
            return;
        const ElementHandle element = findElement(name);
        if (!element)
            return;
        if (!zeb::scene::trajectory::isModelOrGroup(*element))
            return warn("Scene element is not a model");
        // Comes last because the start already moves the element: the name, the kind of element
        // and lambda have to be accepted first.
        if (checkLambda(lambda))
            startTrajectory(element.get(), lambda);
    }

    zeb::scene::Poses getStart(zeb::scene::SceneElement& mover, const Arguments& arguments) override
    {
        // The first three numbers are x, y and z of the first point, so at least one whole point
        // must be present. For the coordinates 10, 0, 5, 20, 0, 5 the poses are sought at (10, 0,
        // 5), after conversion to scene lengths.
        const std::vector<double>& first = arguments.coordinates;
        return zeb::scene::trajectory::getPosesAt(
            mover, Vector4(zeb::scene::toSceneLengths(*zeb::scene::_GlobalScene(), {first[0], first[1], first[2]})));
    }

    std::unique_ptr<PointWalk> createWalk(WalkRequest request, std::vector<Vector4> points) const override
    {
        return createPointWalk(std::move(request), std::move(points));
    }

    void logDuration(double seconds) const override
    {
        zeb::log::Logger::log(3000, "Needed %f seconds to process", seconds);
    }

    void announce(const WalkResult<Vector4>& result, const zeb::scene::SceneElement& mover) const override
    {
        // The event carries pointers into the result, which belongs to the caller. A receiver that
        // needs the data after the result is gone has to copy it.
        EventManager::fireEvent(zeb::events::trajectory::NewPathEvent(&result.steps, &result.deltas, &result.matrices,
                                                                      &mover, &result.properMotion));
    }
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<StartTrajectory>();

} // namespace

} // namespace zeb::commands::trajectory
