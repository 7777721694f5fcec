/*
 * Runs the built program on command scripts and judges it by its exit status, its output and the
 * project files it leaves in the test's folder. Meshes are written first, a script loads and saves
 * them, and entries of the saved projects are then compared with each other. The runs of one test
 * share that folder, so a later run finds the projects and the settings of an earlier one.
 */
#include "tests/support/builtprogram.h"
#include "tests/support/freeport.h"
#include "tests/support/plytext.h"

#include <QDir>
#include <QSettings>
#include <QTcpSocket>
#include <QTest>

#include <gmock/gmock.h>

using namespace zeb::test;
using testing::HasSubstr;

namespace {

/// A square of size × size points with a wave in it.
QByteArray makeWave(int size)
{
    QStringList vertices, faces;
    // Point i stands in column i % size and row i / size. The last column and row begin no
    // triangle, as i + 1 would wrap into the next row and i + size would leave the list: size 20
    // gives 400 points and 19 * 19 = 361 triangles.
    for (int i = 0; i < size * size; ++i) {
        vertices << QString("%1 %2 %3").arg(i % size).arg(i / size).arg(std::sin(i * 0.01));
        if (i % size < size - 1 && i / size < size - 1)
            faces << QString("3 %1 %2 %3").arg(i).arg(i + 1).arg(i + size);
    }
    return makePly(vertices, faces);
}

class ProjectFiles : public BuiltProgram
{
protected:
    // Reads the settings file anew at each call, so it tells what the latest run has left; a
    // missing key gives an empty string.
    QString getRecent(int index) const
    {
        return QSettings(path("settings.ini"), QSettings::IniFormat)
            .value(QString("lastProject/%1").arg(index))
            .toString();
    }
};

} // namespace

TEST_F(ProjectFiles, HoldTheWholeWork)
{
    writeFile(path("A.ply"), makeWave(20));
    writeFile(path("B, (1).ply"), makeWave(30));
    // The savepoint is taken before A moves by 5 and a.zebproject is saved after that move, so
    // restoring it once the project is loaded again has to change the tree in c.zebproject. B's
    // name holds a comma and brackets and needs its quotes to stay one parameter.
    ASSERT_EQ(run({"loadmodel(A.ply,1,inplace)",
                   "loadmodel(\"B, (1).ply\",1,inplace)",
                   "translate(A,12.5,0.1,-7,0)",
                   "rotate(A,1,2,3,33,1,0)",
                   "selectpoint(A,[1,2,0],0)",
                   "selectpoint(\"B, (1)\",[9,5,0],3)",
                   "addlineofselectedpoints",
                   "selectpoint(A,[5,5,0],7)",
                   "addclippingplane",
                   "addlightsource",
                   "translate(Lightsource,1,2,3,0)",
                   "rotate(ClippingPlane,0,1,0,20,1,0)",
                   "addchild(ClippingPlane,[A])",
                   "alignxz",
                   "viewscene",
                   "createsavepoint(Before,[positions])",
                   "translate(A,5,0,0,0)",
                   "selectsceneelements([A,\"B, (1)\"])",
                   "saveproject(a.zebproject)",
                   "clearscene",
                   "loadproject(a.zebproject)",
                   "saveproject(b.zebproject)",
                   "restoresavepoint(Before)",
                   "saveproject(c.zebproject)"}),
              0)
        << m_Output;
    const std::string tree = getEntry("a.zebproject", "scenetree.xml");
    for (const auto& [text, count] : {std::pair("type=\"SceneVCGModel\"", 2),
                                      {"type=\"Lines\"", 1},
                                      {"type=\"ClippingPlane\"", 1},
                                      {"type=\"Lightsource\"", 1},
                                      {"<point ", 3},
                                      {"<window ", 2}})
        EXPECT_EQ(QByteArray::fromStdString(tree).count(text), count) << text;
    EXPECT_EQ(getEntry("b.zebproject", "scenetree.xml"), tree);
    // EXPECT_TRUE keeps a mismatch from printing the binary entries.
    EXPECT_TRUE(getEntry("b.zebproject", "models/*") == getEntry("a.zebproject", "models/*"));
    EXPECT_TRUE(getEntry("b.zebproject", "history/*") == getEntry("a.zebproject", "history/*"));
    EXPECT_NE(getEntry("c.zebproject", "scenetree.xml"), tree) << "the savepoint has moved A back";
}

TEST_F(ProjectFiles, SurviveAFullDisk)
{
    // Each mesh is below the limit, so it is the project file that meets it, in the middle of the save.
    const QString limit = "ulimit -f 4096";
    writeFile(path("A.ply"), makeWave(100));
    QStringList script;
    for (int i = 0; i < 6; ++i)
        script << "loadmodel(A.ply,0,inplace)";
    ASSERT_EQ(run(script << "saveproject(a.zebproject)"
                         << "saveproject(b.zebproject)"),
              0)
        << m_Output;
    const QByteArray before = readFile(path("a.zebproject"));
    const auto countUnfinished = [this] { return QDir(m_Folder.path()).entryList({"a.zebproject.*"}).size(); };

    // Rate 0 stores without compression, so the six meshes together outgrow a limit that one of
    // them stays under.
    script = QStringList{"setcompressionrate(0)", "loadproject(b.zebproject)", "saveproject(a.zebproject)"};
    EXPECT_EQ(run(script, limit), 1);
    EXPECT_THAT(m_Output, HasSubstr("Couldn't write file 'a.zebproject': is the disk full?"));
    EXPECT_EQ(countUnfinished(), 0);
    // With TMPDIR in the test's folder the message can be checked for the exact directory that ran
    // full.
    EXPECT_EQ(run(script, "ulimit -f 64 && export TMPDIR=$PWD"), 1);
    EXPECT_THAT(m_Output, HasSubstr("temporary directory '" + m_Folder.path().toStdString()));
    EXPECT_THAT(m_Output, Not(HasSubstr("Unknown error")));

    EXPECT_TRUE(readFile(path("a.zebproject")) == before);
    // The failed saves of a.zebproject must not enter the list, so the project loaded last, b,
    // stays on top.
    EXPECT_TRUE(QFileInfo(getRecent(0)) == QFileInfo(path("b.zebproject"))) << getRecent(0).toStdString();
    EXPECT_EQ(run({"loadproject(a.zebproject)"}), 0) << m_Output;
}

TEST_F(ProjectFiles, AreWrittenWithoutAReaderOfTheLogAndWithoutTheTemporaryFolder)
{
    writeFile(path("A.ply"), makeWave(3));
    // The reader opens the pipe, which lets exec go on, and ends at once. The wait makes sure it
    // is gone, so whatever the program prints meets a pipe that nobody reads.
    const char* const reader = "mkfifo log && { true <log & } && exec >log 2>&1 && wait";
    for (const char* const missing : {"export TMPDIR=$PWD/gone", reader}) {
        EXPECT_EQ(run({"loadmodel(A.ply,0,inplace)", "saveproject(a.zebproject)"}, missing), 0) << m_Output;
        // Shows that the file was written, and keeps the next round from passing on this round's
        // file.
        EXPECT_TRUE(QFile::remove(path("a.zebproject")));
    }
}

TEST_F(ProjectFiles, AQuestionThatNobodyAnswersIsLogged)
{
    writeFile(path("A.ply"), makeWave(3));
    // The translate after the save leaves unsaved changes, so loadproject has to ask. Without an
    // answer the run ends with 1, and the log names the command that avoids the question.
    EXPECT_EQ(run({"loadmodel(A.ply,0,inplace)", "saveproject(a.zebproject)", "translate(A,1,0,0,0)",
                   "loadproject(a.zebproject)"}),
              1);
    EXPECT_THAT(m_Output, HasSubstr("'Load project'"));
    EXPECT_THAT(m_Output, HasSubstr("Clean current scene and continue loading?"));
    EXPECT_THAT(m_Output, HasSubstr("\"clearscene\""));
}

TEST_F(ProjectFiles, GoToAnotherProgramPastASilentPeer)
{
    writeFile(path("A.ply"), makeWave(300));
    ASSERT_EQ(run({"loadmodel(A.ply,0,inplace)", "saveproject(sent.zebproject)"}), 0) << m_Output;
    const int port = findFreePort();
    QProcess receiver;
    start(receiver, {QString("receiveproject(%1)").arg(port), "saveproject(received.zebproject)"});
    QTcpSocket silent;
    // The receiver may not listen yet. A refused attempt puts the socket back into
    // UnconnectedState, and the next poll connects anew. The socket then stays open without
    // sending a byte while the real sender comes second.
    const auto isConnected = [&] {
        if (silent.state() == QTcpSocket::UnconnectedState)
            silent.connectToHost(QHostAddress::LocalHost, port);
        return silent.waitForConnected();
    };
    ASSERT_TRUE(QTest::qWaitFor(isConnected, Patience));
    EXPECT_EQ(run({QString("sendproject(127.0.0.1,%1,sent.zebproject)").arg(port)}), 0) << m_Output;
    EXPECT_EQ(finish(receiver), 0) << m_Output;
    EXPECT_TRUE(getEntry("received.zebproject", "models/*") == getEntry("sent.zebproject", "models/*"));
    EXPECT_EQ(getEntry("received.zebproject", "scenetree.xml"), getEntry("sent.zebproject", "scenetree.xml"));
}
