/*
 * Turns the current face selection into a new last time step of each model. The steps are appended
 * under the exclusive lock; afterwards, with the lock released, the selections are cleared and the
 * Handler brings its step up to date.
 */
#include "module_collision/commands/stepcommand.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/tree/scene.h"

using namespace zeb::collision;
using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

/// Returns the models that got the step.
CollisionGroupsMap appendSelectedFaces()
{
    const std::unique_lock changing(Handler::getInstance()->getGuiDeleteLock());
    const CollisionGroupsMap models = Handler::getInstance()->getCollisionGroups();
    for (const auto& [model, groups] : models) {
        // The faces have to be added between start and finish. A model without selected faces goes
        // through the same calls, so it is given a step as well.
        groups->startNewCollisionForTimeT();
        for (const auto* face : edits::getSelectedFaces(*groups))
            groups->addNewCollisonFace(face);
        groups->finishNewCollisionForTimeT();
        // The new step is the last one: with 4 steps now present, it has index 3.
        groups->outdate(groups->getCollisionTimes() - 1);
    }
    return models;
}

/// Gives every model one more time step, whose contacts are its selected faces.
class CreateTimestepFromSelection : public Command
{
public:
    CreateTimestepFromSelection()
        : Command(new CommandDescriptor(QObject::tr("Creates a new timestep from the selection"),
                                        "createtimestepfromselection"))
    {
        m_ExecutionMode = Ordered;
    }

    void execute() override
    {
        if (!prepareToChangeSteps())
            return;
        for (const auto& [model, groups] : appendSelectedFaces()) {
            // Clearing has to wait until here, because the selection was the source of the new
            // step.
            groups->getSceneElement()->clearFaceSelection();
            zeb::scene::_GlobalScene()->setChanged(true);
        }
        Handler::getInstance()->syncTimeT();
    }
};

const bool isRegistered = ModuleCollision::ModuleCollisionFactory::registerCommand<CreateTimestepFromSelection>();

} // namespace

} // namespace zeb::commands::collision
