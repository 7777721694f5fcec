#pragma once

#include "kernel/main/threads/activity.h"

#include <exception>

namespace zeb::main {
class WorkerQueue;
}

namespace zeb::util {

/// Work for the application thread. Without the wait flag the host frees it after doWork(), with
/// it inside wait(); after setDontDeleteMySelf(true) its creator does.
class Worker
{
public:
    explicit Worker(bool wait = false);
    virtual ~Worker();
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    virtual void doWork() = 0;

    /// Before transmitWorker.
    void setWait(bool wait);
    /// Until doWork() has run; throws what it threw.
    void wait();
    /// The creator deletes it, or has it on the stack.
    void setDontDeleteMySelf(bool keep);

private:
    friend class zeb::main::WorkerQueue;

    bool m_Wait;
    bool m_Keep = false;
    bool m_Done = false;
    zeb::main::Activity::Handle m_SenderActivity;
    std::exception_ptr m_Failure;
};

} // namespace zeb::util
