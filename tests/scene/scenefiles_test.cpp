// What the built program makes of a scene, as its project files tell.

#include "tests/support/builtprogram.h"

#include <gmock/gmock.h>

using namespace zeb::test;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// The exit status when the script does not get to its end, for example because a file gave no
// model.
constexpr int StoppedEarly = 1;
// The exit status when the script went on to its end but a command in it complained.
constexpr int Warned = 2;

/// Its box has a diagonal of 100, so the scene does not scale it.
QByteArray makeTriangle(const QByteArray& faceProperties = {}, const QByteArray& faceValues = {})
{
    // The extra properties follow the vertex list in the header, and their values follow "3 0 1 2"
    // on the same line. So faceValues has to begin with a space and faceProperties has to end with
    // a line break. The sides of 60 and 80 give the diagonal of 100.
    return "ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\nproperty float y\nproperty float z\n"
           "element face 1\nproperty list uchar int vertex_indices\n" +
           faceProperties + "end_header\n0 0 0\n60 0 0\n0 80 0\n3 0 1 2" + faceValues + "\n";
}

class SceneFiles : public BuiltProgram
{
protected:
    // Both files have the same content; the models differ in their names alone, T and T2.
    SceneFiles()
    {
        writeFile(path("T.ply"), makeTriangle());
        writeFile(path("T2.ply"), makeTriangle());
    }

    QByteArray getBytes(const QString& project, const QString& entry) const
    {
        return QByteArray::fromStdString(getEntry(project, entry));
    }
    QString getTree(const QString& project) const { return getBytes(project, "scenetree.xml"); }

    // The match is as short as possible, so that two names on one line stay two results.
    QStringList getNames(const QString& project) const { return findAll(getTree(project), "<name>(.*?)</name>"); }

    /// The entries of T's transform.
    QStringList getTransform(const QString& project) const
    {
        // Cuts out the text between T's name and the next end of a transform. The closing tag in
        // the separator keeps T2 from being taken for T. The entries come row by row, so index 3
        // is row 0, column 3: the shift along x.
        const QString transform = getTree(project).section("<name>T</name>", 1).section("</transform>", 0, 0);
        return findAll(transform, "(<entry.*?</entry>)");
    }
};

} // namespace

TEST_F(SceneFiles, AMeshAndNoSavepointsHaveTheirExactBytes)
{
    writeFile(path("C.ply"), makeTriangle("property uchar red\nproperty uchar green\nproperty uchar blue\n"
                                          "property uchar alpha\n",
                                          " 1 2 3 4"));
    ASSERT_EQ(run({"loadmodel(T.ply,1,inplace)", "saveproject(plain.zebproject)", "removesceneelement(T)",
                   "loadmodel(C.ply,1,inplace)", "saveproject(colored.zebproject)"}),
              0)
        << m_Output;

    const QByteArray mesh = getBytes("plain.zebproject", "models/*.zebmodel");
    EXPECT_EQ(mesh.size(), 204);
    // Read as little-endian numbers these bytes are 3 and 1, the counts of vertices and faces, and
    // the twelve bytes at 164 are the indices 0, 1 and 2.
    EXPECT_EQ(mesh.left(8).toHex(), "0300000001000000");
    EXPECT_EQ(mesh.mid(164, 12).toHex(), "000000000100000002000000");
    // The tree names the entry that holds the mesh, and that name must lead to the same bytes as
    // the pattern did.
    const QStringList named = findAll(getTree("plain.zebproject"), "<filename>(.*?)</filename>");
    ASSERT_EQ(named.size(), 1);
    EXPECT_EQ(getBytes("plain.zebproject", named.first()), mesh);

    const QByteArray colored = getBytes("colored.zebproject", "models/*.zebmodel");
    // Four bytes more than the plain mesh: the colour of the one face, at the very end.
    EXPECT_EQ(colored.size(), 208);
    EXPECT_EQ(colored.right(4).toHex(), "01020304");

    EXPECT_EQ(getBytes("plain.zebproject", "history/savepoints.bin").toHex(), "abcd00ff0000000100000000");
}

TEST_F(SceneFiles, ColoursOfVerticesAreKept)
{
    writeFile(path("V.ply"), "ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\nproperty float y\n"
                             "property float z\nproperty uchar red\nproperty uchar green\nproperty uchar blue\n"
                             "element face 1\nproperty list uchar int vertex_indices\nend_header\n"
                             "0 0 0 1 2 3\n60 0 0 4 5 6\n0 80 0 7 8 9\n3 0 1 2\n");
    // Saved again after loading, so that b.zebproject shows what the loaded project kept. No
    // clearscene is needed, as nothing has changed since the save.
    ASSERT_EQ(run({"loadmodel(V.ply,1,inplace)", "saveproject(a.zebproject)", "loadproject(a.zebproject)",
                   "saveproject(b.zebproject)"}),
              0)
        << m_Output;
    // Three bytes per vertex come in and four are stored, with ff as the alpha that the file did
    // not give.
    EXPECT_EQ(getBytes("b.zebproject", "models/*.zebcolors").toHex(), "010203ff040506ff070809ff");
}

TEST_F(SceneFiles, ASavepointBringsAModelBackUntilAnotherOneComes)
{
    // With 1 as its last parameter translate sets the place, with 0 it adds to it. T is loaded at
    // x = 30, the first call puts it at 12.5 and not at 42.5, and the second moves it to 12.5 + 5
    // = 17.5.
    ASSERT_EQ(run({"loadmodel(T.ply,1,inplace)", "translate(T,12.5,0,0,1)", "saveproject(placed.zebproject)",
                   "createsavepoint(A,[positions])", "translate(T,5,0,0,0)", "saveproject(moved.zebproject)",
                   "restoresavepoint(A)", "saveproject(restored.zebproject)"}),
              0)
        << m_Output;
    QStringList placed;
    // Builds an identity matrix with 12.5 as the shift along x. Both branches become a double, so
    // the comparison prints as 1 or 0.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            placed << QString(R"(<entry col="%1" row="%2">%3</entry>)")
                          .arg(column)
                          .arg(row)
                          .arg(row == 0 && column == 3 ? 12.5 : row == column);
    EXPECT_EQ(getTransform("placed.zebproject"), placed);
    EXPECT_EQ(getTransform("moved.zebproject").value(3), R"(<entry col="3" row="0">17.5</entry>)");
    EXPECT_EQ(getTransform("restored.zebproject"), placed);

    // The project was saved after the savepoint was made and carries it into this new run. Loading
    // T2 then ends the savepoint, so the second restore complains, while later.zebproject was
    // saved before that.
    EXPECT_EQ(run({"loadproject(moved.zebproject)", "restoresavepoint(A)", "saveproject(later.zebproject)",
                   "loadmodel(T2.ply,1,inplace)", "restoresavepoint(A)"}),
              Warned);
    EXPECT_EQ(getTransform("later.zebproject"), placed);
    EXPECT_THAT(m_Output, HasSubstr("The savepoint with name 'A' does not exists."));
}

TEST_F(SceneFiles, AProjectIsLoadedOverSelectedElements)
{
    // The second selection names T twice, yet T must move once: 30 + 1 = 31, not 32. That T and T2
    // are there once each shows that loading replaced the selected elements.
    ASSERT_EQ(run({"loadmodel(T.ply,1,inplace)", "loadmodel(T2.ply,1,inplace)", "selectsceneelements([T,T2])",
                   "saveproject(a.zebproject)", "loadproject(a.zebproject)", "selectsceneelements([T,T2,T])",
                   "translate(MultipleElementsSelection,1,0,0,0)", "saveproject(b.zebproject)"}),
              0)
        << m_Output;
    EXPECT_THAT(getNames("b.zebproject"), ElementsAre("T", "T2"));
    // One step from the middle of its box, where it was loaded.
    EXPECT_EQ(getTransform("b.zebproject").value(3), R"(<entry col="3" row="0">31</entry>)");
}

TEST_F(SceneFiles, AModelIsLoadedAfterAProjectThatIsMissing)
{
    m_Files = QStringList{"missing.zebproject", "T.ply"};
    EXPECT_EQ(run({}), StoppedEarly);
    // Wants the complaint first and the box of T after it: the missing project must not keep the
    // next file from loading, though the run still fails.
    EXPECT_THAT(m_Output, ContainsRegex("missing.zebproject does not exists.*Bounding Box .60 x 80 x 0"));
    EXPECT_THAT(m_Output, Not(HasSubstr("'loadmodel' failed")));
}

TEST_F(SceneFiles, AModelWithASelectedPointMayBeRemoved)
{
    // The selected point lies on T. Removing T must leave a project that is empty and can still be
    // loaded.
    ASSERT_EQ(run({"loadmodel(T.ply,1,inplace)", "selectpoint(T,[10,10,0],0)", "removesceneelement(T)",
                   "saveproject(a.zebproject)", "loadproject(a.zebproject)"}),
              0)
        << m_Output;
    EXPECT_THAT(getNames("a.zebproject"), IsEmpty());
}

TEST_F(SceneFiles, AFileThatGivesNoModelEndsTheScriptAfterTheOtherFiles)
{
    // Three ways to fail: a file that breaks off after its first word, a PLY text under another
    // format's suffix and with a second dot in its name, and a header without content.
    writeFile(path("a.stl"), "solid");
    writeFile(path("scan.v2.obj"), makeTriangle());
    writeFile(path("broken.ply"), "ply");
    for (const QString file : {"a.stl", "scan.v2.obj", "broken.ply"}) {
        m_Files.clear();
        // The bad file comes first in the list, and T must be loaded nevertheless; after that the
        // script ends at this command.
        EXPECT_EQ(run({"loadmodel([" + file + ",T.ply])", "saveproject(a.zebproject)"}), StoppedEarly);
        EXPECT_THAT(m_Output,
                    ContainsRegex("Could not load mesh from file '" + file.toStdString() + "'.*Bounding Box .60"));
    }
    // The same for files that are opened before the script, which then must not start.
    m_Files = QStringList{"a.stl", "T.ply"};
    EXPECT_EQ(run({"saveproject(a.zebproject)"}), StoppedEarly);
    EXPECT_THAT(m_Output, ContainsRegex("Could not load mesh from file '.*a.stl'.*Bounding Box .60"));
    // Holds for the four runs above together, as each had a saveproject that it must not reach.
    EXPECT_FALSE(QFile::exists(path("a.zebproject")));
}
