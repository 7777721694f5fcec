/*
 * Disturbs a calculation while it runs on another thread: it is aborted, loses its job or its
 * models, is saved midway, gets a path beside it or has a listener that throws. SetUp builds the
 * scene, starts the run and returns once it has finished some positions. The run's outcome sits in
 * a future, which the tests poll before they check that the locks on scene and contacts are gone.
 * The tests of RunTest are made for both commands, that of QuitTest for one.
 */
#include "kernel/main/command/commandprogress.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/tests/fixtures.h"

#include <future>

using namespace zeb::events;
using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::main::ModuleManager;

namespace {

// QString::arg fills in the second value at all three places of %2. A stepping of "5" gives a run
// that outlasts the test, "90" one that is soon over.
QString startBall(const QString& distance, const QString& stepping)
{
    return QString("startindentation([hills,ball],%1,%2,%2,0,180,0,180,[0,0,1],1,90,0,0,%2,0,0)")
        .arg(distance, stepping);
}

/// A run that would go on for hours is disturbed: a job, or the refinement of one with many results.
struct RunTest : JobTest, testing::WithParamInterface<const char*>
{
    void SetUp() override
    {
        JobTest::SetUp();
        m_Contacts.setCollisionActivation(true);
        begin();
    }
    // A future is no longer valid after get, so only a run that the test has not waited for is
    // stopped here. This comes before the base class takes the scene down, which the run still
    // uses.
    void TearDown() override
    {
        if (m_Run.valid())
            stop();
        JobTest::TearDown();
    }

    // The parameter is a C string; the std::string makes this a comparison of text and not of
    // pointers.
    static bool isRefinement() { return GetParam() == std::string("refine"); }

    void begin()
    {
        add("hills", makeHills());
        place(add("ball", zeb::trajectory::fixtures::makeBall()), {0, 0, 3});
        if (isRefinement())
            makeJobWithManyResults();
        startEndless();
    }

    void makeJobWithManyResults()
    {
        zebSettings()->setValue("settings/numberofindentationresultsstored", 80);
        ASSERT_TRUE(run("startindentation([hills,ball],0.25,90,90,90,90,90,90,[0,0,1],16,40,1.2,2,10,0,0)"));
        ASSERT_GT(getJob()->getResults().size(), 50u);
    }

    void startEndless()
    {
        // Atomic because the events come while this thread reads the number. It is declared before
        // the listener, so it outlives the listener that refers to it.
        std::atomic<int> positions{0};
        const Listener counter(POSITION_CALCULATION_FINISHED, [&](auto) { ++positions; });
        m_Command = isRefinement() ? "refine(\"" + getJob()->getName() + "\",1000,1,0,0.1,0,0,80,9,9,9)"
                                   : startBall("0.4", "5");
        m_Run = std::async(std::launch::async, &run, m_Command);
        // Only when positions are finished and the contacts are locked is the run truly under way,
        // with something found that a test can look for later.
        ASSERT_TRUE(waitFor([&] { return positions > (isRefinement() ? 2 : 40) && m_Contacts.isLocked(); }));
    }
    bool isRunning() const { return m_Run.wait_for(std::chrono::seconds(0)) != std::future_status::ready; }
    // Polling first reports a run that hangs before get would block on it. After get the future is
    // invalid, which tells TearDown that nothing is left to stop.
    void waitForEnd()
    {
        EXPECT_TRUE(waitFor([this] { return !isRunning(); }));
        m_Run.get();
        expectNothingLocked();
    }
    void stop()
    {
        // The parameter is also the name of the command, so it leads to the progress of the run
        // that was started.
        ModuleManager::getCommand(GetParam())->getProgress()->abort();
        waitForEnd();
    }

    void expectNothingLocked()
    {
        EXPECT_FALSE(m_Scene->isTransformLocked() || m_Scene->isStructureLocked() || m_Contacts.isLocked());
        EXPECT_FALSE(ModuleManager::getCommand("activatecollision")->isCommandDisabled());
        EXPECT_TRUE(m_Contacts.getCollisionActivation());
    }

    QString m_Command;
    std::future<bool> m_Run;
};

TEST_P(RunTest, KeepsWhatItHasFoundWhenItIsStopped)
{
    // Holds the positions that have been started but neither finished nor given up. Those under
    // way before the listeners existed are merely erased, which does nothing to a set that lacks
    // them.
    std::set<const void*> open;
    const Listener finished(POSITION_CALCULATION_FINISHED, [&](const auto* event) { open.erase(event->getData()); });
    const Listener dropped(POSITION_CALCULATION_UNKNOWN, [&](const auto* event) { open.erase(event->getData()); });
    const Listener started(POSITION_CALCULATION_STARTED, [&](const auto* event) { open.insert(event->getData()); });
    const std::size_t jobs = m_Manager.getGridJobs().size();
    stop();
    EXPECT_THAT(open, IsEmpty());
    ASSERT_EQ(m_Manager.getGridJobs().size(), jobs);
    EXPECT_FALSE(m_Manager.getGridJobs().back()->getResults().empty());
    // A short run right afterwards shows that the stopped one no longer blocks the next.
    EXPECT_TRUE(run(startBall("2", "90")));
    EXPECT_EQ(m_Manager.getGridJobs().size(), jobs + 1);
}

TEST_P(RunTest, GoesOnWithoutItsOriginalButNotWithoutItself)
{
    m_Manager.deleteGridJob(m_Manager.getGridJobs().back());
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());
    // With "refine" the deleted job is the one being refined, and the refinement goes on until it
    // is aborted. With "startindentation" the running job itself is gone, so the run has to end
    // unasked.
    isRefinement() ? stop() : waitForEnd();
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());
}

TEST_P(RunTest, LetsTheProjectBeSavedWithWhatItHasFound)
{
    EXPECT_TRUE(save("midway.zebproject"));
    EXPECT_TRUE(isRunning());
    EXPECT_TRUE(waitFor([this] { return m_Contacts.isLocked(); }));
    stop();
    const std::size_t jobs = m_Manager.getGridJobs().size();
    ASSERT_TRUE(load("midway.zebproject"));
    ASSERT_EQ(m_Manager.getGridJobs().size(), jobs);
    const GridJob::Results results = m_Manager.getGridJobs().back()->getResults();
    ASSERT_FALSE(results.empty());
    // The pointer must lead into the grid of the loaded job, at the index that was saved with the
    // result.
    for (const GridJob::Result& result : results)
        EXPECT_EQ(result->position, &m_Manager.getGridJobs().back()->getGrid()->getPositions()[result->positionIndex]);
}

TEST_P(RunTest, EndsWithItsModels)
{
    EXPECT_TRUE(run("removesceneelement(ball)"));
    waitForEnd();
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());

    clear();
    begin();
    clear();
    waitForEnd();
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());
}

TEST_P(RunTest, KeepsPathsWaitingThatCanBeStopped)
{
    std::future<bool> path = std::async(std::launch::async, &run, "starttrajectory(ball,1,[0,0,3,1,0,3])");
    EXPECT_EQ(path.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    // The abort is repeated with each poll, so the test does not depend on a single one arriving
    // at the right moment.
    EXPECT_TRUE(waitFor([&] {
        ModuleManager::getCommand("starttrajectory")->getProgress()->abort();
        return path.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }));
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 0u);
    EXPECT_TRUE(isRunning() && m_Contacts.isLocked());
}

TEST_P(RunTest, FailsAsAWholeWhenAWorkerDoes)
{
    stop();
    // Lives until the end of the test, so the second run meets it at its first finished position.
    const auto fail = std::make_unique<Listener>(POSITION_CALCULATION_FINISHED,
                                                 [](auto) { throw std::runtime_error("a worker has failed"); });
    m_Run = std::async(std::launch::async, &run, m_Command);
    // Not waitForEnd, since that throws the result away: here the command must return false and
    // not pass the exception on through the future.
    EXPECT_TRUE(waitFor([this] { return !isRunning(); }));
    EXPECT_FALSE(m_Run.get());
    expectNothingLocked();
    EXPECT_THAT(takeConsole(), HasSubstr("a worker has failed"));
}

// The destructor of a future from std::async waits for its task. Kept here, the future outlives
// the fixture, and that wait is put off to the destruction of the statics.
std::future<bool> g_LastRun;

/// The program ends, unless another test comes and clears the scene.
struct QuitTest : RunTest
{
    void TearDown() override { g_LastRun = std::move(m_Run); }
};

// The body is empty because the check is that the process comes to its end with the run still
// going.
TEST_P(QuitTest, DoesNotKeepTheProgramFromEnding) {}

INSTANTIATE_TEST_SUITE_P(Commands, RunTest, testing::Values("startindentation", "refine"));

INSTANTIATE_TEST_SUITE_P(Commands, QuitTest, testing::Values("startindentation"));

} // namespace
