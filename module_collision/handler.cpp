/*
 * Turns the application's events into changes of the inherited contact state and tells the views
 * which time step to show. Listeners unpack an event's data and hand it on. Most changes of the
 * step in view end in announceStep(), which notes how many steps there are, sets the step and
 * fires COLLISION_TIMET_CHANGED; syncTimeT() later compares that noted number with the present one
 * to see whether steps were added. The event names the handler as sender, so that its own listener
 * can tell such news from a choice made elsewhere.
 */
#include "module_collision/handler.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_collision/collisionevents.h"
#include "module_collision/collisionhistory.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/detection/detectionrequest.h"
#include "module_collision/detectiontrigger.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/scenetracker.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using zeb::gui::collision::CollisionGui;
using zeb::log::warn;

namespace zeb::collision {

Handler* Handler::mp_This = nullptr;

Handler* Handler::getInstance()
{
    if (!mp_This)
        mp_This = new Handler;
    return mp_This;
}

Handler::Handler()
    : mp_Trigger(std::make_unique<DetectionTrigger>(*this))
    , mp_Tracker(std::make_unique<SceneTracker>(*this, *mp_Trigger))
    , mp_History(std::make_unique<CollisionHistory>(*this))
{
    listen(this, events::OPEN_COLLISION_GUI, &Handler::openCollisionGUI);
    listen(this, events::SHOW_COLLISIONGROUP, &Handler::showCollisionGroup);
    listen(this, events::PROJECT_SAVING, &Handler::projectSave);
    listen(this, events::PROJECT_LOADING, &Handler::projectLoading);
    listen(this, events::SETTINGS_CHANGED, &Handler::settingsChanged);
    listen(this, events::SCENE_MEASURING_CHANGED, &Handler::measuringChanged);
    listen(this, events::RESCALE_DATA, &Handler::rescaleData);
    listen(this, events::COLLISION_ACTIVATION_CHANGED, &Handler::collisionActivationChanged);
    listen(this, events::COLLISION_TIMET_CHANGED, &Handler::currentCollisionTimeChanged);
    // Takes over the settings as they stand now, since the event only reports later changes. The
    // argument is not looked at, but the trigger must exist already.
    settingsChanged(nullptr);
}

Handler::~Handler()
{
    waitForDetections();
    EventManager::unregisterAllEventFunctionsOf(this);
    // The pointer is null before the window is destroyed, so whatever asks for the window
    // meanwhile finds none.
    delete mp_Gui.exchange(nullptr);
    mp_Tracker.reset();
    mp_This = nullptr;
}

void Handler::waitForDetections()
{
    mp_Trigger->waitForRuns();
}

void Handler::settingsChanged(const Event*)
{
    // Has to be asked before readSettings() replaces the value, or a change could not be noticed.
    const bool usedFaceAdjacency = CollisionGroups::usesFaceAdjacency();
    CollisionGroups::readSettings();
    if (CollisionGroups::usesFaceAdjacency() != usedFaceAdjacency)
        outdateAllSteps();
    chooseRealtimeActivation(settings::RealTimeTest.read());
    mp_Trigger->getRealTimeDetector().setPercentOfPoints(settings::RealTimePoints.read());
    // Has the registry look at the project's setting.
    CollisionTypes::getInstance()->getChoosenHandler();
    followCollisionDistance();
}

void Handler::followCollisionDistance()
{
    const double distance = settings::Distance.read(), reach = getModelCollisionDistance();
    // exchange() stores the new value and gives back the old one, so a second call without a
    // change does nothing. A reach that differs outdates the steps, even when the setting itself
    // is the same.
    if (m_SeenReach.exchange(reach) != reach)
        outdateAllSteps();
    // The contacts get the project's distance only when the setting has changed. With 0.5 seen
    // last and still set, restored contacts that were found with 0.3 keep 0.3.
    if (m_SeenDistance.exchange(distance) != distance && setCollisionDistance(distance))
        for (const auto& [model, groups] : getCollisionGroups())
            groups->clearDistFields();
}

void Handler::measuringChanged(const Event*)
{
    followCollisionDistance();
}

void Handler::rescaleData(const Event* event)
{
    const double factor = *static_cast<const double*>(event->getData());
    for (const auto& [model, groups] : getCollisionGroups()) {
        edits::scaleDistances(*groups, factor);
        groups->scalePoses(factor);
    }
}

void Handler::collisionActivationChanged(const Event* event)
{
    chooseCollisionActivation(*static_cast<const bool*>(event->getData()));
}

void Handler::currentCollisionTimeChanged(const Event* event)
{
    // Without this, each step that announceStep() shows would count as chosen by the user, and new
    // steps would no longer come into view.
    if (event->getSender() == this)
        return;
    m_IsStepChosen = true;
    setCurrentTimeStep(*static_cast<const unsigned long*>(event->getData()));
}

void Handler::announceStep(unsigned long t)
{
    // Count and step are set before the event goes out, so that listeners who ask for them get the
    // new ones. The event carries the address of a parameter, which is gone after the return.
    m_ToldSteps = getNumberOfTimeSteps();
    setCurrentTimeStep(t);
    fire(events::COLLISION_TIMET_CHANGED, &t, this);
}

void Handler::forgetDroppedSteps()
{
    if (getNumberOfTimeSteps() > 0)
        return;
    // Lets syncTimeT() take the next step that is found for a new one.
    m_ToldSteps = 0;
    setCurrentTimeStep(0);
}

void Handler::syncTimeT()
{
    if (!getFirstGroups())
        return;
    const unsigned long count = getNumberOfTimeSteps(), told = m_ToldSteps, current = getCurrentCollisionTimeT();
    // With 5 steps told and step 2 chosen, 2 + 1 < 5 holds and a sixth step leaves the view alone.
    // From step 4, the last one, the view moves on to step 5. After a cut to 3 steps, step 4
    // becomes min(4, 2) = 2.
    const bool isOlderChosen = m_IsStepChosen && current + 1 < told;
    if (count > told && !isOlderChosen) {
        m_IsStepChosen = false;
        announceStep(count - 1);
    } else {
        announceStep(count > 0 ? std::min(current, count - 1) : NoTimeStep);
    }
}

void Handler::followModels()
{
    mp_Trigger->notePlacing();
    showStepOfModels();
}

void Handler::showStepOfModels()
{
    if (isLocked() || getNumberOfTimeSteps() == 0)
        return;
    unsigned long shown = getCurrentCollisionTimeT();
    if (haveModelsLeft(shown))
        if (const unsigned long t = findStepOfModels(shown); t != NoTimeStep) {
            shown = t;
            // The step follows from where the models stand and is no choice, so a newly found one
            // may replace it.
            m_IsStepChosen = false;
        }
    announceStep(shown);
}

void Handler::completeStepInView()
{
    zeb::scene::Poses present;
    for (const auto& [model, groups] : getCollisionGroups())
        present.emplace(groups->getSceneElement(), zeb::scene::getPose(*model));
    completePoses(getCurrentCollisionTimeT(), present);
}

void Handler::showCurrentStep()
{
    const unsigned long t = findStepToShow(getCurrentCollisionTimeT());
    // A restored older step stays in view when detections add others; from the last step the view
    // still moves on.
    m_IsStepChosen = true;
    announceStep(t);
    // Asks the pointer and not getCollisionGui(), which would make the window.
    if (CollisionGui* const gui = mp_Gui)
        gui->fillTable();
}

void Handler::deleteTimestep(unsigned long t)
{
    if (!removeStep(t))
        return;
    // Listeners of this event have to read an unsigned int, whereas the current step travels as
    // unsigned long.
    const unsigned int deleted = t;
    fire(events::TIMESTEP_DELETED, &deleted, this);
    const unsigned long count = getNumberOfTimeSteps(), current = getCurrentCollisionTimeT();
    // With step 3 in view, deleting step 1 makes it number 2, and deleting step 4 leaves it at 3.
    if (t != current || count == 0)
        return announceStep(findStepToShow(t < current ? current - 1 : current));
    m_ToldSteps = count;
    const unsigned long next = findStepToShow(current);
    // Names no sender, so currentCollisionTimeChanged() does not skip it and itself sets the step,
    // as a chosen one. As announceStep() is passed by, the count had to be noted above.
    fire(events::COLLISION_TIMET_CHANGED, &next);
}

void Handler::cutTimesteps(unsigned long count)
{
    removeStepsFrom(count);
    syncTimeT();
}

void Handler::deleteAllTimesteps()
{
    removeAllSteps();
    fire(events::ALLTIMESTEPS_DELETED);
    announceStep(0);
}

CollisionGui* Handler::getCollisionGui()
{
    std::call_once(m_GuiMade, [this] { mp_Gui = new CollisionGui(*this); });
    return mp_Gui;
}

void Handler::openCollisionGUI(const Event*)
{
    getCollisionGui()->show();
}

void Handler::showCollisionGroup(const Event* event)
{
    if (isLocked())
        return;
    openCollisionGUI(event);
    if (const auto* const group = static_cast<const CollisionGroup*>(event->getData()))
        getCollisionGui()->showCollisionGroup(group);
    else
        warn("event show collison group but no group given");
}

bool Handler::showCollisionGroupInTimeT(const CollisionGroup* group, int t)
{
    if (isLocked())
        return false;
    openCollisionGUI(nullptr);
    return getCollisionGui()->showCollisionGroup(group, t);
}

} // namespace zeb::collision
