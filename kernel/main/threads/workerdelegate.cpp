/*
 * Wraps a callable in a worker and sends it through WorkerQueue, either waiting for the result or
 * leaving the worker to the queue, which frees it.
 */
#include "kernel/main/threads/workerdelegate.h"

#include "kernel/main/threads/workerqueue.h"

#include <memory>

namespace zeb::util {

using zeb::main::WorkerQueue;

WorkerDelegate::InternalWorker::InternalWorker(AbstractDelegate* delegate)
    : WorkerTemplate<AbstractDelegate>(delegate)
{
}

void WorkerDelegate::InternalWorker::doWork()
{
    // Takes ownership before the call, so that the delegate is freed even when invoke() throws.
    const std::unique_ptr<AbstractDelegate> delegate(mp_Delegate);
    delegate->invoke();
}

void WorkerDelegate::runAndWait(AbstractDelegate* delegate)
{
    auto* worker = new InternalWorker(delegate);
    // Must come before transmit(), which reads the flag. The worker then belongs to wait(), which
    // deletes it and rethrows what the delegate threw.
    worker->setWait(true);
    WorkerQueue::transmit(worker);
    worker->wait();
}

void runOnApplicationThread(const boost::function<void()>& function)
{
    if (WorkerQueue::isApplicationThread())
        function();
    else
        WorkerDelegate::runAndWait(new FunctionDelegate(function));
}

void postToApplicationThread(const boost::function<void()>& function)
{
    WorkerQueue::transmit(new WorkerDelegate::InternalWorker(new FunctionDelegate(function)));
}

} // namespace zeb::util
