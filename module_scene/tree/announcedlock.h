#pragma once

#include <boost/function.hpp>

#include <mutex>

namespace zeb::scene {

/// A lock that blocks no thread: it counts its holders and announces the first one and the end of the
/// last one.
///
/// The announcements alternate and end with the present state, and no lock is held meanwhile. They
/// come on the thread that locks or unlocks, unless another one is still busy with the former one.
class AnnouncedLock
{
public:
    using Announce = boost::function<void(bool isLocked)>;

    explicit AnnouncedLock(Announce announce);

    void lock();
    void unlock();
    bool isLocked() const;

private:
    void announceChanges();

    const Announce m_Announce;
    mutable std::mutex m_Mutex;
    unsigned int m_Count = 0;
    bool m_AnnouncedState = false;
    bool m_IsAnnouncing = false;
};

} // namespace zeb::scene
