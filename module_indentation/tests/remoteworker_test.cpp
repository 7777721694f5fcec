/*
 * Runs the small job with a thread on localhost that plays the other machine, and compares the
 * outcome with a run made without help. SetUp makes that run, and its results serve twice: the
 * helper's answers are cut out of them, and the shared job has to end up with the same ones. The
 * helper splits what it receives into frames and hands points to the reply that a test supplies.
 * Meanwhile a listener holds back the job's first position until the test is content, so that the
 * helper gets its share before the job can end. Network settings must come after the helper,
 * because its port is known only then.
 */
#include "module_indentation/indentationevents.h"
#include "module_indentation/remote/protocol.h"
#include "module_indentation/tests/remotetest.h"

#include <QDockWidget>
#include <QElapsedTimer>
#include <QLabel>
#include <QXmlStreamWriter>

#include <thread>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// Milliseconds. An upper limit for the waits in listeners, so that a condition that never comes
// true ends in a failed expectation rather than in a test that hangs.
constexpr int Patience = 60000;

/// The other machine, played by the test on a thread of its own. Takes one connection.
class Helper
{
public:
    /// Answers a point; false to hang up.
    using Reply = std::function<bool(const QByteArray& point, QTcpSocket& socket)>;

    // Returns only when the server listens, so that getPort() can go straight into the network
    // settings. Port 0 stands for "not listening yet".
    explicit Helper(Reply reply)
        : m_Reply(std::move(reply))
        , m_Thread([this] { serve(); })
    {
        while (m_Port == 0)
            std::this_thread::yield();
    }
    // A std::thread that is destroyed while joinable ends the whole program, so the thread is
    // joined even if a test leaves early through a failed ASSERT.
    ~Helper() { join(); }

    int getPort() const { return m_Port; }
    /// All messages, once the other side has hung up.
    std::vector<Frame> join()
    {
        // Ends only the wait for a connection. A conversation under way goes on until the other
        // side hangs up or a reply returns false. A second call, such as the destructor's after a
        // test's own, finds nothing to join.
        m_IsOver = true;
        if (m_Thread.joinable())
            m_Thread.join();
        return m_Frames;
    }
    /// Whether nothing more is to be expected of it.
    bool isDone() const { return m_IsDone; }

private:
    void serve()
    {
        QTcpServer server;
        server.listen();
        m_Port = server.serverPort();
        // Waits in slices of 10 ms, so that join() does not block when nobody ever connects.
        while (!m_IsOver && !server.waitForNewConnection(10))
            ;
        // The socket lives only as long as this statement. Its end closes the connection, which is
        // how a reply of false hangs up, and it comes before m_IsDone is set.
        if (const std::unique_ptr<QTcpSocket> socket{server.nextPendingConnection()})
            talk(*socket);
        m_IsDone = true;
    }

    void talk(QTcpSocket& socket)
    {
        QByteArray received;
        while (socket.state() == QTcpSocket::ConnectedState) {
            // The state is looked at again only after the frames below are taken, so a farewell
            // that arrives together with the disconnection is still recorded. Bytes of an
            // unfinished frame stay in the buffer for the next turn.
            socket.waitForReadyRead(10);
            received += socket.readAll();
            while (const std::optional<Frame> frame = takeFrame(received)) {
                m_Frames.push_back(*frame);
                // Only points get a reply; other frames are merely recorded. The frame is stored
                // first, so a point that makes the helper hang up is among the messages too.
                if (frame->name == "PointAndRemainingPointCount" && !m_Reply(frame->payload, socket))
                    return;
            }
        }
    }

    const Reply m_Reply;
    // Written by the helper's thread without a lock, hence handed out only by join(), after that
    // thread has ended.
    std::vector<Frame> m_Frames;
    std::atomic<int> m_Port{0};
    std::atomic<bool> m_IsOver{false}, m_IsDone{false};
    // Has to stay the last member: members are initialized in the order of their declaration, and
    // serve() uses the others at once.
    std::thread m_Thread;
};

/// A job whose first position takes until the test allows its end, so that all others are free for the other machine.
struct RemoteWorkerTest : JobTest
{
    void SetUp() override
    {
        // The comparison run comes before any test names a machine in the network settings.
        // Emptying the console at the end lets the tests see only what their own run writes.
        JobTest::SetUp();
        addPlateAndTile();
        ASSERT_TRUE(run("setindentationsettings(1,-1)"));
        ASSERT_TRUE(run(SmallJob));
        m_Local = getJob();
        ASSERT_EQ(m_Local->getResults().size(), 26u);
        takeConsole();
    }

    // One line of text for each result, so that a failed comparison shows which one differs. 17
    // significant digits tell any two different doubles apart, so angles and areas must agree
    // exactly.
    static QStringList describe(const GridJob& job)
    {
        QStringList texts;
        for (const GridJob::Result& result : job.getResults()) {
            // Packs the face counts of the groups into one number: 12 faces and then 7 give 12007.
            // The order of the groups therefore counts as well.
            std::size_t faces = 0;
            for (const auto& [model, groups] : result->collisionGroups)
                faces = 1000 * faces + groups->getCollidingFacesForTimestep(0);
            texts << QString("%1 %2 %3 %4 %5 %6")
                         .arg(result->positionIndex)
                         .arg(result->directionIndex)
                         .arg(result->selfAngle, 0, 'g', 17)
                         .arg(result->area, 0, 'g', 17)
                         .arg(faces)
                         .arg(result->info);
            // A result taken over from elsewhere must point into the grid of this job, not into
            // the grid it was loaded with.
            EXPECT_EQ(result->position, &job.getGrid()->getPositions()[result->positionIndex]);
        }
        return texts;
    }

    /// What another program would answer for a position.
    QByteArray getAnswer(std::size_t position, const std::function<void(GridJob::Results&)>& change = {}) const
    {
        // The answer's grid holds just the one position, so its results carry index 0 whatever the
        // index here: position 5 is sent as 0. Only the position vector tells the receiver which
        // one is meant.
        const auto grid = std::make_shared<Grid>(*m_Local->getGrid());
        grid->setPositions({m_Local->getGrid()->getPositions()[position]});
        GridJob::Results results;
        for (const GridJob::Result& result : m_Local->getResults()) {
            if (result->positionIndex != position)
                continue;
            // The entries are shared with m_Local. Without a copy, the new index would spoil the
            // results that the tests compare with.
            const auto copy = std::make_shared<GridJob::GridResultEntry>(*result);
            copy->positionIndex = 0;
            results.push_back(copy);
        }
        if (change)
            change(results);
        GridJob job(m_Local->getMovingElement(), m_Local->getStaticElement(), grid);
        job.setResults(results);
        return protocol::writeElement([&](QXmlStreamWriter* writer) { job.save(writer); });
    }

    std::size_t findPosition(const QByteArray& point) const
    {
        // A point that cannot be read gives 9999, one that is not in the grid gives the number of
        // positions. Valid results are thus below 26 in these tests.
        const std::optional<protocol::Task> task = protocol::readTask(point);
        const Grid::Points& positions = m_Local->getGrid()->getPositions();
        return task ? std::find(positions.begin(), positions.end(), task->position) - positions.begin() : 9999;
    }

    /// Runs the job with the helper's help; the first position ends when `mayEnd` is true.
    JobPointer runWith(const Helper& helper, const std::function<bool()>& mayEnd, const QString& others = QString())
    {
        // The text in `others` is appended directly behind the port and has to bring its own
        // leading comma.
        EXPECT_TRUE(run(QString("setnetworksettings(0,1,[localhost:%1%2],0,0)").arg(helper.getPort()).arg(others)));
        std::atomic<bool> isHeld{false};
        const Listener listener(zeb::events::POSITION_CALCULATION_STARTED, [&](const auto* event) {
            const auto* const grid = static_cast<const Grid*>(event->getSender());
            QElapsedTimer time;
            time.start();
            // The address is compared first, so that other positions do not use up the flag. The
            // exchange lets only the first start of this position wait; should it be started
            // again, it runs through.
            if (event->getData() == &grid->getPositions()[0] && !isHeld.exchange(true))
                while (!mayEnd() && time.elapsed() < Patience)
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        EXPECT_TRUE(run(SmallJob));
        return m_Manager.getGridJobs().back();
    }

    // Read by the helper's thread while it answers, without a lock, so it must stay unchanged once
    // a helper runs.
    JobPointer m_Local;
};

TEST_F(RemoteWorkerTest, SharesTheJobAndTakesTheResultsOver)
{
    // Its emptiness is checked after the job, which shows that sharing leaves no files behind.
    const TemporaryFolder temporary;
    std::atomic<std::size_t> answered{0};
    Helper helper([&](const QByteArray& point, QTcpSocket& socket) {
        socket.write(toBytes({"Result", getAnswer(findPosition(point))}));
        ++answered;
        return true;
    });
    std::atomic<std::size_t> finished{0};
    const Listener listener(zeb::events::POSITION_CALCULATION_FINISHED, [&](const auto*) { ++finished; });
    const JobPointer job = runWith(helper, [&] { return answered >= 10; });
    EXPECT_EQ(describe(*job), describe(*m_Local));
    // Positions from the helper are reported as finished just like local ones, and none twice.
    EXPECT_EQ(finished, 26u);
    EXPECT_GE(answered, 10u);
    EXPECT_EQ(takeConsole(), "");
    EXPECT_TRUE(temporary.isEmpty());

    const std::vector<Frame> frames = helper.join();
    // Six frames open the conversation, then comes one for each point, then the farewell: 10
    // answers make 17 frames.
    ASSERT_EQ(frames.size(), 6 + answered + 1);
    // Checked as raw bytes, since this is what a foreign program sees first: a length in four
    // bytes, lowest first, then the name, then the same for the payload. Here these are 7 bytes of
    // name and 8 of payload.
    EXPECT_EQ(toBytes(frames[0]),
              QByteArray::fromHex("07000000") + "GridJob" + QByteArray::fromHex("08000000010000000000feaf"));
    EXPECT_EQ(frames[1].name, "UUID");
    EXPECT_EQ(frames[1].payload, m_Manager.getUuid().toUtf8());
    EXPECT_EQ(frames[2].name, "Project File");
    // The bytes 1f 8b open a gzip stream.
    EXPECT_THAT(frames[2].payload.toStdString(), StartsWith("\x1f\x8b"));
    EXPECT_EQ(frames[3].name + frames[3].payload, "Moving object nametile");
    EXPECT_EQ(frames[4].name + frames[4].payload, "Static object nameplate");
    EXPECT_EQ(frames[5].name, "Grid");
    EXPECT_THAT(frames[5].payload.toStdString(), StartsWith("<grid"));
    EXPECT_LT(findPosition(frames[6].payload), 26u);
    EXPECT_EQ(frames.back().name + frames.back().payload, "Bye");
}

TEST_F(RemoteWorkerTest, KnowsModelsThatAreRenamedMeanwhile)
{
    // Saved before the renaming, because getAnswer() works with the live elements and would
    // otherwise describe them after it.
    std::vector<QByteArray> answers;
    for (std::size_t i = 0; i < 26; ++i)
        answers.push_back(getAnswer(i));
    std::atomic<std::size_t> answered{0};
    Helper helper([&](const QByteArray& point, QTcpSocket& socket) {
        // The names are sent ahead of the first point, so at this moment the other machine knows
        // the plate by its old name.
        if (answered == 0)
            find("plate")->setName("ground");
        socket.write(toBytes({"Result", answers[findPosition(point)]}));
        ++answered;
        return true;
    });
    const JobPointer job = runWith(helper, [&] { return answered >= 10; });
    EXPECT_EQ(describe(*job), describe(*m_Local));
    EXPECT_EQ(takeConsole(), "");
}

TEST_F(RemoteWorkerTest, LosesNothingToAMachineThatFails)
{
    using Results = GridJob::Results;
    // Replaces only the last result by an altered copy; the rest of the answer stays whole.
    const auto change = [](Results& results, const std::function<void(GridJob::GridResultEntry&)>& function) {
        const auto copy = std::make_shared<GridJob::GridResultEntry>(*results.back());
        function(*copy);
        results.back() = copy;
    };
    const auto send = [](QTcpSocket& socket, const QByteArray& answer) {
        socket.write(toBytes({"Result", answer}));
        return true;
    };
    // The cases that replace the count rely on position 1 having two results; otherwise the text
    // would not be found and the answer would stay correct. The case with another position sends
    // 5, or 6 if 5 was asked, so it never fits the question.
    const struct
    {
        const char* what;
        Helper::Reply reply;
        const char* message;
    } cases[] = {
        {"hangs up", [](auto&&...) { return false; }, ""},
        {"is silent", [](auto&&...) { return true; }, ""},
        {"another language", [&](auto&, auto& socket) { return send(socket, "HTTP/1.1 200"); },
         "Could not load GridJob"},
        {"larger than any program sends",
         [&](auto&, auto& socket) {
             // Announces a billion bytes but sends none of them, so the refusal has to come from
             // the length alone.
             return socket.write(inLittleEndian(6) + "Result" + inLittleEndian(1'000'000'000)) > 0;
         },
         "too large"},
        {"cut off", [&](auto&, auto& socket) { return send(socket, getAnswer(1).chopped(20)); },
         "Could not load GridJob"},
        {"fewer than announced",
         [&](auto&, auto& socket) { return send(socket, getAnswer(1).replace("count=\"2\"", "count=\"3\"")); },
         "Could not load GridJob"},
        {"more than announced",
         [&](auto&, auto& socket) { return send(socket, getAnswer(1).replace("count=\"2\"", "count=\"1\"")); },
         "Could not load GridJob"},
        {"more than a position can have",
         [&](auto&, auto& socket) {
             // Fills the list up with repetitions of its last result, so that the count announced
             // and the results sent agree.
             return send(socket, getAnswer(1, [](Results& results) { results.resize(100, results.back()); }));
         },
         "Could not load GridJob"},
        {"another position",
         [&](auto& point, auto& socket) { return send(socket, getAnswer(findPosition(point) == 5 ? 6 : 5)); },
         "Could not find local position vector"},
        {"without contacts",
         [&](auto&, auto& socket) {
             return send(socket, getAnswer(5, [&](Results& results) {
                             change(results, [](auto& result) { result.collisionGroups.clear(); });
                         }));
         },
         ""},
        {"without matrices",
         [&](auto&, auto& socket) {
             return send(socket, getAnswer(5, [&](Results& results) {
                             change(results, [](auto& result) { result.elementMatrices.clear(); });
                         }));
         },
         ""},
    };
    for (const auto& [what, reply, message] : cases) {
        std::atomic<int> replies{0};
        // The reply is copied by name because C++17 does not let a lambda capture a structured
        // binding directly.
        Helper helper([&, reply = reply](const QByteArray& point, QTcpSocket& socket) {
            const bool goesOn = reply(point, socket);
            // This thread runs no event loop, so the wait is what pushes the bytes out. The count
            // follows it, as it starts the clock below.
            socket.waitForBytesWritten();
            ++replies;
            return goesOn;
        });
        QElapsedTimer time;
        // Keeps the job alive for 200 ms after the first reply, so that the failure is met while
        // positions are still open.
        const JobPointer job = runWith(helper, [&] {
            if (replies > 0 && !time.isValid())
                time.start();
            return time.isValid() && time.elapsed() > 200;
        });
        // Counted from the first reply and including the 200 ms of holding, so a silent machine
        // must not delay the end of the job for long.
        EXPECT_LT(time.elapsed(), 3000) << what;
        EXPECT_EQ(describe(*job), describe(*m_Local)) << what;
        EXPECT_THAT(takeConsole(), HasSubstr(message)) << what;
    }
}

TEST_F(RemoteWorkerTest, PartsWithAMachineThatOnlyTakesTime)
{
    std::atomic<bool> isAsked{false};
    // The assignment yields true, so the connection stays open without an answer, and only the
    // program can end it.
    Helper silent([&](auto&&...) { return isAsked = true; });
    ASSERT_TRUE(run(QString("setnetworksettings(0,1,[localhost:%1],0,0)").arg(silent.getPort())));
    const auto wait = [](const std::function<bool()>& condition) {
        QElapsedTimer time;
        time.start();
        while (!condition() && time.elapsed() < Patience)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    std::atomic<std::size_t> finished{0};
    const Listener counter(zeb::events::POSITION_CALCULATION_FINISHED, [&](const auto*) { ++finished; });
    // The job goes on when the other machine has a position, and then not before that machine has gone.
    const Listener listener(zeb::events::POSITION_CALCULATION_STARTED, [&](const auto* event) {
        const auto* const grid = static_cast<const Grid*>(event->getSender());
        // Starts before the first finished position are not held, so the job can get results of
        // its own while the other machine sits on its point.
        if (event->getData() == &grid->getPositions()[0])
            wait([&] { return isAsked.load(); });
        else if (finished > 0)
            wait([&] { return silent.isDone(); });
    });
    const auto* const notes = zeb::main::Overseer::findDockWidget("Gridjobs")->findChild<QLabel*>("notes");
    EXPECT_TRUE(run(SmallJob));
    EXPECT_EQ(describe(*m_Manager.getGridJobs().back()), describe(*m_Local));
    // The position that the silent machine kept is calculated after all, and reported once.
    EXPECT_EQ(finished, 26u);
    EXPECT_EQ(takeConsole(), "");
    EXPECT_EQ(silent.join().back().name, "Bye");
    // The label is polled, as its text need not be there the moment the job ends.
    EXPECT_TRUE(waitFor([&] { return notes->text().startsWith("localhost helps no more"); }));

    // Without machines in the list, the next job has nothing to tell about them, and the note
    // goes.
    EXPECT_TRUE(run("setnetworksettings(0,1,[],0,0)"));
    EXPECT_TRUE(run(SmallJob));
    EXPECT_TRUE(waitFor([&] { return notes->isHidden(); }));
}

} // namespace

TEST_F(RemoteWorkerTest, NamesOnlySomeOfManyMachinesThatDoNotAnswer)
{
    std::atomic<int> replies{0};
    // Never true, as the count only grows from 0: the helper counts the point and hangs up.
    Helper helper([&](auto&&...) { return ++replies < 0; });
    QString others;
    // Forty entries on another loopback address, where the test expects nobody to answer.
    for (int port = 1; port <= 40; ++port)
        others += QString(",127.0.0.2:%1").arg(port);
    QElapsedTimer time;
    const JobPointer job = runWith(
        helper,
        [&] {
            if (replies > 0 && !time.isValid())
                time.start();
            return time.isValid() && time.elapsed() > 500;
        },
        others);
    EXPECT_EQ(describe(*job), describe(*m_Local));
    // The console must name at least one of the forty, but no more than 20.
    const int lines = QString::fromStdString(takeConsole()).count("127.0.0.2:");
    EXPECT_GT(lines, 0);
    EXPECT_LE(lines, 20);
}
