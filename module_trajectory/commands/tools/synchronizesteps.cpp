#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using zeb::trajectory::TrajectoryHandler;

namespace zeb::commands::trajectory {

namespace {

/// Has the steps of the path and of the contacts follow each other, as the box in the setup of a path does.
class SynchronizeSteps : public Command
{
public:
    SynchronizeSteps()
        : Command(new CommandDescriptor(QObject::tr("Has the steps of the path and of the contacts follow each other"),
                                        "synchronizesteps"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<bool>("active", QObject::tr("0=off, 1=on")));
        getParameterSets() = {set};
    }

    void execute() override
    {
        bool isActive = true;
        if (!readParameters(getSelectedParameterSet(), isActive))
            return refuse(4000, "Parameter failure");
        TrajectoryHandler::getInstance()->enableSyncWithCollision(isActive);
    }
};

const bool isRegistered =
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<SynchronizeSteps>();

} // namespace

} // namespace zeb::commands::trajectory
