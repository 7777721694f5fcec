#include "kernel/main/command/command.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

/// What "update" below a job's results does, for macros of that.
class UpdateGridJob : public Command
{
public:
    UpdateGridJob()
        : Command(new CommandDescriptor(QObject::tr("Computes the areas of a gridjob's results anew"), "updategridjob"))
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
        if (const JobPointer job = GridManager::getInstance()->findGridJob(name);
            require(job != nullptr, "job not found"))
            job->updateResults();
    }
};

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<UpdateGridJob>();

} // namespace

} // namespace zeb::commands::indentation
