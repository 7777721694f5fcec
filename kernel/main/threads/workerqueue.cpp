/*
 * Carries workers from any thread to the application thread and runs them there in the order of
 * their arrival. transmit() queues a worker, posts one call to the event loop and wakes a wait
 * that may be blocking the application thread; whichever comes first takes the worker out. Each
 * worker ends in finish(), which either reports it as done or deletes it. The queue's mutex is
 * never held while a worker runs.
 */
#include "kernel/main/threads/workerqueue.h"

#include "kernel/exception.h"
#include "kernel/log/logger.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/worker.h"

#include <QCoreApplication>
#include <QThread>

#include <deque>
#include <mutex>

namespace zeb::main {

using zeb::util::Worker;

namespace {

struct Queue
{
    std::mutex mutex;
    std::deque<Worker*> pending;
    // True from posting a call to the event loop until that call begins, so that a burst of
    // workers posts just one.
    bool eventLoopKnows = false;
    bool closed = false;
};

/// Never destroyed: threads may outlast the static objects.
Queue& queue()
{
    static Queue& instance = *new Queue;
    return instance;
}

} // namespace

bool WorkerQueue::isApplicationThread()
{
    const QCoreApplication* application = QCoreApplication::instance();
    return application && application->thread() == QThread::currentThread();
}

void WorkerQueue::transmit(Worker* worker)
{
    worker->m_Done = false;
    worker->m_SenderActivity = worker->m_Wait ? Activity::current() : nullptr;

    std::unique_lock lock(queue().mutex);
    if (queue().closed) {
        // finish() may take the mutex of WaitPoint, under which hasPending() takes this one.
        // Holding both here in the opposite order could deadlock; the same goes for recheck()
        // below.
        lock.unlock();
        finish(worker);
        return;
    }
    if (isApplicationThread()) {
        lock.unlock();
        run(worker);
        return;
    }
    queue().pending.push_back(worker);
    wakeEventLoop();
    lock.unlock();
    WaitPoint::recheck();
}

bool WorkerQueue::serve(int waitMs)
{
    if (!isApplicationThread())
        return false;
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(waitMs);
    // Blocks without running workers, as waitFor() would do on this thread; runPending() does that
    // afterwards.
    if (!WaitPoint::block(&WorkerQueue::hasPending, deadline))
        return false;
    runPending();
    return true;
}

void WorkerQueue::shutDown()
{
    std::deque<Worker*> dropped;
    {
        const std::lock_guard lock(queue().mutex);
        // Closing and emptying under one lock leaves no gap: a worker is either among the dropped
        // ones or finds the queue closed in transmit().
        queue().closed = true;
        dropped.swap(queue().pending);
    }
    WaitPoint::shutDown();
    for (Worker* worker : dropped)
        finish(worker);
}

bool WorkerQueue::hasPending()
{
    const std::lock_guard lock(queue().mutex);
    return !queue().pending.empty();
}

bool WorkerQueue::runNext()
{
    Worker* worker = nullptr;
    {
        const std::lock_guard lock(queue().mutex);
        if (queue().pending.empty())
            return false;
        worker = queue().pending.front();
        queue().pending.pop_front();
        // The worker may open a dialog, whose event loop goes on with the others.
        if (!queue().pending.empty())
            wakeEventLoop();
    }
    run(worker);
    return true;
}

/// Leaves what comes meanwhile to the next round, so that input and painting get their turn.
void WorkerQueue::runPending()
{
    std::size_t count = 0;
    {
        const std::lock_guard lock(queue().mutex);
        // With 5 pending and 2 more sent meanwhile, 5 run and 2 stay. If a nested event loop has
        // already taken some, runNext() may find none and end the round early.
        count = queue().pending.size();
    }
    while (count-- > 0 && runNext()) {
    }
}

/// Called with the queue's mutex held.
void WorkerQueue::wakeEventLoop()
{
    if (queue().eventLoopKnows || !QCoreApplication::instance())
        return;
    queue().eventLoopKnows = true;
    const auto runInEventLoop = [] {
        {
            const std::lock_guard lock(queue().mutex);
            // Reset before the workers run, so that one sent during the round posts a new call.
            queue().eventLoopKnows = false;
        }
        runPending();
    };
    QMetaObject::invokeMethod(QCoreApplication::instance(), runInEventLoop, Qt::QueuedConnection);
}

void WorkerQueue::run(Worker* worker)
{
    try {
        // Ends with the try block, before finish() lets the sender go on.
        const Activity::Adoption adoption(worker->m_SenderActivity, true);
        worker->doWork();
    } catch (...) {
        if (worker->m_Wait)
            worker->m_Failure = std::current_exception();
        else
            zeb::log::Logger::log(1000, "Worker failed: %s", qPrintable(zeb::Exception::describeCurrent()));
    }
    finish(worker);
}

void WorkerQueue::finish(Worker* worker)
{
    // After change() the worker must not be touched: its sender may have woken and deleted it
    // already.
    if (worker->m_Wait || worker->m_Keep)
        WaitPoint::change([worker] { worker->m_Done = true; });
    else
        delete worker;
}

} // namespace zeb::main
