// A client that misbehaves in every way that was seen, while somebody works in a program that listens as it does by
// default.
//
// A longer run by hand, which also tells what it costs; with TAMSOR_STRANGERS=0, what the user's work costs alone:
//
//     TAMSOR_SECONDS=600 scripts/with-virtual-display build/tests/program_strangers_test

#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/window/commandinput.h"
#include "kernel/main/window/consoleview.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/remote/reception.h"
#include "module_indentation/tests/frames.h"
#include "module_project/commands/sendproject.h"
#include "module_project/projectsettings.h"
#include "module_scene/tree/scene.h"
#include "tests/support/ownnetwork.h"
#include "tests/support/userinput.h"
#include "tests/whole/terrains.h"

#include <QElapsedTimer>
#include <QMessageBox>
#include <QTcpSocket>
#include <QXmlStreamWriter>

#include <sys/resource.h>

#include <iostream>
#include <thread>

using namespace zeb::indentation::fixtures;
using namespace zeb::main;
using zeb::indentation::GridManager;
using zeb::project::ProjectSettings;
using zeb::scene::_GlobalScene;

namespace {

// Lets a user work in the program while several threads connect to its port and send broken, huge,
// unfinished or misleading jobs. begin() takes one honest job from the program itself and derives
// the odd projects from it; misbehave() sends them in turn, a new connection each time, while
// work() does a round of the user's work on the main thread and checks that nothing foreign got
// into it. The threads share the prepared frames without a lock, which holds only because nobody
// changes them after begin(). At the end all threads are joined, and an honest client must still
// be served.
constexpr quint16 Port = 65432;

using Clock = std::chrono::steady_clock;

/// One connection. Any thread.
class Stranger
{
public:
    // Returns after five seconds at the latest, connected or not; without a connection receive()
    // finds nothing.
    Stranger()
    {
        m_Socket.connectToHost(QHostAddress::LocalHost, Port);
        m_Socket.waitForConnected(5000);
    }

    void sendBytes(const QByteArray& bytes)
    {
        m_Socket.write(bytes);
        // Needs no event loop, so it works in a plain thread. It gives up when nothing more goes
        // out for two seconds, as when the program has hung up or stopped reading.
        while (m_Socket.bytesToWrite() > 0 && m_Socket.waitForBytesWritten(2000))
            continue;
    }
    void send(const std::vector<Frame>& frames)
    {
        for (const Frame& frame : frames)
            sendBytes(toBytes(frame));
    }
    /// None when the program hangs up, or says nothing for that time.
    std::optional<Frame> receive(int milliseconds)
    {
        // Tries what has already come before it waits again. The time starts anew with each
        // arrival, so it limits the silence and not the whole call.
        std::optional<Frame> frame;
        do
            m_Received += m_Socket.readAll();
        while (!(frame = takeFrame(m_Received)) && m_Socket.waitForReadyRead(milliseconds));
        return frame;
    }

private:
    // A socket belongs to the thread that made it, so a Stranger must be created and used in the
    // same one.
    QTcpSocket m_Socket;
    // Kept between calls, as one reading may bring the end of one frame and the start of the next.
    QByteArray m_Received;
};

// The standard is used only for a variable that is not set; one that is set to something other
// than a number gives 0.
int readNumber(const char* variable, int standard)
{
    return qEnvironmentVariableIsSet(variable) ? qEnvironmentVariableIntValue(variable) : standard;
}

/// In megabytes.
double getMemory()
{
    // The second field counts the resident pages, taken as 4096 bytes each: 50,000 pages make
    // 204.8.
    return zeb::test::readFile("/proc/self/statm").split(' ')[1].toDouble() * 4096 / 1e6;
}

double getProcessorSeconds()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Counts user and system time of the whole process, the strangers' threads included, and
    // leaves out the fractions of a second.
    return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec);
}

class Strangers : public testing::Test
{
protected:
    // Called by the test and not as SetUp(), because the test first asks about its network. A
    // failure in here has to be passed on by the caller.
    void begin()
    {
        // Taken away before the program is made, and set again only when it has ended.
        qunsetenv("TAMSOR_ALONE");
        QDir::setCurrent(m_Folder.path());
        zeb::test::writeTerrains(m_Folder.path(), 6);
        m_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules");
        for (const char* text : {"loadmodel(hills.ply,1,inplace)", "loadmodel(bowl.ply,1,inplace)",
                                 "startindentation([hills,bowl],1,5,5,90,90,90,90,[0,0,1],16,40,0.25,1,5,-5,5)"})
            ASSERT_TRUE(run(text));
        QByteArray grid;
        QXmlStreamWriter writer(&grid);
        // The job started above provides a grid in just the form that the program writes.
        GridManager::getInstance()->getGridJobs().front()->getGrid()->save(&writer);
        const QString project = zeb::commands::project::SendProject::saveTempProject(false);
        // The places in this list are used as numbers further down: 2 is the project, 3 and 4 are
        // the names of the models, and 5 is the grid. A frame put in between would shift them.
        m_Honest = {{"GridJob", QByteArray::fromHex("010000000000feaf")},
                    {"UUID", "{6f9c1b0e-6b0f-4b8e-9d0a-0c8f6c2b9a11}"},
                    {"Project File", zeb::test::readFile(project)},
                    {"Moving object name", "bowl"},
                    {"Static object name", "hills"},
                    {"Grid", grid},
                    {"PointAndRemainingPointCount", "0|0|0|1|1"}};
        QFile::remove(project);
        // The models were only needed to make the honest job.
        ASSERT_TRUE(run("clearscene"));
        createOddProjects();
    }

    /// One with names that are no plain text, one that forges a message, two with crowds of elements, one with many
    /// models of the same mesh.
    void createOddProjects()
    {
        using zeb::test::runTool;
        const QString folder = m_Folder.filePath("odd");
        QDir().mkdir(folder);
        zeb::test::writeFile("honest.tgz", m_Honest[2].payload);
        runTool("tar", {"-C", folder, "-xzf", "honest.tgz"});
        const QByteArray scene = zeb::test::readFile(folder + "/scenetree.xml");
        // Writes the changed scene over the last one and packs the folder again, so the projects
        // differ in the scene alone.
        const auto pack = [&](const QByteArray& changed) {
            zeb::test::writeFile(folder + "/scenetree.xml", changed);
            const QStringList entries = QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
            runTool("tar", QStringList{"-C", folder, "-czf", "odd.tgz"} + entries);
            m_OddProjects.push_back(zeb::test::readFile("odd.tgz"));
        };
        // The name is escaped in the XML and turns into an image tag only when it is read.
        pack(QByteArray(scene).replace(">bowl<", ">&lt;img src=&quot;/dev/ptmx&quot;&gt;<"));
        // The number 10 stands for a line break, so a message that quotes this type unchanged
        // would seem to begin a new line with "Your licence". The console is searched for that at
        // the end.
        pack(QByteArray(scene).replace("type=\"SceneVCGModel\"", "type=\"a&#10;Your licence\""));

        // Goes from the name back to the start of its element, then on to the closing tag, whose
        // length is the 10 in the next line.
        const int bowl = scene.lastIndexOf("<element", scene.indexOf("name=\"bowl\""));
        const QByteArray model = scene.mid(bowl, scene.indexOf("</element>", bowl) + 10 - bowl);
        const auto add = [&](int count, const QByteArray& element) {
            QByteArray elements, places;
            for (int i = 1000; i < 1000 + count; ++i) {
                const QByteArray id = QByteArray::number(i);
                // Each copy gets an id and a name of its own, from 1000 and "bowl1000" on; with
                // 3000 copies the last is 3999. The tree needs a matching entry for each, which is
                // made below.
                elements += QByteArray(element).replace("id=\"2\"", "id=\"" + id + '"').replace("bowl", "bowl" + id);
                places += "<item id=\"" + id + "\" parent=\"0\"/>";
            }
            pack(QByteArray(scene)
                     .replace("</sceneelements>", elements + "</sceneelements>")
                     .replace("</scenetree>", places + "</scenetree>"));
        };
        for (const int count : {3000, 200'000})
            add(count, "<element id=\"2\" type=\"Trajectorygroup\" name=\"bowl\"/>");
        add(100, model);
    }
    void TearDown() override
    {
        // Ends the program while its folder and the prepared data still exist.
        m_Program.reset();
        qputenv("TAMSOR_ALONE", "1");
    }

    static bool run(const QString& command) { return CommandStep().run(command); }

    // All other frames stay honest, so each such job is wrong in one place only.
    std::vector<Frame> replace(std::size_t frame, const QByteArray& payload) const
    {
        std::vector<Frame> frames = m_Honest;
        frames[frame].payload = payload;
        return frames;
    }

    /// One way after the other, until the time is up.
    void misbehave(int first, Clock::time_point end) const
    {
        QByteArray manyAngles = m_Honest[5].payload;
        // From -2.5 to 2.5 in steps of 0.0001 makes about 50,000 angles for one direction.
        manyAngles.replace("<sphereDirection", "<directionStepping>0.0001</directionStepping>"
                                               "<directionSteppingStart>-2.5</directionSteppingStart>"
                                               "<directionSteppingEnd>2.5</directionSteppingEnd><sphereDirection");
        std::vector<std::function<void(Stranger&)>> ways = {
            [](Stranger& stranger) { stranger.receive(700); },
            [](Stranger& stranger) { stranger.sendBytes(QByteArray(100'000, '\xff')); },
            [this](Stranger& stranger) {
                // Two million letters, where an honest one has 38.
                stranger.send({m_Honest[0], {"UUID", QByteArray(2'000'000, 'a')}});
            },
            [this](Stranger& stranger) {
                stranger.send({m_Honest[0], m_Honest[1]});
                // The last 9 bytes never come, so the program is left in the middle of a frame
                // while the connection stays open.
                stranger.sendBytes(toBytes(m_Honest[2]).chopped(9));
                stranger.receive(700);
            },
            [this](Stranger& stranger) { stranger.send(replace(2, QByteArray(1'000'000, '\x1f'))); },
            // Would fill the disk.
            [this](Stranger& stranger) {
                stranger.send({m_Honest[0], m_Honest[1]});
                // Built by hand, as the length is a lie: 12 is the length of the name "Project
                // File", and -1 is announced as that of the content.
                stranger.sendBytes(inLittleEndian(12) + "Project File" + inLittleEndian(-1));
                stranger.sendBytes(QByteArray(50'000'000, '\0'));
            },
            [this](Stranger& stranger) { stranger.send(replace(3, "nobody\nYour licence")); },
            [this](Stranger& stranger) { stranger.send(replace(4, "<img src=\"/dev/ptmx\">")); },
            // Comes with a question where the user has models, and goes at once.
            [this](Stranger& stranger) { stranger.send(m_Honest); },
            [this](Stranger& stranger) {
                // Stays for up to two answers, in contrast to the way before, which leaves at
                // once.
                stranger.send(m_Honest);
                stranger.receive(2000);
                stranger.receive(2000);
            },
            [this, &manyAngles](Stranger& stranger) {
                stranger.send(replace(5, manyAngles));
                stranger.receive(500);
            },
        };
        // Refers to the stored projects without copying them, which works as the list no longer
        // changes.
        for (const QByteArray& project : m_OddProjects)
            ways.emplace_back([this, &project](Stranger& stranger) {
                stranger.send(replace(2, project));
                stranger.receive(2000);
            });
        // The start differs from thread to thread, so they are not all busy with the same way. The
        // time is looked at only between two ways, so the last may end somewhat after it.
        for (std::size_t i = std::size_t(first); Clock::now() < end; ++i) {
            Stranger stranger;
            ways[i % ways.size()](stranger);
        }
    }

    /// Loads, moves, types and saves, and finds all as he has left it.
    void work(int round)
    {
        // Goes from 0.25 in steps of 0.5 up to 49.75 and begins again after 100 rounds. A distance
        // that changes each round tells the user's own setting from one left over or brought in by
        // others.
        const QString distance = QString::number(0.25 + round % 100 * 0.5);
        QElapsedTimer time;
        time.start();
        ASSERT_TRUE(run("clearscene"));
        // Clearing counts as waiting too, since it may have to deal with what a stranger has
        // brought.
        m_LongestWait = std::max(m_LongestWait, time.elapsed());
        ASSERT_TRUE(run(QString("setcollisionhandler(octree kdtree threaded pool list global,%1)").arg(distance)));
        // Now others may come, also after one whom he has ignored.
        zeb::indentation::Reception::getInstance().reopen();
        // Between 400 and 1600 ms of running events with an empty scene, in which jobs may arrive
        // at different moments of the round.
        QTest::qWait(400 + round % 7 * 200);
        time.restart();
        ASSERT_TRUE(run("loadmodel(hills.ply,1,inplace)"));
        m_LongestWait = std::max(m_LongestWait, time.elapsed());
        // The load of the user's model comes after those jobs; the distance must still be his and
        // no foreign bowl may be left.
        EXPECT_EQ(ProjectSettings::getInstance()->getValue("collisiondistance", 0.).toString(), distance);
        EXPECT_EQ(_GlobalScene()->getMeasuring(), 1);
        EXPECT_FALSE(_GlobalScene()->getSceneElement("bowl"));
        ASSERT_TRUE(run("translate(hills,0,0,1,0)"));
        const auto model = _GlobalScene()->getSceneElement("hills");
        ASSERT_TRUE(model);
        // Kept for the end of the round, where the same object must still stand at the same place.
        const auto place = model->getTransformMatrix();

        auto* const field = Overseer::getMainWindow()->findChild<CommandInput*>();
        ASSERT_TRUE(field);
        Overseer::getMainWindow()->activateWindow();
        field->setFocus();
        field->clear();
        // Keys go to the widget with the focus, and there is one only while a window of the
        // program is active.
        ASSERT_TRUE(QTest::qWaitForWindowActive(Overseer::getMainWindow()));
        for (const char letter : QByteArray("yes, i say: yes")) {
            // Asked anew for each letter, as a real keyboard would do it. A question that opens in
            // between would take letters away from the field, and the comparison below would show
            // it.
            QWidget* const focus = QApplication::focusWidget();
            QTest::keyClick(focus ? focus : field, letter);
            QTest::qWait(30);
        }
        EXPECT_EQ(field->text(), "yes, i say: yes");

        // Nothing that a stranger began may keep the scene locked.
        EXPECT_FALSE(_GlobalScene()->isStructureLocked() || _GlobalScene()->isTransformLocked());
        ASSERT_TRUE(run("saveproject(mine.zebproject)"));
        // Compares the objects themselves, so a model that was replaced by another of the same
        // name is noticed.
        EXPECT_EQ(_GlobalScene()->getSceneElement("hills").get(), model.get());
        EXPECT_EQ(model->getTransformMatrix(), place);
    }

    // Declared before the program, so the folder is removed after it.
    QTemporaryDir m_Folder;
    std::optional<Program> m_Program;
    std::vector<Frame> m_Honest;
    std::vector<QByteArray> m_OddProjects;
    /// How long the user had to wait for an answer, in milliseconds.
    qint64 m_LongestWait = 0;
};

} // namespace

TEST_F(Strangers, KeepNobodyFromWorking)
{
    if (zeb::test::runsInOwnNetwork())
        return;
    ASSERT_NO_FATAL_FAILURE(begin());
    // At most 600 seconds, even when more is asked for; 10 when nothing is said.
    const int seconds = qEnvironmentVariableIsSet("TAMSOR_SECONDS")
                            ? std::min(qEnvironmentVariableIntValue("TAMSOR_SECONDS"), 600)
                            : 10;
    const auto end = Clock::now() + std::chrono::seconds(seconds);
    // Measured after begin(), so the prepared projects are not counted as growth.
    const double memory = getMemory();
    std::vector<std::thread> strangers;
    // With three threads the first ways are number 0, 4 and 8.
    for (int i = 0; i < readNumber("TAMSOR_STRANGERS", 3); ++i)
        strangers.emplace_back([this, i, end] { misbehave(4 * i, end); });

    int rounds = 0;
    // A failure ends the work but not the test, as the threads must still be joined: destroying a
    // running one would end the process.
    while (Clock::now() < end && !HasFailure()) {
        work(rounds++);
        if (seconds > 20 && rounds % 10 == 0)
            std::cout << rounds << " rounds, " << getMemory() << " MB, " << getProcessorSeconds()
                      << " s of the processor, longest wait " << m_LongestWait << " ms" << std::endl;
    }
    // No round of work runs meanwhile. The strangers come to an end all the same, because each of
    // their waits has a limit.
    for (std::thread& stranger : strangers)
        stranger.join();
    EXPECT_LT(getMemory(), memory + 1000);
    const QString console = Overseer::getMainWindow()->findChild<ConsoleView*>()->toPlainText();
    EXPECT_FALSE(console.contains("\nYour licence"));

    // An empty scene, so that the honest job does not meet a question about the user's models.
    ASSERT_TRUE(run("clearscene"));
    // Written by the colleague's thread and read by this one, hence atomic.
    std::atomic<bool> isServed{false}, isDone{false};
    std::thread colleague([&] {
        // The program may still be busy with what the last stranger has left: also a question to the user, which shuts
        // the door when it goes unanswered.
        for (int i = 0; i < 20 && !isServed; ++i) {
            // Up to 20 tries, each with half a second of rest, a door opened again and a fresh
            // connection.
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
            zeb::indentation::Reception::getInstance().reopen();
            Stranger honest;
            honest.send(m_Honest);
            // Any frame in reply counts as being served; what it says is not looked at.
            isServed = honest.receive(20000).has_value();
        }
        isDone = true;
    });
    // Waiting comes before joining: join() would block this thread, on which the program has to
    // run to answer.
    EXPECT_SOON(isDone.load(), true);
    colleague.join();
    EXPECT_TRUE(isServed);
}
