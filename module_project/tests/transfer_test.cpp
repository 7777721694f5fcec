#include "kernel/main/command.h"
#include "kernel/main/future.h"
#include "module_project/commands/sendproject.h"
#include "module_project/tests/fixtures.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>

using namespace testing;
using namespace zeb::main;
using namespace zeb::project::fixtures;

namespace {

int findFreePort()
{
    QTcpServer server;
    server.listen(QHostAddress::LocalHost);
    return server.serverPort();
}

QByteArray inEightBytes(qint64 number)
{
    return QByteArray(reinterpret_cast<const char*>(&number), 8);
}

QByteArray frame(const QByteArray& name, const QByteArray& payload)
{
    const auto length = [](quint32 size) { return QByteArray(reinterpret_cast<const char*>(&size), 4); };
    return length(name.size()) + name + length(payload.size()) + payload;
}

/// With one model that is saved.
class Transfer : public ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        addModel("Model");
        ASSERT_TRUE(save("a.zebproject"));
        m_Content = readFile(path("a.zebproject"));
        clear();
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
        const auto connects = [&] {
            socket.connectToHost(QHostAddress::LocalHost, m_Port);
            return socket.waitForConnected(1000);
        };
        ASSERT_TRUE(QTest::qWaitFor(connects));
    }

    const int m_Port = findFreePort();
    QByteArray m_Content;
};

} // namespace

TEST_F(Transfer, SendsThreeFrames)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    Overseer::executeNativeCommand(
        QString("sendproject(127.0.0.1,%1,%2)").arg(server.serverPort()).arg(path("a.zebproject")));
    ASSERT_TRUE(server.waitForNewConnection(5000));
    const std::unique_ptr<QTcpSocket> socket(server.nextPendingConnection());
    QByteArray received;
    while (socket->waitForReadyRead(5000))
        received += socket->readAll();
    EXPECT_TRUE(received == frame("Project v0.1", "") + frame("Filesize", inEightBytes(m_Content.size())) +
                                frame("File", m_Content));
    EXPECT_EQ(socket->state(), QTcpSocket::UnconnectedState);
}

TEST_F(Transfer, ASentProjectIsLoadedAndNotYetSaved)
{
    startReceiving();
    const QString command = QString("sendproject(localhost,%1,%2)").arg(m_Port).arg(path("a.zebproject"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return run(command); }));
    EXPECT_EQ(waitForReceiver(), Future::Finished);
    EXPECT_TRUE(m_Scene->getSceneElement("Model"));
    EXPECT_TRUE(m_Scene->isChanged());
    QCoreApplication::processEvents();
    EXPECT_FALSE(
        ModuleManager::getCommand("saveproject")->getCommandGUIDescriptors().front()->getQAction()->isEnabled());
}

TEST_F(Transfer, AnythingElseLeavesTheSceneAsItIs)
{
    addModel("Mine");
    const QByteArray begin = frame("Project v0.1", "");
    const struct
    {
        const char* name;
        QByteArray bytes;
    } cases[] = {
        {"wrong order", frame("Filesize", inEightBytes(3))},
        {"size in four bytes", begin + frame("Filesize", "1234") + frame("File", m_Content)},
        {"negative size", begin + frame("Filesize", inEightBytes(-1)) + frame("File", m_Content)},
        {"other size",
         begin + frame("Filesize", inEightBytes(m_Content.size() + (qint64(1) << 32))) + frame("File", m_Content)},
        {"cut off", (begin + frame("Filesize", inEightBytes(m_Content.size())) + frame("File", m_Content)).chopped(9)},
    };
    for (const auto& [name, bytes] : cases) {
        startReceiving();
        QTcpSocket socket;
        connectTo(socket);
        socket.write(bytes);
        socket.disconnectFromHost();
        if (socket.state() != QTcpSocket::UnconnectedState)
            socket.waitForDisconnected(5000);
        EXPECT_EQ(waitForReceiver(), Future::Failed) << name;
        EXPECT_TRUE(m_Scene->getSceneElement("Mine")) << name;
    }
}

TEST_F(Transfer, ASilentSenderCanBeAborted)
{
    startReceiving();
    QTcpSocket socket;
    connectTo(socket);
    QTest::qWait(300);
    getReceiver()->abort();
    EXPECT_EQ(waitForReceiver(), Future::Aborted);
}

TEST_F(Transfer, FailsWithoutAFileOrAReceiver)
{
    EXPECT_FALSE(run(QString("sendproject(127.0.0.1,%1,%2)").arg(m_Port).arg(path("a.zebproject"))));
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    EXPECT_FALSE(run(QString("sendproject(127.0.0.1,%1,%2)").arg(server.serverPort()).arg(path("missing"))));
}

TEST_F(Transfer, TemporaryProjectsAreForThisUserOnly)
{
    const QString file = zeb::commands::project::SendProject::saveTempProject(true);
    EXPECT_TRUE(QFileInfo(file).fileName().startsWith("zeb_tmp_"));
    EXPECT_FALSE(readEntry(file, "scenetree.xml").isEmpty());
    EXPECT_EQ(QFile::permissions(file) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    EXPECT_TRUE(QFile::remove(file));
}
