/*
 * Goes to a time step by its number. After its checks, execute() moves no model itself but fires
 * COLLISION_TIMET_CHANGED, whose listeners do the rest. Pending detections finish before the
 * number is compared, so the steps they add count as well.
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using zeb::collision::Handler;

namespace zeb::commands::collision {

namespace {

/// What the collision window does when the user chooses a step there, for macros of that.
class ShowTimestep : public StepCommand
{
public:
    ShowTimestep()
        : StepCommand(new CommandDescriptor(QObject::tr("Shows a timestep, and puts the models where they stood in it"),
                                            "showtimestep"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<unsigned>("timestep", QObject::tr("The first one is 0")));
        getParameterSets() = {set};
    }

    void execute() override
    {
        unsigned number = 0;
        if (!readParameters(getSelectedParameterSet(), number))
            return refuse("Parameter failure");
        if (!prepareToChangeSteps())
            return;
        // The event passes the address of this variable, so its type is part of the agreement with
        // the listeners, and the address is valid only until execute() returns.
        const unsigned long step = number;
        // With 3 steps, 0 to 2 pass; with none, even 0 is refused.
        if (step >= Handler::getInstance()->getNumberOfTimeSteps())
            return refuse(QObject::tr("There is no timestep %1").arg(number));
        // The project stores it.
        if (step != Handler::getInstance()->getCurrentCollisionTimeT())
            zeb::scene::_GlobalScene()->setChanged(true);
        // Fired for the current step too; only the change mark above is spared then.
        fire(zeb::events::COLLISION_TIMET_CHANGED, &step);
    }
};

const bool isRegistered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ShowTimestep>();

} // namespace

} // namespace zeb::commands::collision
