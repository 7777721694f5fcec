/*
 * Removes the selected faces from the contact groups of some or all time steps. execute() settles
 * the range and makes sure that there is a selection before anything is changed;
 * deleteSelectedFaces() then does the work in three passes under one exclusive lock. The scene is
 * marked as changed and the views are told after that lock has been released.
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/tree/scene.h"

using namespace zeb::collision;
using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "deletefacesfromtimesteps";

/// Takes the selected faces out of the groups of all time steps, or of a range of them. Emptied groups go.
class DeleteFacesFromTimesteps : public StepCommand
{
public:
    DeleteFacesFromTimesteps()
        : StepCommand(
              new CommandDescriptor(QObject::tr("Deletes selected faces from timesteps if available"), CommandName),
              createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Collision"), 105, CommandName,
                          QObject::tr("Delete selected faces from timesteps"), "deleteselectedfacesfromtimesteps"))
    {
        m_ExecutionMode = Ordered;
        ParameterSet range(Range, QObject::tr("Delete timestep range"));
        // Both ends belong to the range, so 3 and 3 means one step.
        range.addParameter(new Parameter<int>("from", QObject::tr("Delete from index (inclusive)")));
        range.addParameter(new Parameter<int>("to", QObject::tr("Delete to index (inclusive)")));
        getParameterSets() = {ParameterSet(All, QObject::tr("Delete all faces from timesteps")), range};
    }

    void execute() override
    {
        if (!prepareToChangeSteps() || !requireModels())
            return;
        // These values serve the set All: the range starts at step 0 and ends far beyond the last
        // step. The edits called below must therefore accept a last index for which there is no
        // step.
        int from = 0;
        int to = std::numeric_limits<int>::max();
        if (getSelectedID() == Range) {
            const bool areNumbers = readParameters(getSelectedParameterSet(), from, to);
            if (const QString fault = areNumbers ? findFaultOfRange(from, to) : "Parameter failure"; !fault.isEmpty())
                return refuse(fault);
        }
        // Asked before the lock is taken, so a call without a selection neither marks the scene as
        // changed nor fires the event.
        if (!hasSelectedFaces())
            return refuse(QObject::tr("No face is selected"));
        deleteSelectedFaces(from, to);
        zeb::scene::_GlobalScene()->setChanged(true);
        fire(events::COLLISION_APPEARANCE_CHANGED);
    }

private:
    enum Set { All = 0, Range = 1 };

    static bool hasSelectedFaces()
    {
        const CollisionGroupsMap models = Handler::getInstance()->getCollisionGroups();
        return std::any_of(models.begin(), models.end(),
                           [](const auto& model) { return model.second->getSceneElement()->isFaceSelected(); });
    }

    // The passes depend on their order. Faces must be gone before it shows which groups are empty,
    // and the empty groups must be gone before the predecessors are calculated, or these could
    // still refer to them.
    void deleteSelectedFaces(unsigned long first, unsigned long last)
    {
        updateProcessed(-1);
        // Held through all passes, so that whoever takes this lock does not meet emptied groups or
        // outdated predecessors.
        const std::unique_lock deleting(Handler::getInstance()->getGuiDeleteLock());
        const CollisionGroupsMap models = Handler::getInstance()->getCollisionGroups();

        updateText(QObject::tr("removing faces"));
        std::vector<CollisionGroupsPtr> withSelection;
        for (const auto& [model, groups] : models) {
            if (const FaceSet faces = edits::getSelectedFaces(*groups); !faces.empty()) {
                edits::removeFacesFromSteps(*groups, first, last, faces);
                withSelection.push_back(groups);
            }
        }
        updateText(QObject::tr("cleaning up groups"));
        // Models without selected faces are left out here, so groups that were already empty in
        // them stay.
        for (const CollisionGroupsPtr& groups : withSelection)
            edits::deleteEmptyGroups(*groups, first, last);
        updateText(QObject::tr("recalculating predecessors"));
        // This pass runs over all models, including those that lost no face.
        for (const auto& [model, groups] : models)
            groups->reCalculatePredecessors();
    }
};

const bool isRegistered = ModuleCollision::ModuleCollisionFactory::registerCommand<DeleteFacesFromTimesteps>();

} // namespace

} // namespace zeb::commands::collision
