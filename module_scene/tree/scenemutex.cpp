/*
 * Counts how often the lock is taken, by its owner or by work running inside the owner's lock
 * activity, and frees it when the count returns to zero. Others wait at a WaitPoint and try again.
 * The small mutex m_State guards owner, count and activity, and is not held across a wait.
 */
#include "module_scene/tree/scenemutex.h"

#include "kernel/main/threads/waitpoint.h"

using zeb::main::Activity;
using zeb::main::WaitPoint;

namespace zeb::scene {

void SceneMutex::lock()
{
    if (try_lock())
        return;
    // Counted before the next attempt, so that an unlock() after a failed one sees the waiter and
    // calls recheck().
    ++m_Waiting;
    while (!try_lock())
        // While the program stops, nothing waits any more, but the holder still needs its time.
        if (!WaitPoint::waitFor([this] { return isFree(); }))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    --m_Waiting;
}

bool SceneMutex::try_lock()
{
    const std::lock_guard<std::mutex> guard(m_State);
    if (m_Count == 0) {
        m_Owner = std::this_thread::get_id();
        mp_Holding = std::make_unique<Activity::Scope>(Activity::Lock, this);
    } else if (m_Owner != std::this_thread::get_id() && !Activity::isInside(Activity::Lock, this)) {
        return false;
    }
    ++m_Count;
    return true;
}

void SceneMutex::unlock()
{
    {
        const std::lock_guard<std::mutex> guard(m_State);
        if (--m_Count > 0)
            return;
        mp_Holding.reset();
        m_Owner = {};
    }
    // Outside the guard, since isFree() takes m_State itself.
    if (m_Waiting > 0)
        WaitPoint::recheck();
}

bool SceneMutex::isFree() const
{
    const std::lock_guard<std::mutex> guard(m_State);
    return m_Count == 0;
}

} // namespace zeb::scene
