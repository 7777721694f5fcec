/*
 * Counts holds and releases, so that a listener can wait for its answer and the firer, after the
 * firing, for all of them.
 */
#include "kernel/main/event/event.h"

#include "kernel/main/command/commandturns.h"
#include "kernel/main/threads/waitpoint.h"

namespace zeb::main {

Event::~Event() = default;

void Event::enableWait()
{
    m_FirerWaits = true;
}

void Event::wait() const
{
    if (m_Fired) {
        if (m_FirerWaits)
            CommandTurns::waitForOthers([this] { return m_Releases >= m_Holds; });
        return;
    }
    int hold = 0;
    // The second hold waits until two releases have come, no matter which came first.
    WaitPoint::change([&] { hold = ++m_Holds; });
    CommandTurns::waitForOthers([this, hold] { return m_Releases >= hold; });
}

void Event::release() const
{
    WaitPoint::change([this] { ++m_Releases; });
}

} // namespace zeb::main
