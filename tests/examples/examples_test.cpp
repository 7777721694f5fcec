/*
 * Runs the example script and models in the built program and judges them by exit status, console
 * text and the files left behind. Status 0 means that nothing was refused, and 2 that some command
 * was, after which the script still goes on. What one run saves is often the input of the next, so
 * the order of the runs within a test matters.
 */
#include "tests/support/builtprogram.h"

#include <QDir>

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

/// The script names its files from the folder above them.
class Examples : public zeb::test::BuiltProgram
{
protected:
    // This is a link and no copy, so a script that wrote below examples/ would change the sources.
    void SetUp() override { ASSERT_TRUE(QFile::link(SOURCES "/examples", path("examples"))); }
};

} // namespace

TEST_F(Examples, SlideLeavesATableOfAreas)
{
    ASSERT_EQ(run({"executescript(examples/slide.txt)"}), 0) << m_Output;
    EXPECT_THAT(m_Output, Not(HasSubstr("WARNING")));
    std::map<QString, int> steps;
    // Skips the header. An empty last row has no field 4, which reads as 0 and is not counted.
    for (const QString& row : QString(zeb::test::readFile(path("contacts.csv"))).split('\n').mid(1))
        if (row.section(',', 4, 4).toDouble() > 1)
            ++steps[row.section(',', 1, 1)];
    // A model that is missing from the table fails here too, since the map then yields 0.
    EXPECT_GT(steps["groove"], 30);
    EXPECT_GT(steps["pebble"], 30);
}

// In the second refused command the decimal comma splits 0,25 into two arguments.
TEST_F(Examples, TheContactsAtTheModelsComeBackWithProjectAndSavepoint)
{
    // The refused commands change nothing.
    ASSERT_EQ(run({"executescript(examples/slide.txt)", "setcollisionhandler(kdtree,0.25)",
                   "setcollisionhandler(kdtree threaded pool list global,0,25)", "exportcollisiondata(shown.csv,0)",
                   "createsavepoint(S,[positions,collisions])", "saveproject(a.zebproject)"}),
              2)
        << m_Output;
    // This is a new process, so the savepoint S can only come from the project.
    ASSERT_EQ(run({"loadproject(a.zebproject)", "exportcollisiondata(loaded.csv,0)", "saveproject(b.zebproject)",
                   "restoresavepoint(S)", "exportcollisiondata(restored.csv,0)"}),
              0)
        << m_Output;
    const QByteArray shown = zeb::test::readFile(path("shown.csv"));
    // One line for the header and one for each of the two models.
    EXPECT_EQ(shown.count('\n'), 3);
    EXPECT_EQ(zeb::test::readFile(path("loaded.csv")), shown);
    EXPECT_EQ(zeb::test::readFile(path("restored.csv")), shown);
    // Comparing inside EXPECT_TRUE keeps the binary content out of the failure message.
    for (const char* const entry : {"*.zebcollision", "collision/currentstep.bin"})
        EXPECT_TRUE(getEntry("b.zebproject", entry) == getEntry("a.zebproject", entry)) << entry;
}

TEST_F(Examples, AModelThatWouldEnterTheOtherStaysAndTheConsoleSaysWhy)
{
    EXPECT_EQ(run({"loadmodel(examples/groove.ply,1,inplace)", "loadmodel(examples/pebble.ply,1,inplace)",
                   "translate(pebble,0,0,1,1)"}),
              2);
    EXPECT_THAT(m_Output, HasSubstr("'pebble' stays where it is"));
}

TEST_F(Examples, AScriptIsToldWhichResultsNoLongerFitTheScene)
{
    // Status 0 shows that lost results are told but not refused. S is created a second time
    // because the first one is lost on the way, and the two commands after it together give just
    // one more message.
    ASSERT_EQ(run({"loadmodel(examples/groove.ply,1,inplace)", "loadmodel(examples/pebble.ply,1,inplace)",
                   "starttrajectory(pebble,1,[-7,0,2.5,-4,0,1.8])", "createsavepoint(S,[positions])",
                   "selectsceneelements([pebble])", "addtrajectorygroup", "addchild(Coordinatesystem,[pebble])",
                   "removesceneelement(TrajectoryGroup)", "createsavepoint(S,[positions])",
                   "loadmodel([examples/pebble.ply,examples/pebble.ply])", "addlightsource"}),
              0)
        << m_Output;
    const QStringList told = zeb::test::findAll(QString::fromStdString(m_Output), "Lost with this change[^:]*: (.*)");
    ASSERT_EQ(told.size(), 3) << m_Output;
    EXPECT_EQ(told[0], "one savepoint");
    EXPECT_THAT(told[1].toStdString(), testing::MatchesRegex("[0-9]+ time steps and the path"));
    EXPECT_EQ(told[2], "one savepoint");
}
