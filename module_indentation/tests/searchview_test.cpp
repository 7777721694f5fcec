/*
 * Checks how the manager names jobs, shows their grids and results in the scene, and clears up
 * after them. A viewed result goes into the same time steps that trajectories use, so much here
 * turns on whose steps are there at the moment. Most jobs are made by hand with an empty grid; one
 * test runs a real search.
 */
#include "module_indentation/indentationevents.h"
#include "module_indentation/tests/fixtures.h"

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::ElementsAre;

namespace {

struct ManagerTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        addPlateAndTile();
    }

    JobPointer makeJob(const QString& name) const
    {
        const auto job = std::make_shared<GridJob>(find("tile"), find("plate"), std::make_shared<Grid>());
        job->setName(name);
        return job;
    }
};

TEST_F(ManagerTest, GivesNewJobsNamesOfTheirOwn)
{
    for (int i = 0; i < 3; ++i)
        m_Manager.addGridJob(makeJob("a"));
    m_Manager.addGridJobs({makeJob("a"), makeJob("b")});
    // Added singly, a job whose name is taken gets a number. Added as a list, jobs keep their
    // names, even if one is then there twice, and a lookup gives the first.
    EXPECT_THAT(getJobNames(), ElementsAre("a", "a_1", "a_2", "a", "b"));
    EXPECT_EQ(m_Manager.findGridJob("a"), m_Manager.getGridJobs().front());
    EXPECT_EQ(m_Manager.findGridJob("c"), nullptr);
    addModel("new");
    EXPECT_THAT(getJobNames(), ElementsAre());
}

TEST_F(ManagerTest, AGridThatIsShownIsNoChangeToTheProject)
{
    const JobPointer job = makeJob("a");
    m_Scene->setChanged(false);
    job->showSceneGrid();
    m_Manager.removeSceneGrids();
    // The manager has already taken the grid away, so this finds nothing to remove and must not
    // count as a change either.
    job->removeSceneGrid();
    EXPECT_FALSE(m_Scene->isChanged());
}

TEST_F(ManagerTest, ShowsAResultInPlaceOfAllTimeSteps)
{
    place(add("other", makeTile()), {0, 0, 13});
    ASSERT_TRUE(run("selectsceneelements([tile,other])"));
    ASSERT_TRUE(run("addtrajectorygroup"));
    const ElementHandle group = find("tile")->getParentSceneElement();
    ASSERT_TRUE(run(
        QString("startindentation([plate,%1],1,5,5,90,90,90,90,[0,0,1],16,30,5.25,0,10,0,0)").arg(group->getName())));

    const JobPointer job = getJob();
    ASSERT_FALSE(job->getResults().empty());
    for (const GridJob::Result& result : job->getResults()) {
        m_Manager.viewJobEntry(job, result);
        for (const char* model : {"plate", "tile", "other"}) {
            EXPECT_EQ(find(model)->getCompleteTransformMatrix(), result->elementMatrices.at(find(model)));
            const auto groups = m_Contacts.getCollisionGroup(find(model).get());
            // There is still one step after several results, as each replaces the one before.
            ASSERT_EQ(groups->getCollisionTimes(), 1u);
            EXPECT_EQ(groups->getCollisonAreaForTimeT(0),
                      result->collisionGroups.at(find(model).get())->getCollisonAreaForTimeT(0));
        }
    }
    // The group has to be fitted to its members again after they were placed, so its centre lies
    // midway between theirs.
    const Vector4 middle = (find("tile")->getCenter() + find("other")->getCenter()) / 2;
    EXPECT_LT((group->getCenter() - middle).length(), 1e-9);

    // The user's own steps are not to go unasked with it.
    EXPECT_TRUE(m_Manager.isViewingJob());
    ASSERT_TRUE(m_Contacts.appendTimeStep(m_Contacts.getCollisionGroups(), {}));
    // A step added from elsewhere ends the viewing. Once it is deleted, the job's own step is
    // left, and deleting the job takes that along.
    EXPECT_FALSE(m_Manager.isViewingJob());
    m_Contacts.deleteTimestep(1);

    m_Manager.deleteGridJob(job);
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 0u);
}

TEST_F(ManagerTest, DeletesTheTimeStepOfAJobAndNoOthers)
{
    const JobPointer job = makeJob("a");
    m_Manager.addGridJob(job);
    m_Manager.viewJobEntry(job, std::make_shared<GridJob::GridResultEntry>());
    // From here on the time steps belong to the trajectory, so deleting the job must leave them
    // alone.
    ASSERT_TRUE(run("starttrajectory(tile,1,[0,0,3,1,0,3])"));
    const unsigned long steps = m_Contacts.getNumberOfTimeSteps();
    ASSERT_GT(steps, 0u);
    m_Scene->setChanged(false);
    m_Manager.deleteGridJob(job);
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), steps);
    // Losing a job changes the project, even if no time step goes with it.
    EXPECT_TRUE(m_Scene->isChanged());
}

} // namespace
