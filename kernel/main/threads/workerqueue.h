#pragma once

namespace zeb::util {
class Worker;
}

namespace zeb::main {

/// Workers on their way to the application thread, which is the thread of the QCoreApplication.
/// They run in its event loops, nested ones included, and inside every wait of the host on it.
class WorkerQueue
{
public:
    static bool isApplicationThread();

    /// Runs the worker before it returns when called on the application thread.
    static void transmit(zeb::util::Worker* worker);
    /// Application thread only: runs the workers that wait, or waits for one; false when none came.
    static bool serve(int waitMs);
    /// Drops pending and new workers, and lets every wait of the host return.
    static void shutDown();

private:
    friend class WaitPoint;
    friend class zeb::util::Worker;

    static bool hasPending();
    /// False when there was none.
    static bool runNext();
    static void runPending();
    static void wakeEventLoop();
    static void run(zeb::util::Worker* worker);
    static void finish(zeb::util::Worker* worker);
};

} // namespace zeb::main
