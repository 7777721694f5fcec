#pragma once

#include <chrono>
#include <functional>

namespace zeb::main {

/// The one way in which the host waits. On the application thread transmitted workers go on
/// running meanwhile, and nothing else does: no input, no painting, no timers. After shutDown()
/// every wait returns at once.
///
/// All waits share one mutex, which is held while "done" is asked. A thread that changes something
/// asks the waits itself, so that only those wake up that can go on: "done" runs on any thread, has no
/// side effects and takes no lock but short ones of its own data.
class WaitPoint
{
public:
    /// Blocks until done() is true. False when the program stopped first.
    static bool waitFor(const std::function<bool()>& done);
    /// Blocks for at most this time. False when it ran out or the program stopped.
    static bool waitFor(const std::function<bool()>& done, int milliseconds);

    /// Changes what waits look at, with the mutex held, and wakes those that can go on.
    static void change(const std::function<void()>& change);
    /// Wakes the waits that can go on because of data with a lock of its own, which the caller has
    /// released.
    static void recheck();

    static void shutDown();
    static bool isShutDown();

private:
    friend class WorkerQueue;
    using Deadline = std::chrono::steady_clock::time_point;

    static bool waitUntil(const std::function<bool()>& done, Deadline deadline);
    /// Runs no workers.
    static bool block(const std::function<bool()>& done, Deadline deadline);
};

} // namespace zeb::main
