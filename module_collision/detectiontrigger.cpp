/*
 * Decides when a collision detection runs and keeps count of the runs. Start and finish events of
 * transforms collect the movers and the arrangement before the move; once no transform is open,
 * detectCollision() builds a request and hands a command to a pool, and an observer calls
 * closeRun() at its end. Before a move, transformStarting() may refuse it after a real-time test.
 * Each run is announced by a pair of events, through which the trigger itself locks and unlocks
 * the scene's transforms.
 */
#include "module_collision/detectiontrigger.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/detectcollision.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using zeb::commands::collision::DetectCollision;
using zeb::log::warn;
using zeb::scene::MultipleElementsSelection;
using zeb::scene::SceneElement;
using zeb::scene::SceneLocker;

namespace zeb::collision {

namespace {

constexpr char Pool[] = "DetectCollision";

SceneElement* senderOf(const Event* event)
{
    return static_cast<SceneElement*>(event->getSender());
}

void announceRun(bool isRunning)
{
    // This is the address of a parameter, so a listener has to read the value during the call and
    // must not keep the pointer.
    fire(events::DETECT_COLLISION, &isRunning);
}

/// A model that was moved within its unit stands for all of it.
ElementHandle findUnitOf(const ElementHandle& mover, const GroupBindingMap& byUnit)
{
    const auto found = std::find_if(byUnit.begin(), byUnit.end(),
                                    [&mover](const auto& unit) { return unit.second->count(mover) > 0; });
    // A mover that no unit contains comes back unchanged. This covers a multiple selection, whose
    // members DetectionRequest resolves itself.
    return found == byUnit.end() ? mover : found->first;
}

bool isModel(const ElementHandle& element)
{
    return element->getTypeName() == scene::SceneVCGModel::TypeName;
}

ElementSet findModels(const ElementSet& elements)
{
    ElementSet models;
    std::copy_if(elements.begin(), elements.end(), std::inserter(models, models.end()), &isModel);
    return models;
}

/// To be held while it is read where all stand: a model that is just arriving has no place yet, and the others may
/// still have that of the former scale. Not during a detection, which others would wait for.
std::optional<SceneLocker> lockScene()
{
    // The optional lets a caller release the lock early with reset(), before the costly part
    // begins.
    return std::optional<SceneLocker>(std::in_place, scene::_GlobalScene().get(), SceneLocker::LOCK_SCENE);
}

} // namespace

/// Closes a run however it ends, also when it was refused.
class DetectionTrigger::RunObserver : public zeb::util::ZObserver
{
public:
    explicit RunObserver(DetectionTrigger& trigger)
        : m_Trigger(trigger)
    {
    }

    void update(void*, void* future) override
    {
        // Detaching comes first because the object ends its own life here; nothing may use a
        // member after the deletion.
        static_cast<Future*>(future)->detachObserver(this);
        m_Trigger.closeRun();
        delete this;
    }

private:
    DetectionTrigger& m_Trigger;
};

DetectionTrigger::DetectionTrigger(Handler& handler)
    : m_Handler(handler)
{
    // A pool of one thread, so that detections run one after another.
    Overseer::getCommandProcessor()->installThreadPool(Pool, 1);
    Overseer::getCommandProcessor()->registerCommandForPool(DetectCollision::CommandName, Pool);
    listen(this, events::SCENE_ELEMENT_TRANSFORM_START, &DetectionTrigger::transformStart);
    listen(this, events::SCENE_ELEMENT_TRANSFORM_STARTING, &DetectionTrigger::transformStarting);
    listen(this, events::SCENE_ELEMENT_TRANSFORM_FINISHED, &DetectionTrigger::transformFinished);
    listen(this, events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_START, &DetectionTrigger::multipleTransformStart);
    listen(this, events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH, &DetectionTrigger::multipleTransformFinish);
    listen(this, events::DETECT_COLLISION, &DetectionTrigger::detectCollisionEvent);
    listen(this, events::ALLTIMESTEPS_DELETED, &DetectionTrigger::timestepsDeleted);
}

DetectionTrigger::~DetectionTrigger()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

void DetectionTrigger::forget(const ElementHandle& element)
{
    m_Moves.with([&element](Moves& moves) {
        moves.open.erase(element);
        moves.started.erase(element);
        // With nothing open, no finish will collect the started elements. Left in place, they
        // would count as movers of the next transform.
        if (moves.open.empty())
            moves.started.clear();
    });
}

void DetectionTrigger::transformStart(const Event* event)
{
    SceneElement* const element = senderOf(event);
    // Asked under the lock, so that an element that is leaving is either not taken or forgotten afterwards.
    const bool wasOpen = m_Moves.with([&](Moves& moves) {
        if (!m_Handler.isWatched(element))
            return false;
        // Taken only for the first open transform, so that overlapping transforms share the
        // arrangement from before all of them.
        if (moves.open.empty())
            moves.before = getArrangement();
        moves.started.insert(element);
        return !moves.open.insert(element).second;
    });
    if (wasOpen)
        warn(QString("Transform for '%1' was started twice or more times").arg(element->getName()));
}

void DetectionTrigger::transformFinished(const Event* event)
{
    if (!m_Handler.isWatched(senderOf(event)))
        return;
    const ElementHandle element = senderOf(event);
    const auto* const initiator = static_cast<const SceneElement*>(event->getData());
    if (initiator && (initiator->isModifier() || initiator->getTypeName() == MultipleElementsSelection::TypeName))
        return;

    ElementSet movers;
    std::optional<Arrangement> before;
    const bool wasOpen = m_Moves.with([&](Moves& moves) {
        const bool isErased = moves.open.erase(element) > 0;
        // Overlapping transforms lead to one detection. If A and B start and A finishes, B is
        // still open and the movers stay empty; when B finishes, A and B are handed over together
        // with the arrangement before.
        if (moves.open.empty()) {
            movers.swap(moves.started);
            before.swap(moves.before);
        }
        return isErased;
    });
    if (!wasOpen)
        return warn(QString("Called without start on (%1)!").arg(element->getName()));
    if (!movers.empty())
        detectCollision(movers, before);
}

void DetectionTrigger::multipleTransformStart(const Event*)
{
    m_Moves.with([this](Moves& moves) { moves.beforeSelection = getArrangement(); });
}

void DetectionTrigger::multipleTransformFinish(const Event* event)
{
    if (CollisionHandler* const algorithm = CollisionTypes::getInstance()->getChoosenHandler())
        algorithm->reset();
    std::optional<Arrangement> before;
    // Swapping empties the stored arrangement, so it serves one finish only. A finish without a
    // start passes none, which detectCollision() treats like a move that changed nothing.
    m_Moves.with([&before](Moves& moves) { before.swap(moves.beforeSelection); });
    detectCollision({senderOf(event)}, before);
}

void DetectionTrigger::transformStarting(const Event* event)
{
    SceneElement* const element = senderOf(event);
    if (!m_Handler.getRealTimeActivation())
        return;
    const auto* const selection = dynamic_cast<const MultipleElementsSelection*>(element);
    // The whole "or" belongs to the second branch: a selection is judged by its members and is not
    // asked whether it is watched. Whoever gets past this line is refused, by writing false into
    // the flag that the event carries.
    if (selection ? !wouldMembersCollide(*selection) : !m_Handler.isWatched(element) || !wouldCollide(element))
        return;
    *static_cast<bool*>(event->getData()) = false;
    // Under the mouse one sees it.
    if (!Activity::isInsideCommand())
        return;
    const QString staying = selection ? QObject::tr("The selected elements stay where they are")
                                      : QObject::tr("'%1' stays where it is").arg(element->getName());
    refusePart(QObject::tr("%1: the real-time collision test finds a contact at the new place. The settings can switch "
                           "this test off.")
                   .arg(staying));
}

bool DetectionTrigger::wouldCollide(const ElementHandle& mover)
{
    std::optional<SceneLocker> reading = lockScene();
    const ElementSet watched = m_Handler.getSceneElements();
    GroupBindingMap byModel, byUnit;
    m_Handler.getGroupBindingMaps(byModel, byUnit);
    // A mover that is no unit is looked up again after each model has been bound by itself. If it
    // is still unknown there is no verdict, and the move goes ahead.
    if (!byUnit.count(mover))
        bindEachToItself(findModels(watched), byModel, byUnit);
    const auto unit = byUnit.find(mover);
    if (unit == byUnit.end())
        return false;

    // The future matrix of a model at rest may be that of a step that was refused.
    ElementMatrixMap matrices;
    for (const ElementHandle& element : watched)
        matrices[element] = element == mover || unit->second->count(element) ? m_RealTime.getElementMatrix(element)
                                                                             : element->getCompleteTransformMatrix();
    // All that depends on the scene has been read by now, so the test itself runs without holding
    // the scene.
    reading.reset();
    return m_RealTime.checkCollision(mover, byModel, byUnit, matrices);
}

/// All that go along are tested as one unit against every other model.
bool DetectionTrigger::wouldMembersCollide(const MultipleElementsSelection& selection)
{
    std::optional<SceneLocker> reading = lockScene();
    GroupBindingMap byModel, byUnit;
    m_Handler.getGroupBindingMaps(byModel, byUnit);
    // A set of its own, because the sets in the maps are shared and must not grow by the other
    // members.
    const auto moving = std::make_shared<ElementSet>();
    for (const ElementHandle& member : selection.getChilds())
        if (const auto unit = byUnit.find(member); unit != byUnit.end())
            moving->insert(unit->second->begin(), unit->second->end());
        else if (isModel(member))
            moving->insert(member);
    if (moving->empty())
        return false;

    // The way is multiplied from the left onto each complete matrix, so all members make the same
    // move and keep their places relative to each other. It replaces the present matrices that
    // getPlacement() gives for the moving models.
    const zeb::math::Matrix4 way = selection.getFutureWay();
    ElementMatrixMap matrices = getPlacement();
    for (const ElementHandle& model : *moving)
        matrices[model] = way * model->getCompleteTransformMatrix();
    bindEachToItself(findModels(m_Handler.getSceneElements()), byModel, byUnit);
    // The moving models lose their own units, then one of them becomes the key for all. From units
    // A, B and C with A and B moving remain C and A, the latter holding {A, B}. The request thus
    // sees a single known mover.
    for (const ElementHandle& model : *moving)
        byUnit.erase(model);
    const ElementHandle& mover = *moving->begin();
    byUnit[mover] = moving;
    reading.reset();
    return m_RealTime.checkCollision(mover, byModel, byUnit, matrices);
}

ElementMatrixMap DetectionTrigger::getPlacement() const
{
    ElementMatrixMap matrices;
    for (const ElementHandle& element : m_Handler.getSceneElements())
        matrices[element] = element->getCompleteTransformMatrix();
    return matrices;
}

Arrangement DetectionTrigger::getArrangement() const
{
    return Arrangement(m_Handler.getCollisionGroups());
}

/// Those of the newest step, of the one that is shown, or of a detection that is under way.
bool DetectionTrigger::areContactsKnown(const Asked& now) const
{
    const std::optional<Asked> last = m_LastAsked.get();
    // While a run is open, its question is compared instead of the time steps, including distance
    // and adjacency. A comparison without a result counts as not known, here and below, and leads
    // to a new detection.
    if (last && m_OpenRuns > 0)
        return last->distance == now.distance && last->adjacency == now.adjacency &&
               now.arrangement.isAlike(last->arrangement).value_or(false);
    const auto areThoseOf = [&](unsigned long t) {
        return m_Handler.isArrangedAs(now.arrangement, t).value_or(false) && !m_Handler.isOutdated(t);
    };
    return areThoseOf(m_Handler.getNumberOfTimeSteps() - 1) || areThoseOf(m_Handler.getCurrentCollisionTimeT());
}

void DetectionTrigger::detectCollision(const ElementSet& movers, const std::optional<Arrangement>& before)
{
    if (!m_Handler.getCollisionActivation() || !CollisionTypes::getInstance()->getChoosenHandler())
        return;
    // Groups, arrangement, units and matrices are read under one lock, so that they describe the
    // same state of the scene.
    std::optional<SceneLocker> reading = lockScene();
    CollisionGroupsMap groups = m_Handler.getCollisionGroups();
    const Arrangement now(groups);
    // Scans may touch as they were loaded, and every move out of that be refused.
    const bool isNudge = !before || now.isSameAs(*before);
    // A move that leaves the arrangement alike needs no run. A comparison without a result counts
    // as a change.
    if (!isNudge && now.isAlike(*before).value_or(false))
        return;
    GroupBindingMap byModel, byUnit;
    m_Handler.getGroupBindingMaps(byModel, byUnit);
    // A set, so that several moved models of one unit become one mover. Two models of unit U give
    // {U}; counted as two movers, they would make the request test all units.
    ElementSet units;
    for (const ElementHandle& mover : movers)
        units.insert(findUnitOf(mover, byUnit));
    DetectionRequest request(units, byModel, std::move(byUnit), getPlacement());
    reading.reset();
    if (request.movesAllModels)
        return;
    // Nothing has moved, so the question is about the arrangement as it stands, and resting units
    // are tested against each other too.
    request.testsAllUnits |= isNudge;
    // Copies distance and adjacency out before the request is moved into the command.
    Asked asked{now, request.distance, request.adjacency};
    if (areContactsKnown(asked))
        return;
    m_LastAsked = std::move(asked);
    auto* const run = new DetectCollision(std::move(request), std::move(groups));
    // Attached before the command is processed, so that no end of the run is missed, however early
    // it comes.
    run->getFuture()->attachObserver(new RunObserver(*this));

    // The flag, the count and both events come before the command is handed over, since closeRun()
    // takes them back and may follow as soon as the run ends.
    m_ArePlaced = false;
    ++m_OpenRuns;
    fire(events::SETTINGS_LOCKED);
    announceRun(true);
    Overseer::getCommandProcessor()->processCommand(run, run->getExecutionMode());
}

void DetectionTrigger::closeRun()
{
    const auto isLeft = [this] { return m_Handler.haveModelsLeft(m_Handler.getCurrentCollisionTimeT()); };
    // Such as by a choice of that step during the run.
    const bool areBack = m_ArePlaced || !isLeft();
    m_Handler.syncTimeT();
    if (areBack && isLeft())
        m_Handler.showStepOfModels();
    announceRun(false);
    fire(events::SETTINGS_UNLOCKED);
    // Comes last, so that whoever waits for the runs finds this one fully closed. The change goes
    // through WaitPoint because waitForRuns() waits there for the count to reach 0.
    WaitPoint::change([this] { --m_OpenRuns; });
}

void DetectionTrigger::waitForRuns()
{
    if (m_OpenRuns > 0)
        WaitPoint::waitFor([this] { return m_OpenRuns == 0; });
}

/// With them goes what was asked for them.
void DetectionTrigger::timestepsDeleted(const Event*)
{
    // Without a last question, areContactsKnown() looks at the time steps even while a run is
    // open, so the same arrangement can be asked for again.
    m_LastAsked = std::optional<Asked>();
}

void DetectionTrigger::detectCollisionEvent(const Event* event)
{
    // Receives what announceRun() fires: true at the start of a run and false at its end, so each
    // lock is matched by one unlock.
    if (*static_cast<const bool*>(event->getData()))
        scene::_GlobalScene()->transformLock();
    else
        scene::_GlobalScene()->transformUnlock();
}

} // namespace zeb::collision
