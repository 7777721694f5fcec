/*
 * Gives a command its turn and keeps what it has locked until the run ends. Construction waits for
 * the guard, after which the caller tests the run, may create a savepoint, and locks. During a
 * search the hooks lead back here: they ask whether to stop, fire events about positions, and in
 * pauses let a waiting command store the project. The guard and the generation of the grid manager
 * decide together whether the run may go on.
 */
#include "module_indentation/jobrun.h"

#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_history/commands/createsavepoint.h"
#include "module_history/historyhandler.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/indentationevents.h"
#include "module_scene/tree/scenelocker.h"

#include <QDateTime>
#include <QMainWindow>
#include <QPointer>

using namespace zeb::main;
using zeb::commands::history::CreateSavepoint;
using zeb::scene::SceneLocker;

namespace zeb::indentation {

namespace {

/// In milliseconds. A command that wants the run to stop has told it by then.
constexpr int PatienceWithBarriers = 50;

QStringList getSavepointTypes()
{
    QStringList types;
    for (const auto& [name, type] : zeb::history::HistoryHandler::getInstance()->getRegisteredTypes())
        types << name;
    return types;
}

// The function keeps its own copy of the grid pointer, because the event receives the address of a
// point inside that grid.
std::function<void(PositionQueue::Position)> createTeller(unsigned long event, const GridPointer& grid)
{
    return
        [event, grid](PositionQueue::Position position) { fire(event, &grid->getPositions()[position], grid.get()); };
}

} // namespace

// The members are initialized in the order of their declaration, so the generation is read after
// the guard has waited. Elements that went away during the wait thus do not count as a stop.
JobRun::JobRun(Command& command)
    : m_Command(command)
    , m_Guard(std::in_place, command)
    , m_Generation(GridManager::getInstance()->getGeneration())
{
    // In place of what it waited for.
    command.updateText(QString());
}

JobRun::~JobRun()
{
    // Given back before the event, so that whoever hears it no longer finds the guard in place. A
    // run that never locked fires nothing.
    m_Guard.reset();
    if (m_IsLocked)
        fire(zeb::events::GRIDJOB_DONE);
}

JobRun::operator bool() const
{
    return bool(*m_Guard);
}

/// Not with the registered command: another run of that may be waiting for this run to end.
void JobRun::createSavepoint(const QString& name) const
{
    const SceneLocker lock(zeb::scene::_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM | SceneLocker::LOCK_STRUCTURE);
    auto command = std::make_unique<CreateSavepoint>();
    // If the parameters are refused, the run goes on without a savepoint and the command is freed
    // here. Otherwise release() hands it to the processor.
    if (!command->setParameters(
            {name.arg(QDateTime::currentDateTime().toString()), '[' + getSavepointTypes().join(',') + ']'}))
        return;
    Overseer::getCommandProcessor()->processCommand(command.release(), Command::Inline);
}

void JobRun::lock()
{
    if (m_IsLocked)
        return;
    m_IsLocked = true;
    m_Guard->lockTools();
    m_Guard->lockScene();
}

bool JobRun::isStopped() const
{
    return m_Command.isAborted() || GridManager::getInstance()->getGeneration() != m_Generation;
}

void JobRun::updateProcessed(int percent) const
{
    m_Command.updateProcessed(percent);
}

void JobRun::showResults(GridJob& job) const
{
    // The command that has stopped the run will change the scene.
    if (isStopped() && CalculationBarrier::isAnyStanding())
        return;
    // The widget may be destroyed while the results open; the QPointer is then null and the focus
    // stays where it is.
    zeb::util::runOnApplicationThread([&job] {
        // Another program may be in front.
        const QPointer<QWidget> typedInto = Overseer::getMainWindow()->focusWidget();
        job.showResults();
        if (typedInto)
            typedInto->setFocus();
    });
}

// Waits up to 50 ms for the barrier to go or the run to stop, and gives up the guard only if
// neither happens. The generation is not read anew, so elements that vanish in between make
// isStopped() true.
void JobRun::letOthersStore()
{
    WaitPoint::waitFor([this] { return isStopped() || !CalculationBarrier::isAnyStanding(); }, PatienceWithBarriers);
    if (isStopped() || !CalculationBarrier::isAnyStanding())
        return;
    m_Guard.reset();
    m_Guard.emplace(m_Command);
    m_Command.updateText(QString());
    if (!*m_Guard)
        return;
    // The new guard has locked nothing yet, and lock() would return at once if the flag were still
    // set. When the turn was not regained, the flag stays true and the destructor still fires its
    // event.
    m_IsLocked = false;
    lock();
}

// The hooks refer to this run, which must outlive the search that uses them.
GridSearch::Hooks JobRun::createHooks(const GridPointer& grid)
{
    GridSearch::Hooks hooks;
    hooks.isStopped = [this] { return isStopped(); };
    hooks.started = createTeller(zeb::events::POSITION_CALCULATION_STARTED, grid);
    hooks.finished = createTeller(zeb::events::POSITION_CALCULATION_FINISHED, grid);
    hooks.dropped = createTeller(zeb::events::POSITION_CALCULATION_UNKNOWN, grid);
    hooks.paused = [this](double) { letOthersStore(); };
    return hooks;
}

} // namespace zeb::indentation
