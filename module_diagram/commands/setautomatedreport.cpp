/*
 * Registers a command that exposes the stored switch AutomatedReports::AreOn as a parameter, with
 * 1 to activate and 0 to deactivate.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/modulediagram.h"

using namespace zeb::main;

namespace zeb::commands::diagram {

namespace {

/// Chooses whether every path is followed by a report.
class SetAutomatedReport : public StoredSettingsCommand
{
public:
    SetAutomatedReport()
        : StoredSettingsCommand(
              new CommandDescriptor("Activates or deactivates automated reports", "setautomatedreports"),
              QObject::tr("Trajectory"), 10, QObject::tr("Set automated reports"),
              QObject::tr("Automated collision reports"))
    {
        m_LogsRefusals = true;
        add(zeb::diagram::AutomatedReports::AreOn, "Activate/deactivate automated collision reports",
            "1(activate) 0(deactivate)");
    }
};

// The initialiser runs during static initialisation, so the command is registered without a call
// from elsewhere; the constant only gives that call a place.
const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<SetAutomatedReport>();

} // namespace

} // namespace zeb::commands::diagram
