#include "kernel/main/command/command.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

/// What "Delete" in the list of jobs does, for macros of that.
class DeleteGridJob : public Command
{
public:
    DeleteGridJob()
        : Command(new CommandDescriptor(QObject::tr("Deletes a gridjob with its results"), "deletegridjob"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<QString>("gridjob", QObject::tr("Its name or number, where the last one is 0")));
        getParameterSets() = {set};
    }

    void execute() override
    {
        QString name;
        if (!require(readParameters(getSelectedParameterSet(), name), "Parameter failure"))
            return;
        // The time step of a result that is in view goes too, unless a move has added others.
        zeb::commands::collision::prepareToReadSteps();
        GridManager& manager = *GridManager::getInstance();
        if (const JobPointer job = manager.findGridJob(name); require(job != nullptr, "job not found"))
            manager.deleteGridJob(job);
    }
};

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<DeleteGridJob>();

} // namespace

} // namespace zeb::commands::indentation
