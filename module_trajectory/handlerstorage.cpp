/*
 * Saves, loads and clears the results of the paths, either on project events or through save() and
 * load(), which wrap an archive in an event of their own and share the same answers. Loading keeps
 * an order: projectOpened() sets m_IsProjectLoading, then the archive is read and the time steps
 * are completed, and projectLoaded() upgrades old triangles, announces the points, picks the mode
 * and clears the flag.
 */
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/running/eventanswer.h"
#include "module_collision/handler.h"
#include "module_project/projectevents.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/commands/load.h"
#include "module_trajectory/commands/save.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetriangle.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using zeb::io::ZTarFile;
using zeb::log::logError;
using zeb::main::Event;
using zeb::main::fire;

namespace zeb::trajectory {

namespace {

bool answerSaving(const Event& event)
{
    return answerEvent(&event, new commands::trajectory::Save(static_cast<ZTarFile*>(event.getData())));
}

/// The steps of a path are time steps, whose places older files keep only here.
void completeTimeSteps(const TrajectoryResult& result)
{
    const StepList<Poses> steps = result.getMatrixMapList();
    // Entry t of the path belongs to time step t, so three entries complete the steps 0, 1 and 2.
    // An empty result changes nothing.
    for (std::size_t t = 0; t < steps.size(); ++t)
        zeb::collision::Handler::getInstance()->completePoses(t, steps[t]);
}

bool answerLoading(const Event& event, const zeb::history::NewNames& names = {})
{
    // Neither cast is checked: the data must be an archive and the sender a scene element, for
    // which load() passes the root.
    const bool isComplete =
        answerEvent(&event, new commands::trajectory::Load(static_cast<ZTarFile*>(event.getData()),
                                                           static_cast<SceneElement*>(event.getSender()), names));
    // Follows the reading, as it takes the poses from the results, and runs even if the reading
    // was incomplete.
    for (const TrajectoryResult* const result : TrajectoryHandler::getInstance()->getResults())
        completeTimeSteps(*result);
    return isComplete;
}

/// Old files have one pose for a triangle: that of the model above it.
void upgradeTriangle(SceneTriangle& triangle)
{
    const auto pose = triangle.getAssignedTransform();
    if (!pose)
        return;
    // The single pose becomes a map with one entry, in which it stands beside the model's origin.
    // The error below is only for a triangle without a model above it.
    if (const ElementHandle model = triangle.findFirstParentOfType(SceneVCGModel::TypeName))
        return triangle.setElementMatrices({{model, {*pose, model->getOrigin()}}});
    logError(QString("Could not find a parent model for triangle (%1) -> You need to redefine the triangles!")
                 .arg(triangle.getName()));
}

} // namespace

void TrajectoryHandler::projectSave(const Event* event)
{
    answerSaving(*event);
}

bool TrajectoryHandler::save(ZTarFile* archive)
{
    return answerSaving(Event(events::PROJECT_SAVING, archive, nullptr, true));
}

void TrajectoryHandler::projectOpened(const Event*)
{
    m_IsProjectLoading = true;
}

void TrajectoryHandler::projectLoad(const Event* event)
{
    answerLoading(*event);
}

bool TrajectoryHandler::load(ZTarFile* archive, const zeb::history::NewNames& names)
{
    removeSteps();
    projectOpened(nullptr);
    // The event gets a bare pointer, so this handle holds the root until the event is answered.
    const ElementHandle root = _GlobalScene()->getRootNode();
    const bool isComplete = answerLoading(Event(events::PROJECT_LOADING, archive, root.get(), true), names);
    // Also after an incomplete load, since otherwise m_IsProjectLoading would stay set.
    projectLoaded(nullptr);
    return isComplete;
}

/// The models stay where they were saved, whichever step the contacts show.
void TrajectoryHandler::projectLoaded(const Event*)
{
    // Comes before the events below, so that they announce triangles that are already upgraded.
    for (const ElementHandle& triangle : _GlobalScene()->getSceneElementsOfType(SceneTriangle::TypeName))
        upgradeTriangle(static_cast<SceneTriangle&>(*triangle));
    for (const ElementHandle& group : _GlobalScene()->getSceneElementsOfType(SceneTrajectoryGroup::TypeName))
        static_cast<SceneTrajectoryGroup&>(*group).updateBoundingBox();

    fire(events::POINTS_CHANGED, &m_Simple, this);
    fire(events::ADVANCEDPOINTS_CHANGED, &m_Advanced, this);
    // Triangles decide when a project has both kinds. With neither, the mode stays as it was.
    if (!m_Advanced.getTriangles().empty())
        switchMode(ADVANCED);
    else if (!m_Simple.getPoints().empty())
        switchMode(SIMPLE);
    adoptTimeStep();
    // Cleared last, so that the whole of the work above still counts as loading.
    m_IsProjectLoading = false;
}

/// Also the end of a project that could not be loaded. Imported points need no model, so none took them along.
void TrajectoryHandler::projectNew(const Event*)
{
    m_IsProjectLoading = false;
    for (TrajectoryResult* result : getResults())
        result->reset();
}

} // namespace zeb::trajectory
