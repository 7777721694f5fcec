#pragma once

#include "kernel/main/threads/waitpoint.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <thread>

/// Runs the function on a thread of its own, while the calling one waits as the host does: the
/// application thread serves workers and nothing else.
inline void runElsewhere(const std::function<void()>& function)
{
    bool ended = false;
    std::thread thread([&] {
        function();
        zeb::main::WaitPoint::change([&] { ended = true; });
    });
    zeb::main::WaitPoint::waitFor([&] { return ended; });
    thread.join();
}

/// A sign between threads.
class Signal
{
public:
    void set() { m_Set = true; }
    bool isSet() const { return m_Set; }
    void await() const
    {
        while (!m_Set)
            std::this_thread::sleep_for(std::chrono::microseconds(100));
    }

private:
    std::atomic<bool> m_Set{false};
};

/// Long enough for another thread to go wrong if it can.
inline void giveOthersTime()
{
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
}
