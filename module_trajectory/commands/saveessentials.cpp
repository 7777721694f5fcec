#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_trajectory/io/essentials.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::log::warn;
using zeb::main::refuse;

namespace zeb::commands::trajectory {

namespace {

ParameterSet createSetWithFile(int id)
{
    ParameterSet set(id, QObject::tr("Path"));
    set.addParameter(new Parameter<QString>("file name", "name"));
    return set;
}

/// Writes the sizes of all contact regions to a file that is compared with that of another run.
class SaveEssentials : public Command
{
public:
    SaveEssentials()
        : Command(new CommandDescriptor("saves essential collision data as a csv for diff uses", "saveessentials"))
    {
        m_ExecutionMode = Ordered;
        m_MustFinish = true;
        ParameterSet numbered = createSetWithFile(WithOffset);
        numbered.addParameter(new Parameter<int>("correctTimestepCount", "number to add to timestep"));
        getParameterSets() = {createSetWithFile(FromZero), numbered};
    }

    void execute() override
    {
        QString file;
        int offset = 0;
        const ParameterSet* const set = getSelectedParameterSet();
        if (!(getSelectedID() == FromZero ? readParameters(set, file) : readParameters(set, file, offset)))
            return refuse("Parameter failure");
        collision::prepareToReadSteps();
        if (collision::requireModels() && !writeEssentials(file, offset))
            warn(QObject::tr("The file %1 could not be written").arg(file));
    }

private:
    enum Set { FromZero = 0, WithOffset = 1 };
};

const bool m_Registered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<SaveEssentials>();

} // namespace

} // namespace zeb::commands::trajectory
