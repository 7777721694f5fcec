#pragma once

#include <functional>
#include <mutex>

namespace zeb::main {

/// The one way in which the host waits. On the application thread transmitted workers go on
/// running meanwhile, and nothing else does: no input, no painting, no timers. After shutDown()
/// every wait returns at once.
///
/// All wait points share one mutex, so that "done" may look at anything that is changed under it.
class WaitPoint
{
public:
    /// Blocks until done() is true; it is called with the mutex held. False when the program stopped first.
    static bool waitFor(const std::function<bool()>& done);
    /// The same, for at most this time. False when it ran out or the program stopped.
    static bool waitFor(const std::function<bool()>& done, int milliseconds);

    /// Changes what waits look at, and wakes them. The change runs with the mutex held.
    static void change(const std::function<void()>& change);

    static void shutDown();
    static bool isShutDown();
};

} // namespace zeb::main
