/*
 * Switches the visibility of the selected element, or of several at once, and keeps the menu entry
 * in step with it. Toggling reads the state from the elements themselves; the entry's text, check
 * mark and availability follow from the element that showState() is given.
 */
#include "module_scene/commands/element/hidesceneelement.h"

#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <map>

using namespace zeb::scene;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<HideSceneElement>();

bool isGroup(const SceneElement& element)
{
    return element.getTypeName() == MultipleElementsSelection::TypeName;
}

} // namespace

const char* const HideSceneElement::CommandName = "hidesceneelement";
const QString HideSceneElement::HideText = QObject::tr("Hides a scene element");
const QString HideSceneElement::ShowText = QObject::tr("Shows a scene element");
const QString HideSceneElement::UnknownText = QObject::tr("Toggle visibility");

HideSceneElement::HideSceneElement()
    : ToggleCommand({CommandName, HideText, "hide", "H", 20, 0, zeb::events::SCENE_ELEMENT_SHOWN,
                     zeb::events::SCENE_ELEMENT_HIDDEN})
{
}

// For a group the current selection of the scene counts, not the element that was passed.
void HideSceneElement::toggle(SceneElement& element)
{
    if (!isGroup(element)) {
        element.setVisible(!element.isVisible());
        return;
    }
    // A group takes its members along: it goes before those that are selected too, and they by the state they had.
    std::multimap<int, std::pair<zeb::util::ZPointer<SceneElement>, bool>> wasVisible;
    // All states are read before the first one changes. The map sorts by depth, so elements nearer
    // to the root come first. With A visible and B hidden, A ends hidden and B shown, whatever a
    // group above them did in between.
    for (const auto& member : _GlobalScene()->getSelectedElements())
        wasVisible.insert({getDepth(*member), {member, member->isVisible()}});
    for (const auto& [depth, state] : wasVisible)
        state.first->setVisible(!state.second);
}

void HideSceneElement::showState(const SceneElement* element)
{
    // The members of a group may differ, so it gets the neutral text and no check mark. Without an
    // element the command is disabled.
    const bool isUndecided = element && isGroup(*element);
    const bool isHidden = element && !isUndecided && !element->isVisible();
    disableCommand(!element);
    setChecked(isHidden);
    updateText(isUndecided ? UnknownText : isHidden ? ShowText : HideText);
}

} // namespace zeb::commands::scene
