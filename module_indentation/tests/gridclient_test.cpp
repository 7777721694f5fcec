/*
 * Plays the sending end of a remote job over a real local TCP connection, while the listening end
 * runs in the test's own process, so its scene, console and windows can be checked directly. The
 * fixture records one valid opening of six frames and then starts listening. A test sends those
 * frames whole, cut short or with one exchanged, follows them with points, and reads the answers
 * back through a buffer kept by the sender. A refusal shows as a connection that is closed without
 * any bytes sent back.
 */
#include "module_indentation/indentationevents.h"
#include "module_indentation/remote/reception.h"
#include "module_indentation/tests/remotetest.h"
#include "module_project/commands/sendproject.h"
#include "module_project/tests/useranswers.h"
#include "module_project/unsavedchanges.h"
#include "tests/support/plytext.h"

#include <QBuffer>
#include <QDir>
#include <QElapsedTimer>
#include <QXmlStreamWriter>

#include <thread>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// Five fields parted by bars. The refusal cases below show that four fields, or "nan" in the
// second, are turned down, while text in the last field still gets an answer.
const QByteArray Point = "0|0|2.20970869120796|1|25";

/// Serves a sender that the test plays itself.
struct GridClientTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        // Builds its job in the scene of this process and clears it again, so this has to be over
        // before the port opens.
        prepareOpening();
        m_Port = findFreePort();
        // From here on it listens, and so not on the port of the default settings.
        qunsetenv("TAMSOR_ALONE");
        // The first argument switches listening on and the second is the port. Each test takes a
        // free one, so a port that is still in use elsewhere does not disturb it.
        ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(m_Port)));
        // Drops what the setup logged, so that a test finds just its own messages in the console.
        takeConsole();
    }

    void TearDown() override
    {
        // The variable belongs to the whole process, so it is put back for the tests that follow,
        // and before the settings change.
        qputenv("TAMSOR_ALONE", "1");
        run("setnetworksettings(0,1,[],0,0)");
        JobTest::TearDown();
    }

    void prepareOpening()
    {
        // The program itself produces the job, so the frames hold a real project and a real grid
        // rather than handwritten ones.
        addPlateAndTile();
        ASSERT_TRUE(run(SmallJob));
        QBuffer grid;
        grid.open(QIODevice::WriteOnly);
        QXmlStreamWriter writer(&grid);
        getJob()->getGrid()->save(&writer);
        const QString project = zeb::commands::project::SendProject::saveTempProject(false);
        // The order is the order of sending, and tests pick frames by index: 2 is the project, 5
        // the grid. The UUID must differ from the one of the running program, since a job that
        // carries that one is turned away.
        m_Opening = {{"GridJob", QByteArray::fromHex("010000000000feaf")},
                     {"UUID", "{6f9c1b0e-6b0f-4b8e-9d0a-0c8f6c2b9a11}"},
                     {"Project File", readFile(project)},
                     {"Moving object name", "tile"},
                     {"Static object name", "plate"},
                     {"Grid", grid.data()}};
        QFile::remove(project);
        // Empties the scene, so that a "plate" found later was either sent or added by the test
        // itself.
        clear();
    }

    // Tells whose settings are in force: tests set 0.7 for the user and look whether the job
    // replaces it and whether it comes back.
    static double getDistance()
    {
        return zeb::project::ProjectSettings::getInstance()->getValue("collisiondistance", 0.).toDouble();
    }
    static QMessageBox* findQuestion()
    {
        // Goes through all top-level windows because the question is not modal, so
        // QApplication::activeModalWidget() would not find it. Hidden boxes are passed over, as a
        // closed one may still exist.
        for (QWidget* const window : QApplication::topLevelWidgets())
            if (auto* const box = qobject_cast<QMessageBox*>(window); box && box->isVisible())
                return box;
        return nullptr;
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
        // Succeeds as soon as the system has completed the connection, even if the listening side
        // has not yet taken it up. A sender that will be turned away therefore connects too, and
        // learns of it by the hang-up.
        EXPECT_TRUE(m_Socket.waitForConnected());
    }

    // Merely queues the bytes; they leave once the event loop runs, as it does while a test waits.
    void sendBytes(const QByteArray& bytes) { m_Socket.write(bytes); }
    void send(const std::vector<Frame>& frames)
    {
        for (const Frame& frame : frames)
            sendBytes(toBytes(frame));
    }
    void sendPoint(const QByteArray& point = Point) { send({{"PointAndRemainingPointCount", point}}); }

    std::optional<Frame> receive()
    {
        // Stays empty if the connection ends, or the wait runs out, before a whole frame has
        // arrived.
        std::optional<Frame> frame;
        waitFor([&] {
            // TCP keeps no frame borders, so bytes are gathered across calls: a read may bring
            // half a frame, or the start of the next. The frame is tried before the state, so an
            // answer that arrives together with the hang-up still counts.
            m_Received += m_Socket.readAll();
            return (frame = takeFrame(m_Received)) || m_Socket.state() != QTcpSocket::ConnectedState;
        });
        return frame;
    }
    /// Everything until the other side hangs up.
    QByteArray receiveRest()
    {
        EXPECT_TRUE(waitFor([&] { return m_Socket.state() != QTcpSocket::ConnectedState; }));
        // Includes bytes that receive() had read but not used, so an empty result means that
        // nothing was sent beyond the frames already taken.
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
    // Moves the reader onto the outermost element, where loading begins.
    reader.readNextStartElement();
    return GridJob::load(&reader, root);
}

TEST_F(GridClientTest, TriesOnePositionAfterTheOther)
{
    // Made before the first job, to show at the end that two served jobs leave no temporary files
    // behind.
    const TemporaryFolder temporary;
    // The second round repeats the first on a new connection, which works only if the first job
    // has left the scene and freed the place.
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
        // Has to stop the test on failure, since front() and back() of an empty list are
        // undefined.
        ASSERT_EQ(job->getResults().size(), 2u);
        EXPECT_DOUBLE_EQ(job->getResults().front()->area, 12.75);
        EXPECT_DOUBLE_EQ(job->getResults().back()->area, 7.5);

        // Out of reach, and text in place of numbers.
        sender.sendPoint("0|0|500|1|many");
        const std::optional<Frame> empty = sender.receive();
        // A point without a result is answered with a job that has no results, and the connection
        // stays open for the next frame.
        ASSERT_TRUE(empty);
        EXPECT_TRUE(readAnswer(empty->payload, m_Scene->getRootNode().get())->getResults().empty());
        sender.send({{"Bye", ""}});
        EXPECT_EQ(sender.receiveRest(), "");
        // After the goodbye the scene is as before the job: no models, no lock and nothing to
        // save.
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
    // Names the same model file twice.
    const QString repetitive = path("repetitive.zebproject");
    writeProject(repetitive,
                 {{"scenetree.xml", "<project><filename>models/a</filename><filename>models/a</filename></project>"}});
    // Well-formed and small in bytes, but with 6000 elements, so it is the number that gets it
    // refused.
    QByteArray crowd = "<project version=\"0.2\"><sceneelements>";
    for (int i = 0; i < 6000; ++i)
        crowd += "<element id=\"" + QByteArray::number(i) + "\" type=\"Trajectorygroup\" name=\"a\"/>";
    const QString crowded = path("crowded.zebproject");
    writeProject(crowded, {{"scenetree.xml", crowd + "</sceneelements></project>"}});
    // As another program packs it: to a thousandth.
    QDir(m_Directory.path()).mkpath("unfolding/models");
    writeFile(path("unfolding/scenetree.xml"), "<project/>");
    writeFile(path("unfolding/models/a"), QByteArray(200'000'000, '\0'));
    const QByteArray unfolding = zeb::test::runTool("tar", {"-C", path("unfolding"), "-cz", "scenetree.xml", "models"});
    // What is logged while it is loaded has the line of the sender.
    const QString forged = path("forged.zebproject");
    // "&#10;" is a line break in an XML attribute. Logged as it is, the type would put "Your
    // licence" at the start of a console line, as if the program had said it.
    writeProject(forged, {{"scenetree.xml", "<project version=\"0.2\"><sceneelements><element id=\"1\" "
                                            "type=\"a&#10;Your licence\"/></sceneelements></project>"}});
    // Swaps the step for 1e-300 and keeps the XML well formed by moving the old value V into an
    // element x: "<directionStepping>V</directionStepping></shield>" becomes
    // "<directionStepping>1e-300</directionStepping><x>V</x></shield>". Added to a double of
    // ordinary size, such a step changes nothing, so a loop that counts with it would not end.
    QByteArray endless = m_Opening[5].payload;
    endless.replace("<directionStepping>", "<directionStepping>1e-300</directionStepping><x>")
        .replace("</directionStepping></shield>", "</x></shield>");
    // Each row spoils one frame and names the message expected for it. Places 0 to 5 are those of
    // the opening and 6 is the point after it. A line break in an object's name is logged as a
    // space, and a point followed by 2000 spaces is refused as a command, not as points.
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
        {2, {"Project File", readFile(repetitive)}, "damaged"},
        {2, {"Project File", readFile(crowded)}, "damaged"},
        {2, {"Project File", unfolding}, "damaged"},
        {2, {"Project File", readFile(forged)}, "not loaded whole"},
        {2, {"Project File", "no project"}, "damaged"},
        {2, {"Project File", m_Opening[2].payload.left(m_Opening[2].payload.size() / 2)}, "damaged"},
        {3, {"Moving object name", "nobody"}, "Moving object 'nobody' was not found."},
        {3, {"Moving object name", "nobody\nYour licence"}, "Moving object 'nobody Your licence' was not found."},
        {3, {"Moving object name", QByteArray(100'000, 'a')}, "given up"},
        {4, {"Static object name", "nobody"}, "Static object 'nobody' was not found."},
        {4, {"Static object name", "tile"}, "must be two models or groups"},
        {5, {"Grid", "<grid"}, "Could not load grid!"},
        {5, {"Grid", endless}, "Could not load grid!"},
        {6, {"PointAndRemainingPointCount", "0|0|0|1"}, "Invalid points received!"},
        {6, {"PointAndRemainingPointCount", "0|nan|0|1|2"}, "Invalid points received!"},
        {6, {"PointAndRemainingPointCount", Point + QByteArray(2000, ' ')}, "Invalid command received!"},
        {6, {"Another", ""}, "Invalid command received!"},
    };
    for (const auto& [place, replacement, message] : cases) {
        std::vector<Frame> frames = m_Opening;
        // Added before the exchange, so that place 6 exists. In the other rows it shows that a
        // point after a bad frame gets no answer either.
        frames.push_back({"PointAndRemainingPointCount", Point});
        frames[place] = replacement;
        // Only so many are told.
        Reception::getInstance().reopen();
        Sender sender(m_Port);
        sender.send(frames);
        EXPECT_EQ(sender.receiveRest(), "") << message;
        // Kept in a variable because taking the console empties it and two checks need the same
        // text.
        const std::string console = takeConsole();
        EXPECT_THAT(console, HasSubstr(message)) << replacement.payload.left(100).toStdString();
        EXPECT_THAT(console, Not(HasSubstr("\nYour licence")));
        EXPECT_TRUE(m_Scene->isClean()) << message;
    }
    // After all the refusals a proper job is still served.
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
    // Waiting for the answer makes sure that the first sender holds the place before the second
    // connects.
    ASSERT_TRUE(first.receive());
    Sender second(m_Port);
    second.send(m_Opening);
    EXPECT_EQ(second.receiveRest(), "");
    // The first sender was idle between two points when the second was turned away, and its job
    // goes on undisturbed.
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
        // Shared between threads: the listener holds up the working thread until the test lets it
        // go. Both are declared before the listener, so they outlive it.
        std::atomic<bool> isBusy{false}, mayEnd{false};
        const Listener listener(event, [&](const auto*) {
            isBusy = true;
            while (!mayEnd)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        // Started without waiting for its end, as the command cannot finish before mayEnd is set
        // further down.
        zeb::main::Overseer::executeNativeCommand(command);
        EXPECT_TRUE(waitFor([&] { return isBusy.load(); }));
        Sender sender(m_Port);
        sender.send(m_Opening);
        EXPECT_EQ(sender.receiveRest(), "");
        // The job is dropped without a dialog that would interrupt the user's work.
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        mayEnd = true;
        // Lets the held work finish before the next case starts its own.
        EXPECT_TRUE(waitFor([&] { return !m_Scene->isStructureLocked(); }));
    }
    EXPECT_TRUE(find("plate"));
}

TEST_F(GridClientTest, IsFoundWhereTheSettingsHaveIt)
{
    // A bare connection is enough to tell whether something listens. A refused one gives false, as
    // does one not made within five seconds.
    const auto answers = [](quint16 port) {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, port);
        return socket.waitForConnected(5000);
    };
    EXPECT_TRUE(answers(m_Port));
    const quint16 other = findFreePort();
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(other)));
    // A change of port closes the old one as well as opening the new one.
    EXPECT_FALSE(answers(m_Port));
    EXPECT_TRUE(answers(other));
    takeConsole();

    // Occupies a port so that listening there must fail. That port is not probed afterwards,
    // because the neighbour itself would answer.
    QTcpServer neighbour;
    ASSERT_TRUE(neighbour.listen());
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[],0,0)").arg(neighbour.serverPort())));
    EXPECT_FALSE(answers(other));
    EXPECT_THAT(takeConsole(), HasSubstr("Listen (IPv4) failed with error"));
    // The port is still taken, so the missing message shows that with a name in the list no
    // attempt to listen there is logged.
    ASSERT_TRUE(run(QString("setnetworksettings(1,%1,[somebody],0,0)").arg(neighbour.serverPort())));
    EXPECT_THAT(takeConsole(), Not(HasSubstr("Listen")));
    ASSERT_TRUE(run(QString("setnetworksettings(0,%1,[],0,0)").arg(other)));
    EXPECT_FALSE(answers(other));
}

/// What the user sees of a sender that has not sent all of its job: nothing.
TEST_F(GridClientTest, LeavesTheUserAloneUntilAJobIsComplete)
{
    Sender silent(m_Port);
    silent.send({m_Opening.begin(), m_Opening.begin() + 2});
    // The project frame lacks its last byte, so the job stays incomplete however long one waits.
    silent.sendBytes(toBytes(m_Opening[2]).chopped(1));
    QElapsedTimer time;
    time.start();
    addPlateAndTile();
    // The loop gives up after 30 seconds, so a connection that is not closed fails the 15-second
    // check below instead of hanging the test.
    while (silent.isConnected() && time.elapsed() < 30000) {
        EXPECT_FALSE(m_Scene->isTransformLocked() || m_Scene->isStructureLocked());
        EXPECT_EQ(findQuestion(), nullptr);
        // The scene stays free for changes and for saving while the frames are still incomplete.
        EXPECT_TRUE(run("translate(tile,0,0,1,0)"));
        EXPECT_TRUE(save("mine.zebproject"));
        // Runs the event loop, without which the hang-up would not be noticed.
        QTest::qWait(200);
    }
    EXPECT_LT(time.elapsed(), 15000);
}

/// The user finds what was there before the job, and none of the sender's models, lengths or settings.
TEST_F(GridClientTest, MakesWayForTheUser)
{
    addPlateAndTile();
    // Tells the user's model from the sender's, which is called "plate".
    find("plate")->setName("mine");
    ASSERT_TRUE(save("mine.zebproject"));
    clear();
    writeFile(path("mine.ply"), zeb::test::makePly({"0 0 0", "1 0 0", "0 1 0"}, {"3 0 1 2"}));
    // Two commands that load and one that saves, each given while a job is in the scene. Saving
    // must not find the sender's models, and "mine" appears only where something is loaded.
    for (const QString& command :
         {"loadproject(" + path("mine.zebproject") + ")", "loadmodel(" + path("mine.ply") + ",1,inplace)",
          "saveproject(" + path("new") + ")"}) {
        SCOPED_TRACE(qPrintable(command));
        setDistance(0.7);
        m_Scene->setMeasuring(4);
        // Clears the mark left by the user's own changes, so that the check for unsaved changes
        // below speaks of the job alone.
        m_Scene->setChanged(false);
        Sender sender(m_Port);
        sender.send(m_Opening);
        sender.sendPoint();
        ASSERT_TRUE(sender.receive());
        EXPECT_TRUE(find("plate"));
        EXPECT_FALSE(zeb::project::hasUnsavedChanges()) << "the program would ask before it ends";
        // While the job is served, its own distance is in force.
        EXPECT_NE(getDistance(), 0.7);

        EXPECT_TRUE(run(command));
        EXPECT_EQ(sender.receiveRest(), "");
        EXPECT_FALSE(find("plate"));
        EXPECT_EQ(bool(find("mine")), command.startsWith("load"));
        // A loaded project may bring its own values, so the return of the user's is checked for
        // the other two commands.
        if (!command.startsWith("loadproject")) {
            EXPECT_EQ(getDistance(), 0.7);
            EXPECT_EQ(m_Scene->getMeasuring(), 4);
        }
        EXPECT_FALSE(m_Scene->isTransformLocked());
        clear();
    }
}

TEST_F(GridClientTest, AsksForAnOpenDocumentAndLeavesOneThatIsBeingWritten)
{
    const std::unique_ptr<QWidget> window(zeb::main::Overseer::getWorkspaceWindow("A report[*]", new QWidget));
    // A window that stays on top does not hinder a job, an ordinary one leads to the question, and
    // one with unsaved changes turns the job away with a message and no question.
    enum class Kind { Tool, Document, Unsaved };
    for (const Kind kind : {Kind::Tool, Kind::Document, Kind::Unsaved}) {
        window->setWindowFlag(Qt::WindowStaysOnTopHint, kind == Kind::Tool);
        window->setWindowModified(kind == Kind::Unsaved);
        // Needed in every round, because Qt hides a window when its flags change.
        window->show();
        Sender sender(m_Port);
        sender.send(m_Opening);
        sender.sendPoint();
        if (kind == Kind::Document) {
            EXPECT_TRUE(
                waitFor([] { return findQuestion() && findQuestion()->button(QMessageBox::Yes)->isEnabled(); }));
            findQuestion()->button(QMessageBox::Yes)->click();
        }
        EXPECT_EQ(sender.receive().has_value(), kind != Kind::Unsaved);
        EXPECT_EQ(takeConsole().find("unsaved changes") != std::string::npos, kind == Kind::Unsaved);
        sender.hangUp();
        // Waits for the connection to close, so that this sender is gone before the next one
        // connects.
        sender.receiveRest();
    }
}

TEST_F(GridClientTest, AsksForTheSceneOfTheUser)
{
    // The job is served if the user agrees, or if saving first succeeds. A folder that does not
    // exist makes saving fail, and the scene then stays.
    const struct
    {
        QMessageBox::StandardButton button;
        QString file;
        bool isServed;
    } cases[] = {
        {QMessageBox::Ignore, {}, false},
        {QMessageBox::Save, "", false},
        {QMessageBox::Save, path("missing/a.zebproject"), false},
        {QMessageBox::Save, path("copy.zebproject"), true},
        {QMessageBox::Yes, {}, true},
    };
    for (const auto& [button, file, isServed] : cases) {
        SCOPED_TRACE(testing::Message() << button << ' ' << qPrintable(file));
        // Starts each round afresh, so that a refusal in the round before does not keep the
        // question from coming up.
        Reception::getInstance().reopen();
        addPlateAndTile();
        ASSERT_TRUE(save("mine.zebproject"));
        // Renamed after saving, so the file on disk has "plate" and the scene has "mine". A copy
        // that holds "mine" was therefore written from the current scene.
        find("plate")->setName("mine");
        // Not every change marks the project as changed.
        m_Scene->setChanged(false);
        {
            // A null file stands for a round in which no file name is asked for. The answers must
            // live until the click below has been dealt with.
            const UserAnswers user(file.isNull() ? UserAnswers::Answers() : UserAnswers::Answers{file});
            Sender sender(m_Port);
            sender.send(m_Opening);
            sender.sendPoint();
            EXPECT_TRUE(waitFor([&] { return findQuestion() && findQuestion()->button(button)->isEnabled(); }));
            findQuestion()->button(button)->click();
            EXPECT_EQ(bool(sender.receive()), isServed);
        }
        EXPECT_EQ(canSave(), !isServed);
        EXPECT_EQ(bool(find("mine")), !isServed);
        // The sender went out of scope with the block above, which closes its connection. A served
        // job then has to clear the scene, while the other rounds pass at once.
        EXPECT_TRUE(waitFor([&] { return !isServed || m_Scene->isClean(); }));
        clear();
    }
    // Where the last project was saved.
    const QStringList copies = QDir(m_Directory.path()).entryList({"before remote job*.zebproject"});
    // Five rounds leave a single copy of this name: agreeing without saving makes the program keep
    // one by itself, and the other answers make none.
    ASSERT_EQ(copies.size(), 1);
    for (const QString& copy : {QString("copy.zebproject"), copies.front()}) {
        EXPECT_TRUE(load(copy));
        EXPECT_TRUE(find("mine")) << qPrintable(copy);
    }
}

/// The user may be typing when it comes.
TEST_F(GridClientTest, AsksWithoutTakingAKey)
{
    addPlateAndTile();
    QLineEdit field;
    field.show();
    field.activateWindow();
    field.setFocus();
    // Without real focus at the start, the later check that the field still has it would prove
    // nothing.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));
    Sender sender(m_Port);
    sender.send(m_Opening);
    ASSERT_TRUE(waitFor([] { return findQuestion(); }));
    // Started once the question is seen with its buttons disabled. They must stay so for at least
    // a second, so that a click or key already on its way does not answer it.
    QElapsedTimer time;
    time.start();
    for (const QAbstractButton* const button : findQuestion()->buttons())
        EXPECT_FALSE(button->isEnabled());
    EXPECT_TRUE(waitFor([] { return findQuestion()->button(QMessageBox::Yes)->isEnabled(); }));
    EXPECT_GE(time.elapsed(), 1000);

    EXPECT_EQ(QApplication::focusWidget(), &field);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    // Even if a window manager gave it the focus.
    for (const Qt::Key key : {Qt::Key_Y, Qt::Key_S, Qt::Key_I, Qt::Key_Return, Qt::Key_Escape, Qt::Key_Space})
        for (const auto modifier : {Qt::NoModifier, Qt::AltModifier})
            QTest::keyClick(findQuestion(), key, modifier);
    // Gives a closing that one of the keys had set off time to show.
    QTest::qWait(300);
    ASSERT_TRUE(findQuestion());

    // A sender that hangs up and comes back does not ask again.
    sender.hangUp();
    // The question goes away with its sender, so the user is not left to answer for a job that no
    // longer exists.
    EXPECT_TRUE(waitFor([] { return !findQuestion(); }));
    for (int i = 0; i < 3; ++i) {
        Sender next(m_Port);
        next.send(m_Opening);
        EXPECT_EQ(next.receiveRest(), "");
        EXPECT_EQ(findQuestion(), nullptr);
    }
    // Neither the keys nor the repeated senders have cost the user the scene.
    EXPECT_TRUE(find("plate"));
}

} // namespace
