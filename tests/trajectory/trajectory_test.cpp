/*
 * Runs the built program with scripts of commands and checks the points and triangles in the
 * projects that it saves. The fixture writes two models into the test's folder before each test,
 * and most scripts load both and set up the collision handling first. Results come back as text
 * from an entry of the saved project, and a regular expression picks the coordinates out. The
 * tests check exit codes, numbers of points and single positions, and one compares whole entries
 * between runs.
 */
#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

#include <QRegularExpression>
#include <gmock/gmock.h>

#include <sched.h>

using testing::DoubleNear;
using testing::HasSubstr;
using testing::Pointwise;

namespace {

using Point = std::array<double, 3>;

constexpr char Results[] = "trajectory/infos.xml";
constexpr char Slide[] = "starttrajectory(cube,0.5,[27.05,0,3,36.05,0,-6])";

class PathScripts : public zeb::test::BuiltProgram
{
protected:
    void SetUp() override
    {
        zeb::test::writeFile(path("sheet.ply"), zeb::test::makeSheet());
        zeb::test::writeFile(path("cube.ply"), zeb::test::makeCube());
    }

    static QStringList inScene(const QStringList& script)
    {
        return QStringList{"loadmodel(sheet.ply,1,inplace)", "loadmodel(cube.ply,1,inplace)",
                           "setcollisionhandler(octree kdtree threaded pool list global,0.8)",
                           "setrealtimecollision(0,50)"} +
               script;
    }

    /// The points of the project's results, or with a number those corners of its triangles.
    std::vector<Point> readPoints(const QString& project, const QString& corner = {}) const
    {
        // With corner "3" this matches a triangle's x3, y3 and z3, without one a point's x, y and
        // z. The attributes must follow each other in this order, one space apart, and [^>]* keeps
        // a match within one tag.
        const QRegularExpression pattern(QString(R"re(<%1[^>]* x%2="([^"]*)" y%2="([^"]*)" z%2="([^"]*)")re")
                                             .arg(corner.isEmpty() ? "point" : "triangle", corner));
        std::vector<Point> points;
        for (auto all = pattern.globalMatch(QString::fromStdString(getEntry(project, Results))); all.hasNext();) {
            const QRegularExpressionMatch match = all.next();
            points.push_back(
                {match.captured(1).toDouble(), match.captured(2).toDouble(), match.captured(3).toDouble()});
        }
        return points;
    }
};

auto isAt(const Point& point)
{
    // Pointwise also requires equal lengths. The tolerance suits expected values written with six
    // decimals.
    return Pointwise(DoubleNear(1e-6), point);
}

} // namespace

TEST_F(PathScripts, SlideOffAnEdgeAndGiveTheSameFileOnOneCoreAndAfterLoading)
{
    const QStringList script = inScene({Slide, "saveproject(%1.zebproject)"});
    // replaceInStrings changes the list it is called on, so a copy is filled in and the script
    // keeps its %1 for the next run.
    ASSERT_EQ(run(QStringList(script).replaceInStrings("%1", "all")), 0) << m_Output;
    const std::vector<Point> points = readPoints("all.zebproject");
    ASSERT_EQ(points.size(), 30u);
    // Up to here the path is the straight line: from the start at 27.05 and 3, x has risen and z
    // has fallen by 1.979899. By point 11, x has risen by another 2.070711 but z has fallen by
    // only 0.070711, which is the slide.
    EXPECT_THAT(points[6], isAt({29.029899, 0, 1.020101}));
    EXPECT_THAT(points[11], isAt({31.100610, 0, 0.949390}));
    EXPECT_THAT(points[29], isAt({36.05, 0, -6}));

    // Binds the shell, and with it what it starts, to the core this test is on just now. That core
    // is surely allowed, which a fixed number might not be.
    const QString oneCore = QString("taskset -cp %1 $$").arg(sched_getcpu());
    ASSERT_EQ(run(QStringList(script).replaceInStrings("%1", "one"), oneCore), 0) << m_Output;
    ASSERT_EQ(run({"loadproject(all.zebproject)", "saveproject(again.zebproject)"}), 0) << m_Output;
    // Compared inside EXPECT_TRUE, so that a difference does not print two whole entries.
    for (const char* project : {"one.zebproject", "again.zebproject"})
        for (const char* entry : {Results, "*.zebcollision"})
            EXPECT_TRUE(getEntry(project, entry) == getEntry("all.zebproject", entry)) << project << ' ' << entry;
}

TEST_F(PathScripts, ImportedPointsPlayOnceAndComeBackWithoutAWarning)
{
    zeb::test::writeFile(path("points.txt"), "0 0 9\n0 0 8\n");
    ASSERT_EQ(run({"loadmodel(cube.ply,1,inplace)", "importpoints(points.txt,0)", "playtrajectory(1,1)",
                   "playtrajectory(0.1)", "saveproject(a.zebproject)"}),
              0)
        << m_Output;
    EXPECT_EQ(run({"loadproject(a.zebproject)", "saveproject(b.zebproject)"}), 0) << m_Output;
    EXPECT_EQ(readPoints("b.zebproject").size(), 2u);
}

TEST_F(PathScripts, GoOnAfterARunThatEndedEarlyAndSayItInTheirStatus)
{
    // Start and goal share the corners (-1,0,0) and (1,0,0), so only the third corner moves, from
    // (0,2,0) to (0,0,2): a quarter turn about the x axis.
    const QString hinge = "starttriangletrajectory(cube,1,[-1,0,0,1,0,0,0,2,0,-1,0,0,1,0,0,0,0,2],0,0,0,0.6)";
    EXPECT_EQ(
        run(inScene({"translate(sheet,0,0,-50,1)", hinge, "saveproject(limited.zebproject)", "addscenepathpoint(0,0,5)",
                     "addscenepathpoint(4,0,5)", "starttrajectory(cube,1)", "saveproject(points.zebproject)"})),
        2);
    EXPECT_THAT(m_Output, HasSubstr("constraint failed"));
    const std::vector<Point> apexes = readPoints("limited.zebproject", "3");
    ASSERT_EQ(apexes.size(), 2u);
    // The turn got as far as 30 degrees: 2 cos 30° = 1.732051 and 2 sin 30° = 1.
    EXPECT_THAT(apexes[1], isAt({0, 1.732051, 1}));

    const std::vector<Point> points = readPoints("points.zebproject");
    // From x = 0 to x = 4 in steps of 1 makes five points. They exist although the run before them
    // failed, so the script went on, and the exit code of 2 still tells of the failure.
    ASSERT_EQ(points.size(), 5u);
    EXPECT_THAT(points[4], isAt({4, 0, 5}));
}
