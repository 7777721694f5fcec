/*
 * Exercises the way work travels from any thread to the application thread. A sender transmits a
 * worker or posts a function; the application thread serves it, and the sender may wait for the
 * result or leave at once. Probe makes that visible by counting its living instances and noting
 * the thread it ran on. Most counters, flags and event loops are locals captured by reference, so
 * a test has to see its workers finished before it returns. The later tests cover timed waits and
 * threads that free themselves.
 */
#include "kernel/exception.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/main/threads/zqthread.h"
#include "kernel/main/threads/zthread.h"
#include "kernel/tests/threads.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QPointer>

#include <gtest/gtest.h>

using namespace zeb::main;
using zeb::util::Worker;

namespace {

/// Tells where it ran and when it went.
struct Probe : Worker
{
    explicit Probe(std::atomic<int>& alive)
        : alive(alive)
    {
        ++alive;
    }
    ~Probe() override { --alive; }
    void doWork() override { ranOn = QThread::currentThread(); }

    // Belongs to the test and has to outlive the probe, whose destructor still writes to it.
    std::atomic<int>& alive;
    std::atomic<QThread*> ranOn{nullptr};
};

// Tests the condition before the first round of events, so one that already holds returns at once.
// There is no time limit: a condition that never comes true hangs the test.
void processEventsUntil(const std::function<bool()>& done)
{
    while (!done())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 10);
}

} // namespace

TEST(Worker, RunsBeforeTheCallReturnsOnTheApplicationThread)
{
    std::atomic<int> alive = 0;
    Probe awaited(alive);
    awaited.setWait(true);
    // The probe lives on the stack, so nobody may delete it.
    awaited.setDontDeleteMySelf(true);
    WorkerQueue::transmit(&awaited);
    // No events were processed since the call, so the thread can only be set if doWork() ran
    // inside transmit().
    EXPECT_EQ(awaited.ranOn, qApp->thread());
    awaited.wait();

    WorkerQueue::transmit(new Probe(alive));
    // The one left is the probe on the stack; the one made with new has come and gone within the
    // call.
    EXPECT_EQ(alive, 1);
}

TEST(Worker, RunsOnTheApplicationThreadAndIsFreedByWhoeverMust)
{
    std::atomic<int> alive = 0;
    runElsewhere([&] {
        auto* awaited = new Probe(alive);
        awaited->setWait(true);
        WorkerQueue::transmit(awaited);
        // The pointer is dead after this line, so only the counter is looked at from here on.
        awaited->wait();
        EXPECT_EQ(alive, 0) << "the host frees it inside wait()";

        Probe onStack(alive);
        onStack.setWait(true);
        onStack.setDontDeleteMySelf(true);
        for (int round = 0; round < 2; ++round) {
            // Cleared so that the second round cannot pass on the result of the first; one worker
            // may be sent again once its wait is over.
            onStack.ranOn = nullptr;
            WorkerQueue::transmit(&onStack);
            onStack.wait();
            EXPECT_EQ(onStack.ranOn, qApp->thread());
        }
        WorkerQueue::transmit(new Probe(alive));
    });
    // Nobody waited for the last probe. It may still be queued and refers to the local counter, so
    // the test stays until it is gone.
    processEventsUntil([&] { return alive == 0; });
}

TEST(Worker, RunsInsideANestedEventLoopOfAnotherWorker)
{
    QEventLoop dialog;
    std::thread sender([&] {
        // Blocks its own worker until the dialog quits, which only the second worker does. The
        // queue must therefore be served from inside exec(), or the test hangs.
        zeb::util::postToApplicationThread([&] { dialog.exec(); });
        zeb::util::postToApplicationThread([&] { dialog.quit(); });
    });
    // Both workers are queued before the first is served.
    sender.join();
    EXPECT_TRUE(WorkerQueue::serve(1000));
    // The nested loop has taken the second worker, so nothing is left for this call.
    EXPECT_FALSE(WorkerQueue::serve(0));
}

TEST(Worker, HandsAnExceptionToTheWaitingSender)
{
    runElsewhere([] {
        // The type must survive the trip: a copy cut down to a base class would fail here.
        EXPECT_THROW(zeb::util::runOnApplicationThread([] { throw std::out_of_range("far"); }), std::out_of_range);
        // No sender waits for this one, and it is not even a std::exception; the application
        // thread must go on serving, or the next call does not return.
        zeb::util::postToApplicationThread([] { throw 1; });
        zeb::util::runOnApplicationThread([] {});
    });
}

TEST(Worker, BelongsToWhatItsSenderIsDoing)
{
    // Only the addresses matter: they tell the two subjects apart.
    const int command = 0, other = 0;
    const auto isInside = [](const void* subject) { return Activity::isInside(Activity::CommandRun, subject); };
    runElsewhere([&] {
        const Activity::Scope run(Activity::CommandRun, &command);
        zeb::util::runOnApplicationThread([&] {
            EXPECT_TRUE(isInside(&command));
            EXPECT_FALSE(isInside(&other));
        });
        zeb::util::postToApplicationThread([&] { EXPECT_FALSE(isInside(&command)); });
        // Holds the scope open while the posted worker is served, so that its answer does not
        // merely come from a run that has ended.
        zeb::util::runOnApplicationThread([] {});
    });
    EXPECT_FALSE(Activity::isInsideCommand());

    Activity::Handle starter;
    {
        const Activity::Scope run(Activity::CommandRun, &command);
        const Activity::Scope delivery(Activity::Delivery, &other);
        // Taken inside the delivery, which is nested in the run; the run is found from there as an
        // outer activity.
        starter = Activity::current();
        const Activity::Adoption startedByIt(starter);
        EXPECT_TRUE(isInside(&command));
    }
    // The handle outlives both scopes and can still be adopted, but an ended run no longer counts.
    const Activity::Adoption startedByIt(starter);
    EXPECT_FALSE(isInside(&command)) << "that run has ended";
}

TEST(WaitPoint, WaitsForAtMostTheGivenTime)
{
    EXPECT_FALSE(WaitPoint::waitFor([] { return false; }, 1));
    // Even with no time to wait the condition is tested once.
    EXPECT_TRUE(WaitPoint::waitFor([] { return true; }, 0));

    // Workers that never run dry do not keep it longer.
    bool stopped = false;
    // Posts until told to stop. The plain bool is read inside waitFor() and written inside
    // change(), so neither side touches it outside WaitPoint.
    std::thread flood([&] {
        while (!WaitPoint::waitFor([&] { return stopped; }, 0))
            zeb::util::postToApplicationThread([] {});
    });
    EXPECT_FALSE(WaitPoint::waitFor([] { return false; }, 20));
    WaitPoint::change([&] { stopped = true; });
    flood.join();
    // Serves what the flood left behind, so that the next test does not inherit it.
    while (WorkerQueue::serve(0)) {
    }
}

TEST(Threads, FreeThemselves)
{
    struct Short : zeb::util::ZQThread
    {
        void run() override {}
    };
    // Becomes null when the object is destroyed, which lets the test watch it without owning it.
    QPointer<QThread> thread;
    // The creating thread is gone after join(), so the freeing cannot depend on an event loop
    // there.
    std::thread([&] {
        thread = new Short;
        thread->start();
    }).join();
    processEventsUntil([&] { return thread.isNull(); });

    struct Plain : zeb::util::ZThread
    {
        explicit Plain(Signal& freed)
            : freed(freed)
        {
        }
        // Signals from the destructor, so await() below returns only if the object was freed
        // although run() threw.
        ~Plain() override { freed.set(); }
        void run() override { throw zeb::Exception("is logged, and the program goes on"); }
        Signal& freed;
    };
    Signal freed;
    (new Plain(freed))->startAndTerminate();
    freed.await();
}
