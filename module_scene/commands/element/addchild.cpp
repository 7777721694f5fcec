/*
 * Moves named elements below another element of the scene tree. The command looks up the new
 * parent and gives up when it is missing or cannot have children; then each name is handled on its
 * own, so one that cannot be moved costs a warning and the others still go. Observers and
 * listeners hear of it once, after the last move.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

/// An element cannot go below itself.
bool canMove(const SceneElement& element, const SceneElement& parent)
{
    // An element without a parent has nothing to be taken from, and moveElement() relies on that
    // check. Below one of its own descendants an element would form a ring cut off from the tree.
    return element.isReparentable() && element.getParentSceneElement() && &element != &parent &&
           !element.hasAsChild(&parent, true);
}

void moveElement(const QString& name, SceneElement& parent)
{
    const auto element = _GlobalScene()->getSceneElement(name);
    if (!element) {
        warn(QString("Element not found '%1'").arg(name));
    } else if (!canMove(*element, parent)) {
        warn(QString("Couldn't move element '%1' to '%2'").arg(element->getName(), parent.getName()));
    } else {
        // Taken from the old parent before the new one gets it, so it does not hang in two places.
        element->getParentSceneElement()->removeChild(element);
        parent.addChild(element, true);
        // An element that is not saved leaves the project as it was.
        if (element->isSerializable())
            _GlobalScene()->setChanged(true);
    }
}

} // namespace

/// Hangs elements below another one.
class AddChild : public Command
{
public:
    AddChild()
        : Command(new CommandDescriptor("Selects the scene elements to add to another scene element", "addchild"))
    {
        m_ExecutionMode = Application;
        ParameterSet set(1, "Add mutiple scene elements as childs");
        set.addParameter(new Parameter<QString>("parent", "the parent sceneelement name"));
        set.addParameter(new Parameter<std::vector<QString>>("names", "the names of the sceneelements to add"));
        getParameterSets() = {set};
    }

    void execute() override
    {
        QString parentName;
        std::vector<QString> names;
        if (getSelectedID() != 1 || !readParameters(getSelectedParameterSet(), parentName, names))
            return warn("Parameter failure");
        const auto parent = _GlobalScene()->getSceneElement(parentName);
        if (!parent)
            return refuse(QObject::tr("Element not found '%1'").arg(parentName));
        // Tested after the parent, so a wrong parent is reported first.
        if (names.empty())
            return refuse(QObject::tr("No element was named to be moved to '%1'").arg(parentName));
        if (!parent->isAParentNode())
            return warn(QObject::tr("Target Element is not a parent node!"));
        for (const QString& name : names)
            moveElement(name, *parent);
        _GlobalScene()->informObservers(nullptr);
        fire(zeb::events::SCENE_ELEMENTS_REPARENTED);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<AddChild>();

} // namespace

} // namespace zeb::commands::scene
