#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "module_collision/commands/usersettingscommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

constexpr char PercentKey[] = "settings/realtimecollisionpoints";

/// Whether moves that end in contact are refused, and how many of the vertices are tested for that.
class SetRealTimeCollision : public UserSettingsCommand
{
public:
    SetRealTimeCollision()
        : UserSettingsCommand(new CommandDescriptor(QObject::tr("Sets the realtime collision"), "setrealtimecollision"),
                              90, QObject::tr("Realtime collision settings"), QObject::tr("Realtime collison test"))
    {
        addSwitch("settings/realtimecollision", "Activate realtime collision", true);
        addSetting(PercentKey, new Parameter<int>("% of Points to use", "x = 1-100", QString(), true, &m_Sliders),
                   zebSettings()->value(PercentKey, 50).toInt());
    }

private:
    SliderParameterPanelFactory m_Sliders{1, 100, 1};
};

const bool m_Registered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetRealTimeCollision>();

} // namespace

} // namespace zeb::commands::collision
