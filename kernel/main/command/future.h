#pragma once

#include "kernel/main/event/zobservedclass.h"

#include <atomic>

namespace zeb::main {

/// The end of a run. Observers get update(state, future) once, on the thread that ends the run;
/// state points to an unsigned int.
class Future : public zeb::util::ZObservedClass
{
public:
    /// Normal end, abort(), refused or ended by an exception.
    enum State : unsigned int { Finished = 0x08, Aborted = 0x20, Failed = 0x40 };

    /// (true, 16) before the run: wait() returns when the processor has let go of the command,
    /// which then belongs to the waiter.
    void setWait(bool wait, int state);
    /// Also returns when the run was refused or threw.
    void wait();

    /// How the last run ended; 0 before that.
    unsigned int getState() const { return m_State; }

private:
    friend class CommandProcessor;

    void begin();
    void announce(State state);
    void letGo();

    std::atomic<unsigned int> m_State{0};
    std::atomic<bool> m_CommandIsWaiters{false};
    /// Runs that are announced by setWait() or begun, and not let go.
    std::atomic<int> m_Pending{0};
    std::atomic<bool> m_RunIsAwaited{false};
    /// Steps of a calculation end by the million, mostly with no thread to wake.
    std::atomic<int> m_Waiters{0};
};

} // namespace zeb::main
