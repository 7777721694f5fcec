/*
 * Hides or shows the contact displays below the focused scene element, and keeps the command's
 * enabled state and check mark in line with the scene. Both execute() and showState() look the
 * displays up anew through findDisplays(), so no visibility is remembered here. A change of focus
 * and the events for shown or hidden elements all lead to showState().
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/elements/scenecollision.h"
#include "module_collision/modulecollision.h"
#include "module_scene/commands/scenecommand.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <algorithm>

using namespace zeb::main;
using zeb::scene::SceneElement;
using zeb::scene::collision::SceneCollision;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "hidecollision";

CommandGUIDescriptor* createHideEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position)
{
    return createEntry(flag, group, position, CommandName, QObject::tr("Hides collision"), CommandName);
}

bool isTrajectoryGroup(const SceneElement* element)
{
    return element && element->getTypeName() == "Trajectorygroup";
}

/// The elements that draw the contacts of a model, or of all models of a trajectory group.
SceneElement::List findDisplays(const SceneElement* element)
{
    // A multiple selection yields no displays, so execute() refuses it and showState() disables
    // the entries.
    if (!element || element->getTypeName() == zeb::scene::MultipleElementsSelection::TypeName)
        return {};
    return element->findAllChildsOfType(SceneCollision::TypeName, isTrajectoryGroup(element));
}

bool areAllHidden(const SceneElement::List& displays)
{
    // An empty list counts as hidden too, so callers that care must test for emptiness themselves.
    return std::none_of(displays.begin(), displays.end(), [](const auto& display) { return display->isVisible(); });
}

/// Hides or shows the contacts of the focused element. Its entries are checked while they are hidden.
class HideCollision : public zeb::commands::scene::SceneCommand
{
public:
    HideCollision()
        : SceneCommand(new CommandDescriptor(QObject::tr("Hides collision"), CommandName),
                       createHideEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"), 25))
    {
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Ctrl+C, Ctrl+H"));
        getCommandGUIDescriptors().push_back(createHideEntry(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 5));
        setCheckable(true);
        // Stays disabled until a change of focus or a visibility event calls showState().
        disableCommand(true);
        listen(this, zeb::events::SCENE_ELEMENT_SHOWN, &HideCollision::visibilityChanged);
        listen(this, zeb::events::SCENE_ELEMENT_HIDDEN, &HideCollision::visibilityChanged);
    }

    // The listeners registered in the constructor point to this object, so they must go when it
    // does.
    ~HideCollision() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override
    {
        const SceneElement::List displays = findDisplays(getFocusedElement().get());
        // One visible display is enough to hide them all: with two hidden and one visible, show is
        // false and all three end up hidden. The next run then shows all three.
        const bool show = areAllHidden(displays);
        for (const auto& display : displays)
            display->setVisible(show);
        if (displays.empty())
            refuse(QObject::tr("Select one model, or one group of models, to hide or show its contacts"));
        else
            zeb::scene::_GlobalScene()->setChanged(true);
        // The click has changed the mark already, whatever came of it.
        showState();
    }

private:
    void focusChanged() override { showState(); }

    void visibilityChanged(const Event* event)
    {
        // The events come for elements of other types as well. Null data also fails the cast and
        // is ignored.
        if (dynamic_cast<const SceneCollision*>(static_cast<const SceneElement*>(event->getData())))
            showState();
    }

    void showState()
    {
        const auto focused = getFocusedElement();
        const SceneElement::List displays = findDisplays(focused.get());
        // A trajectory group is offered even while it has no displays; execute() then answers with
        // the refusal.
        const bool isOffered = !displays.empty() || isTrajectoryGroup(focused.get());
        disableCommand(!isOffered);
        setChecked(isOffered && areAllHidden(displays));
    }
};

const bool isRegistered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<HideCollision>();

} // namespace

} // namespace zeb::commands::collision
