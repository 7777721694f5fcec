/*
 * Counts how often a lock is held and reports through a callback when it becomes held or free,
 * whereby lock and unlock change the count under the mutex and leave the report to
 * announceChanges.
 */
#include "module_scene/tree/announcedlock.h"

#include "kernel/log/logger.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace zeb::scene {

AnnouncedLock::AnnouncedLock(Announce announce)
    : m_Announce(std::move(announce))
{
}

void AnnouncedLock::lock()
{
    {
        const std::lock_guard<std::mutex> guard(m_Mutex);
        ++m_Count;
    }
    announceChanges();
}

void AnnouncedLock::unlock()
{
    {
        const std::lock_guard<std::mutex> guard(m_Mutex);
        if (m_Count == 0) {
            zeb::log::Logger::log(0, "A lock of the scene was released more often than taken");
            return;
        }
        --m_Count;
    }
    announceChanges();
}

bool AnnouncedLock::isLocked() const
{
    const std::lock_guard<std::mutex> guard(m_Mutex);
    return m_Count > 0;
}

void AnnouncedLock::announceChanges()
{
    std::unique_lock<std::mutex> guard(m_Mutex);
    // The thread already in the loop below compares again after its call and reports this change
    // too, so the reports never overlap.
    if (m_IsAnnouncing)
        return;
    const QScopedValueRollback announcing(m_IsAnnouncing, true);
    while (m_AnnouncedState != (m_Count > 0)) {
        m_AnnouncedState = !m_AnnouncedState;
        const bool isLocked = m_AnnouncedState;
        // The callback runs without the mutex, so it may lock or unlock itself.
        guard.unlock();
        const auto relock = qScopeGuard([&guard] { guard.lock(); });
        m_Announce(isLocked);
    }
}

} // namespace zeb::scene
