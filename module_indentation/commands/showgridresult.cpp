/*
 * Moves the models to a chosen result of a grid job. The job is looked up by name or number, its
 * results are taken in sorted order, and the grid manager shows the one at the given place. Each
 * step that can fail reports why and ends the command before any model is moved.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/moduleindentation.h"
#include "module_scene/tree/scene.h"

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

/// What a double click on a result does, for macros of that.
class ShowGridResult : public Command
{
public:
    ShowGridResult()
        : Command(new CommandDescriptor(QObject::tr("Puts the models where a result of a gridjob has them"),
                                        "showgridresult"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<QString>("gridjob", QObject::tr("Its name or number, where the last one is 0")));
        set.addParameter(
            new Parameter<unsigned>("result", QObject::tr("Its place among the results, where the largest is 0")));
        getParameterSets() = {set};
    }

    // The parameters are read first, then the lock is tested, and only then is the manager asked,
    // so that the lookups work with values that were read successfully.
    void execute() override
    {
        QString name;
        unsigned place = 0;
        // In a macro, a move may stand right before it.
        zeb::commands::collision::prepareToReadSteps();
        if (!require(readParameters(getSelectedParameterSet(), name, place), "Parameter failure") ||
            !require(!zeb::scene::_GlobalScene()->isTransformLocked(),
                     "The models cannot be moved while a calculation is running"))
            return;
        GridManager& manager = *GridManager::getInstance();
        const JobPointer job = manager.findGridJob(name);
        if (!require(job != nullptr, "job not found"))
            return;
        // The sorted list is fetched once, so the range test and the access refer to the same
        // entries. With three results the places 0 to 2 are valid and 3 is refused; a job without
        // results refuses every place.
        const GridJob::Results results = job->getSortedResults();
        if (require(place < results.size(), "index not found"))
            manager.viewJobEntry(job, results[place]);
    }
};

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<ShowGridResult>();

} // namespace

} // namespace zeb::commands::indentation
