/*
 * Exercises a queue that hands out positions through two calls: take, for remote workers, and
 * takeOrShare, for the local one, which may also get a position that is still out elsewhere. The
 * order of the calls matters, as they change what is waiting, out or complete.
 */
#include "module_indentation/search/positionqueue.h"

#include <gmock/gmock.h>

#include <future>

using namespace zeb::indentation;
using testing::Optional;

namespace {

TEST(PositionQueue, GivesRemotePositionsToTheLocalWorkerAtTheEnd)
{
    PositionQueue queue(4);
    EXPECT_THAT(queue.take(), Optional(0u));
    EXPECT_THAT(queue.takeOrShare(), Optional(1u));
    EXPECT_THAT(queue.take(), Optional(2u));
    queue.putBack(2);
    EXPECT_EQ(queue.countWaiting(), 2u);
    // 2 is waiting too, but this worker refuses it, so 3 comes first.
    EXPECT_THAT(queue.take({2}), Optional(3u));
    EXPECT_THAT(queue.takeOrShare(), Optional(2u));

    // What is out comes in the order in which it was taken, and only once.
    EXPECT_THAT(queue.takeOrShare(), Optional(0u));
    EXPECT_THAT(queue.takeOrShare(), Optional(3u));
    // 1 and 2 are still out, but with the local worker itself, so nothing is left to share.
    EXPECT_EQ(queue.takeOrShare(), std::nullopt);

    EXPECT_TRUE(queue.complete(3));
    EXPECT_FALSE(queue.complete(3));
    queue.putBack(0); // The local worker has it too.
    EXPECT_EQ(queue.countWaiting(), 0u);
    for (const PositionQueue::Position position : {0, 1})
        EXPECT_TRUE(queue.complete(position));
    EXPECT_TRUE(queue.complete(2));
    EXPECT_EQ(queue.countComplete(), 4u);
    EXPECT_EQ(queue.take(), std::nullopt);
}

TEST(PositionQueue, WakesAWorkerForWhatItHasNotRefused)
{
    PositionQueue queue(2);
    queue.take();
    queue.take();
    queue.putBack(1);
    std::future<std::optional<PositionQueue::Position>> waiting =
        std::async(std::launch::async, [&] { return queue.take({1}); });
    // Just 1 is waiting, which this worker refuses, so it sleeps on.
    EXPECT_EQ(waiting.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    EXPECT_EQ(queue.take({1}, std::chrono::milliseconds(1)), std::nullopt);
    queue.putBack(0);
    EXPECT_THAT(waiting.get(), Optional(0u));

    waiting = std::async(std::launch::async, [&] { return queue.take({1}); });
    // This has to end the wait, or get would block for ever.
    queue.finish();
    EXPECT_EQ(waiting.get(), std::nullopt);
}

} // namespace
