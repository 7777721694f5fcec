#pragma once

#include "kernel/main/threads/delegate.h"
#include "kernel/main/threads/worker.h"

namespace zeb::util {

template <class D>
class WorkerTemplate : public Worker
{
public:
    explicit WorkerTemplate(D* delegate)
        : Worker(false)
        , mp_Delegate(delegate)
    {
    }

protected:
    D* mp_Delegate;
};

struct WorkerDelegate
{
    /// Invokes the delegate once, then deletes it.
    class InternalWorker : public WorkerTemplate<AbstractDelegate>
    {
    public:
        explicit InternalWorker(AbstractDelegate* delegate);
        void doWork() override;
    };

    /// Runs the delegate on the application thread and returns when it has run.
    static void runAndWait(AbstractDelegate* delegate);
};

/// Runs a function on the application thread and returns when it has run; at once when called there.
void runOnApplicationThread(const boost::function<void()>& function);
/// Hands a function to the application thread and does not wait for it.
void postToApplicationThread(const boost::function<void()>& function);

} // namespace zeb::util
