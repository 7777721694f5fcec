#include "module_collision/commands/stepcommand.h"
#include "module_indentation/commands/gridjobcommand.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation;

namespace zeb::commands::indentation {

namespace {

/// "Delete" in the list of jobs.
class DeleteGridJob : public GridJobCommand
{
public:
    DeleteGridJob()
        : GridJobCommand(QObject::tr("Deletes a gridjob with its results"), "deletegridjob")
    {
    }

protected:
    void execute(const JobPointer& job) override
    {
        // The time step of a result that is in view goes too, unless a move has added others.
        zeb::commands::collision::prepareToReadSteps();
        GridManager::getInstance()->deleteGridJob(job);
    }
};

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<DeleteGridJob>();

} // namespace

} // namespace zeb::commands::indentation
