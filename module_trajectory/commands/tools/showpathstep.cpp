/*
 * Lets a macro put the models to one step of a calculated path. The command reads a mode and a
 * step, has the collision side prepare for the change, and then takes the result of that mode from
 * the handler. The result itself moves the models, and it is asked to only when it has that step.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using zeb::trajectory::TrajectoryHandler;
using zeb::trajectory::TrajectoryResult;

namespace zeb::commands::trajectory {

namespace {

/// What the setup of a path does when the user chooses a step there, for macros of that.
class ShowPathStep : public Command
{
public:
    ShowPathStep()
        : Command(
              new CommandDescriptor(QObject::tr("Puts the models to a step of the calculated path"), "showpathstep"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<int>("mode", "1=Simple, 2=Advanced"));
        set.addParameter(new Parameter<unsigned>("step", QObject::tr("The first one is 0")));
        getParameterSets() = {set};
    }

    void execute() override
    {
        int mode = 0;
        unsigned step = 0;
        if (!readParameters(getSelectedParameterSet(), mode, step))
            return refuse(4000, "Parameter failure");
        if (!zeb::commands::collision::prepareToChangeSteps())
            return;
        // The parameter counts modes from 1 and the list from 0, so mode 2 takes entry 1. Any
        // other number becomes null instead of an index outside the list.
        TrajectoryResult* const result =
            mode == 1 || mode == 2 ? TrajectoryHandler::getInstance()->getResults()[mode - 1] : nullptr;
        // With 5 steps, 4 is the last one that passes. An unknown mode is refused here too, with
        // the same message.
        if (!result || step >= result->getNumberOfSteps())
            return refuse(QObject::tr("The path has no step %1").arg(step));
        result->showPosition(step);
    }
};

const bool isRegistered = zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<ShowPathStep>();

} // namespace

} // namespace zeb::commands::trajectory
