/*
 * Stores the choice between metric and imperial lengths and passes it on to the shared
 * MeasureSystem. The constructor describes the field, and store() extends that of the base class
 * by the step that makes the choice take effect.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_scene/modulescene.h"
#include "module_scene/scenesettings.h"
#include "module_scene/tree/measuresystem.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

// The values are part of the command's interface: calls pass them as numbers, and the description
// of the parameter names them.
enum System { Imperial = 0, Metric = 1 };

/// Chooses whether lengths are shown in millimetres or in inches.
class SetMeasureSystem : public StoredSettingsCommand
{
public:
    SetMeasureSystem()
        : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Sets the measure system"), "measuresystem"),
                                QObject::tr("Project"), 10, QObject::tr("The shown measure system"),
                                QObject::tr("Measure system"))
    {
        auto& system = addAs<int>(zeb::scene::settings::MetricSystem, "system", "metric=1,imperial=0");
        system.showChoices({{QObject::tr("Metric system"), Metric}, {QObject::tr("Imperial system"), Imperial}});
        // An int admits more than the two choices; a call with 2, for example, is refused with
        // this message.
        system.refuseUnless([](int entered) { return entered == Metric || entered == Imperial; },
                            QObject::tr("Only 1(metric) or 0(imperial) are valid inputs"));
    }

private:
    bool store() override
    {
        // Has to run first, because the line below reads the new value back from the setting.
        StoredSettingsCommand::store();
        // Before others hear of the change, and measure.
        zeb::util::MeasureSystem::getInstance()->setMetric(zeb::scene::settings::MetricSystem.read());
        return true;
    }
};

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetMeasureSystem>();

} // namespace

} // namespace zeb::commands::scene
