/*
 * Mirrors the scene's models and collision units in the Handler, driven by scene and project
 * events. An element that comes is registered with the Handler and then with the chosen algorithm,
 * and a model also gets its groups and a drawing child; when it goes, these are undone and
 * listeners are told. While a project loads, single additions are ignored, and the whole scene is
 * taken in one pass at the end. Such changes end in a reset of the algorithm and of the real-time
 * detector.
 */
#include "module_collision/scenetracker.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/detectiontrigger.h"
#include "module_collision/elements/scenecollision.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/gui/steploss.h"
#include "module_collision/handler.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::scene::collision::SceneCollision;

namespace zeb::collision {

namespace {

constexpr char VisibleKey[] = "scenecollision-visible";

bool takesPart(const QString& type)
{
    return type == SceneVCGModel::TypeName || CollisionTypes::getInstance()->getAdditionalCollisionTypes().count(type);
}

ElementHandle findDrawingOf(const SceneElement& model)
{
    return model.findFirstChildOfType(SceneCollision::TypeName, false);
}

/// A unit of several models leaves the steps as they are when it comes, but not when it goes.
bool dropsSteps(const SceneChange& change)
{
    // Agrees with sceneElementAdded(), which removes the steps for a model only.
    return change.kind == SceneChange::Added ? change.concerns(SceneVCGModel::TypeName)
                                             : std::any_of(change.types.begin(), change.types.end(), &takesPart);
}

CollisionHandler* getAlgorithm()
{
    return CollisionTypes::getInstance()->getChoosenHandler();
}

} // namespace

SceneTracker::SceneTracker(Handler& handler, DetectionTrigger& trigger)
    : m_Handler(handler)
    , m_Trigger(trigger)
    , m_Losses(10, [](const SceneChange& change) {
        return dropsSteps(change) ? zeb::gui::collision::describeSteps() : QString();
    })
{
    listen(this, events::SCENE_ELEMENT_ADDED, &SceneTracker::sceneElementAdded);
    listen(this, events::SCENE_ELEMENT_REMOVED, &SceneTracker::sceneElementRemoved);
    listen(this, events::SCENE_ELEMENTS_REPARENTED, &SceneTracker::sceneElementReparented);
    listen(this, events::PROJECT_OPENED, &SceneTracker::projectOpened);
    listen(this, events::PROJECT_LOADED, &SceneTracker::projectLoaded);
    listen(this, events::PROJECT_NEW, &SceneTracker::projectNew);
}

SceneTracker::~SceneTracker()
{
    // Comes first, so that the removal of the drawings below does not call back into this object.
    EventManager::unregisterAllEventFunctionsOf(this);
    for (const ElementHandle& element : m_Handler.getSceneElements())
        cleanUpAllFor(element);
}

bool SceneTracker::areContactsVisible(const SceneElement& model)
{
    const ElementHandle drawing = findDrawingOf(model);
    return !drawing || drawing->isVisible();
}

void SceneTracker::setContactsVisible(SceneElement& model, bool visible)
{
    // Without a drawing, the wish waits in the model's custom data until
    // createCollisionObjectsFor() makes one and hands it over.
    if (const ElementHandle drawing = findDrawingOf(model))
        drawing->setVisible(visible);
    else
        model.setCustomData(VisibleKey, visible);
}

void SceneTracker::watch(const ElementHandle& element)
{
    m_Handler.addElement(element);
    if (CollisionHandler* const algorithm = getAlgorithm())
        algorithm->sceneElementAdded(element, &m_Handler);
    if (auto* const model = dynamic_cast<SceneVCGModel*>(element.get()))
        createCollisionObjectsFor(model);
}

void SceneTracker::createCollisionObjectsFor(SceneVCGModel* model)
{
    // For a model that came by sceneElementAdded() this is the second addModel(), so a repeated
    // call has to give the groups that are there.
    const CollisionGroupsPtr groups = m_Handler.addModel(model);
    if (findDrawingOf(*model))
        return;
    const ElementHandle drawing =
        new SceneCollision(groups.get(), model, "Collision information for " + model->getName());
    // Without a stored wish the variant has another type, and the drawing keeps its default
    // visibility.
    if (const QVariant visible = model->getCustomData(VisibleKey); visible.type() == QVariant::Bool)
        drawing->setVisible(visible.toBool());
    // From here on the drawing holds the visibility; a wish left behind would go stale.
    model->removeCustomData(VisibleKey);
    model->addChild(drawing, true);
    _GlobalScene()->addElement(drawing.get());
}

void SceneTracker::cleanUpAllFor(const ElementHandle& element)
{
    m_Handler.removeElement(element);
    m_Trigger.forget(element);
    // Listeners find the steps of the other models gone already.
    const CollisionGroupsPtr groups = m_Handler.findCollisionGroups(element.get());
    // The groups were looked up before this, because afterwards the lookup would not find them,
    // and the event still has to name them.
    m_Handler.removeModel(element.get());
    if (groups)
        fire(events::COLLISIONGROUPS_REMOVED, nullptr, groups.get());
    if (CollisionHandler* const algorithm = getAlgorithm())
        algorithm->sceneElementRemoved(element);
    if (findDrawingOf(*element))
        _GlobalScene()->removeElementSubNodesOfType(element.get(), SceneCollision::TypeName);
}

void SceneTracker::sceneElementAdded(const Event* event)
{
    const ElementHandle element = static_cast<SceneElement*>(event->getData());
    if (m_IsProjectLoading || !takesPart(element->getTypeName()))
        return;
    // Units of several models skip this block and leave the steps alone. The lock covers only the
    // block, so watch() and the table update run without it.
    if (const auto* const model = dynamic_cast<const SceneVCGModel*>(element.get())) {
        const std::unique_lock lock(m_Handler.getGuiDeleteLock());
        m_Handler.addModel(model);
        m_Handler.removeAllSteps();
        // A new project changes the setting without an event, and its first model comes before its first step.
        m_Handler.followCollisionDistance();
    }
    watch(element);
    announceElements();
}

void SceneTracker::sceneElementRemoved(const Event* event)
{
    const ElementHandle element = static_cast<SceneElement*>(event->getData());
    // Elements that were not taken in, such as the drawings, fail both tests and are ignored.
    if (!m_Handler.isWatched(element.get()) && !m_Handler.findCollisionGroups(element.get()))
        return;
    cleanUpAllFor(element);
    announceElements();
}

void SceneTracker::announceElements()
{
    m_Handler.forgetDroppedSteps();
    if (m_Handler.isCollisionGuiAvailable())
        m_Handler.getCollisionGui()->fillTable();
    sceneElementReparented(nullptr);
}

void SceneTracker::sceneElementReparented(const Event*)
{
    if (CollisionHandler* const algorithm = getAlgorithm())
        algorithm->reset();
    m_Trigger.getRealTimeDetector().reset();
}

void SceneTracker::projectOpened(const Event*)
{
    m_Trigger.waitForRuns();
    // From here sceneElementAdded() ignores what the loader puts in, until projectLoaded() clears
    // the flag.
    m_IsProjectLoading = true;
}

void SceneTracker::projectLoaded(const Event*)
{
    {
        const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
        for (const ElementHandle& element : _GlobalScene()->getElementList())
            if (takesPart(element->getTypeName()))
                watch(element);
        m_Handler.fillUpSteps();
        // Cleared while the scene is still locked: an element added between the loop and this line
        // would otherwise be missed by both the loop and sceneElementAdded().
        m_IsProjectLoading = false;
    }
    sceneElementReparented(nullptr);
    m_Handler.showCurrentStep();
    m_Handler.completeStepInView();
}

/// Also the end of a project that could not be loaded.
void SceneTracker::projectNew(const Event* event)
{
    // Loading empties the scene next. Runs that this dropped would draw no hues, and later colours would vary.
    m_Trigger.waitForRuns();
    m_Handler.resetLooks();
    // The flag still stands when loading ended without projectLoaded(). Taking in what the scene
    // holds clears it; otherwise later additions would go on being ignored.
    if (m_IsProjectLoading)
        projectLoaded(event);
}

} // namespace zeb::collision
