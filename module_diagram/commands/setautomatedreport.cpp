#include "kernel/log/warn.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/modulediagram.h"

using namespace zeb::main;
using zeb::diagram::AutomatedReports;
using zeb::log::warn;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "setautomatedreports";

/// Chooses whether every path is followed by a report.
class SetAutomatedReport : public SettingsCommand
{
public:
    SetAutomatedReport()
        : SettingsCommand(new CommandDescriptor("Activates or deactivates automated reports", Name),
                          QObject::tr("Trajectory"), 10, QObject::tr("Set automated reports"))
    {
        mp_IsOn->setDefaultParameterForDefaultGUI(QString::number(AutomatedReports::areOn()));
        ParameterSet set(0, QObject::tr("Automated collision reports"));
        set.addParameter(mp_IsOn);
        getParameterSets() = {set};
    }

    void execute() override
    {
        bool isOn = false;
        if (!readParameters(mp_SelectedParameterSet, isOn))
            return warn("Parameter failure");
        zebSettings()->setValue(AutomatedReports::Key, isOn);
        mp_IsOn->setDefaultParameterForDefaultGUI(QString::number(isOn));
        notifySettingsChanged();
    }

private:
    AbstractParameter* const mp_IsOn =
        new Parameter<bool>("Activate/deactivate automated collision reports", "1(activate) 0(deactivate)");
};

const bool m_Registered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<SetAutomatedReport>();

} // namespace

} // namespace zeb::commands::diagram
