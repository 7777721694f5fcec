/*
 * Offers the collision window as a toolbar entry with a shortcut. The command does not touch the
 * window itself: execute() fires OPEN_COLLISION_GUI and leaves the opening to the listeners of
 * that event. It takes no parameters and waits for no detection.
 */
#include "kernel/main/event/fire.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "showcollisionviewer";

/// Opens the collision window.
class ShowCollisionViewer : public Command, public Unrecorded
{
public:
    ShowCollisionViewer()
        : Command(new CommandDescriptor(QObject::tr("Shows the collision viewer"), CommandName),
                  createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Collision"), 90, CommandName,
                              QObject::tr("Collision viewer"), "showcollisiongui"))
    {
        m_ExecutionMode = Application;
        // Two strokes in a row: Ctrl+C, then Ctrl+V.
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Ctrl+C, Ctrl+V"));
    }

    void execute() override { fire(events::OPEN_COLLISION_GUI); }

private:
    // A member, so the greying lasts as long as the command.
    Greying m_Greying{*this, events::LOCK_COLLISIONTOOLS, events::UNLOCK_COLLISIONTOOLS};
};

const bool isRegistered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ShowCollisionViewer>();

} // namespace

} // namespace zeb::commands::collision
