/*
 * Switches the detection after moves on and off, from the toolbar or from a script. A click does
 * not pass its state directly: it is turned into a command text with the new state as argument,
 * which comes back to execute(). That takes the state from the argument or else from the button,
 * publishes it, and sets button and tooltip to what the listeners have left of it.
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "activatecollision";

/// Switches the detection that follows every move. Without an argument it publishes the state of its button.
class ActivateCollision : public Command
{
public:
    ActivateCollision()
        : Command(new CommandDescriptor(QObject::tr("Activates or deactivates the collision calculation"), CommandName),
                  createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Collision"), 110, CommandName,
                              QObject::tr("Activate collision calculation"), "docollision"))
    {
        m_ExecutionMode = Application;
        ParameterSet withState(WithState, QString());
        withState.addParameter(new Parameter<bool>("active", QObject::tr("0=off, 1=on")));
        getParameterSets() = {ParameterSet(OfButton, QString()), withState};
        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        // A sequence of two strokes: Ctrl+C, then Ctrl+A.
        entry->setShortcut(QKeySequence("Ctrl+C, Ctrl+A"));
        entry->getQAction()->setCheckable(true);
        // The click has toggled the button. A macro needs its state, since it may find the button in another one.
        entry->setGUIOpenFunction([](const QAction* action, CommandGUIDescriptor*) {
            // A click on a button that was off gives "activatecollision(1)", as the action is
            // toggled before this runs.
            Overseer::executeNativeCommand(QString("%1(%2)").arg(CommandName).arg(action->isChecked()));
        });
    }

    void execute() override
    {
        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        // The button's state stands unless the set with an argument was selected; then
        // readParameters() overwrites it.
        bool isActive = entry->isChecked();
        if (getSelectedID() == WithState && !readParameters(getSelectedParameterSet(), isActive))
            return refuse("Parameter failure");
        // Listeners get the address of the local variable and can write to it, hence the second
        // look at its value below.
        fire(zeb::events::COLLISION_ACTIVATION_CHANGED, &isActive);
        // A listener may have changed it.
        entry->setChecked(isActive);

        // The tip names what the next click will do, so it is the opposite of the present state.
        const QString tip = isActive ? QObject::tr("Deactivate collision calculation (%1)")
                                     : QObject::tr("Activate collision calculation (%1)");
        entry->getQAction()->setToolTip(tip.arg(entry->getQAction()->shortcut().toString()));
    }

private:
    enum Set { OfButton = 0, WithState = 1 };
};

const bool isRegistered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ActivateCollision>();

} // namespace

} // namespace zeb::commands::collision
