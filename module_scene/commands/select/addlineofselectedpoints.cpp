/*
 * Adds a line through the selected points to the scene and then clears the selection. The command
 * is available while at least two points are selected and the scene's structure is not locked.
 * Events about either condition update one of two flags, and change() derives the command's state
 * from both together.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <mutex>

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::scene {

/// Turns the selected points into a line through them.
class AddLineOfSelectedPoints : public Command
{
public:
    static constexpr char CommandName[] = "addlineofselectedpoints";

    AddLineOfSelectedPoints()
        : Command(new CommandDescriptor(QObject::tr("Adds a line of the selected points to the scene"), CommandName),
                  new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Drawing"), 10, CommandName,
                                           QObject::tr("Add line"), new QIcon(":/module_scene/image/addline.png")))
    {
        using namespace zeb::events;
        m_ExecutionMode = Application;
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Ctrl+N, Ctrl+L"));
        // Matches the initial flags: no two points are known of until the first event about
        // points.
        disableCommand(true);
        // One handler serves all three, because it counts the scene's points afresh and takes
        // nothing from the event.
        for (const unsigned long event : {POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED})
            listen(this, event, &AddLineOfSelectedPoints::selectedPointsChanged);
        // The event's data tells whether the lock is now held, so one handler can serve both.
        for (const unsigned long event : {SCENE_STRUCTURE_LOCKED, SCENE_STRUCTURE_UNLOCKED})
            listen(this, event, &AddLineOfSelectedPoints::structureLockChanged);
    }

    ~AddLineOfSelectedPoints() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override
    {
        const auto scene = _GlobalScene();
        // A copy of the list, so the line and the message speak of the same points.
        const Scene::PointList points = scene->getSelectedPoints();
        // Counted again rather than taken from m_HasTwoPoints. A refusal leaves the selection as
        // it was.
        if (points.size() < 2)
            return refuse(QObject::tr("Couldn't add a line. Please selected at least two points."));
        const zeb::util::ZPointer<LinesSceneElement> line(new LinesSceneElement);
        line->setPoints(points);
        scene->addElement(line.get());
        Overseer::getOutputConsole()->appendText(QObject::tr("Added a line with %1 points").arg(points.size()));
        // Comes last, so that the points are given up only after the line has been added.
        scene->clearSelectedPoints();
    }

private:
    void selectedPointsChanged(const Event*)
    {
        change(m_HasTwoPoints, _GlobalScene()->getSelectedPoints().size() >= 2);
    }

    void structureLockChanged(const Event* event)
    {
        change(m_StructureLocked, *static_cast<const bool*>(event->getData()));
    }

    /// Points and locks are announced on different threads.
    void change(bool& condition, bool value)
    {
        // Covers the call below as well as the flags; otherwise a thread with an older state could
        // set the command last.
        const std::lock_guard lock(m_Mutex);
        condition = value;
        // Two points chosen under the lock leave the command disabled, as m_StructureLocked is
        // still true; the unlock event then enables it without another event about points.
        disableCommand(m_StructureLocked || !m_HasTwoPoints);
    }

    // Guards the two flags below.
    std::mutex m_Mutex;
    bool m_StructureLocked = false;
    bool m_HasTwoPoints = false;
};

namespace {

// Registers the command while static objects are initialised; the variable just gives the call a
// place to run.
const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<AddLineOfSelectedPoints>();

} // namespace

} // namespace zeb::commands::scene
