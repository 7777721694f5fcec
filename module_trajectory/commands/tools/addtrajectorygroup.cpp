/*
 * Creates a trajectory group and moves the selected elements that may change their parent into it.
 * What this costs is worked out by findLosses(), once for the question before the start and again
 * for the announcement when the command runs. fill() then changes the tree under a lock, and the
 * events that select the group and report the new parents follow after it.
 */
#include "kernel/main/event/fire.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/startbyhand.h"
#include "module_history/historyhandler.h"
#include "module_scene/gui/lossquestion.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/commands/tools/addingcommand.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::scene::trajectory::SceneTrajectoryGroup;
using zeb::scene::trajectory::SceneTrianglePath;

namespace zeb::commands::trajectory {

namespace {

constexpr char CommandName[] = "addtrajectorygroup";

/// Binds the selected elements into a new group.
class AddTrajectoryGroup : public AddingCommand, public StartQuestion
{
public:
    AddTrajectoryGroup()
        : AddingCommand(new CommandDescriptor(QObject::tr("Adds selected elements to a trajectory group"), CommandName),
                        new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 100, CommandName,
                                                 QObject::tr("Create trajectory group"),
                                                 new QIcon(":/module_trajectory/image/code-class.png")))
    {
    }

    bool mayStart(const QString&) override { return zeb::gui::confirmLosses(getEntry().getNameOnGUI(), findLosses()); }

    void execute() override
    {
        // Stands until the method returns, and so covers the change of the tree as well as the
        // events after it.
        const CalculationBarrier barrier(CalculationBarrier::Stop);
        // Has to come before fill(), which removes the very paths that findLosses() looks for.
        zeb::gui::announceLosses(findLosses());
        // A list of one, because the selection event is given the address of a list.
        const SceneElement::List group{new SceneTrajectoryGroup};
        // The lock is local to fill() and is released when that returns, so the events below are
        // fired without it.
        fill(*_GlobalScene(), *group.front());
        fire(events::SCENE_ELEMENTS_SELECTION, &group);
        fire(events::SCENE_ELEMENTS_REPARENTED);
    }

private:
    static SceneElement::List findMembers()
    {
        SceneElement::List members = _GlobalScene()->getSelectedElements();
        // std::remove_if keeps the order of the remaining elements, so they enter the group in the
        // order of the selection.
        members.erase(std::remove_if(members.begin(), members.end(),
                                     [](const auto& element) { return !element->isReparentable(); }),
                      members.end());
        return members;
    }

    /// The triangles that the user has laid out for a single model go when that becomes a member. Savepoints were made
    /// for other units, unless the group stays empty.
    static QStringList findLosses()
    {
        const SceneElement::List members = findMembers();
        // With no members the group is created empty, which costs nothing.
        if (members.empty())
            return {};
        QStringList losses = zeb::scene::findLosses({SceneChange::Added, {SceneTrajectoryGroup::TypeName}});
        // The paths are put in front of the general losses, the last one foremost: members with
        // the paths a and b give 'b', 'a' and then the rest.
        for (const auto& element : members)
            if (const auto path = element->findFirstChildOfType(SceneTrianglePath::TypeName, false))
                losses.prepend(QString("'%1'").arg(path->getName()));
        return losses;
    }

    static void fill(Scene& scene, SceneElement& group)
    {
        const SceneLocker lock(&scene, SceneLocker::LOCK_STRUCTURE);
        const SceneElement::List members = findMembers();
        // Done before the first change to the tree, and by the same condition on which
        // findLosses() bases its list.
        if (!members.empty())
            zeb::history::HistoryHandler::getInstance()->clearSavepoints();
        // The group enters the scene before its members do, and also when there are none.
        scene.addElement(&group);
        for (const auto& element : members) {
            // It may have gone with the path of an element before it.
            if (!scene.isExisting(element.get()))
                continue;
            // The path has to go while the element is still outside, or it would move into the
            // group along with it.
            scene.removeElementSubNodesOfType(element.get(), SceneTrianglePath::TypeName);
            group.addChild(element, true);
        }
    }
};

const bool isRegistered =
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<AddTrajectoryGroup>();

} // namespace

} // namespace zeb::commands::trajectory
