#pragma once

#include "kernel/main/threads/activity.h"

#include <functional>
#include <list>
#include <vector>

namespace zeb::main {

class Command;

/// Who may use a registered command object: its runs take turns. A run that was started from
/// inside the present one begins before that has ended, nested, when that one waits for it: in the
/// starting call, or for a future or a held event. The run with the turn holds it as an Activity::Lock.
class CommandTurns
{
public:
    /// Runs that wait on threads of their own keep this order. All others take the first free turn:
    /// they may be stuck behind something that itself waits for a turn.
    void queue(const Command* run);
    /// Waits for the turn; false when the run was aborted meanwhile, or the program stopped.
    bool begin(const Command* run);
    /// Begins only if no other run has its turn.
    bool tryBegin(const Command* run);
    /// Also leaves the queue; does nothing for a run that has no turn and does not wait.
    void end(const Command* run);
    /// Whether the present run was started from inside another one that goes on after it.
    bool isNested() const;

    /// Waits until other commands have made done() true; the caller's own runs let nested ones in meanwhile.
    static void waitForOthers(const std::function<bool()>& done);

private:
    bool mayBegin(const Command* run, const Activity::Handle& activity) const;

    // Guarded by the mutex of the wait points.
    std::vector<const Command*> m_Running;
    std::list<const Command*> m_Waiting;
};

} // namespace zeb::main
