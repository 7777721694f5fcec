/*
 * Two toolbar commands switch the visibility of the two result drawings, and one base class does
 * the work for both. A drawing is looked up by its type name whenever it is needed, so no pointer
 * to it is kept. execute() changes the drawing but not the entry; the entry follows through the
 * scene's events, and so it also stays right when something else shows, hides, adds or removes the
 * drawing.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/resultpaths.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::main;
using namespace zeb::scene::trajectory;
using zeb::scene::_GlobalScene;

namespace zeb::commands::trajectory {

namespace {

/// Hides or shows the drawing of one result. Its entry is offered while there is one, and checked while that is hidden.
class HideResultPath : public Command
{
public:
    // The constructor registers this object as a listener, so it has to be taken off again, or a
    // later event would reach a destroyed object.
    ~HideResultPath() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override
    {
        if (const auto drawing = _GlobalScene()->getFirstSceneElementByType(m_Look.typeName)) {
            drawing->setVisible(!drawing->isVisible());
            // The drawing is not stored, but whether it is shown is.
            _GlobalScene()->setChanged(true);
        }
    }

protected:
    // The two commands below fill this by position from a brace list, so a new order of the fields
    // has to be carried over to them.
    struct Look
    {
        const char* name;
        QString typeName;
        QString hides;
        QString shows;
        int position;
        const char* icon;
        const char* shortcut;
    };

    explicit HideResultPath(const Look& look)
        : Command(new CommandDescriptor(look.hides, look.name),
                  new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"), look.position,
                                           look.name, look.hides, new QIcon(look.icon)))
        , m_Look(look)
    {
        m_ExecutionMode = Application;
        getEntry().setShortcut(QKeySequence(look.shortcut));
        getEntry().getQAction()->setCheckable(true);
        // Disabled until elementChanged() finds a drawing in the scene.
        disableCommand(true);
        using namespace zeb::events;
        for (const auto event : {SCENE_ELEMENT_ADDED, SCENE_ELEMENT_REMOVED, SCENE_ELEMENT_SHOWN, SCENE_ELEMENT_HIDDEN})
            listen(this, event, &HideResultPath::elementChanged);
    }

private:
    CommandGUIDescriptor& getEntry() { return *getCommandGUIDescriptors().front(); }

    void elementChanged(const Event* event)
    {
        // The cast is unchecked, so an event added to the list in the constructor has to carry a
        // SceneElement or null as its data.
        const auto* const element = static_cast<const zeb::scene::SceneElement*>(event->getData());
        if (!element || element->getTypeName() != m_Look.typeName)
            return;
        // The event merely tells that a drawing of this type is concerned; the state is read from
        // the scene. If that has none, the entry is disabled, unchecked and given back the text
        // for hiding.
        const auto drawing = _GlobalScene()->getFirstSceneElementByType(m_Look.typeName);
        const bool isHidden = drawing && !drawing->isVisible();
        disableCommand(!drawing);
        getEntry().setChecked(isHidden);
        getEntry().setText(isHidden ? m_Look.shows : m_Look.hides);
    }

    // Kept beyond construction because the type name and both texts are needed at later events.
    const Look m_Look;
};

struct HideSceneTrajectoryPath : HideResultPath
{
    HideSceneTrajectoryPath()
        : HideResultPath({"hidescenetrajectorypath", SceneTrajectoryPath::TypeName,
                          QObject::tr("Hides trajectory path"), QObject::tr("Shows trajectory path"), 27,
                          ":/module_trajectory/image/hidetrajectorypath.png", "Ctrl+P, Ctrl+H"})
    {
    }
};

// Concerns SceneTriangleTrajectoryPath, the drawing of the result, and not SceneTrianglePath,
// which holds the triangles laid out by the user.
struct HideSceneTrianglePath : HideResultPath
{
    HideSceneTrianglePath()
        : HideResultPath({"hideadvancedscenetrajectorypath", SceneTriangleTrajectoryPath::TypeName,
                          QObject::tr("Hides advanced trajectory path"), QObject::tr("Shows advanced trajectory path"),
                          28, ":/module_trajectory/image/hidetrianglepath.png", ""})
    {
    }
};

using Factory = zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory;
// The second command is registered only if the first registration returned true.
const bool isRegistered =
    Factory::registerCommand<HideSceneTrajectoryPath>() && Factory::registerCommand<HideSceneTrianglePath>();

} // namespace

} // namespace zeb::commands::trajectory
