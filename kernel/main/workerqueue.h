#pragma once

#include <QObject>

namespace zeb::util {
class Worker;
}

namespace zeb::main {

/// Workers on their way to the application thread. They run inside nested event loops and inside
/// every wait of the host on that thread.
class WorkerQueue
{
public:
    /// The calling thread becomes the application thread; needs a QCoreApplication.
    static void install();
    /// Runs the worker before it returns when called on the application thread.
    static void transmit(zeb::util::Worker* worker);
    /// Application thread only: runs the workers that wait, or waits for one; false when none came.
    static bool serve(int waitMs);
    /// Drops pending and new workers, and lets their waiters go.
    static void shutDown();
};

} // namespace zeb::main
