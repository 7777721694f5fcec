#include "kernel/main/command/storedsettingscommand.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;
using namespace zeb::collision::settings;

namespace zeb::commands::collision {

namespace {

/// Whether new groups continue those of the step before, and what their faces must share.
class SetCalculatePredecessor : public StoredSettingsCommand
{
public:
    SetCalculatePredecessor()
        : StoredSettingsCommand(
              new CommandDescriptor(QObject::tr("Set collisiongroup settings"), "setcollisiongroupsettings"),
              QObject::tr("Collision"), 80, QObject::tr("Collision groups settings"), QObject::tr("Collision groups"))
    {
        add(CalculatePredecessors, "Calculate predecessor", "0=false, 1=true");
        add(UseFaceAdjacency, "Use face adjacency", "0=false, 1=true");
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
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetCalculatePredecessor>();

} // namespace

} // namespace zeb::commands::collision
