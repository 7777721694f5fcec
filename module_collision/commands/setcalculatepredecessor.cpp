#include "module_collision/commands/usersettingscommand.h"
#include "module_collision/modulecollision.h"

namespace zeb::commands::collision {

namespace {

/// Whether new groups continue those of the step before, and what their faces must share.
class SetCalculatePredecessor : public UserSettingsCommand
{
public:
    SetCalculatePredecessor()
        : UserSettingsCommand(
              new zeb::main::CommandDescriptor(QObject::tr("Set collisiongroup settings"), "setcollisiongroupsettings"),
              80, QObject::tr("Collision groups settings"), QObject::tr("Collision groups"))
    {
        addSwitch("settings/collisiongroupspredecessor", "Calculate predecessor", true);
        addSwitch("settings/collisiongroupsfaceadjacency", "Use face adjacency", false);
    }
};

const bool m_Registered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetCalculatePredecessor>();

} // namespace

} // namespace zeb::commands::collision
