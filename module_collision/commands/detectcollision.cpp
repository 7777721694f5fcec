/*
 * Runs one contact search with progress, abort and locking around it. The algorithm is picked at
 * the start of the run, its progress signals are tied to this command for as long as the run
 * lasts, and the search works under the scene's structure lock. A search that was cut short leads
 * to a warning, as the contacts in view then lag behind the models.
 */
#include "module_collision/commands/detectcollision.h"

#include "kernel/log/warn.h"
#include "kernel/main/running/programend.h"
#include "mesh/parallel.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_scene/tree/scenelocker.h"

#include <QScopeGuard>

#include <thread>

using namespace zeb::collision;
using zeb::log::warn;
using zeb::scene::SceneLocker;

namespace zeb::commands::collision {

namespace {

/// Connects for a scope. An algorithm may be serving other threads too, whose progress is not this run's.
template <class Value>
auto followOnThisThread(CollisionHandler* handler, void (CollisionHandler::*signal)(Value),
                        const std::function<void(Value)>& slot)
{
    // Without a receiver object the lambda runs directly on the thread that emits. The id kept in
    // it is that of the thread that connects, so progress emitted by other threads is dropped.
    const auto connection = QObject::connect(handler, signal, [slot, thread = std::this_thread::get_id()](Value value) {
        if (std::this_thread::get_id() == thread)
            slot(value);
    });
    // The result must be kept in a named variable: a discarded guard would disconnect at once. It
    // also ends the use of the command's pointer, which the slots capture.
    return qScopeGuard([connection] { QObject::disconnect(connection); });
}

} // namespace

const QString DetectCollision::CommandName = "detectcollision";

DetectCollision::DetectCollision(DetectionRequest request, CollisionGroupsMap groups)
    : Command(new zeb::main::CommandDescriptor(QObject::tr("Detect a collision at one time"), CommandName))
    , m_Request(std::move(request))
    , m_Groups(std::move(groups))
{
    // An abortable command in a pool: a request to stop reaches the search through isAborted(),
    // which execute() passes on.
    m_ExecutionMode = Pool;
    m_Abortable = true;
}

DetectCollision::DetectCollision(const ElementHandle& mover, const GroupBindingMap& byModel,
                                 const GroupBindingMap& byUnit, CollisionGroupsMap groups, ElementMatrixMap matrices)
    : DetectCollision(DetectionRequest(mover, byModel, byUnit, std::move(matrices)), std::move(groups))
{
}

DetectCollision::~DetectCollision() = default;

void DetectCollision::execute()
{
    // A handler that was set goes before the chosen one. If there is neither, the run ends without
    // a message and no search takes place.
    CollisionHandler* const handler = mp_Handler ? mp_Handler : CollisionTypes::getInstance()->getChoosenHandler();
    if (!handler)
        return;
    const auto percent =
        followOnThisThread<int>(handler, &CollisionHandler::process, [this](int value) { updateProcessed(value); });
    const auto text = followOnThisThread<QString>(handler, &CollisionHandler::textUpdate,
                                                  [this](const QString& value) { updateText(value); });
    // Declared after the two connections, so the lock is released before they are cut.
    const SceneLocker locker(zeb::scene::_GlobalScene().get(), SceneLocker::LOCK_STRUCTURE);
    const bool isComplete = zeb::mesh::parallel::runUnlessStopped([this] { return isAborted(); },
                                                                  [&] { handler->detect(m_Request, m_Groups); });
    // Nobody sees the contacts any more when the program ends, as it may right after the last move of a script.
    if (!isComplete && !zeb::main::isProgramEnding())
        warn("The search for contacts was stopped: those that are shown are older than the last move");
}

zeb::main::Command* DetectCollision::clone() const
{
    zeb::log::Logger::log(0, "cloning of this command is not allowed");
    return nullptr;
}

} // namespace zeb::commands::collision
