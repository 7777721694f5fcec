/*
 * Registers the command and toolbar button for the dock panel that lists the grid jobs; the
 * behaviour comes from the base class.
 */
#include "kernel/main/command/dockcommand.h"
#include "module_indentation/gui/gridjobspanel.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

// Shared by the descriptor and the toolbar entry, so that the two cannot drift apart.
constexpr char Name[] = "showgridjobs";

/// Shows or hides the list of grid jobs.
class ShowGridJobs : public DockCommand
{
public:
    // The panel is built along with the command, so whatever its constructor uses must exist by
    // then.
    ShowGridJobs()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows all calculated gridjobs"), Name),
                      createToolBarEntry(QObject::tr("Indentation"), 0, Name, QObject::tr("Gridjobs"),
                                         ":/module_indentation/image/gridjobs.png"),
                      QObject::tr("Gridjobs"), Qt::BottomDockWidgetArea, new zeb::gui::indentation::GridJobsPanel)
    {
    }
};

const bool isRegistered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<ShowGridJobs>();

} // namespace

} // namespace zeb::commands::indentation
