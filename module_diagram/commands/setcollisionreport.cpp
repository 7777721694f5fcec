/*
 * Registers a menu command that runs the report wizard as a modal dialog and writes its result to
 * the stored ReportTemplate setting.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/gui/reportwizard.h"
#include "module_diagram/modulediagram.h"

using namespace zeb::main;

namespace zeb::commands::diagram {

namespace {

// Shared by the command descriptor and the menu entry, which have to name the same command.
constexpr char Name[] = "setcollisionreport";

/// Replaces the report template by what the user puts together in the wizard.
class SetCollisionReport : public Command, public Unrecorded
{
public:
    SetCollisionReport()
        : Command(new CommandDescriptor(QObject::tr("Shows the collision report wizard"), Name),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Tools"), 95, Name,
                                           QObject::tr("Report Wizard"),
                                           new QIcon(zeb::diagram::getIcon("report_wizard"))))
    {
        m_ExecutionMode = Application;
    }

    void execute() override
    {
        zeb::gui::diagram::ReportWizard wizard;
        // exec() blocks until the wizard closes. Cancelling leaves the stored template as it was;
        // after acceptance the wizard still exists on the stack and can be asked for its template.
        if (wizard.exec() == QDialog::Accepted)
            zeb::diagram::DiagramHandler::ReportTemplate.write(wizard.getTemplate());
    }
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<SetCollisionReport>();

} // namespace

} // namespace zeb::commands::diagram
