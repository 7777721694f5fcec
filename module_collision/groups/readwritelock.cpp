/*
 * Counts reads and writes under m_Mutex, which is held only while counting, not while the lock is
 * owned. Threads that may not enter wait on m_Released until a count falls to zero. Each nested
 * lock needs its own unlock.
 */
#include "module_collision/groups/readwritelock.h"

namespace zeb::collision {

bool ReadWriteLock::mayRead() const
{
    return m_Writes == 0 || m_Writer == std::this_thread::get_id();
}

// unlock() leaves m_Writer as it is, so it counts only while m_Writes is above 0. If a thread that
// only reads calls lock(), it waits for its own read to end.
bool ReadWriteLock::mayWrite() const
{
    return m_Writes == 0 ? m_Reads == 0 : m_Writer == std::this_thread::get_id();
}

void ReadWriteLock::beginWriting()
{
    m_Writer = std::this_thread::get_id();
    ++m_Writes;
}

void ReadWriteLock::lock()
{
    std::unique_lock guard(m_Mutex);
    m_Released.wait(guard, [this] { return mayWrite(); });
    beginWriting();
}

bool ReadWriteLock::try_lock()
{
    const std::lock_guard guard(m_Mutex);
    if (!mayWrite())
        return false;
    beginWriting();
    return true;
}

void ReadWriteLock::unlock()
{
    const std::lock_guard guard(m_Mutex);
    if (--m_Writes == 0)
        m_Released.notify_all();
}

void ReadWriteLock::lock_shared()
{
    std::unique_lock guard(m_Mutex);
    m_Released.wait(guard, [this] { return mayRead(); });
    ++m_Reads;
}

bool ReadWriteLock::try_lock_shared()
{
    const std::lock_guard guard(m_Mutex);
    if (!mayRead())
        return false;
    ++m_Reads;
    return true;
}

void ReadWriteLock::unlock_shared()
{
    const std::lock_guard guard(m_Mutex);
    if (--m_Reads == 0)
        m_Released.notify_all();
}

} // namespace zeb::collision
