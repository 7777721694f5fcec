// Focus, selection and selected points of the scene.

#include "kernel/log/warn.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/handlelist.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <cstdlib>
#include <set>

using zeb::log::logError;
using zeb::log::warn;
using zeb::main::Event;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

using SceneGuard = std::lock_guard<Scene>;

} // namespace

// Only announces the focus; elementFocused() does the change. While the group of selected elements
// has the focus, that method ignores the scene's own event, and the group keeps it.
void Scene::setFocus(const SceneElement* element)
{
    if (!element)
        return logError("Scene::setFocus: element is NULL");
    if (!element->isFocusable())
        return warn(QString("Scene::setFocus: Element '%1' is not focusable!").arg(element->getName()));
    // Locked before the checks, so that the element cannot leave the scene between isExisting()
    // and the event.
    const SceneGuard guard(*this);
    const bool isFocusedAlready = element->isFocused() && element == getFocusedNode().get();
    if (!isFocusedAlready && isExisting(element))
        fire(events::SCENE_ELEMENT_FOCUSED, element);
}

ZPointer<SceneElement> Scene::getFocusedNode() const
{
    return m_Selection.with([](const Selection& selection) { return selection.focus; });
}

Scene::List Scene::getSelectedElements() const
{
    return m_Selection.get().elements;
}

bool Scene::isElementSelected(const ZPointer<SceneElement>& element) const
{
    return m_Selection.with([&](const Selection& selection) { return contains(selection.elements, element.get()); });
}

// The selection changes, and is announced, only while the scene is locked. So an element that another
// thread has just removed cannot get into it, and listeners hear of changes in their order.

/// Grandchildren that came with an element are in the tree without being listed.
bool Scene::isInTree(const SceneElement* element) const
{
    const ZPointer<SceneElement> root = getRootNode();
    return element && (isExisting(element) || (root && root->hasAsChild(element, true)));
}

void Scene::setSelection(const ZPointer<SceneElement>& focus, const List& selected)
{
    // Focus and list are swapped in one step, and the flags on the elements follow. The old flag
    // is cleared before the new one is set: if the same element keeps the focus, it must end up as
    // focused.
    const Selection former = m_Selection.exchange({focus, selected});
    if (former.focus)
        former.focus->setFocused(false);
    if (focus)
        focus->setFocused(true);
}

// Without a selection node nothing happens. An empty list empties the group. The cast relies on
// the selection node being a MultipleElementsSelection.
void Scene::setGroup(const List& members)
{
    if (const auto group = getSelectionNode())
        static_cast<MultipleElementsSelection&>(*group).setMembers(members);
}

void Scene::elementFocused(const Event* event)
{
    // The other scene is locked now: two scenes would wait for each other.
    if (isFromOtherScene(event))
        return;
    auto* const element = static_cast<SceneElement*>(event->getData());
    const SceneGuard guard(*this);
    const ZPointer<SceneElement> group = getSelectionNode();
    // What the scene tells itself does not take the focus from the group.
    if (event->getSender() == this && group && getFocusedNode() == group)
        return;
    // An element outside the tree counts as none, which clears focus and selection.
    const ZPointer<SceneElement> focus = isInTree(element) ? element : nullptr;
    // A single focused element replaces a multiple selection, so the group must let go of its
    // members. When the group itself gets the focus, they stay.
    if (focus != group)
        setGroup({});
    setSelection(focus, focus ? List{focus} : List());
    notify(0);
}

void Scene::elementsSelected(const Event* event)
{
    const SceneGuard guard(*this);
    List selected;
    std::set<const SceneElement*> seen;
    // Keeps the order of the list but drops duplicates and elements outside the tree: A, B, A, X
    // with X outside becomes A, B.
    for (const auto& element : *static_cast<const List*>(event->getData()))
        if (isInTree(element.get()) && seen.insert(element.get()).second)
            selected.push_back(element);

    ZPointer<SceneElement> focus;
    // One element takes the focus itself, while several leave it to the group that stands for
    // them. With none, the focus stays null.
    if (selected.size() == 1) {
        focus = selected.front();
    } else if (selected.size() > 1) {
        focus = getSelectionNode();
        setGroup(selected);
    }
    // Must come before the event. elementFocused() then finds the group already focused and
    // returns; otherwise it would replace the whole list by the group alone. For one element or
    // none, it is that method that empties the group.
    setSelection(focus, selected);
    fire(events::SCENE_ELEMENT_FOCUSED, focus.get());
    notify(0);
}

/// Called when an element leaves the scene.
void Scene::dropFromSelection(SceneElement* element)
{
    const ZPointer<SceneElement> group = getSelectionNode();
    if (group && group->hasAsChild(element, false))
        group->removeChild(element);
    // Panels and commands may have been told to focus it while the group kept the focus here.
    else if (group && element != group.get() && element->isFocusable() && getFocusedNode() == group)
        fire(events::SCENE_ELEMENT_FOCUSED, group.get());
    const bool losesFocus = m_Selection.with([&](Selection& selection) {
        takeOut(selection.elements, element);
        // The group loses the focus only with its last member. With A and B selected, removing A
        // leaves B in the list and the focus on the group; removing B as well empties the list,
        // and the focus goes.
        const bool isGroupGone = group && selection.focus == group && selection.elements.empty();
        return isGroupGone || selection.focus.get() == element;
    });
    if (!losesFocus)
        return;
    // Done outside the with() call above, because setSelection() goes to m_Selection again.
    // Selection and group are empty before listeners hear that nothing has the focus.
    setSelection({}, {});
    setGroup({});
    fire(events::SCENE_ELEMENT_FOCUSED);
}

unsigned int Scene::registerSelectionMode(const QString& command, SELECTIONCOMMANDTYPE type)
{
    return m_SelectionModes.with([&](SelectionModes& modes) {
        unsigned int mode = 0;
        // 0 is kept for "no mode", so it is drawn again, as is a number in use: with 17
        // registered, the draws 0, 17, 42 give 42. Search and entry share one with() call, so that
        // no other registration comes between them.
        while (mode == 0 || modes.registered.count(mode))
            mode = std::rand();
        modes.registered[mode] = {command, type};
        return mode;
    });
}

void Scene::switchSelectionMode(unsigned int mode)
{
    // 0 passes without being registered and switches the mode off. An unknown number leaves the
    // current mode in place.
    if (mode != 0 && !m_SelectionModes.get().registered.count(mode))
        return logError("Selection mode is not registered!");
    m_SelectionModes.with([mode](SelectionModes& modes) { modes.current = mode; });
}

Scene::sSelectionInfos Scene::getCurrentSelectionMode() const
{
    return m_SelectionModes.with([](const SelectionModes& modes) {
        const auto found = modes.registered.find(modes.current);
        // Mode 0 is never registered, so it ends here with default values, as long as no mode is
        // chosen.
        return found == modes.registered.end() ? sSelectionInfos{} : found->second;
    });
}

QString Scene::getCurrentSelectionCommand() const
{
    return getCurrentSelectionMode().command;
}

Scene::SELECTIONCOMMANDTYPE Scene::getCurrentSelectionType() const
{
    return getCurrentSelectionMode().type;
}

void Scene::announcePoints(unsigned long event, const SelectedPoint* point)
{
    // Set before the event, so that listeners already find the scene marked as changed.
    m_Changed = true;
    fire(event, point);
    notify(0);
}

void Scene::addSelectedPoint(SelectedPoint* point)
{
    const ZPointer<SelectedPoint> handle(point);
    m_SelectedPoints.with([&handle](PointList& points) { points.push_back(handle); });
    announcePoints(events::POINTS_SELECTED, point);
}

void Scene::addSelectedPoint(const zeb::math::Vector4& point, SceneElement* element)
{
    const ZPointer<SceneElement> root = getRootNode();
    // Without an element the point belongs to the root. The coordinates are passed on as given,
    // without w and without conversion to the target's place.
    SceneElement* const target = element ? element : root.get();
    if (!target)
        return logError("There is no element to add the available point.");
    addSelectedPoint(new SelectedPoint(target, {point[0], point[1], point[2]}, SelectedPoint::NoFace));
}

void Scene::removeSelectedPoint(SelectedPoint* point)
{
    // Keeps the point for the listeners.
    const PointList removed = m_SelectedPoints.with([point](PointList& points) { return takeOut(points, point); });
    announcePoints(events::POINTS_DESELECTED, point);
}

void Scene::removeSelectedPoint(unsigned int index)
{
    // Works on a copy of the list, so the iterator stays valid while the point is taken out of the
    // real one. An index past the end removes nothing.
    if (const PointList points = getSelectedPoints(); index < points.size())
        removeSelectedPoint(std::next(points.begin(), index)->get());
    notify(0);
}

void Scene::clearSelectedPoints()
{
    // The old points stay in this list until the listeners have been told.
    const PointList removed = m_SelectedPoints.exchange({});
    announcePoints(events::POINTS_DESELECTED, nullptr);
}

void Scene::replaceSelectedPoints(const PointList& points)
{
    // Listeners get two events: POINTS_DESELECTED with null while the list is empty, then
    // POINTS_REPLACED once the new points are in place.
    clearSelectedPoints();
    m_SelectedPoints = points;
    announcePoints(events::POINTS_REPLACED, nullptr);
}

} // namespace zeb::scene
