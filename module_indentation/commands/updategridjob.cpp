/*
 * Adds the command that has a grid job compute the areas of its results again; finding the job is
 * left to the base class.
 */
#include "module_indentation/commands/gridjobcommand.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation;

namespace zeb::commands::indentation {

namespace {

/// "update" below the results of a job.
class UpdateGridJob : public GridJobCommand
{
public:
    UpdateGridJob()
        : GridJobCommand(QObject::tr("Computes the areas of a gridjob's results anew"), "updategridjob")
    {
    }

protected:
    // The job is used without a test, so it must not be null.
    void execute(const JobPointer& job) override { job->updateResults(); }
};

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<UpdateGridJob>();

} // namespace

} // namespace zeb::commands::indentation
