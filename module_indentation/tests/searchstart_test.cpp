/*
 * Runs the text command that starts a search of a tile over a plate, and checks the job that comes
 * out of it: its grid, its results and the pose it took. The arguments are kept as text with
 * working defaults, so a test changes just the fields it is about. The last test puts in bad
 * values one by one and expects savepoints, time steps and jobs to stay as they were.
 */
#include "module_history/historyhandler.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/tests/fixtures.h"
#include "module_scene/tree/pose.h"

#include <QElapsedTimer>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::HasSubstr;
using zeb::history::HistoryHandler;

namespace {

/// The arguments of "startindentation"; the mobile element is the tile.
struct Arguments
{
    // The resting element comes first, then the mobile one.
    QString names = "[plate,tile]";
    QString distance = "1";
    QString polarStepping = "5", azimuthalStepping = "5";
    QString polarStart = "90", polarEnd = "90", azimuthalStart = "90", azimuthalEnd = "90";
    QString direction = "[0,0,1]";
    QString type = "16", size = "30", offset = "0.25", parallel = "1";
    QString directionStepping = "10", directionStart = "0", directionEnd = "0";

    // The command takes its arguments by place, so the order of this list gives them their
    // meaning. A field put in at the wrong spot would shift those after it.
    QString getCommand() const
    {
        return "startindentation(" +
               QStringList{names,       distance,       polarStepping, azimuthalStepping, polarStart,
                           polarEnd,    azimuthalStart, azimuthalEnd,  direction,         type,
                           size,        offset,         parallel,      directionStepping, directionStart,
                           directionEnd}
                   .join(',') +
               ')';
    }
};

struct StartTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        addPlateAndTile();
        // Drops what the setup has printed, so that a test reads the output of its own commands.
        takeConsole();
    }

    std::size_t countFaces(const GridJob::GridResultEntry& result, const QString& model) const
    {
        // A model without an entry makes at throw, which fails the test instead of passing for
        // zero faces.
        return result.collisionGroups.at(find(model).get())->getCollidingFacesForTimestep(0);
    }

    /// In the units of the meshes.
    Point toPoint(const Vector4& position) const { return Point(position[0], position[1], position[2]) / scale(); }
};

TEST_F(StartTest, TriesTheTileAboveThePlate)
{
    // This is a copy, to show that a start leaves the tile where it stood.
    const Matrix4 before = find("tile")->getTransformMatrix();
    ASSERT_TRUE(run(Arguments().getCommand()));
    const JobPointer job = getJob();
    ASSERT_TRUE(job);
    EXPECT_EQ(find("tile")->getTransformMatrix(), before);
    ASSERT_FALSE(HistoryHandler::getInstance()->getSavepoints().empty());
    EXPECT_THAT(HistoryHandler::getInstance()->getSavepoints().back()->getName().toStdString(),
                testing::StartsWith("Indentation "));

    EXPECT_EQ(job->getGrid()->getType(), Grid::CenterCenterCylinder);
    ASSERT_EQ(job->getGrid()->getPositions().size(), 26u);
    // Both angles start and end at 90 by default, which leaves a single direction.
    EXPECT_EQ(job->getGrid()->getRotations().size(), 1u);
    // The places are a distance of 1 apart and at the height of the offset, 0.25. After 0, 1 and 2
    // along x comes the other side with -1.
    const std::vector<Point> first = {{0, 0, 0.25}, {1, 0, 0.25}, {2, 0, 0.25}, {-1, 0, 0.25}};
    for (std::size_t i = 0; i < first.size(); ++i)
        EXPECT_LT(length(toPoint(job->getGrid()->getPositions()[i]) - first[i]), 1e-12);

    const GridJob::Results results = job->getResults();
    // Just the first 13 of the 26 positions give a result, so here the index of a result is also
    // that of its position.
    ASSERT_EQ(results.size(), 13u);
    for (std::size_t i = 0; i < results.size(); ++i) {
        EXPECT_EQ(results[i]->positionIndex, i);
        EXPECT_DOUBLE_EQ(results[i]->area, 12.75);
        EXPECT_EQ(countFaces(*results[i], "tile"), 32u);
        EXPECT_EQ(countFaces(*results[i], "plate"), 70u);
    }
    // The middle part is the second position in scene units: 1 and 0.25 times a scale of about
    // 8.83883. The tiny number is what the cosine of a right angle gives in single precision, so
    // the text also pins down how the direction is computed.
    EXPECT_EQ(results[1]->info, "0 -4.37114e-08 1 || 8.83883 0 2.20971 || 0");
}

TEST_F(StartTest, TakesATurnedGroupAsOtherMachinesLoadIt)
{
    ASSERT_TRUE(run("selectsceneelements([tile])"));
    ASSERT_TRUE(run("addtrajectorygroup"));
    const ElementHandle group = find("TrajectoryGroup");
    group->setTransformMatrix(group->getTransformMatrix() * Matrix4::createRotation({1, 0, 0, 0}, 0.5));
    Arguments arguments;
    arguments.names = "[plate,TrajectoryGroup]";
    ASSERT_TRUE(run(arguments.getCommand()));
    // This is a copy too, taken before the refit below. Had the job kept the pose from before a
    // refit, a machine that refits the group on loading would search from another one.
    const Matrix4 taken = getJob()->getMobilePose()->transform;
    zeb::scene::refitGroups({group});
    EXPECT_EQ(taken, group->getTransformMatrix());
}

TEST_F(StartTest, TurnsTheTileAboutTheSceneForOtherSelfAngles)
{
    Arguments arguments;
    arguments.directionEnd = "10";
    ASSERT_TRUE(run(arguments.getCommand()));
    const GridJob::Results results = getJob()->getResults();
    // These are twice the 13 results of a single self angle, as the tile is now tried at 0 and at
    // 10 degrees.
    ASSERT_EQ(results.size(), 26u);
    EXPECT_DOUBLE_EQ(results[12]->area, 12.75);
    EXPECT_DOUBLE_EQ(results[13]->area, 7.5);
    const auto turned = std::find_if(results.begin(), results.end(), [](const auto& result) {
        return result->positionIndex == 1 && result->selfAngle > 0;
    });
    ASSERT_NE(turned, results.end());
    EXPECT_DOUBLE_EQ((*turned)->area, 6.5);
    const Matrix4& matrix = (*turned)->elementMatrices.at(find("tile"));
    // The place (1, 0, 0.25) has been turned by 10 degrees about the z axis: x is cos 10 = 0.9848
    // and y is -sin 10 = -0.1736, while the height stays.
    EXPECT_LT(
        length(Point(matrix(0, 3), matrix(1, 3), matrix(2, 3)) / scale() - Point(0.984807753, -0.173648178, 0.25)),
        1e-8);
}

TEST_F(StartTest, RefusesAndLeavesAllAsItWas)
{
    run("selectsceneelements([tile])");
    add("lone", makeTile());
    add("member", makeTile());
    run("selectsceneelements([member])");
    run("addtrajectorygroup");
    run("createsavepoint([collisions])");
    // A savepoint, a time step and a job are there beforehand, so a refusal that clears one of
    // them is noticed.
    m_Contacts.appendTimeStep(m_Contacts.getCollisionGroups(), {});
    m_Manager.addGridJob(std::make_shared<GridJob>(find("tile"), find("plate"), std::make_shared<Grid>()));
    const auto savepoints = HistoryHandler::getInstance()->getSavepoints();
    const GridManager::Jobs jobs = m_Manager.getGridJobs();
    takeConsole();

    using Field = QString Arguments::*;
    // Each row has the field to change, its bad value and the text that must appear. An empty text
    // fits any output.
    const std::vector<std::tuple<Field, QString, const char*>> refused = {
        {&Arguments::names, "[plate]", "not enough names listed (static, mobil, (indentation))"},
        {&Arguments::names, "[plate,tile,a,b]", "not enough names listed (static, mobil, (indentation))"},
        {&Arguments::names, "[plate,nobody]", "selected model is not available"},
        {&Arguments::names, "[tile,tile]", "selected models must be different"},
        {&Arguments::names, "[plate,member]",
         "the moving and static object can not be a part of a group and must be a model"},
        {&Arguments::type, "x", "type not specified"},
        {&Arguments::size, "0", "wrong size - (1-100)"},
        {&Arguments::size, "101", "wrong size - (1-100)"},
        {&Arguments::polarStepping, "0", "degree polar has to be greater then zero"},
        {&Arguments::azimuthalStepping, "-1", "degree azimuthal has to be greater then zero"},
        {&Arguments::directionStepping, "0", "direction stepping has to be greater then zero!"},
        {&Arguments::polarEnd, "80", "polar end should be <= PI and >= 0 and polar end > polar start"},
        {&Arguments::azimuthalEnd, "181", "azimuthal end should be <= PI and >= 0 and azimuthal end > azimuthal start"},
        {&Arguments::azimuthalStart, "-1",
         "azimuthal start should be >= 0 and <= PI and azimuthal start < azimuthal end"},
        {&Arguments::directionEnd, "91", "direction end should be"},
        {&Arguments::directionEnd, "-1", "direction end should be"},
        {&Arguments::directionStart, "-91",
         "direction start should be <= 0 and > -PI/2 and direction start < direction end"},
        {&Arguments::distance, "0", "distance has to be greater then 0"},
        {&Arguments::parallel, "-1", "parallel has to be 0 or greater"},
        {&Arguments::direction, "[1,1]", "rotation direction has a wrong size"},
        {&Arguments::direction, "[0,0,0]", "your rotation direction points to nowhere... return"},
        // These would fill the memory.
        {&Arguments::distance, "1e-9", ""},
        {&Arguments::polarStepping, "1e-300", ""},
        {&Arguments::directionStepping, "1e-300", ""},
    };
    for (const auto& [field, value, message] : refused) {
        Arguments arguments;
        // The starts lie just below the ends, so that the other values form valid ranges: 89 to 90
        // and -1 to 0. The field under test is set last, as it may replace one of these.
        arguments.polarStart = arguments.azimuthalStart = "89";
        arguments.directionStart = "-1";
        arguments.*field = value;
        SCOPED_TRACE(arguments.getCommand().toStdString());
        QElapsedTimer timer;
        timer.start();
        const bool hasEnded = run(arguments.getCommand());
        // A step like 1e-300 has to be refused before anything of that size is built; this bound
        // catches a command that tries.
        EXPECT_LT(timer.elapsed(), 20000);
        const std::string console = takeConsole();
        EXPECT_THAT(console, HasSubstr(message));
        // A refused command still returns true and gives its reason on the console. For the rows
        // with an empty text either return value will do, but something must have been printed.
        EXPECT_TRUE(!console.empty() && (hasEnded || *message == 0));
        EXPECT_EQ(HistoryHandler::getInstance()->getSavepoints(), savepoints);
        EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 1u);
        EXPECT_EQ(m_Manager.getGridJobs(), jobs);
    }
}

} // namespace
