#pragma once

#include "kernel/main/threads/activity.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

namespace zeb::scene {

/// A recursive lock that a thread shares with the work it waits for.
///
/// A thread that holds it and waits for a worker on the application thread lends it to that worker.
/// And the application thread goes on serving workers while it waits for the lock. So neither can
/// wait for the other for ever.
class SceneMutex
{
public:
    void lock();
    bool try_lock();
    void unlock();

private:
    bool isFree() const;

    mutable std::mutex m_State;
    std::thread::id m_Owner;
    unsigned int m_Count = 0;
    std::unique_ptr<zeb::main::Activity::Scope> mp_Holding;
    std::atomic<int> m_Waiting{0};
};

} // namespace zeb::scene
