/*
 * Blocks threads until a condition holds, with one mutex for all and a condition variable for each
 * wait. A waiting thread enters a Waiter from its own stack in a shared list. Whoever changes data
 * asks the condition of each entry under the mutex and notifies just those that can go on. On the
 * application thread a pending worker also ends the blocking; it is run, and then the wait blocks
 * again.
 */
#include "kernel/main/threads/waitpoint.h"

#include "kernel/main/threads/workerqueue.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

namespace zeb::main {

namespace {

using Clock = std::chrono::steady_clock;

struct Waiter
{
    const std::function<bool()>& done;
    std::condition_variable wake;
};

struct Waits
{
    std::mutex mutex;
    std::vector<Waiter*> waiters;
    bool shutDown = false;

    void wakeReady()
    {
        for (Waiter* waiter : waiters)
            if (shutDown || waiter->done())
                waiter->wake.notify_one();
    }
};

/// Never destroyed: threads may outlast the static objects.
Waits& waits()
{
    static Waits& instance = *new Waits;
    return instance;
}

} // namespace

bool WaitPoint::waitFor(const std::function<bool()>& done)
{
    return waitUntil(done, Deadline::max());
}

bool WaitPoint::waitFor(const std::function<bool()>& done, int milliseconds)
{
    return waitUntil(done, Clock::now() + std::chrono::milliseconds(milliseconds));
}

bool WaitPoint::waitUntil(const std::function<bool()>& done, Deadline deadline)
{
    if (!WorkerQueue::isApplicationThread())
        return block(done, deadline);

    bool finished = false;
    const auto finishedOrWorker = [&] {
        // Tells the loop why block() returned true: because done() held, or just because a worker
        // is pending.
        finished = done();
        return finished || WorkerQueue::hasPending();
    };
    while (block(finishedOrWorker, deadline)) {
        if (finished)
            return true;
        WorkerQueue::runNext();
        // Workers that keep coming would make block() succeed each time without the deadline being
        // noticed. Once it has passed, done() is asked a last time and no more workers run.
        if (deadline != Deadline::max() && Clock::now() >= deadline)
            return block(done, deadline);
    }
    return false;
}

bool WaitPoint::block(const std::function<bool()>& done, Deadline deadline)
{
    Waits& all = waits();
    std::unique_lock lock(all.mutex);
    Waiter waiter{done, {}};
    // The list points into this stack frame, so the entry must be erased before the return, while
    // the mutex is held again.
    all.waiters.push_back(&waiter);
    const auto ready = [&] { return all.shutDown || done(); };
    bool isReady = true;
    if (deadline == Deadline::max())
        waiter.wake.wait(lock, ready);
    else
        isReady = waiter.wake.wait_until(lock, deadline, ready);
    all.waiters.erase(std::find(all.waiters.begin(), all.waiters.end(), &waiter));
    return isReady && !all.shutDown;
}

void WaitPoint::change(const std::function<void()>& change)
{
    const std::lock_guard lock(waits().mutex);
    change();
    waits().wakeReady();
}

void WaitPoint::recheck()
{
    // A waiter holds this mutex from asking its condition until it sleeps, so data changed before
    // this call is either seen by it or followed by a notification.
    const std::lock_guard lock(waits().mutex);
    waits().wakeReady();
}

void WaitPoint::shutDown()
{
    change([] { waits().shutDown = true; });
}

bool WaitPoint::isShutDown()
{
    const std::lock_guard lock(waits().mutex);
    return waits().shutDown;
}

} // namespace zeb::main
