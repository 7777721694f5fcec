/*
 * Adds a menu entry whose command makes a new report editor on each run and shows it as a
 * document.
 */
#include "kernel/main/command/command.h"
#include "module_diagram/commands/menuentry.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/modulediagram.h"

using namespace zeb::main;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "createdocument";

/// Opens a further editor, on an empty report.
class CreateDocument : public Command
{
public:
    CreateDocument()
        : Command(new CommandDescriptor("Creates a new document", Name),
                  createMenuEntry(Name, 20, QObject::tr("Document"), "document", "Ctrl+D, Ctrl+D"))
    {
        m_ExecutionMode = Application;
    }

    // The editor is made with new and not kept here, so it is not tied to the end of the command.
    void execute() override { (new zeb::diagram::report::gui::ReportEditor(QString()))->showAsDocument(); }
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<CreateDocument>();

} // namespace

} // namespace zeb::commands::diagram
