#include "kernel/main/command/storedsettingscommand.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;
using namespace zeb::collision::settings;

namespace zeb::commands::collision {

namespace {

/// Whether moves that end in contact are refused, and how many of the vertices are tested for that.
class SetRealTimeCollision : public StoredSettingsCommand
{
public:
    SetRealTimeCollision()
        : StoredSettingsCommand(
              new CommandDescriptor(QObject::tr("Sets the realtime collision"), "setrealtimecollision"),
              QObject::tr("Collision"), 90, QObject::tr("Realtime collision settings"),
              QObject::tr("Realtime collison test"))
    {
        add(RealTimeTest, "Activate realtime collision", "0=false, 1=true");
        auto& percent = add(RealTimePoints, "% of Points to use", "x = 1-100");
        percent.showSlider(1, 100);
        percent.refuseUnless([](int value) { return value > 0; },
                             QObject::tr("At least 1 % of the points must be tested"));
    }

private:
    bool store() override
    {
        // Moves that came before are detected with the settings that held for them.
        prepareToReadSteps();
        return StoredSettingsCommand::store();
    }
};

const bool isRegistered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetRealTimeCollision>();

} // namespace

} // namespace zeb::commands::collision
