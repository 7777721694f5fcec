#include "module_indentation/indentationevents.h"
#include "module_indentation/tests/remotetest.h"
#include "module_project/commands/sendproject.h"
#include "module_project/tests/useranswers.h"
#include "module_project/unsavedchanges.h"
#include "tests/support/plytext.h"

#include <QBuffer>
#include <QElapsedTimer>
#include <QXmlStreamWriter>

#include <thread>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

const QByteArray Point = "0|0|2.20970869120796|1|25";

/// Serves a sender that the test plays itself.
struct GridClientTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        prepareOpening();
        m_Port = findFreePort();
        // From here on it listens, and so not on the port of the default settings.
        qunsetenv("TAMSOR_ALONE");
        ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(m_Port)));
        takeConsole();
    }

    void TearDown() override
    {
        qputenv("TAMSOR_ALONE", "1");
        run("setnetworksettings(0,1,[],0,0)");
        JobTest::TearDown();
    }

    void prepareOpening()
    {
        addPlateAndTile();
        ASSERT_TRUE(run(SmallJob));
        QBuffer grid;
        grid.open(QIODevice::WriteOnly);
        QXmlStreamWriter writer(&grid);
        getJob()->getGrid()->save(&writer);
        const QString project = zeb::commands::project::SendProject::saveTempProject(false);
        m_Opening = {{"GridJob", QByteArray::fromHex("010000000000feaf")},
                     {"UUID", "{6f9c1b0e-6b0f-4b8e-9d0a-0c8f6c2b9a11}"},
                     {"Project File", readFile(project)},
                     {"Moving object name", "tile"},
                     {"Static object name", "plate"},
                     {"Grid", grid.data()}};
        QFile::remove(project);
        clear();
    }

    std::vector<Frame> m_Opening;
    quint16 m_Port = 0;
};

class Sender
{
public:
    explicit Sender(quint16 port)
    {
        m_Socket.connectToHost(QHostAddress::LocalHost, port);
        EXPECT_TRUE(m_Socket.waitForConnected());
    }

    void send(const std::vector<Frame>& frames)
    {
        for (const Frame& frame : frames)
            m_Socket.write(toBytes(frame));
    }
    void sendPoint(const QByteArray& point = Point) { send({{"PointAndRemainingPointCount", point}}); }

    std::optional<Frame> receive()
    {
        std::optional<Frame> frame;
        waitFor([&] {
            m_Received += m_Socket.readAll();
            return (frame = takeFrame(m_Received)) || m_Socket.state() != QTcpSocket::ConnectedState;
        });
        return frame;
    }
    /// Everything until the other side hangs up.
    QByteArray receiveRest()
    {
        EXPECT_TRUE(waitFor([&] { return m_Socket.state() != QTcpSocket::ConnectedState; }));
        return m_Received + m_Socket.readAll();
    }
    bool isConnected() const { return m_Socket.state() == QTcpSocket::ConnectedState; }
    void hangUp() { m_Socket.disconnectFromHost(); }

private:
    QTcpSocket m_Socket;
    QByteArray m_Received;
};

JobPointer readAnswer(const QByteArray& payload, const zeb::scene::SceneElement* root)
{
    QXmlStreamReader reader(payload);
    reader.readNextStartElement();
    return GridJob::load(&reader, root);
}

TEST_F(GridClientTest, TriesOnePositionAfterTheOther)
{
    const TemporaryFolder temporary;
    for (int i = 0; i < 2; ++i) {
        Sender sender(m_Port);
        sender.send(m_Opening);
        sender.sendPoint();
        const std::optional<Frame> answer = sender.receive();
        ASSERT_TRUE(answer) << takeConsole();
        EXPECT_EQ(answer->name, "Result");
        EXPECT_THAT(answer->payload.toStdString(), StartsWith("<job"));
        const JobPointer job = readAnswer(answer->payload, m_Scene->getRootNode().get());
        ASSERT_TRUE(job);
        EXPECT_EQ(job->getGrid()->getPositions().size(), 1u);
        ASSERT_EQ(job->getResults().size(), 2u);
        EXPECT_DOUBLE_EQ(job->getResults().front()->area, 12.75);
        EXPECT_DOUBLE_EQ(job->getResults().back()->area, 7.5);

        // Out of reach, and text in place of numbers.
        sender.sendPoint("0|0|500|1|many");
        const std::optional<Frame> empty = sender.receive();
        ASSERT_TRUE(empty);
        EXPECT_TRUE(readAnswer(empty->payload, m_Scene->getRootNode().get())->getResults().empty());
        sender.send({{"Bye", ""}});
        EXPECT_EQ(sender.receiveRest(), "");
        EXPECT_TRUE(m_Scene->isClean());
        EXPECT_FALSE(m_Scene->isStructureLocked());
        EXPECT_FALSE(canSave());
    }
    EXPECT_TRUE(temporary.isEmpty());
}

TEST_F(GridClientTest, RefusesWhatIsNoJob)
{
    const QString project = path("foreign.zebproject");
    writeProject(project, {{"scenetree.xml", "<project/>"}, {"documents/a.xml", "<script/>"}});
    QByteArray endless = m_Opening[5].payload;
    endless.replace("<directionStepping>", "<directionStepping>1e-300</directionStepping><x>")
        .replace("</directionStepping></shield>", "</x></shield>");
    const struct
    {
        std::size_t frame;
        Frame replacement;
        const char* message;
    } cases[] = {
        {0, {"GridJob", QByteArray::fromHex("020000000000feaf")}, "Invalid magic/version received!"},
        {0, {"GridJob", QByteArray::fromHex("010000000000fe")}, "The sender of a remote job is given up"},
        {1, {"UUID", m_Manager.getUuid().toUtf8()}, ""},
        {2, {"Project File", readFile(project)}, "more than a scene"},
        {2, {"Project File", "no project"}, "damaged"},
        {2, {"Project File", m_Opening[2].payload.left(m_Opening[2].payload.size() / 2)}, "damaged"},
        {3, {"Moving object name", "nobody"}, "Moving object 'nobody' was not found."},
        {4, {"Static object name", "nobody"}, "Static object 'nobody' was not found."},
        {4, {"Static object name", "tile"}, "must be two models or groups"},
        {5, {"Grid", "<grid"}, "Could not load grid!"},
        {5, {"Grid", endless}, "Could not load grid!"},
        {6, {"PointAndRemainingPointCount", "0|0|0|1"}, "Invalid points received!"},
        {6, {"PointAndRemainingPointCount", "0|nan|0|1|2"}, "Invalid points received!"},
        {6, {"Another", ""}, "Invalid command received!"},
    };
    for (const auto& [place, replacement, message] : cases) {
        std::vector<Frame> frames = m_Opening;
        frames.push_back({"PointAndRemainingPointCount", Point});
        frames[place] = replacement;
        Sender sender(m_Port);
        sender.send(frames);
        EXPECT_EQ(sender.receiveRest(), "") << message;
        EXPECT_THAT(takeConsole(), HasSubstr(message)) << replacement.payload.left(100).toStdString();
        EXPECT_TRUE(m_Scene->isClean()) << message;
    }
    Sender sender(m_Port);
    sender.send(m_Opening);
    sender.sendPoint();
    EXPECT_TRUE(sender.receive());
}

TEST_F(GridClientTest, ServesOneAtATime)
{
    Sender first(m_Port);
    first.send(m_Opening);
    first.sendPoint();
    ASSERT_TRUE(first.receive());
    Sender second(m_Port);
    second.send(m_Opening);
    EXPECT_EQ(second.receiveRest(), "");
    first.sendPoint();
    EXPECT_TRUE(first.receive());
}

TEST_F(GridClientTest, SendsJobsAwayWhileTheProgramWorksForItsUser)
{
    writeFile(path("script.txt"), "saveproject(" + path("saved.zebproject").toUtf8() + ")\n");
    const struct
    {
        QString command;
        unsigned long event;
    } cases[] = {
        {SmallJob, zeb::events::POSITION_CALCULATION_STARTED},
        {"executescript(" + path("script.txt") + ")", zeb::events::PROJECT_SAVED},
    };
    addPlateAndTile();
    for (const auto& [command, event] : cases) {
        std::atomic<bool> isBusy{false}, mayEnd{false};
        const Listener listener(event, [&](const auto*) {
            isBusy = true;
            while (!mayEnd)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        zeb::main::Overseer::executeNativeCommand(command);
        EXPECT_TRUE(waitFor([&] { return isBusy.load(); }));
        Sender sender(m_Port);
        sender.send(m_Opening);
        EXPECT_EQ(sender.receiveRest(), "");
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        mayEnd = true;
        EXPECT_TRUE(waitFor([&] { return !m_Scene->isStructureLocked(); }));
    }
    EXPECT_TRUE(find("plate"));
}

TEST_F(GridClientTest, IsFoundWhereTheSettingsHaveIt)
{
    const auto answers = [](quint16 port) {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, port);
        return socket.waitForConnected(5000);
    };
    EXPECT_TRUE(answers(m_Port));
    const quint16 other = findFreePort();
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(other)));
    EXPECT_FALSE(answers(m_Port));
    EXPECT_TRUE(answers(other));
    takeConsole();

    QTcpServer neighbour;
    ASSERT_TRUE(neighbour.listen());
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(neighbour.serverPort())));
    EXPECT_FALSE(answers(other));
    EXPECT_THAT(takeConsole(), HasSubstr("Listen (IPv4) failed with error"));
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[somebody],0,0)").arg(neighbour.serverPort())));
    EXPECT_THAT(takeConsole(), Not(HasSubstr("Listen")));
    ASSERT_TRUE(run(QString("setnetworksettings(0,%1,[],0,0)").arg(other)));
    EXPECT_FALSE(answers(other));
}

TEST_F(GridClientTest, GivesASilentSenderUp)
{
    QElapsedTimer time;
    time.start();
    Sender silent(m_Port);
    EXPECT_EQ(silent.receiveRest(), "");
    EXPECT_GE(time.elapsed(), 9000);
}

TEST_F(GridClientTest, LeavesTheSceneToWhoeverLoadsOneMeanwhile)
{
    addPlateAndTile();
    find("plate")->setName("mine");
    ASSERT_TRUE(save("mine.zebproject"));
    clear();
    Sender sender(m_Port);
    sender.send(m_Opening);
    sender.sendPoint();
    ASSERT_TRUE(sender.receive());
    EXPECT_TRUE(m_Scene->isStructureLocked());
    ASSERT_TRUE(load("mine.zebproject"));
    EXPECT_EQ(sender.receiveRest(), "");
    EXPECT_TRUE(waitFor([&] { return !m_Scene->isStructureLocked(); }));
    EXPECT_TRUE(find("mine"));
}

TEST_F(GridClientTest, LeavesAModelThatIsAddedMeanwhile)
{
    writeFile(path("mine.ply"), zeb::test::makePly({"0 0 0", "1 0 0", "0 1 0"}, {"3 0 1 2"}));
    Sender sender(m_Port);
    sender.send(m_Opening);
    sender.sendPoint();
    ASSERT_TRUE(sender.receive());
    ASSERT_TRUE(run("loadmodel(" + path("mine.ply") + ",1,inplace)"));
    EXPECT_EQ(sender.receiveRest(), "");
    EXPECT_TRUE(waitFor([&] { return !m_Scene->isStructureLocked(); }));
    EXPECT_TRUE(find("mine"));
    EXPECT_TRUE(find("plate"));
}

TEST_F(GridClientTest, LeavesAReportThatIsWrittenMeanwhile)
{
    Sender early(m_Port);
    early.send({m_Opening[0], m_Opening[1]});
    ASSERT_TRUE(waitFor([&] { return m_Scene->isStructureLocked(); }));
    QThread::msleep(200);
    zeb::project::markChangedBesideScene();
    early.send({m_Opening.begin() + 2, m_Opening.end()});
    EXPECT_EQ(early.receiveRest(), "");
    EXPECT_TRUE(zeb::project::hasUnsavedChanges());
    clear();

    Sender late(m_Port);
    late.send(m_Opening);
    late.sendPoint();
    ASSERT_TRUE(late.receive());
    zeb::project::markChangedBesideScene();
    late.hangUp();
    EXPECT_TRUE(waitFor([&] { return !m_Scene->isStructureLocked(); }));
    EXPECT_TRUE(zeb::project::hasUnsavedChanges());
}

TEST_F(GridClientTest, AsksForTheSceneOfTheUser)
{
    addPlateAndTile();
    ASSERT_TRUE(save("mine.zebproject"));
    // Not marked as changed, but there.
    m_Scene->setChanged(false);
    using Answers = std::vector<UserAnswers::Answer>;
    const struct
    {
        const char* what;
        Answers answers;
        bool isServed;
    } cases[] = {
        {"ignore", {QMessageBox::Ignore}, false},
        {"escape", {QString()}, false},
        {"no file", {QMessageBox::Save, QString()}, false},
        {"no such folder", {QMessageBox::Save, path("missing/a.zebproject")}, false},
        {"a file", {QMessageBox::Save, path("copy.zebproject")}, true},
    };
    for (const auto& [what, answers, isServed] : cases) {
        const UserAnswers user(answers);
        Sender sender(m_Port);
        sender.send(m_Opening);
        sender.sendPoint();
        EXPECT_EQ(bool(sender.receive()), isServed) << what;
        EXPECT_EQ(canSave(), !isServed) << what;
        EXPECT_EQ(bool(find("plate")), true) << what;
    }
    EXPECT_TRUE(waitFor([&] { return m_Scene->isClean(); }));
    EXPECT_TRUE(load("copy.zebproject"));
    EXPECT_TRUE(find("plate"));
}

TEST_F(GridClientTest, TakesTheQuestionAwayWhenTheSenderHasGone)
{
    addPlateAndTile();
    Sender sender(m_Port);
    sender.send(m_Opening);
    EXPECT_TRUE(waitFor([] { return QApplication::activeModalWidget() != nullptr; }));
    sender.hangUp();
    EXPECT_TRUE(waitFor([] { return QApplication::activeModalWidget() == nullptr; }));
    EXPECT_TRUE(find("plate"));
}

} // namespace
