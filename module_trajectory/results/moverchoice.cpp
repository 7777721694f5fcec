/*
 * Keeps the result supplied with a moving element by reacting to events of the scene and the
 * result. When models or groups come or go, or the points change, followResult takes the first
 * that is still in the scene: the result's own element, the one remembered in m_Last, or else the
 * first candidate. A new path point can put the focused element in its place. Both ways end in
 * choose, which updates the memory together with the result.
 */
#include "module_trajectory/results/moverchoice.h"

#include "kernel/main/event/listen.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenepath.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

TrajectoryInfo& getResult()
{
    return *TrajectoryHandler::getInstance()->getTrajectoryInfo();
}

bool isInScene(const ElementHandle& element)
{
    return element && _GlobalScene()->isExisting(element.get());
}

} // namespace

MoverChoice::MoverChoice()
{
    listen(this, events::SCENE_ELEMENT_ADDED, &MoverChoice::elementCameOrWent);
    listen(this, events::SCENE_ELEMENT_REMOVED, &MoverChoice::elementCameOrWent);
    listen(this, events::SCENE_ELEMENT_ADDED, &MoverChoice::pointAdded);
    listen(this, events::POINTS_CHANGED, &MoverChoice::followResult);
}

MoverChoice::~MoverChoice()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

SceneElement::List MoverChoice::getCandidates()
{
    SceneElement::List candidates = _GlobalScene()->getSceneElementsOfType(SceneTrajectoryGroup::TypeName);
    candidates.reverse();
    candidates.splice(candidates.end(), _GlobalScene()->getSceneElementsOfType(SceneVCGModel::TypeName));
    return candidates;
}

void MoverChoice::choose(const ElementHandle& element)
{
    // Held weakly, so the memory does not keep a removed element alive; null clears it.
    m_Last = element ? element->getWeakHandle() : SceneElement::WeakHandle();
    getResult().setSceneElement(element.get());
}

void MoverChoice::elementCameOrWent(const Event* event)
{
    if (zeb::scene::trajectory::isModelOrGroup(*static_cast<const SceneElement*>(event->getData())))
        followResult(event);
}

/// A model of a group cannot move alone.
void MoverChoice::pointAdded(const Event* event)
{
    const auto& point = *static_cast<const SceneElement*>(event->getData());
    const ElementHandle focused = _GlobalScene()->getFocusedNode();
    // The centres must be equal: a point at (5, 0, 0) selects a focused model centred there, but
    // not one centred at (5, 0, 1).
    if (point.getTypeName() == zeb::scene::trajectory::ScenePathPoint::TypeName && focused &&
        zeb::scene::trajectory::isModelOrGroup(*focused) && focused->getCenter() == point.getCenter() &&
        !focused->findFirstParentOfType(SceneTrajectoryGroup::TypeName))
        choose(focused);
}

void MoverChoice::followResult(const Event*)
{
    // The remembered element counts only when the result has none or its own has left the scene.
    for (const ElementHandle& element : {getResult().getSceneElement(), m_Last.get().lock()})
        if (isInScene(element))
            return choose(element);
    const SceneElement::List candidates = getCandidates();
    choose(candidates.empty() ? nullptr : candidates.front());
}

} // namespace zeb::trajectory
