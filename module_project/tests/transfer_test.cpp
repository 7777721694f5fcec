/*
 * Tries out how one program sends a project to another over TCP, with the two commands run against
 * each other and also against plain Qt sockets. The fixture saves a project with one model, keeps
 * its bytes and empties the scene, so each test starts with a file to send and nothing loaded. A
 * plain listener in the place of the receiver shows the raw frames, while hand-made frames and
 * idle connections put the receiver to the test. Commands started with executeNativeCommand() are
 * waited for through their futures before a test looks at the outcome.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "module_project/commands/sendproject.h"
#include "module_project/projectfile.h"
#include "module_project/tests/fixtures.h"
#include "tests/support/freeport.h"

#include <QMessageBox>
#include <QTcpServer>
#include <QTcpSocket>

using namespace testing;
using namespace zeb::main;
using namespace zeb::project::fixtures;

namespace {

// Milliseconds for a blocking socket call. The limit is reached only when something hangs, and
// then the expectation after it fails.
constexpr int Patience = 120000;

// Copies the number as it lies in memory, which is the little-endian order of the protocol on a
// little-endian machine.
QByteArray inEightBytes(qint64 number)
{
    return QByteArray(reinterpret_cast<const char*>(&number), 8);
}

// Both parts are preceded by their length in 4 bytes, also an empty one: frame("File", "abc") has
// 4 + 4 + 4 + 3 = 15 bytes.
QByteArray frame(const QByteArray& name, const QByteArray& payload)
{
    const auto length = [](quint32 size) { return QByteArray(reinterpret_cast<const char*>(&size), 4); };
    return length(name.size()) + name + length(payload.size()) + payload;
}

/// No project can be saved with it.
struct Unknown : zeb::scene::fixtures::PlainElement
{
    // Claims to be serializable but has an empty type name, over which the last test expects
    // saving to fail.
    Unknown() { m_Serializable = true; }
    QString getTypeName() const override { return QString(); }
};

/// With one model that is saved.
class Transfer : public ProjectTest
{
protected:
    // The scene is cleared after saving, so a "Model" that a test finds later can only have come
    // with the project.
    void SetUp() override
    {
        ProjectTest::SetUp();
        addModel("Model");
        ASSERT_TRUE(save("a.zebproject"));
        m_Content = readFile(path("a.zebproject"));
        clear();
    }

    /// Returns the connection at a plain listener.
    QTcpSocket* startSending()
    {
        // Listening comes first, since the system picks the port and the command has to name it.
        // The socket belongs to m_Listener, and it is null when nobody connected, so callers check
        // it.
        EXPECT_TRUE(m_Listener.listen(QHostAddress::LocalHost));
        Overseer::executeNativeCommand(
            QString("sendproject(127.0.0.1,%1,%2)").arg(m_Listener.serverPort()).arg(path("a.zebproject")));
        m_Listener.waitForNewConnection(Patience);
        return m_Listener.nextPendingConnection();
    }

    void startReceiving()
    {
        getReceiver()->getFuture()->setWait(false, 16);
        Overseer::executeNativeCommand(QString("receiveproject(%1)").arg(m_Port));
    }
    static Command* getReceiver() { return ModuleManager::getCommand("receiveproject"); }
    static unsigned int waitForReceiver()
    {
        getReceiver()->getFuture()->wait();
        return getReceiver()->getFuture()->getState();
    }

    void connectTo(QTcpSocket& socket) const
    {
        // The receiver starts on its own and may not listen at the first attempt. waitFor() keeps
        // a success, so a connected socket is not connected again.
        const auto connects = [&] {
            socket.connectToHost(QHostAddress::LocalHost, m_Port);
            return socket.waitForConnected(1000);
        };
        // A failure here leaves only this helper; the test itself goes on.
        ASSERT_TRUE(waitFor(connects));
    }

    // Nothing in the fixture holds the port, so a test can also use it as one where nobody
    // listens.
    const int m_Port = zeb::test::findFreePort();
    QByteArray m_Content;
    QTcpServer m_Listener;
};

} // namespace

TEST_F(Transfer, SendsThreeFrames)
{
    QTcpSocket* const socket = startSending();
    ASSERT_TRUE(socket);
    QByteArray received;
    // Ends when the sender closes the connection or when patience runs out; the check of the state
    // below tells the two apart.
    while (socket->waitForReadyRead(Patience))
        received += socket->readAll();
    // Compared inside EXPECT_TRUE, so a failure does not print the bytes of the whole project.
    EXPECT_TRUE(received == frame("Project v0.1", "") + frame("Filesize", inEightBytes(m_Content.size())) +
                                frame("File", m_Content));
    EXPECT_EQ(socket->state(), QTcpSocket::UnconnectedState);
    // The connection may close before the command has ended, and the next test should not meet it
    // still running.
    ModuleManager::getCommand("sendproject")->getFuture()->wait();
}

TEST_F(Transfer, ASentProjectIsLoadedAndNotYetSaved)
{
    startReceiving();
    // Neither who is silent, nor who stalls, nor who leaves without a word, nor who wants something else keeps the
    // sender out.
    QTcpSocket others[4];
    for (QTcpSocket& other : others)
        connectTo(other);
    // One byte of the four that make a length: 0x0c is 12, the length of "Project v0.1". The rest
    // never comes.
    others[1].write("\x0c");
    others[1].flush();
    others[2].close();
    // In the place of the length stand the letters "GET ", which read as the little-endian number
    // 542393671 instead of 12.
    others[3].write("GET / HTTP/1.1\r\nHost: here\r\n\r\n");
    EXPECT_TRUE(others[3].waitForDisconnected(Patience));
    EXPECT_TRUE(run(QString("sendproject(localhost,%1,%2)").arg(m_Port).arg(path("a.zebproject"))));
    EXPECT_EQ(waitForReceiver(), Future::Finished);
    EXPECT_TRUE(m_Scene->getSceneElement("Model"));
    EXPECT_TRUE(m_Scene->isChanged());
    // The received project has no file of its own here, so saving without asking is not offered,
    // and the list of last projects still begins with the file saved in SetUp().
    EXPECT_FALSE(canSave());
    EXPECT_EQ(zebSettings()->value("lastProject/0"), path("a.zebproject"));
}

TEST_F(Transfer, AnythingElseLeavesTheSceneAsItIs)
{
    addModel("Mine");
    const QByteArray begin = frame("Project v0.1", "");
    // One flaw each: a missing size, a size of 4 bytes instead of 8, a negative one, one that
    // equals the true size in its lower 32 bits only, and content that ends 9 bytes early.
    const struct
    {
        const char* message;
        QByteArray bytes;
    } cases[] = {
        {"Invalid command received: File", begin + frame("File", m_Content)},
        {"Invalid file size", begin + frame("Filesize", "1234") + frame("File", m_Content)},
        {"Invalid file size", begin + frame("Filesize", inEightBytes(-1)) + frame("File", m_Content)},
        {"bytes",
         begin + frame("Filesize", inEightBytes(m_Content.size() + (qint64(1) << 32))) + frame("File", m_Content)},
        {"closed", (begin + frame("Filesize", inEightBytes(m_Content.size())) + frame("File", m_Content)).chopped(9)},
    };
    for (const auto& [message, bytes] : cases) {
        startReceiving();
        QTcpSocket socket;
        connectTo(socket);
        socket.write(bytes);
        socket.disconnectFromHost();
        // The socket may have closed already, and waitForDisconnected() gives false with a warning
        // on an unconnected one.
        if (socket.state() != QTcpSocket::UnconnectedState)
            socket.waitForDisconnected(Patience);
        EXPECT_EQ(waitForReceiver(), Future::Failed) << message;
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_TRUE(m_Scene->getSceneElement("Mine")) << message;
    }
}

/// He goes on working while he waits.
TEST_F(Transfer, TheUserIsAskedWithoutAKeyAndKeepsACopy)
{
    if (QGuiApplication::platformName() == "offscreen")
        GTEST_SKIP() << "no screen could show the question";
    // Looked up anew at each use, since the box comes and goes with the receiver.
    const auto findQuestion = []() -> QMessageBox* {
        for (QWidget* const window : QApplication::topLevelWidgets())
            if (auto* const box = qobject_cast<QMessageBox*>(window); box && box->isVisible())
                return box;
        return nullptr;
    };
    zebSettings()->setValue(zeb::project::DirectorySetting, m_Directory.path());
    for (const auto button : {QMessageBox::Ignore, QMessageBox::Yes}) {
        clear();
        addModel("Mine");
        startReceiving();
        // Only to know that it listens.
        QTcpSocket visitor;
        connectTo(visitor);
        Overseer::executeNativeCommand(QString("sendproject(localhost,%1,%2)").arg(m_Port).arg(path("a.zebproject")));
        // It is not enough that the question is visible: a click on a disabled button would do
        // nothing.
        ASSERT_TRUE(waitFor([&] { return findQuestion() && findQuestion()->button(button)->isEnabled(); }));
        EXPECT_FALSE(findQuestion()->isModal());
        // Keys that would usually answer a message box; somebody who is typing must not accept or
        // refuse a project by accident.
        for (const Qt::Key key : {Qt::Key_Y, Qt::Key_Return, Qt::Key_Escape})
            QTest::keyClick(findQuestion(), key);
        EXPECT_TRUE(findQuestion()->isVisible() && m_Scene->getSceneElement("Mine"));
        findQuestion()->button(button)->click();
        EXPECT_EQ(waitForReceiver(), button == QMessageBox::Yes ? Future::Finished : Future::Aborted);
        EXPECT_EQ(bool(m_Scene->getSceneElement("Model")), button == QMessageBox::Yes);
    }
    // Two passes leave exactly one copy, and it holds what the user had before.
    const QStringList copies = QDir(m_Directory.path()).entryList({"before received project*.zebproject"});
    ASSERT_EQ(copies.size(), 1);
    EXPECT_TRUE(load(copies.front()));
    EXPECT_TRUE(m_Scene->getSceneElement("Mine"));
}

TEST_F(Transfer, ASilentSenderCanBeAborted)
{
    for (const bool hasBegun : {false, true}) {
        startReceiving();
        QTcpSocket socket;
        connectTo(socket);
        if (hasBegun) {
            socket.write(frame("Project v0.1", ""));
            // The port can be taken only after the receiver has stopped listening, so the abort
            // meets it in the middle of a transfer. The temporary server gives the port back at
            // once.
            EXPECT_TRUE(waitFor([this] { return QTcpServer().listen(QHostAddress::Any, m_Port); }));
        }
        getReceiver()->abort();
        EXPECT_EQ(waitForReceiver(), Future::Aborted);
    }
}

TEST_F(Transfer, AReceiverThatDoesNotReadCanBeAborted)
{
    // One GiB is more than the buffers between the two ends take, so the sender gets stuck while
    // it writes.
    ASSERT_TRUE(QFile::resize(path("a.zebproject"), qint64(1) << 30));
    QTcpSocket* const socket = startSending();
    ASSERT_TRUE(socket);
    socket->setReadBufferSize(1000);
    // With 1000 bytes the read buffer is full and Qt reads no further; the transfer has surely
    // begun.
    ASSERT_TRUE(waitFor([&socket] { return socket->bytesAvailable() == 1000; }));
    Command* const sender = ModuleManager::getCommand("sendproject");
    sender->abort();
    sender->getFuture()->wait();
    EXPECT_EQ(sender->getFuture()->getState(), Future::Aborted);
    EXPECT_EQ(takeConsole(), "Transfer cancelled\nTransfer failed!");
}

TEST_F(Transfer, FailsWithoutAFileOrAReceiver)
{
    EXPECT_FALSE(run(QString("sendproject(127.0.0.1,%1,%2)").arg(m_Port).arg(path("a.zebproject"))));
    QTcpServer server;
    // This time somebody listens, so the missing file alone can make the command fail.
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    EXPECT_FALSE(run(QString("sendproject(127.0.0.1,%1,%2)").arg(server.serverPort()).arg(path("missing"))));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("Connect to 127.0.0.1 failed"), HasSubstr("Could not open project")));
}

TEST_F(Transfer, AFileBeyondTheLengthOfAFrameIsNotSent)
{
    // One byte more than 4294967295, the largest length that fits into the 4 bytes of a frame.
    ASSERT_TRUE(QFile::resize(path("a.zebproject"), qint64(1) << 32));
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    EXPECT_FALSE(run(QString("sendproject(127.0.0.1,%1,%2)").arg(server.serverPort()).arg(path("a.zebproject"))));
    EXPECT_THAT(takeConsole(), HasSubstr("too large"));
    // The sender gives up before it connects. The wait of 0 ms only picks up a connection that has
    // already arrived.
    EXPECT_FALSE(server.hasPendingConnections() || server.waitForNewConnection(0));
}

TEST_F(Transfer, TemporaryProjectsAreForThisUserOnly)
{
    using zeb::commands::project::SendProject;
    addModel("Model");
    zeb::scene::fixtures::EventRecorder events{zeb::events::PROJECT_SAVING, zeb::events::PROJECT_SAVED};
    const QString file = SendProject::saveTempProject(false);
    // A temporary copy does not count as saving: no events, the scene stays changed, and no file
    // becomes the current one.
    EXPECT_THAT(events.take(), IsEmpty());
    EXPECT_TRUE(m_Scene->isChanged());
    EXPECT_FALSE(canSave());
    EXPECT_TRUE(QFileInfo(file).fileName().startsWith("zeb_tmp_"));
    EXPECT_FALSE(readEntry(file, "scenetree.xml").isEmpty());
    EXPECT_EQ(QFile::permissions(file) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    EXPECT_TRUE(QFile::remove(file));

    m_Scene->addElement(new Unknown);
    EXPECT_EQ(SendProject::saveTempProject(false), QString());
}
