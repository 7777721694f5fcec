#include "kernel/main/command/future.h"

#include "kernel/main/command/commandturns.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/util/zpointer.h"

namespace zeb::main {

/// The state is always 16, the last one of a run: the processor has let go of the command.
void Future::setWait(bool wait, int)
{
    m_CommandIsWaiters = wait;
    if (wait && m_Pending == 0 && !m_RunIsAwaited.exchange(true))
        ++m_Pending;
}

void Future::wait()
{
    // The command, and with it the last other handle, may be deleted before the wait is over.
    const zeb::util::ZPointer<zeb::util::ZObservedClass> self(this);
    ++m_Waiters;
    CommandTurns::waitForOthers([this] { return m_Pending == 0; });
    --m_Waiters;
}

void Future::begin()
{
    if (!m_RunIsAwaited.exchange(false))
        ++m_Pending;
}

void Future::announce(State state)
{
    m_State = state;
    unsigned int told = state;
    informObservers(&told);
}

void Future::letGo()
{
    --m_Pending;
    if (m_Waiters > 0)
        WaitPoint::recheck();
}

} // namespace zeb::main
