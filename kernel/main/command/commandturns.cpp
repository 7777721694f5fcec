/*
 * Lets the runs of one command object begin one at a time, except that a run started from inside
 * the present one may nest in it. m_Running is a stack of nested runs, m_Waiting the line of
 * queued ones; both change inside WaitPoint::change(). A begun run must be given back with end().
 */
#include "kernel/main/command/commandturns.h"

#include "kernel/main/command/command.h"
#include "kernel/main/threads/waitpoint.h"

#include <algorithm>

namespace zeb::main {

namespace {

/// A thread in waitForOthers().
struct Pause
{
    Activity::Handle activity;
    // Refers to the caller's condition, which stays valid because waitForOthers() takes the pause
    // off the list before it returns.
    const std::function<bool()>& isOver;
};

/// Guarded by the mutex of the wait points. Never destroyed: threads may outlast the static objects.
std::list<const Pause*>& pauses()
{
    static auto& instance = *new std::list<const Pause*>;
    return instance;
}

bool isPaused(const Command* run)
{
    return std::any_of(pauses().begin(), pauses().end(), [run](const Pause* pause) {
        // Once the condition holds, the outer run is about to go on, so nothing may nest in it
        // even if its pause is still listed.
        return pause->activity && pause->activity->isPartOf(Activity::Lock, run) && !pause->isOver();
    });
}

bool mayNestIn(const Command* outer, const Activity::Handle& activity)
{
    if (!activity || !activity->isPartOf(Activity::CommandRun, outer))
        return false;
    return activity->isPartOf(Activity::Lock, outer) || isPaused(outer);
}

} // namespace

void CommandTurns::queue(const Command* run)
{
    WaitPoint::change([&] { m_Waiting.push_back(run); });
}

bool CommandTurns::begin(const Command* run)
{
    const Activity::Handle activity = Activity::current();
    bool hasTurn = false;
    while (!hasTurn) {
        // After false, a queued run still stands in m_Waiting and holds up those behind it until
        // end() removes it.
        if (!WaitPoint::waitFor([&] { return run->isAborted() || mayBegin(run, activity); }) || run->isAborted())
            return false;
        WaitPoint::change([&] {
            // Checked again, as another thread may have taken the turn between the wait and this
            // change.
            hasTurn = mayBegin(run, activity);
            if (!hasTurn)
                return;
            m_Running.push_back(run);
            m_Waiting.remove(run);
        });
    }
    return true;
}

bool CommandTurns::tryBegin(const Command* run)
{
    bool hasTurn = false;
    WaitPoint::change([&] {
        // Passes by the runs in m_Waiting, and refuses a run that could nest.
        hasTurn = m_Running.empty();
        if (hasTurn)
            m_Running.push_back(run);
    });
    return hasTurn;
}

void CommandTurns::end(const Command* run)
{
    WaitPoint::change([&] {
        m_Running.erase(std::remove(m_Running.begin(), m_Running.end(), run), m_Running.end());
        m_Waiting.remove(run);
    });
}

bool CommandTurns::isNested() const
{
    bool nested = false;
    // An outer run and the one inside it make 2; a run on its own makes 1.
    WaitPoint::change([&] { nested = m_Running.size() > 1; });
    return nested;
}

void CommandTurns::waitForOthers(const std::function<bool()>& done)
{
    const Pause pause{Activity::current(), done};
    WaitPoint::change([&] { pauses().push_back(&pause); });
    WaitPoint::waitFor(done);
    WaitPoint::change([&] { pauses().remove(&pause); });
}

bool CommandTurns::mayBegin(const Command* run, const Activity::Handle& activity) const
{
    // Only the innermost run can be nested in: while B runs inside A, a newcomer must belong to B.
    if (!m_Running.empty())
        return mayNestIn(m_Running.back(), activity);
    const bool waitsInLine = std::find(m_Waiting.begin(), m_Waiting.end(), run) != m_Waiting.end();
    // With A and B queued and nothing running, A may begin and B may not, but C, which never
    // queued, may.
    return !waitsInLine || m_Waiting.front() == run;
}

} // namespace zeb::main
