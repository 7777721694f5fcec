/*
 * Takes locks for a run and notes for each how to give it back, on two lists that are worked off
 * from the back. The constructor waits for the turn and holds detection; lockTools() and
 * lockScene() add to the lists. unlockScene() empties the scene's list early, and the destructor
 * releases whatever is left.
 */
#include "module_trajectory/runguard.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/module/modulemanager.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using zeb::collision::Handler;
using zeb::log::logError;

namespace zeb::trajectory {

namespace {

void announceDetection(bool isRunning)
{
    fire(events::DETECT_COLLISION, &isRunning);
}

void disableActivation(bool disable)
{
    if (Command* const activation = ModuleManager::getCommand("activatecollision"))
        activation->disableCommand(disable);
}

} // namespace

// Each release is noted before its lock is taken: a listener that throws has come after others.

RunGuard::RunGuard(Command& command)
    : m_Turn(command)
{
    // Both lists are still empty here, so the destructor has nothing to give back.
    if (!m_Turn)
        return;
    // In this order no move can slip its time step in among those of the run.
    m_SceneReleases.push_back([] { Handler::getInstance()->popState(); });
    Handler::getInstance()->pushStateAndDisableCollision();
    Handler::getInstance()->waitForDetections();
}

RunGuard::~RunGuard()
{
    // The scene comes before the tools. After unlockScene() its list is empty, so nothing is
    // released twice. The turn is a member and ends only after this body.
    release(m_SceneReleases);
    release(m_ToolReleases);
}

void RunGuard::lockTools(std::optional<unsigned long> startEvent)
{
    m_ToolReleases.push_back([] { fire(events::UNLOCK_COLLISIONTOOLS); });
    fire(events::LOCK_COLLISIONTOOLS);
    if (startEvent)
        fire(*startEvent);
    // The one that does not end in the opposite order.
    m_ToolReleases.insert(m_ToolReleases.begin(), [] { announceDetection(false); });
    announceDetection(true);

    // Noted on the scene's list although the tools take it, so unlockScene() enables the command
    // again while the tools stay locked.
    m_SceneReleases.push_back([] { disableActivation(false); });
    disableActivation(true);
}

void RunGuard::lockScene()
{
    const auto scene = zeb::scene::_GlobalScene();
    m_SceneReleases.push_back([] { fire(events::SETTINGS_UNLOCKED); });
    fire(events::SETTINGS_LOCKED);
    // The captured handle makes the unlock reach the scene that was locked, even if the global one
    // has changed by then.
    m_SceneReleases.push_back([scene] { scene->transformUnlock(); });
    scene->transformLock();
    m_SceneReleases.push_back([scene] { scene->structureUnlock(); });
    scene->structureLock();
    m_SceneReleases.push_back([] { Handler::getInstance()->unLock(); });
    Handler::getInstance()->lock();
}

void RunGuard::unlockScene()
{
    release(m_SceneReleases);
}

void RunGuard::release(Releases& releases)
{
    for (; !releases.empty(); releases.pop_back()) {
        // Caught for each entry, so that one failure neither keeps later locks held nor leaves the
        // destructor, which would end the program.
        try {
            releases.back()();
        } catch (...) {
            logError(zeb::Exception::describeCurrent());
        }
    }
}

} // namespace zeb::trajectory
