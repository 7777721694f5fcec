/*
 * Takes over the paths that calculations deliver and keeps them in step with the contacts. A path
 * event clears the progress flag, selects the mode and hands the lists to the simple or the
 * advanced result; then adoptTimeStep puts both results at the step last announced. Positions and
 * time steps are translated into each other by positionChanged and timeTChanged, and events that
 * the handler sends itself carry it as sender, which ends the echo there. Models that come, and
 * models or groups that go, reset both results unless a project is loading.
 */
#include "module_trajectory/trajectoryhandler.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/collisionhistory.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_project/projectevents.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/drawnresult.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhistory.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::collision::Handler;
using zeb::events::trajectory::NewAdvancedPathEvent;
using zeb::events::trajectory::NewPathEvent;
using zeb::math::Vector4;
using zeb::scene::trajectory::areAnyStoredPosesTaken;
using zeb::scene::trajectory::areTaken;
using zeb::scene::trajectory::isModelOrGroup;
using zeb::scene::trajectory::SceneTriangle;
using zeb::scene::trajectory::SceneTrianglePath;

namespace zeb::trajectory {

namespace {

/// From complete matrices. No pivot moves during a run.
std::deque<Poses> toPoses(const std::deque<ElementMatrixMap>& steps)
{
    std::deque<Poses> poses;
    // The order stays, so the poses at index i belong to step i of the other lists of the same
    // path.
    for (const ElementMatrixMap& step : steps) {
        Poses& placed = poses.emplace_back();
        for (const auto& [element, matrix] : step)
            placed.emplace_hint(placed.end(), element,
                                Pose{element->modifyToTransformMatrix(matrix), element->getOrigin()});
    }
    return poses;
}

/// False when a model was removed while the path was calculated; its contacts have gone with it.
bool areModelsInScene(const std::deque<ElementMatrixMap>& steps)
{
    // The first step stands for the whole path, so this relies on later steps naming no further
    // models. Entries that are not models, such as groups, pass without a look, and a path without
    // steps counts as present.
    return steps.empty() || std::all_of(steps.front().begin(), steps.front().end(), [](const auto& entry) {
               return entry.first->getTypeName() != SceneVCGModel::TypeName ||
                      _GlobalScene()->isExisting(entry.first.get());
           });
}

/// Without the scene's lock, which the view holds for a whole frame. A model that goes meanwhile is either found
/// missing by the second look, or its removal comes after that and resets the result itself.
template <class Store>
void handOver(TrajectoryResult& result, const std::deque<ElementMatrixMap>& steps, const Store& store)
{
    const bool isValid = areModelsInScene(steps);
    if (isValid)
        store(toPoses(steps));
    // When the first look has failed, nothing new was stored, but what the result held from an
    // earlier run goes as well.
    if (!isValid || !areModelsInScene(steps))
        result.removeSteps();
    _GlobalScene()->setChanged(true);
}

} // namespace

TrajectoryHandler* TrajectoryHandler::mp_This = nullptr;

TrajectoryHandler* TrajectoryHandler::getInstance()
{
    // The pointer is set once the constructor has returned, so nothing that the constructor calls
    // may come back here: it would start to build another handler.
    if (!mp_This)
        mp_This = new TrajectoryHandler;
    return mp_This;
}

TrajectoryHandler::TrajectoryHandler()
{
    // First, so that the contacts are loaded and restored before the results, which go when they are replaced.
    Handler::getInstance()->registerAdvancedCollisionGroupBinding(&getPreCollisionInformation);
    mp_History = std::make_unique<TrajectoryHistory>();

    listen(this, events::PROJECT_SAVING, &TrajectoryHandler::projectSave);
    listen(this, events::PROJECT_OPENED, &TrajectoryHandler::projectOpened);
    listen(this, events::PROJECT_LOADING, &TrajectoryHandler::projectLoad);
    listen(this, events::PROJECT_LOADED, &TrajectoryHandler::projectLoaded);
    listen(this, events::PROJECT_NEW, &TrajectoryHandler::projectNew);
    listen(this, events::SCENE_ELEMENT_ADDED, &TrajectoryHandler::elementAdded);
    listen(this, events::SCENE_ELEMENT_REMOVED, &TrajectoryHandler::elementRemoved);
    listen(this, events::SCENE_ELEMENT_CHILD_REMOVED, &TrajectoryHandler::elementRemovedChild);
    listen(this, events::PATH_AVAILABLE, &TrajectoryHandler::newTrajectoryPath);
    listen(this, events::ADVANCEDPATH_AVAILABLE, &TrajectoryHandler::newAdvancedTrajectoryPath);
    listen(this, events::COLLISION_TIMET_CHANGED, &TrajectoryHandler::timeTChanged);
    // One function serves both results, because it needs nothing but the step and the sender.
    listen(this, events::POSITION_CHANGED, &TrajectoryHandler::positionChanged);
    listen(this, events::ADVANCEDPOSITION_CHANGED, &TrajectoryHandler::positionChanged);
    listen(this, events::POINTS_CHANGED, &TrajectoryHandler::pointsChanged);
    listen(this, events::ADVANCEDPOINTS_CHANGED, &TrajectoryHandler::trianglesChanged);
    listen(this, events::PATH_CALCULATION_STARTED, &TrajectoryHandler::trajectoryStarted);
    listen(this, events::RESCALE_DATA, &TrajectoryHandler::rescaleData);
    listen(this, events::UNDO_OR_REDO_DONE, &TrajectoryHandler::undoOrRedoDone);
    listen(this, events::SAVEPOINT_RESTORED, &TrajectoryHandler::savepointRestored);
}

TrajectoryHandler::~TrajectoryHandler()
{
    Handler::getInstance()->registerAdvancedCollisionGroupBinding({});
    // Runs while the members still exist, so that no event is delivered to a handler whose results
    // are already destroyed.
    EventManager::unregisterAllEventFunctionsOf(this);
    mp_This = nullptr;
}

TrajectoryResult* TrajectoryHandler::getResult(MODE mode)
{
    if (mode == SIMPLE)
        return &m_Simple;
    return mode == ADVANCED ? &m_Advanced : nullptr;
}

void TrajectoryHandler::switchMode(MODE mode)
{
    // The exchange compares and stores in one go: when two threads switch to the same new mode,
    // one of them fires. The event's data is the parameter itself and ends with the call.
    if (m_SelectedMode.exchange(mode) != mode)
        fire(events::MODE_CHANGED, &mode, this);
}

void TrajectoryHandler::enableSyncWithCollision(bool on)
{
    // Stored before the event, so that a listener who asks gets the new value. This function
    // aligns nothing itself; the next step or position does.
    m_SyncWithCollision = on;
    fire(events::SYNC_CHANGED, &on, this);
}

void TrajectoryHandler::timeTChanged(const Event* event)
{
    const unsigned long step = *static_cast<const unsigned long*>(event->getData());
    // Kept even when the function then returns, because adoptTimeStep needs the contacts' step
    // also after sync was off or a project was loading.
    m_TimeStep = step;
    // The handler is the sender when positionChanged has passed on a result's position; answering
    // that would send the step round in a circle.
    if (event->getSender() == this || !m_SyncWithCollision || m_IsProjectLoading)
        return;
    // A step that was found, or that undo has led to, moves no model.
    if (event->getSender() == Handler::getInstance())
        adoptTimeStep();
    else
        choose(step);
}

/// Puts the models where they stood then. That is kept for all steps, but the path also knows who went along.
void TrajectoryHandler::choose(unsigned long step)
{
    // There is no current result while the mode is neither of the two; the stored poses below then
    // do the work alone.
    if (TrajectoryResult* const result = getCurrentResult())
        result->showPosition(step);
    Poses poses = Handler::getInstance()->getPoses(step);
    // Restated for the origin that the model has now, before the poses are compared or taken.
    for (auto& [model, pose] : poses)
        pose = pose.withOrigin(model->getOrigin());
    if (poses.empty())
        return;
    // Often nothing is left to do here, as showPosition may have placed the models already.
    if (!areTaken(poses))
        zeb::scene::lookAtPoses(poses, &areAnyStoredPosesTaken);
    // A detection may have ended before, and brought its own step into view.
    if (Handler::getInstance()->getCurrentCollisionTimeT() != step)
        Handler::getInstance()->followModels();
}

void TrajectoryHandler::followModels()
{
    // A running calculation is left alone. Its path clears the flag on arrival and gets its
    // position from adoptTimeStep.
    if (m_SyncWithCollision && !m_CalculationInProgress)
        Handler::getInstance()->followModels();
}

void TrajectoryHandler::undoOrRedoDone(const Event*)
{
    followModels();
}

/// Contacts bring their step in view along.
void TrajectoryHandler::savepointRestored(const Event* event)
{
    if (!zeb::collision::CollisionHistory::isRestoredBy(event))
        followModels();
}

void TrajectoryHandler::positionChanged(const Event* event)
{
    // Positions sent by adoptTimeStep come from the contacts' step already and must not go back
    // there.
    if (event->getSender() == this || !m_SyncWithCollision)
        return;
    const unsigned long position = *static_cast<const unsigned long*>(event->getData());
    // A path that was restored alone can have more steps than there are contacts. These stay in view then.
    const unsigned long contacts = Handler::getInstance()->getNumberOfTimeSteps();
    // With 10 contacts, position 9 is passed on, while 12 just redraws. Without contacts there is
    // no limit, and the position is passed on as it is.
    if (contacts > 0 && position >= contacts)
        return _GlobalScene()->triggerUpdate();
    fire(events::COLLISION_TIMET_CHANGED, &position, this);
}

void TrajectoryHandler::trajectoryStarted(const Event*)
{
    m_CalculationInProgress = true;
}

void TrajectoryHandler::newTrajectoryPath(const Event* event)
{
    const auto& path = static_cast<const NewPathEvent&>(*event);
    m_CalculationInProgress = false;
    // Before the path is stored, so that listeners who hear of the new points find this result
    // current.
    switchMode(SIMPLE);
    const bool hasMover = _GlobalScene()->isExisting(path.m_SceneElement);
    // The mover may have been removed during the calculation; null then replaces a pointer to an
    // element that is gone.
    m_Simple.setSceneElement(hasMover ? path.m_SceneElement : nullptr);
    // The lists belong to the firer and end with the event. The lambda may refer to them because
    // handOver calls it before it returns.
    handOver(m_Simple, *path.m_MatrixMapList, [&](std::deque<Poses> poses) {
        m_Simple.setPointsAndMatricies(*path.m_Points, std::move(poses), *path.m_Deltas, *path.m_IsProperMotion);
    });
    // The advanced result itself is unchanged, but trianglesChanged thereby updates its drawing
    // after the change of mode.
    fire(events::ADVANCEDPOINTS_CHANGED, &m_Advanced);
    // Has to follow the handover, as it limits the position by the number of steps now stored.
    adoptTimeStep();
}

void TrajectoryHandler::newAdvancedTrajectoryPath(const Event* event)
{
    const auto& path = static_cast<const NewAdvancedPathEvent&>(*event);
    m_CalculationInProgress = false;
    switchMode(ADVANCED);
    // The mirror image of newTrajectoryPath with the results swapped. This event names no mover,
    // so none is set.
    handOver(m_Advanced, *path.m_MatrixMapList, [&](std::deque<Poses> poses) {
        m_Advanced.setTrianglesAndMatrices(*path.m_Triangles, std::move(poses), *path.m_Deltas, *path.m_IsProperMotion);
    });
    fire(events::POINTS_CHANGED, &m_Simple);
    adoptTimeStep();
}

void TrajectoryHandler::updateTrajectoryPath()
{
    // An empty result is no reason to make the drawing element, which the flag tells.
    DrawnResult<Vector4>::update(!m_Simple.getPoints().empty());
}

void TrajectoryHandler::updateAdvancedTrajectoryPath()
{
    DrawnResult<ResultTriangle>::update(!m_Advanced.getTriangles().empty());
}

void TrajectoryHandler::pointsChanged(const Event*)
{
    updateTrajectoryPath();
}

void TrajectoryHandler::trianglesChanged(const Event*)
{
    updateAdvancedTrajectoryPath();
}

void TrajectoryHandler::adoptTimeStep()
{
    for (const TrajectoryResult* result : getResults())
        if (const std::size_t count = result->getNumberOfSteps()) {
            // The count is at least 1 here, so the subtraction can't wrap. If the contacts are at
            // step 7 and the path has 5 steps, the position is 4; at step 3 it is 3.
            const unsigned long position = std::min<unsigned long>(m_TimeStep, count - 1);
            fire(result->getPositionEvent(), &position, this);
        }
}

void TrajectoryHandler::removeSteps()
{
    for (TrajectoryResult* result : getResults())
        result->removeSteps();
}

void TrajectoryHandler::elementAdded(const Event* event)
{
    // Other kinds of elements leave the results alone, among them the paths that the user lays
    // out.
    if (static_cast<const SceneElement*>(event->getData())->getTypeName() == SceneVCGModel::TypeName)
        resetTrajectory();
}

/// The contacts end with a group too, and no path is left without them.
void TrajectoryHandler::elementRemoved(const Event* event)
{
    if (isModelOrGroup(*static_cast<const SceneElement*>(event->getData())))
        resetTrajectory();
}

void TrajectoryHandler::resetTrajectory()
{
    if (m_IsProjectLoading)
        return;
    // Both results go, whichever is current: first the elements that draw them, then their steps.
    DrawnResult<Vector4>::remove();
    DrawnResult<ResultTriangle>::remove();
    removeSteps();
}

/// The last triangle takes its path along.
void TrajectoryHandler::elementRemovedChild(const Event* event)
{
    if (static_cast<const SceneElement*>(event->getData())->getTypeName() != SceneTriangle::TypeName)
        return;
    // The sender arrives as an untyped pointer and must first become the type it was sent as. The
    // dynamic cast then gives null for a parent of another kind.
    auto* const path = dynamic_cast<SceneTrianglePath*>(static_cast<SceneElement*>(event->getSender()));
    // A path that is itself being removed also loses its triangles; the look into the scene keeps
    // it from being removed twice.
    if (path && !path->findFirstChildOfType(SceneTriangle::TypeName, false) && _GlobalScene()->isExisting(path))
        _GlobalScene()->removeElement(path);
}

void TrajectoryHandler::rescaleData(const Event* event)
{
    const double factor = *static_cast<const double*>(event->getData());
    for (TrajectoryResult* result : getResults())
        result->rescale(factor);
}

} // namespace zeb::trajectory
