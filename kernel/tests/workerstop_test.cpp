/*
 * Checks that stopping the queue releases the threads that wait on it and turns later calls into
 * no-ops. The application thread serves nothing before the stop, so the first worker is still
 * pending then and must be dropped, not run.
 */
#include "kernel/main/event/event.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/tests/threads.h"

#include <gtest/gtest.h>

using namespace zeb::main;

/// A program of its own: nothing of the host waits after it.
TEST(WorkerQueue, LetsEverybodyGoWhenTheProgramStops)
{
    // Nobody completes this event, so only the stop can end a wait for it.
    const Event event(1, nullptr, nullptr);
    std::atomic<int> ran = 0;
    std::vector<std::thread> waiting;
    waiting.emplace_back([&] { zeb::util::runOnApplicationThread([&] { ++ran; }); });
    waiting.emplace_back([&] { event.wait(); });
    // Lets both threads reach their waits first; otherwise only calls made after the stop would be
    // tested.
    giveOthersTime();

    WorkerQueue::shutDown();
    for (std::thread& thread : waiting)
        thread.join();

    std::thread([&] {
        zeb::util::runOnApplicationThread([&] { ++ran; });
        zeb::util::postToApplicationThread([&] { ++ran; });
    }).join();
    event.wait();
    EXPECT_FALSE(WaitPoint::waitFor([] { return false; }));
    EXPECT_FALSE(WorkerQueue::serve(1000));
    EXPECT_EQ(ran, 0);
}
