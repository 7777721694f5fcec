/*
 * Tests how found contact placements are searched again on finer grids, first on the class that
 * plans the rounds and then through the command. The first fixture feeds made-up results to a
 * Refinement: a grid is created for a candidate, attempts with their areas are added for that
 * grid, and beginning the next round turns them into new candidates with smaller steps. The second
 * fixture runs a small real job and refines it with the command, so that the jobs, result windows,
 * console messages and savepoints left behind can be checked.
 */
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_history/historyhandler.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/search/refinement.h"
#include "module_indentation/tests/fixtures.h"

namespace zeb::indentation {
namespace {

using namespace testing;
using zeb::math::Matrix4;

constexpr double Degree = M_PI / 180;

/// As the command offers them.
Refinement::Settings makeSettings()
{
    // The reductions are the share taken off a step from one round to the next: with 0.2, a tilt
    // step of 5 degrees becomes 4 and a self step of 2 degrees becomes 1.6. The multipliers count
    // the steps to either side of the candidate.
    Refinement::Settings settings;
    settings.degreeStepping = 5;
    settings.selfStepping = 2;
    settings.distanceReduction = 0.5;
    settings.degreeReduction = settings.selfReduction = 0.2;
    settings.distanceMultiplier = settings.degreeMultiplier = settings.selfMultiplier = 2;
    settings.mostCandidates = 5;
    return settings;
}

/// Refines made-up results of a grid with the spacing 1, whose static element is turned and moved.
class Rounds : public Test
{
protected:
    static GridPointer makeGrid()
    {
        // The positions lie at least 10 apart, so neighbourhoods with a radius of 1 around them
        // cannot meet. One third has no exact binary form, which makes the exact comparisons of
        // positions below stricter than whole numbers would.
        const Grid::Points positions{{10, 0, 0, 1}, {0, 1 / 3.0, 0, 1}, {0, 0, 30, 1}};
        const Grid::Points directions{{0, 0, 1, 0}, Vector4(1, 2, 3, 0).normalized()};
        return std::make_shared<Grid>(Grid::HalfSphere, positions, directions, 3, true, Grid::ShieldInfo(), "plane", 1,
                                      5, 0.5);
    }
    GridJob::Result makeResult(int position, double area, double selfAngle = 0, int direction = 0) const
    {
        const auto result = std::make_shared<GridJob::GridResultEntry>();
        // A negative index gives a result without a place. Otherwise the result points into the
        // grid of the fixture, so it must not be used after that grid is gone.
        result->position = position < 0 ? nullptr : &m_Grid->getPositions()[position];
        result->direction = &m_Grid->getRotations()[direction];
        result->selfAngle = selfAngle;
        result->area = area;
        return result;
    }
    Refinement refine(const GridJob::Results& results, const Refinement::Settings& settings = makeSettings()) const
    {
        return Refinement(settings, m_Grid, m_Static, results);
    }
    /// The one that is not moved, turned or tilted from its candidate.
    static Attempt getOwnPlacement(const Grid& grid)
    {
        // The order is position, self angle, direction. The candidate's position comes first, its
        // self angle in the middle and its direction last: with 5 self angles and 26 directions
        // this is {0, 2, 25}.
        return {0, std::uint32_t(grid.getSelfAngles().size() / 2), std::uint32_t(grid.getRotations().size() - 1)};
    }
    /// The positions around which the next round looks.
    static std::vector<std::string> goOn(Refinement& refinement)
    {
        // This moves the refinement itself on, so grids of the current round have to be created
        // before the call. Since a grid starts with the position of its candidate, the texts come
        // in the order of the candidates.
        refinement.beginNextRound();
        std::vector<std::string> positions;
        for (std::size_t i = 0; i < refinement.countCandidates(); ++i)
            positions.push_back(GridJob::describe(refinement.createGrid(i)->getPositions().front()).toStdString());
        return positions;
    }

    const GridPointer m_Grid = makeGrid();
    // The axis has length 1 and is not parallel to a coordinate axis, so a grid laid along the
    // world axes instead of those of the static element would be noticed.
    const Matrix4 m_Static =
        Matrix4::createTranslation(1, 2, 3) * Matrix4::createRotation(Vector4(0.6, 0, 0.8, 0), 0.7);
};

TEST_F(Rounds, TryTheCandidateItselfAndItsSurroundings)
{
    const double angle = 10 * Degree;
    Refinement refinement = refine({makeResult(1, 7, angle, 1)});
    // What the first round should use: the spacing 1 is already halved, while both angle steps
    // still have their starting values. The second round should use 0.25, 4 degrees and 1.6
    // degrees.
    double distance = 0.5, degrees = 5, selfStepping = 2;
    for (int round = 0; round < 2; ++round) {
        const GridPointer grid = refinement.createGrid(0);
        // Within two steps of the centre a cubic lattice has 1 + 6 + 12 + 8 + 6 = 33 points, for
        // the squared distances 0 to 4.
        ASSERT_THAT(grid->getPositions(), SizeIs(33));
        EXPECT_EQ(grid->getPositions().front(), m_Grid->getPositions()[1]);
        // The next one lies on the x axis of the static element.
        const Vector4 step = grid->getPositions()[1] - grid->getPositions()[0];
        // The last component 0 makes this a direction, so only the rotation of the static element
        // acts on it and not its translation.
        const Vector4 along = m_Static * Vector4(distance, 0, 0, 0);
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(step[i], along[i], 1e-12);

        ASSERT_THAT(grid->getRotations(), SizeIs(26));
        EXPECT_EQ(grid->getRotations().back(), m_Grid->getRotations()[1]);
        // No direction may lean further from the candidate's than three steps, which is 15 degrees
        // in the first round and 12 in the second. The cosine falls as the angle grows, hence the
        // lower bound.
        for (const Vector4& direction : grid->getRotations())
            EXPECT_GE(direction.dot(m_Grid->getRotations()[1]), std::cos(3 * degrees * Degree));

        ASSERT_THAT(grid->getSelfAngles(), SizeIs(5));
        // Two steps below the candidate: 10 - 2 * 2 = 6 degrees in the first round and 10 - 2 *
        // 1.6 = 6.8 in the second.
        EXPECT_NEAR(grid->getSelfAngles().front(), angle - 2 * selfStepping * Degree, 1e-15);
        EXPECT_NEAR(grid->getSelfAngles()[2], angle, 1e-15);

        // The source grid is a half sphere, but the refined one has to be a full sphere. The value
        // 3 for parallel work is taken over unchanged.
        EXPECT_EQ(grid->getType(), Grid::FullSphere);
        EXPECT_EQ(grid->getDistance(), distance);
        EXPECT_EQ(grid->getCombinedRadius(), 2 * distance);
        EXPECT_EQ(grid->getParallel(), 3);
        // Reporting the candidate's own placement with its old area of 7 keeps it as the
        // candidate, so the second pass can expect the same centre with smaller steps.
        refinement.add(grid, {{getOwnPlacement(*grid), 7}});
        refinement.beginNextRound();
        distance *= 0.5;
        degrees *= 0.8;
        selfStepping *= 0.8;
    }
}

TEST_F(Rounds, TryAllPlacesWithinTheirRadiusHoweverItIsRounded)
{
    Refinement::Settings settings = makeSettings();
    settings.degreeMultiplier = 0;
    // The counts are the lattice points within 1 to 5 steps. Some lie exactly on the sphere, such
    // as (2, 2, 1) at distance 3, and would drop out if a rounded length came out slightly above
    // the radius. The 50 spacings from 1 down to 0.02 try many such roundings.
    for (const auto& [multiplier, places] : {std::pair(1, 7u), {2, 33u}, {3, 123u}, {4, 257u}, {5, 515u}}) {
        settings.distanceMultiplier = multiplier;
        for (int i = 0; i < 50; ++i) {
            settings.distanceReduction = i / 50.0;
            EXPECT_EQ(refine({makeResult(0, 1)}, settings).createGrid(0)->getPositions().size(), places) << i;
        }
    }
}

TEST_F(Rounds, GoOnWithTheLargestContactOfEachPosition)
{
    Refinement::Settings settings = makeSettings();
    settings.mostCandidates = 3;
    // One without a place, and one more than wanted.
    Refinement refinement =
        refine({makeResult(0, 9), makeResult(-1, 8), makeResult(1, 7), makeResult(2, 6), makeResult(0, 5)}, settings);
    // Left are the areas 9, 7 and 6. The result with 8 has no position, and the one with 5 is both
    // the fourth and a second one at position 0.
    ASSERT_EQ(refinement.countCandidates(), 3u);
    EXPECT_FALSE(refinement.hasFound());
    std::vector<GridPointer> grids;
    // The grids are kept because attempts are added by grid, and because their positions name the
    // expected candidates after the round has changed.
    for (int i = 0; i < 3; ++i)
        grids.push_back(refinement.createGrid(i));
    const auto textOf = [&grids](int grid, int position) {
        return GridJob::describe(grids[grid]->getPositions()[position]).toStdString();
    };
    // No improvement at its own position, and two at another.
    refinement.add(grids[0], {{{0, 0, 0}, 9.00004}, {{4, 0, 0}, 5}, {{4, 1, 0}, 6}});
    // Improved.
    refinement.add(grids[1], {{{0, 0, 0}, 7.0002}, {{0, 1, 0}, 7.5}, {{5, 0, 0}, 6}});
    // The old one again, beside a worse one.
    refinement.add(grids[2], {{{0, 0, 0}, 5.5}, {getOwnPlacement(*grids[2]), 6}});
    EXPECT_TRUE(refinement.hasFound());
    // The area 7.5 leads, since it beats 7.0002 at the same position. Three positions share the
    // area 6 for the two places left: the own placement of the third grid comes first, then
    // position 5 of the second, and position 4 of the first drops out.
    EXPECT_THAT(goOn(refinement), ElementsAre(textOf(1, 0), textOf(2, 0), textOf(1, 5)));
}

TEST_F(Rounds, TellNeighboursApartInSurveyCoordinates)
{
    const auto grid = std::make_shared<Grid>(*m_Grid);
    // Neighbours differ by 1 in more than five million. Written with six significant digits,
    // 5412346 and 5412347 would both read 5.41235e+06 and be taken for one position.
    grid->setPositions({{456789, 5412345, 812, 1}, {456789, 5412346, 812, 1}, {456789, 5412347, 812, 1}});
    GridJob::Results results;
    for (const Vector4& position : grid->getPositions()) {
        const auto result = std::make_shared<GridJob::GridResultEntry>(*makeResult(0, 7));
        // The copied entry still points into the grid of the fixture, so it is redirected to the
        // moved positions. These must not be replaced afterwards, or the pointers would dangle.
        result->position = &position;
        results.push_back(result);
    }
    Refinement refinement(makeSettings(), grid, Matrix4::createTranslation(456780, 5412340, 800), results);
    for (std::size_t i = 0; i < results.size(); ++i) {
        const GridPointer tried = refinement.createGrid(i);
        refinement.add(tried, {{getOwnPlacement(*tried), 7}});
    }
    EXPECT_THAT(goOn(refinement), SizeIs(3));
}

TEST_F(Rounds, RefuseStepsThatGiveNoGrid)
{
    const GridJob::Results results{makeResult(0, 9), makeResult(1, 9)};
    // The limits may be enforced when the refinement is constructed or when the grid is created,
    // as both happen inside the expectation.
    const auto expectRefusal = [&](const std::function<void(Refinement::Settings&)>& change) {
        Refinement::Settings settings = makeSettings();
        change(settings);
        EXPECT_THROW(refine(results, settings).createGrid(0), zeb::Exception);
    };
    // With the multiplier 2 the outermost tilt would be 92 degrees, more than a right angle.
    expectRefusal([](auto& settings) { settings.degreeStepping = 46; });
    // The angles would span only 2 degrees to either side, but there would be 2 * 2000000000 + 1
    // of them, more than a signed 32-bit integer can hold.
    expectRefusal([](auto& settings) { settings.selfStepping = 1e-9, settings.selfMultiplier = 2000000000; });
    // Each of the two grids would be small enough.
    expectRefusal([](auto& settings) { settings.distanceMultiplier = 90; });
}

TEST_F(Rounds, StayAtAnAngleWhoseStepIsZero)
{
    Refinement::Settings settings = makeSettings();
    // The multipliers stay at 2, so without special care the same angle would be listed several
    // times and each placement calculated repeatedly.
    settings.degreeStepping = settings.selfStepping = 0;
    const GridPointer grid = refine({makeResult(0, 9, 0.1)}, settings).createGrid(0);
    EXPECT_THAT(grid->getRotations(), ElementsAre(m_Grid->getRotations()[0]));
    EXPECT_THAT(grid->getSelfAngles(), ElementsAre(0.1));
}

// Runs the command on a finished job of a plate and a tile, whose 26 results are the starting
// point of the tests.
class Refine : public fixtures::JobTest
{
protected:
    void SetUp() override
    {
        JobTest::SetUp();
        addPlateAndTile();
        ASSERT_TRUE(run(fixtures::SmallJob));
        m_Job = getJob();
        ASSERT_THAT(m_Job->getResults(), SizeIs(26));
    }
    void TearDown() override
    {
        // Gives up the fixture's share of the job before the base class clears away what the job
        // refers to.
        m_Job = nullptr;
        JobTest::TearDown();
    }

    static bool hasOpenResults(const GridJob& job)
    {
        const auto windows = zeb::main::Overseer::getMainWindow()->findChildren<QMdiSubWindow*>();
        // A hidden window does not count as open, and the title has to match the job name exactly.
        return std::any_of(windows.begin(), windows.end(), [&job](const QMdiSubWindow* window) {
            return !window->isHidden() && window->windowTitle() == "Indentation Results " + job.getName();
        });
    }
    bool refine(const GridJob& job, const QString& arguments)
    {
        // The arguments after the name are: iterations, tilt step, its reduction, self step, its
        // reduction, distance reduction, top usage, the multipliers for distance, tilt and self
        // angle, and optionally a list of result indices. The name is quoted because it may
        // contain spaces and colons.
        return run(QString("refine(%1,%2)").arg(zeb::util::quoteArgument(job.getName()), arguments));
    }

    JobPointer m_Job;
};

TEST_F(Refine, AddsTheLastRoundOrAll)
{
    const Matrix4 before = find("tile")->getTransformMatrix();
    ASSERT_TRUE(refine(*m_Job, "2,5,0.2,2,0.2,0.5,5,2,2,2"));
    ASSERT_THAT(m_Manager.getGridJobs(), SizeIs(2));
    const JobPointer last = m_Manager.getGridJobs().back();
    EXPECT_THAT(takeConsole(), HasSubstr(("is done: \"" + last->getName() + '"').toStdString()));
    EXPECT_TRUE(hasOpenResults(*last));
    EXPECT_THAT(last->getName().toStdString(), MatchesRegex("Iteration: 1 ..\\... ..:.."));
    // Two rounds halve the spacing twice. The grids of the five candidates are joined into one
    // job, giving 5 * 33 = 165 positions and 5 * 26 = 130 directions.
    EXPECT_DOUBLE_EQ(last->getGrid()->getDistance(), m_Job->getGrid()->getDistance() / 4);
    EXPECT_THAT(last->getGrid()->getPositions(), SizeIs(5 * 33));
    EXPECT_THAT(last->getGrid()->getRotations(), SizeIs(5 * 26));
    EXPECT_EQ(find("tile")->getTransformMatrix(), before);
    EXPECT_THAT(m_Scene->getSceneElementsOfType("SceneGrid"), IsEmpty());

    const GridJob::Results results = last->getResults();
    ASSERT_THAT(results, SizeIs(50));
    EXPECT_GE(results.front()->area, m_Job->getSortedResults().front()->area);
    EXPECT_EQ(results, last->getSortedResults());
    for (const GridJob::Result& result : results) {
        // The pointers have to lead into the joined grid at the stored indices, not into the grid
        // of a single candidate.
        EXPECT_EQ(result->position, &last->getGrid()->getPositions()[result->positionIndex]);
        EXPECT_EQ(result->direction, &last->getGrid()->getRotations()[result->directionIndex]);
        EXPECT_TRUE(result->info.contains(result->getPositionText()));
    }
    // Results are shared pointers, so this equality asks for the same entries in the same order,
    // not just for equal values.
    last->reCalculateArea();
    EXPECT_EQ(last->getResults(), results);

    zebSettings()->setValue("settings/showonlylastrefineresult", false);
    ASSERT_TRUE(refine(*m_Job, "2,5,0.2,2,0.2,0.5,5,2,2,2"));
    // The two jobs from before and one for each of the two rounds, which are counted from 0 in the
    // names.
    ASSERT_THAT(m_Manager.getGridJobs(), SizeIs(4));
    EXPECT_THAT(m_Manager.getGridJobs()[2]->getName().toStdString(), StartsWith("Iteration: 0 "));
    EXPECT_THAT(m_Manager.getGridJobs()[2]->getGrid()->getRotations(), SizeIs(5 * 26));
    EXPECT_THAT(m_Manager.getGridJobs()[3]->getName().toStdString(), StartsWith("Iteration: 1 "));
}

TEST_F(Refine, KeepsTheRoundThatWasCompleteWhenItIsStoppedEarlyInTheNext)
{
    // A quarter of the original spacing occurs in the second round only, so the listener can tell
    // the rounds apart by it. Halving is exact in binary, which allows the comparison with ==.
    const double second = m_Job->getGrid()->getDistance() / 4;
    for (const bool keepsOnlyLast : {true, false}) {
        zebSettings()->setValue("settings/showonlylastrefineresult", keepsOnlyLast);
        const std::size_t jobs = m_Manager.getGridJobs().size();
        {
            // The inner block ends the listener with the run, before the results are checked.
            const fixtures::Listener stopper(
                zeb::events::POSITION_CALCULATION_STARTED, [&](const zeb::main::Event* event) {
                    if (static_cast<const Grid*>(event->getSender())->getDistance() == second)
                        zeb::main::ModuleManager::getCommand("refine")->getProgress()->abort();
                });
            refine(*m_Job, "3,5,0.2,2,0.2,0.5,5,2,2,2");
        }
        // Under both settings exactly one job is added: the complete first round, with nothing
        // from the stopped one.
        ASSERT_THAT(m_Manager.getGridJobs(), SizeIs(jobs + 1));
        const JobPointer kept = m_Manager.getGridJobs().back();
        EXPECT_THAT(kept->getName().toStdString(), StartsWith("Iteration: 0 "));
        EXPECT_DOUBLE_EQ(kept->getGrid()->getDistance(), 2 * second);
        EXPECT_THAT(kept->getResults(), SizeIs(50));
        EXPECT_THAT(takeConsole(), HasSubstr(("is done: \"" + kept->getName() + '"').toStdString()));
        EXPECT_TRUE(hasOpenResults(*kept));
    }
}

TEST_F(Refine, TriesTheChosenPlacementsAgain)
{
    zebSettings()->setValue("settings/numberofindentationresultsstored", -1);
    ASSERT_TRUE(refine(*m_Job, "1,5,0,3,0,0.5,5,1,1,1"));
    const JobPointer tilted = m_Manager.getGridJobs().back();
    const GridJob::Results sorted = tilted->getSortedResults();
    const auto isTilted = [](const auto& result) {
        // At least 0.01 radians of self turn and about 2.6 degrees of tilt, so that both have to
        // be restored for the matrices to agree.
        return result->selfAngle > 0.01 && (*result->direction)[2] < 0.999;
    };
    const auto chosen = std::find_if(sorted.begin(), sorted.end(), isTilted);
    ASSERT_NE(chosen, sorted.end());

    // The indices count in the sorted results, hence the offset from their beginning. The chosen
    // one stands before 0, the best result, while top usage is 1, and the 7 positions expected
    // below are those of a single candidate.
    ASSERT_TRUE(refine(*tilted, QString("1,5,0,3,0,0.5,1,1,0,1,[%1,0]").arg(chosen - sorted.begin())));
    const JobPointer again = m_Manager.getGridJobs().back();
    EXPECT_THAT(again->getGrid()->getPositions(), SizeIs(7));
    const Matrix4 wanted = (*chosen)->elementMatrices.at(find("tile"));
    const auto isWanted = [&](const GridJob::Result& result) {
        const Matrix4 matrix = result->elementMatrices.at(find("tile"));
        double difference = 0;
        for (int i = 0; i < 16; ++i)
            difference = std::max(difference, std::abs(matrix[i] - wanted[i]));
        return difference < 1e-12 && std::abs(result->area - (*chosen)->area) < 1e-12;
    };
    const GridJob::Results found = again->getResults();
    EXPECT_TRUE(std::any_of(found.begin(), found.end(), isWanted));
    // Also when nothing is trimmed.
    EXPECT_EQ(found, again->getSortedResults());
}

TEST_F(Refine, GoesOnFromWhereTheJobFoundAllHoweverItWasMovedSince)
{
    place(add("other", fixtures::makeTile()), {0, 0, 13});
    ASSERT_TRUE(run("selectsceneelements([tile,other])"));
    ASSERT_TRUE(run("addtrajectorygroup"));
    const QString group = find("tile")->getParentSceneElement()->getName();
    // Either partner takes the first place once, so the group is tried in both roles.
    for (const QString& names : {"plate," + group, group + ",plate"}) {
        SCOPED_TRACE(names.toStdString());
        ASSERT_TRUE(run("startindentation([" + names + "],1,5,5,90,90,90,90,[0,0,1],16,30,5.25,0,20,0,40)"));
        const JobPointer job = m_Manager.getGridJobs().back();
        const auto refineBest = [&] {
            EXPECT_TRUE(refine(*job, "1,5,0,2,0,0.5,1,1,0,1"));
            return m_Manager.getGridJobs().back();
        };
        const GridJob::Results before = refineBest()->getResults();
        ASSERT_FALSE(before.empty());
        // Shows the last of the sorted results and then places the plate and only one member of
        // the group, so the arrangement inside the group changes as well. Refining must start from
        // the poses stored in the job, not from those in the scene.
        m_Manager.viewJobEntry(job, job->getSortedResults().back());
        for (const char* model : {"plate", "other"})
            place(find(model), {3, 1, -2});
        const JobPointer again = refineBest();
        EXPECT_EQ(again->getStaticPose()->transform, job->getStaticPose()->transform);
        const GridJob::Results after = again->getResults();
        ASSERT_EQ(after.size(), before.size());
        for (std::size_t i = 0; i < before.size(); ++i) {
            EXPECT_NEAR(after[i]->area, before[i]->area, 1e-9);
            // Comparing the matrices of each element, not only the areas, also catches a group
            // member that was left at its new place.
            for (const auto& [element, matrix] : before[i]->elementMatrices)
                for (unsigned j = 0; j < 16; ++j)
                    EXPECT_NEAR(after[i]->elementMatrices.at(element)[j], matrix[j], 1e-9);
        }
    }
}

TEST_F(Refine, RefusesWithoutAnyChange)
{
    auto& savepoints = *zeb::history::HistoryHandler::getInstance();
    const auto count = savepoints.getSavepoints().size();
    // Each case spoils one argument of an otherwise valid list. Only the tilt multiplier may be 0;
    // the other two start at 1. The job has 26 results, so 25 is the last valid index and 26 the
    // first one beyond.
    const std::pair<QString, std::string> cases[] = {
        {"0,5,0.2,2,0.2,0.5,5,2,2,2", "iterations have to be at least 1"},
        {"2,-1,0.2,2,0.2,0.5,5,2,2,2", "start degree has to be >= 0"},
        {"2,5,1,2,0.2,0.5,5,2,2,2", "degree reduction has to be >= 0 and < 1"},
        {"2,5,0.2,2,0.2,-0.5,5,2,2,2", "distance reduction has to be >= 0 and < 1"},
        {"2,5,0.2,2,1,0.5,5,2,2,2", "self degree reduction has to be >= 0 and < 1"},
        {"2,5,0.2,2,0.2,0.5,0,2,2,2", "top usage has to be >= 1"},
        {"2,5,0.2,2,0.2,0.5,5,0,2,2", "distance multiplier to be >= 1"},
        {"2,5,0.2,2,0.2,0.5,5,2,-1,2", "degree multiplier has to be >= 0"},
        {"2,5,0.2,2,0.2,0.5,5,2,2,0", "self degree multiplier has to be >= 1"},
        {"2,5,0.2,2,0.2,0.5,5,2,2,2,[0,26]", "index not found"},
        {"2,5,0.2,2,0.2,0.5,5,2,2,2,[-1]", "index not found"},
    };
    for (const auto& [arguments, message] : cases) {
        refine(*m_Job, arguments);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
    }
    run("refine(gone,2,5,0.2,2,0.2,0.5,5,2,2,2)");
    EXPECT_THAT(takeConsole(), HasSubstr("job not found"));
    // A refused command must not leave a savepoint behind, nor replace the job.
    EXPECT_EQ(savepoints.getSavepoints().size(), count);
    EXPECT_EQ(getJob(), m_Job);
}

} // namespace
} // namespace zeb::indentation
