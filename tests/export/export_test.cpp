/*
 * Exports a box from the built program and has assimp, an independent reader, tell where it stands
 * and how many faces it has. The refusals are tested against files that already exist, which must
 * keep their content. Both kinds of test go through runOnBox(), which loads and selects the box
 * before the script begins.
 */
#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

#include <gmock/gmock.h>

using namespace testing;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

class ExportedMeshes : public zeb::test::BuiltProgram
{
protected:
    /// From (10, -4, 0) to (20, 4, 2).
    void SetUp() override
    {
        // The six quads are wound so that their normals point outwards. Each leaves the program as
        // two triangles, hence the 12 faces in the export.
        writeFile(
            path("box.ply"),
            zeb::test::makePly({"10 -4 0", "20 -4 0", "20 4 0", "10 4 0", "10 -4 2", "20 -4 2", "20 4 2", "10 4 2"},
                               {"4 3 2 1 0", "4 4 5 6 7", "4 0 1 5 4", "4 1 2 6 5", "4 2 3 7 6", "4 3 0 4 7"}));
    }

    // The limits are shell commands that take effect before the program starts; "true" does
    // nothing. A script that needs an empty selection has to clear it itself.
    int runOnBox(const QStringList& script, const QString& limits = "true")
    {
        return run(QStringList{"loadmodel(box.ply,1,inplace)", "selectsceneelements([box])"} + script, limits);
    }

    /// As another program reads it.
    std::string describe(const QString& name) const
    {
        // With -r assimp skips its post-processing, which could change the number of vertices.
        // Folding the white space lets the tests match with single spaces.
        return zeb::test::runTool("assimp", {"info", path(name), "-r"}).simplified().toStdString();
    }
};

} // namespace

TEST_F(ExportedMeshes, StandWhereTheModelsStandInTheUnitsOfTheirFiles)
{
    // The translation takes the largest x from 20 to 30. The scale set by measure(2) comes later
    // and must not show in the file. The names also check that only the last suffix counts, in
    // capitals too.
    ASSERT_EQ(runOnBox({"savemodel(first.2024.ply,1,0)", "translate(box,10,0,0,0)", "measure(2)",
                        QString::fromUtf8("savemodel(Ζάχαρη.PLY,1,0)")},
                       "unset DISPLAY && export LC_ALL=C.UTF-8"),
              0)
        << m_Output;
    EXPECT_EQ(readFile(path("first.2024.ply")).size(), 560);
    EXPECT_THAT(describe("first.2024.ply"), AllOf(HasSubstr("Vertices: 8 "), HasSubstr("Faces: 12 "),
                                                  HasSubstr("Minimum point (10.000000 -4.000000 0.000000)"),
                                                  HasSubstr("Maximum point (20.000000 4.000000 2.000000)")));
    // By its bytes, whatever the locale of this test is.
    ASSERT_EQ(std::rename((m_Folder.path().toStdString() + "/Ζάχαρη.PLY").c_str(), qPrintable(path("second.ply"))), 0);
    EXPECT_THAT(describe("second.ply"), HasSubstr("Maximum point (30.000000 4.000000 2.000000)"));
}

TEST_F(ExportedMeshes, EveryRefusalIsToldAndLeavesTheOldFile)
{
    // In the last case the trap turns a write beyond the limit into an error instead of a deadly
    // signal. One block of 512 bytes, as POSIX counts them, is less than the 560 bytes of the box.
    const std::tuple<QStringList, const char*, const char*> cases[] = {
        {{"savemodel(old.ply,0,0)"}, "true", "You've selected nothing to save."},
        {{"selectsceneelements", "savemodel(old.ply,1,0)"}, "true", "There are no models selected for export."},
        {{"savemodel(scan.ply.final,1,0)"}, "true", "No plugin for selected filetype found!"},
        {{"savemodel(missing/old.ply,1,0)"}, "true", "saving failed with message: Can't open file"},
        {{"savemodel(old.ply,1,0)"}, "trap '' XFSZ && ulimit -f 1", "saving failed with message: "}};
    writeFile(path("old.ply"), "old");
    writeFile(path("old.ply.part"), "a file of the user");
    for (const auto& [script, limits, message] : cases) {
        EXPECT_EQ(runOnBox(script, limits), 2) << m_Output;
        EXPECT_THAT(m_Output, AllOf(HasSubstr(message), Not(HasSubstr("Model(s) saved."))));
        EXPECT_EQ(readFile(path("old.ply")), "old");
        // Nothing half-written stays behind, and the .part file of the user has not been taken
        // away.
        EXPECT_THAT(QDir(m_Folder.path()).entryList({"*.ply*"}), ElementsAre("box.ply", "old.ply", "old.ply.part"));
    }
}
