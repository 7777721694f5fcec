#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/measuresystem.h"

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "measuresystem";
constexpr char Key[] = "settings/metricsystem";
enum System { Imperial = 0, Metric = 1 };

QString getSystemName(bool isMetric)
{
    return isMetric ? QObject::tr("Metric system") : QObject::tr("Imperial system");
}

} // namespace

/// Chooses whether lengths are shown in millimetres or in inches.
class SetMeasureSystem : public SettingsCommand
{
public:
    SetMeasureSystem()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the measure system"), Name), QObject::tr("Project"),
                          10, QObject::tr("The shown measure system"))
    {
        mp_System->setDefaultParameterForDefaultGUI(getSystemName(zebSettings()->value(Key, true).toBool()));
        ParameterSet set(0, QObject::tr("Measure system"));
        set.addParameter(mp_System);
        getParameterSets() = {set};
    }

    void execute() override
    {
        int system = Metric;
        if (!readParameter(mp_SelectedParameterSet, 0, system)) {
            refuse(QObject::tr("Parameter failure"));
            return;
        }
        if (system != Metric && system != Imperial) {
            refuse(QObject::tr("Only 1(metric) or 0(imperial) are valid inputs"));
            return;
        }
        zebSettings()->setValue(Key, system);
        mp_System->setDefaultParameterForDefaultGUI(getSystemName(system == Metric));
        zeb::util::MeasureSystem::getInstance()->setMetric(system == Metric);
        notifySettingsChanged();
    }

private:
    const std::map<QString, int> m_SystemNames{{getSystemName(true), Metric}, {getSystemName(false), Imperial}};
    ComboBoxParameterPanelFactory m_SystemPanelFactory{m_SystemNames};
    AbstractParameter* const mp_System =
        new Parameter<int>("system", "metric=1,imperial=0", QString(), true, &m_SystemPanelFactory);
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetMeasureSystem>();

} // namespace

} // namespace zeb::commands::scene
