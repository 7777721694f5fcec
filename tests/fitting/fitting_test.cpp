// Planes from the mesh file to the exported text, by way of a project.

#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

#include <gmock/gmock.h>

using namespace zeb::test;
using testing::HasSubstr;
using testing::Not;

namespace {

// The exit status of a script in which a command was refused, although the commands after it still
// ran.
constexpr int Refused = 2;

class Fitting : public BuiltProgram
{
protected:
    // Writes the mesh and returns the commands that load it and fit a plane to both of its
    // triangles, so a test can append its own. The square has its centre at (1.5, 1.5, 5).
    QStringList fitSquare()
    {
        writeFile(path("Q.ply"), makePly({"0 0 5", "3 0 5", "3 3 5", "0 3 5"}, {"3 0 1 2", "3 0 2 3"}));
        return {"loadmodel(Q.ply,1,inplace)", "selectface(Q,[0,1],1)", "fittoplane(Q)"};
    }

    std::string getText(const QString& name) const { return readFile(path(name)).toStdString(); }
};

} // namespace

TEST_F(Fitting, ASquareGivesItsPlaneInSceneCoordinates)
{
    writeFile(path("kept.txt"), "old");
    // The first fit uses up the selection, so the second finds no faces and is refused. Once the
    // only plane is removed, the last export has nothing to write and must leave kept.txt alone.
    const QStringList rest = {"exportplanes(Q,F.txt)", "saveproject(p.zebproject)", "fittoplane(Q)",
                              "removesceneelement(SceneFittingPlane)", "exportplanes(Q,kept.txt)"};
    ASSERT_EQ(run(fitSquare() + rest), Refused) << m_Output;
    // Centre, normal and name of the plane.
    EXPECT_EQ(getText("F.txt"), "1.5 1.5 5 0 0 1 SceneFittingPlane\n");
    EXPECT_THAT(m_Output, HasSubstr("Export of fitting planes for element 'Q' done"));
    EXPECT_THAT(m_Output, HasSubstr("no faces selected"));
    EXPECT_EQ(getText("kept.txt"), "old");
    const std::string tree = getEntry("p.zebproject", "scenetree.xml");
    // The project stores the plane around its own origin: a side of 3 reaches from -1.5 to 1.5.
    EXPECT_THAT(tree, HasSubstr(R"(<planeBase x="0" y="0" z="0"/>)"));
    EXPECT_THAT(tree, HasSubstr(R"(xmax="1.5" ymax="1.5" xmin="-1.5" ymin="-1.5"/>)"));
}

TEST_F(Fitting, NormalsSurviveTheProject)
{
    // The cross products of the edges give the expected normals: (-1, 0, 10000) becomes (-0.0001,
    // 0, 1), the second triangle points straight down, and (35, 0, -5) divided by its length
    // 35.3553 becomes (0.989949, 0, -0.141421).
    writeFile(path("T.ply"),
              makePly({"0 0 0", "100 0 0.01", "0 100 0", "0 0 -9", "0 3 -9", "3 0 -9", "0 0 9", "0 5 9", "1 0 16"},
                      {"3 0 1 2", "3 3 4 5", "3 6 7 8"}));
    QStringList script = {"loadmodel(T.ply,1,inplace)"};
    // Each face is selected on its own, because one fit over all three would give a single plane.
    for (const char* face : {"0", "1", "2"})
        script << QString("selectface(T,%1)").arg(face) << "fittoplane(T)";
    script += {"exportplanes(T,level.txt)", "rotate(T,1,2,3,40,1,0)", "exportplanes(T,turned.txt)",
               "saveproject(p.zebproject)"};
    ASSERT_EQ(run(script), 0) << m_Output;
    EXPECT_THAT(getText("level.txt"), testing::ContainsRegex(" -0.0001 0 1 SceneFittingPlane\n.* 0 0 -1 .*\n"
                                                             ".* 0.989949 0 -0.141421 "));
    // Without this, a rotation that never reached the planes would go unnoticed by the comparison
    // below.
    EXPECT_NE(getText("turned.txt"), getText("level.txt"));

    // A new process has only the project to take the planes from, and must print the same digits.
    ASSERT_EQ(run({"loadproject(p.zebproject)", "exportplanes(T,loaded.txt)"}), 0) << m_Output;
    EXPECT_EQ(getText("loaded.txt"), getText("turned.txt"));
}

TEST_F(Fitting, AnExportThatFailsSaysSoAndKeepsTheFile)
{
    // The name is part of the exported line, so 2000 letters overrun the limit of two blocks,
    // which are 1024 bytes as POSIX counts them.
    const QString longName(2000, 'n');
    const QStringList script = fitSquare() << QString("renamesceneelement(SceneFittingPlane,%1)").arg(longName)
                                           << "exportplanes(Q,missing/F.txt)"
                                           << "exportplanes(Q,kept.txt)";
    writeFile(path("kept.txt"), "old");
    // The trap lets the program live through the failed write and report it.
    EXPECT_EQ(run(script, "trap '' XFSZ && ulimit -f 2"), Refused) << m_Output;
    EXPECT_THAT(m_Output, HasSubstr("Couldn't open filename 'missing/F.txt' for write"));
    EXPECT_THAT(m_Output, HasSubstr("Couldn't open filename 'kept.txt' for write"));
    EXPECT_THAT(m_Output, Not(HasSubstr("' done")));
    EXPECT_EQ(getText("kept.txt"), "old");
}
