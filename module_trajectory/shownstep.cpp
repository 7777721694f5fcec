/*
 * Remembers the time step last shown together with where the models stood, and later shows or
 * hides it by whether they still stand there. Each shown step arrives through
 * COLLISION_TIMET_CHANGED and replaces the one remembered, while finished transforms, undo, redo
 * and restored savepoints lead to followModels(). That compares places and, where display and
 * models disagree, fires the same event, so its own change comes back through stepShown().
 */
#include "module_trajectory/shownstep.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/trajectoryhandler.h"

using zeb::collision::Handler;
using zeb::collision::NoTimeStep;
using zeb::main::Event;

namespace zeb::trajectory {

namespace {

/// Without the scene, which a view may hold while a calculation adds its steps.
auto getPlaces()
{
    std::map<std::uint64_t, zeb::math::Matrix4> places;
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        places.emplace(model->getSerialNumber(), model->getCompleteTransformMatrix());
    return places;
}

} // namespace

ShownStep::ShownStep(TrajectoryHandler& handler)
    : m_Handler(handler)
{
    zeb::main::listen(this, events::COLLISION_TIMET_CHANGED, &ShownStep::stepShown);
    for (const unsigned long event :
         {events::SCENE_ELEMENT_TRANSFORM_FINISHED, events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH,
          events::UNDO_OR_REDO_DONE, events::SAVEPOINT_RESTORED})
        zeb::main::listen(this, event, &ShownStep::modelsMoved);
}

ShownStep::~ShownStep()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void ShownStep::stepShown(const Event* event)
{
    // NoTimeStep leaves m_Last as it is. followModels() fires that value to hide a step, and if it
    // were stored, the step to return to would be lost.
    if (const auto step = *static_cast<const unsigned long*>(event->getData()); step != NoTimeStep)
        m_Last = Shown{step, getPlaces()};
}

/// A path knows its places. Those of other steps are where the models stood when they were found, or chosen.
bool ShownStep::doModelsStandIn(const Shown& shown) const
{
    // The first result with enough steps decides. For step 7, one with 5 steps is passed over and
    // one with 8 answers.
    for (const TrajectoryResult* const result : m_Handler.getResults())
        if (const auto steps = result->getMatrixMapList(); shown.step < steps.size())
            return zeb::scene::trajectory::areTaken(steps[shown.step]);
    const Places places = getPlaces();
    // Both maps are sorted by serial number, so the same models meet in pairs. A model added or
    // removed since then makes the lengths differ, which counts as having left.
    return std::equal(places.begin(), places.end(), shown.places.begin(), shown.places.end(),
                      [](const auto& a, const auto& b) {
                          return a.first == b.first && zeb::scene::trajectory::isSamePlace(a.second, b.second);
                      });
}

void ShownStep::followModels()
{
    const Handler& contacts = *Handler::getInstance();
    const Shown last = m_Last.get();
    if (!m_Handler.isSyncWithCollisionEnabled() || m_Handler.isTrajectoryCalculationInProgress() ||
        contacts.isLocked() || last.step >= contacts.getNumberOfTimeSteps())
        return;
    const bool isShown = contacts.getCurrentCollisionTimeT() != NoTimeStep;
    // Standing there with a step shown, or being away with none shown, needs no event.
    if (doModelsStandIn(last) == isShown)
        return;
    const unsigned long step = isShown ? NoTimeStep : last.step;
    zeb::main::fire(events::COLLISION_TIMET_CHANGED, &step, &m_Handler);
}

} // namespace zeb::trajectory
