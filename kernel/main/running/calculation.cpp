/*
 * Shares the data of a long calculation between the command that calculates and the code that
 * changes or stores it. A turn begins only while the flag is down, the barrier count is zero and
 * the StatePlace condition holds. A barrier raises the count first, may then stop the present
 * command, and waits for the flag to fall.
 */
#include "kernel/main/running/calculation.h"

#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/calculationevents.h"
#include "kernel/main/running/stateplace.h"
#include "kernel/main/threads/waitpoint.h"

#include <QThread>

#include <atomic>
#include <mutex>

using zeb::main::refusePart;

namespace zeb::main {

namespace {

/// How often a waiting command looks at its abort flag, in milliseconds.
constexpr int AbortInterval = 20;

// Changed under the mutex of the wait points.
std::atomic<bool> g_IsTaken{false};
std::atomic<int> g_Barriers{0};

/// Keeps the turn from changing hands while its command is stopped. Taken before that of the wait points.
std::mutex g_CommandMutex;
// Null while no turn is held. Its address, not its value, is the key by which a thread is known to
// belong to the calculation.
Command* g_Command = nullptr;

bool tryTake(Command& command, const std::function<bool()>& isFree)
{
    const std::lock_guard lock(g_CommandMutex);
    bool hasTurn = false;
    WaitPoint::change([&] {
        hasTurn = isFree();
        // A failed try must leave the flag up if another command holds the turn, hence the "or".
        g_IsTaken = g_IsTaken || hasTurn;
    });
    if (hasTurn)
        g_Command = &command;
    return hasTurn;
}

void stopCalculation()
{
    std::unique_lock lock(g_CommandMutex);
    if (!g_Command || g_Command->isAborted())
        return;
    g_Command->abort();
    // Copied under the lock, since the command may end and be deleted once its turn can be given
    // back.
    const QString name = g_Command->getName();
    lock.unlock();
    refusePart(QObject::tr("'%1' is stopped, since another command needs what it works on").arg(name));
}

} // namespace

CalculationTurn::CalculationTurn(Command& command)
{
    const auto isFree = [isNext = StatePlace::makeCondition()] { return !g_IsTaken && g_Barriers == 0 && isNext(); };
    while (!command.isAborted() && !WaitPoint::isShutDown()) {
        if (tryTake(command, isFree)) {
            m_Holding.emplace(Activity::Lock, &g_Command);
            fire(zeb::events::CALCULATION_STARTED);
            return;
        }
        command.updateText(QObject::tr("%1: waits for other work").arg(command.getDescription()));
        // The result is not needed: another command may take the turn before this one, so the loop
        // tries again either way.
        WaitPoint::waitFor(isFree, AbortInterval);
    }
}

CalculationTurn::~CalculationTurn()
{
    if (!m_Holding)
        return;
    {
        // Pointer and flag are cleared under one lock, so the next holder cannot have its pointer
        // overwritten here.
        const std::lock_guard lock(g_CommandMutex);
        g_Command = nullptr;
        WaitPoint::change([] { g_IsTaken = false; });
    }
    fire(zeb::events::CALCULATION_ENDED);
}

bool isCalculating()
{
    return g_IsTaken;
}

CalculationBarrier::CalculationBarrier(Kind kind)
{
    bool isTaken = false;
    // Counting and reading are one step: either a new turn sees this barrier, or this barrier sees
    // the turn.
    WaitPoint::change([&isTaken] {
        ++g_Barriers;
        isTaken = g_IsTaken;
    });
    // A thread inside the calculation would wait for its own end, so it skips the wait.
    const bool isInside = Activity::isInside(Activity::Lock, &g_Command);
    if (isTaken && (kind == Stop || (!isInside && QThread::currentThread() == Overseer::getApplicationThread())))
        stopCalculation();
    // Within another change, what is to be stored next may be waiting for the end of that.
    if (!isInside && !Activity::isInside(Activity::Lock, &g_Barriers))
        WaitPoint::waitFor([isNext = StatePlace::makeCondition()] { return !g_IsTaken && isNext(); });
    if (kind == Stop)
        m_Change.emplace(Activity::Lock, &g_Barriers);
}

CalculationBarrier::~CalculationBarrier()
{
    WaitPoint::change([] { --g_Barriers; });
}

bool CalculationBarrier::isAnyStanding()
{
    return g_Barriers > 0;
}

} // namespace zeb::main
