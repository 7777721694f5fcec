// Focus, selection and selected points of the scene.

#include "kernel/log/logger.h"
#include "module_scene/handlelist.h"
#include "module_scene/scene.h"
#include "module_scene/sceneevents.h"

#include <cstdlib>

using zeb::log::Logger;
using zeb::main::Event;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

using SceneGuard = std::lock_guard<Scene>;
using ListGuard = std::lock_guard<std::mutex>;

// Logged as the source of each message below.
constexpr char LogSource[] = "module_scene/scene";

} // namespace

// Changes no member itself. It fires the event with the element as data, and only for an element
// that is focusable and still in the scene.
void Scene::setFocus(const SceneElement* element)
{
    if (!element) {
        Logger::log(1000, LogSource, __LINE__, __func__, nullptr, "Scene::setFocus: element is NULL");
        return;
    }
    if (!element->isFocusable()) {
        Logger::log(2000, LogSource, __LINE__, __func__, nullptr, "Scene::setFocus: Element '%s' is not focusable!",
                    element->getName().toUtf8().constData());
        return;
    }
    // The element's own flag and the scene's pointer must agree. An element whose flag is set
    // while another one is the focused node is announced again.
    const bool isFocusedAlready = element->isFocused() && element == m_FocusedNode.get();
    if (!isFocusedAlready && isExisting(element))
        fire(events::SCENE_ELEMENT_FOCUSED, element);
}

bool Scene::isElementSelected(const ZPointer<SceneElement>& element) const
{
    const ListGuard guard(m_ListMutex);
    return contains(m_SelectedElements, element.get());
}

// Takes the scene's lock before the list mutex. Callers may already hold the scene's lock, as
// elementsSelected does, but must not hold m_ListMutex.
void Scene::setFocusedNode(const ZPointer<SceneElement>& element, List selected)
{
    const SceneGuard guard(*this);
    // The old flag is cleared before the new one is set, so focusing the same element twice leaves
    // it focused.
    if (m_FocusedNode)
        m_FocusedNode->setFocused(false);
    m_FocusedNode = element;
    if (m_FocusedNode)
        m_FocusedNode->setFocused(true);
    const ListGuard listGuard(m_ListMutex);
    // The old list leaves in the parameter, which outlives both guards, so its handles are let go
    // when the list mutex is free again.
    m_SelectedElements.swap(selected);
}

// Makes the selection follow the focus: just this element, or nothing for null.
void Scene::adoptFocus(SceneElement* element)
{
    setFocusedNode(element, element ? List{element} : List());
    notify(0);
}

void Scene::elementFocused(const Event* event)
{
    auto* const element = static_cast<SceneElement*>(event->getData());
    // Focus set by another sender is stored first, so the test below sees the new node.
    if (event->getSender() != this)
        adoptFocus(element);
    // For a group, elementsSelected has stored focus and list before it fires. adoptFocus would
    // shrink that list to the group node alone.
    if (m_FocusedNode && m_FocusedNode == m_SelectionNode)
        return;
    if (m_SelectionNode)
        m_SelectionNode->clearChilds();
    adoptFocus(element);
}

// Focuses a single element itself, several through m_SelectionNode, and nothing for an empty list.
// For example, A, null, A, B becomes the selection A, B, with both as children of the focused
// group node.
void Scene::elementsSelected(const Event* event)
{
    List selected;
    for (const auto& element : *static_cast<const List*>(event->getData()))
        if (element && !contains(selected, element.get()))
            selected.push_back(element);

    ZPointer<SceneElement> focus;
    if (selected.size() == 1)
        focus = selected.front();
    else if (selected.size() > 1)
        focus = m_SelectionNode;
    {
        // Children, focus and list change under one lock. setFocusedNode takes it again, so the
        // scene's lock has to be recursive.
        const SceneGuard guard(*this);
        // The first test also covers a missing group node, since focus is null then.
        if (focus && focus == m_SelectionNode) {
            m_SelectionNode->clearChilds();
            for (const auto& element : selected)
                if (element != m_SelectionNode && element != m_Root)
                    m_SelectionNode->addChild(element, false);
        }
        setFocusedNode(focus, selected);
    }
    // Fired after the block above has released the scene, so handlers do not run under that lock.
    fire(events::SCENE_ELEMENT_FOCUSED, focus.get());
    notify(0);
}

/// Called when an element leaves the scene.
void Scene::dropFromSelection(SceneElement* element)
{
    {
        const ListGuard guard(m_ListMutex);
        takeOut(m_SelectedElements, element);
    }
    if (m_SelectionNode && contains(m_SelectionNode->getChilds(), element))
        m_SelectionNode->removeChild(element);

    // With A and B selected, the group keeps the focus when A leaves. When B leaves too the list
    // is empty, and the focus goes with it.
    const bool isGroupGone = m_FocusedNode == m_SelectionNode && m_SelectedElements.empty();
    if (!m_FocusedNode || (m_FocusedNode.get() != element && !isGroupGone))
        return;
    setFocusedNode({}, {});
    if (m_SelectionNode)
        m_SelectionNode->clearChilds();
    fire(events::SCENE_ELEMENT_FOCUSED);
}

// Draws random numbers until one is free. 0 is never handed out, because it stands for no mode.
unsigned int Scene::registerSelectionMode(const QString& command, SELECTIONCOMMANDTYPE type)
{
    unsigned int mode = 0;
    while (mode == 0 || m_SelectionModes.count(mode))
        mode = std::rand();
    m_SelectionModes[mode] = {command, type};
    return mode;
}

// 0 needs no registration and switches the mode off. An unknown number leaves the current mode as
// it is.
void Scene::switchSelectionMode(unsigned int mode)
{
    if (mode != 0 && !m_SelectionModes.count(mode)) {
        Logger::log(1000, LogSource, __LINE__, __func__, nullptr, "Selection mode is not registered!");
        return;
    }
    m_SelectionMode = mode;
}

// Gives default values when no mode is active.
Scene::sSelectionInfos Scene::getCurrentSelectionMode() const
{
    const auto found = m_SelectionModes.find(m_SelectionMode);
    return found == m_SelectionModes.end() ? sSelectionInfos{} : found->second;
}

QString Scene::getCurrentSelectionCommand() const
{
    return getCurrentSelectionMode().command;
}

Scene::SELECTIONCOMMANDTYPE Scene::getCurrentSelectionType() const
{
    return getCurrentSelectionMode().type;
}

// Last step of each change to the points. Call it with the scene unlocked, as observers run from
// here.
void Scene::announcePoints(unsigned long event, const SelectedPoint* point)
{
    m_Changed = true;
    fire(event, point);
    notify(0);
}

// The local handle keeps the point alive while it is announced, even if an observer takes it out
// of the list again.
void Scene::addSelectedPoint(SelectedPoint* point)
{
    const ZPointer<SelectedPoint> handle(point);
    {
        const SceneGuard guard(*this);
        m_SelectedPoints.push_back(handle);
    }
    announcePoints(events::POINTS_SELECTED, point);
}

// The point is in scene coordinates, and its fourth component is ignored. Without an element it is
// tied to the root and moves with that.
void Scene::addSelectedPoint(const zeb::math::Vector4& point, SceneElement* element)
{
    SceneElement* const target = element ? element : m_Root.get();
    if (!target) {
        Logger::log(1000, LogSource, __LINE__, __func__, nullptr, "There is no element to add the available point.");
        return;
    }
    addSelectedPoint(new SelectedPoint(target, {point[0], point[1], point[2]}, SelectedPoint::NoFace));
}

// Points that go are kept until no lock is held: one that dies waits for its observers.

void Scene::removeSelectedPoint(SelectedPoint* point)
{
    PointList removed;
    {
        const SceneGuard guard(*this);
        removed = takeOut(m_SelectedPoints, point);
    }
    // The list above still holds the point, so the pointer in the event is valid for observers.
    announcePoints(events::POINTS_DESELECTED, point);
}

void Scene::removeSelectedPoint(unsigned int index)
{
    // The handle keeps the point between the two locks, as removeSelectedPoint locks anew. An
    // index past the end removes nothing.
    ZPointer<SelectedPoint> point;
    {
        const SceneGuard guard(*this);
        if (index < m_SelectedPoints.size())
            point = *std::next(m_SelectedPoints.begin(), index);
    }
    if (point)
        removeSelectedPoint(point.get());
    notify(0);
}

void Scene::clearSelectedPoints()
{
    PointList removed;
    {
        const SceneGuard guard(*this);
        removed.swap(m_SelectedPoints);
    }
    // Null as data means that all points went, not a single one.
    announcePoints(events::POINTS_DESELECTED, nullptr);
}

void Scene::replaceSelectedPoints(const PointList& points)
{
    // Copied first, because the argument may be m_SelectedPoints itself, which the next call
    // empties.
    const PointList replacement = points;
    clearSelectedPoints();
    {
        const SceneGuard guard(*this);
        m_SelectedPoints = replacement;
    }
    announcePoints(events::POINTS_REPLACED, nullptr);
}

} // namespace zeb::scene
