#include "kernel/main/event/fire.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "activatecollision";

/// Publishes the state of its button, which a click has toggled before. Its string toggles nothing.
class ActivateCollision : public Command
{
public:
    ActivateCollision()
        : Command(new CommandDescriptor(QObject::tr("Activates or deactivates the collision calculation"), CommandName),
                  createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Collision"), 110, CommandName,
                              QObject::tr("Activate collision calculation"), "docollision"))
    {
        m_ExecutionMode = Application;
        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        entry->setShortcut(QKeySequence("Ctrl+C, Ctrl+A"));
        entry->getQAction()->setCheckable(true);
    }

    void execute() override
    {
        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        bool isActive = entry->isChecked();
        fire(zeb::events::COLLISION_ACTIVATION_CHANGED, &isActive);
        // A listener may have changed it.
        entry->setChecked(isActive);

        const QString tip = isActive ? QObject::tr("Deactivate collision calculation (%1)")
                                     : QObject::tr("Activate collision calculation (%1)");
        entry->getQAction()->setToolTip(tip.arg(entry->getQAction()->shortcut().toString()));
    }
};

const bool m_Registered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ActivateCollision>();

} // namespace

} // namespace zeb::commands::collision
