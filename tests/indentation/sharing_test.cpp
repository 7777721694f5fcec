// Grid jobs that two programs share.

#include "tests/support/builtprogram.h"
#include "tests/support/freeport.h"
#include "tests/support/ownnetwork.h"
#include "tests/support/plytext.h"

#include <QElapsedTimer>
#include <QHostInfo>
#include <QRegularExpression>
#include <QThread>
#include <QXmlStreamReader>

#include <gmock/gmock.h>

#include <cmath>
#include <csignal>

using namespace zeb::test;
using testing::AnyOf;
using testing::HasSubstr;
using testing::Not;

namespace {

/// A program without a display that waits for jobs.
class Worker
{
public:
    // Returns once the program listens and has started up, with an empty log, so that later waits
    // see only what happens afterwards.
    Worker(const QString& folder, quint16 port, bool discovers = false)
    {
        // The port in the name keeps the settings of two workers in one folder apart.
        const QString settings = folder + QString("/worker%1.ini").arg(port);
        writeFile(settings, QString("[settings]\nindentationbonjourdiscovery=%1\nindentationlisteningport=%2\n")
                                .arg(discovers)
                                .arg(port)
                                .toUtf8());
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // The variable must not be inherited here: the tests also drop it wherever programs are
        // meant to find each other.
        environment.remove("TAMSOR_ALONE");
        environment.remove("DISPLAY");
        m_Program.setProcessEnvironment(environment);
        // With both channels merged, waitFor() finds a message wherever the program prints it.
        m_Program.setProcessChannelMode(QProcess::MergedChannels);
        m_Program.start(QCoreApplication::applicationDirPath() + "/../bin/tamsor", {"--settings", settings});
        waitFor("Listening for remote jobs");
        waitFor("welcome screen");
        takeLog();
    }
    ~Worker()
    {
        // This signal also ends a worker that a test has stopped with SIGSTOP.
        m_Program.kill();
        m_Program.waitForFinished(Patience);
    }

    // Looks first at what has been gathered since the last takeLog(), so a message that came
    // earlier counts at once. The time limit starts again with each piece of output, and it also
    // ends the wait if the program falls silent or exits. A failure is noted but does not stop the
    // test.
    void waitFor(const QString& message)
    {
        while (!m_Log.contains(message.toUtf8()) && m_Program.waitForReadyRead(Patience))
            m_Log += m_Program.readAll();
        EXPECT_TRUE(m_Log.contains(message.toUtf8())) << m_Log.toStdString();
    }
    /// All since the last call, but for the warning of a machine without a discovery daemon.
    std::string takeLog()
    {
        static const QRegularExpression warning("[^\n]*Registerering service failed[^\n]*\n");
        return QString(std::exchange(m_Log, QByteArray())).remove(warning).toStdString();
    }
    void send(int signal) const { ::kill(pid_t(m_Program.processId()), signal); }

private:
    QProcess m_Program;
    QByteArray m_Log;
};

// Joins the name of an element and its attributes, apart from the colour, into one text, so that a
// failed comparison shows both sides in full.
std::string describe(const QXmlStreamReader& element)
{
    QString text = element.name().toString();
    for (const QXmlStreamAttribute& attribute : element.attributes())
        if (attribute.name() != QLatin1String("color"))
            text += ' ' + attribute.name() + '=' + attribute.value();
    return text.toStdString();
}

/// What two documents with jobs may differ in: names, which tell the time, random colours and the last bits of
/// matrices.
void expectSameJobs(const std::string& a, const std::string& b)
{
    // Both documents advance one token at a time, so an extra or missing element fails at once as
    // a different kind of token or a different description. The number of results so far is
    // printed to show where.
    QXmlStreamReader first(QByteArray::fromStdString(a)), second(QByteArray::fromStdString(b));
    int results = 0;
    while (!first.atEnd()) {
        ASSERT_EQ(first.readNext(), second.readNext()) << results;
        // Text that begins with # is a colour.
        if (!first.text().startsWith('#')) {
            ASSERT_EQ(first.text().toString().toStdString(), second.text().toString().toStdString()) << results;
        }
        const QString element = first.name().toString();
        results += first.isStartElement() && element == "result";
        if (element == "column") {
            // The columns of a matrix may differ by rounding, depending on which program did the
            // work. All other numbers are compared as text.
            for (const char* component : {"x", "y", "z", "h"})
                ASSERT_NEAR(first.attributes().value(component).toDouble(),
                            second.attributes().value(component).toDouble(), 1e-9)
                    << results;
        } else if (element != "job") {
            // A job element is left out because its attributes hold the name with the time.
            ASSERT_EQ(describe(first), describe(second)) << results;
        }
    }
    // Guards against two documents that agree only because they hold next to nothing.
    EXPECT_GT(results, 100);
}

class SharedJobs : public BuiltProgram
{
protected:
    /// So that the job lasts. The other program has all.
    static constexpr char OneCore[] = "taskset -cp 0 $$";

    // The hills stay between -0.5 and 0.5 and the bowl begins at 3, so the models start apart.
    SharedJobs()
    {
        writeFile(path("hills.ply"), makeTerrain(10, [](double x, double y) {
                      return 0.5 * std::sin(1.3 * x) * std::cos(0.9 * y + 0.4);
                  }));
        writeFile(path("bowl.ply"), makeTerrain(3, [](double x, double y) { return 3 + 0.2 * (x * x + y * y); }));
        writeFile(path("far.ply"), makeTerrain(1, [](double, double) { return 20; }));
    }

    // Puts the same scene before every script and saves the project after it. An empty list of
    // clients keeps the work in one program. The script comes after the settings and can therefore
    // replace them, as the tests with a calibrated scene and with discovery do.
    static QStringList getScript(const QStringList& script, const QString& clients, const QString& project)
    {
        const QStringList scene = {"loadmodel(hills.ply,1,inplace)",
                                   "loadmodel(bowl.ply,1,inplace)",
                                   "loadmodel(far.ply,1,inplace)",
                                   "setcollisionhandler(octree kdtree threaded pool list global,0.1)",
                                   "setindentationsettings(1,-1)",
                                   QString("setnetworksettings(1,%1,[%2],0,0)").arg(findFreePort()).arg(clients)};
        return scene + script + QStringList{QString("saveproject(%1)").arg(project)};
    }
    int runScript(const QStringList& script, const QString& clients, const QString& project)
    {
        // The shell binds itself to the first core, and the program it starts inherits that.
        // Workers are started without this shell, so they keep all cores.
        return run(getScript(script, clients, project), OneCore);
    }
    std::string getJobs(const QString& project) const
    {
        // Stands for the 32 characters of an MD5 sum in the name of the entry; a question mark
        // matches any one character.
        const QString md5(32, '?');
        return getEntry(project, "indentation/" + md5 + ".xml");
    }

    static QString findContacts(const QString& mover)
    {
        return QString("startindentation([hills,%1],0.4,20,20,0,40,0,180,[0,0,1],16,40,0.25,4,5,-10,10)").arg(mover);
    }
};

} // namespace

TEST_F(SharedJobs, GiveTheResultsOfOneProgram)
{
    // One worker serves all cases. Each case runs alone and then shared, and the jobs saved in the
    // two projects are compared.
    const quint16 port = findFreePort();
    Worker worker(m_Folder.path(), port);
    const struct
    {
        const char* what;
        QStringList script;
    } cases[] = {
        {"models", {findContacts("bowl")}},
        {"selected faces", {"selectface(hills,[6400,6401,6402,6403,6404,6405,6406,6407],1)", findContacts("bowl")}},
        {"a group in a calibrated scene",
         {"selectsceneelements([bowl,far])", "addtrajectorygroup", "measure(2.5)",
          "setcollisionhandler(octree kdtree threaded pool list global,0.5)", findContacts("TrajectoryGroup")}},
    };
    for (const auto& [what, script] : cases) {
        ASSERT_EQ(runScript(script, "", "local.zebproject"), 0) << what << m_Output;
        ASSERT_EQ(runScript(script, QString("localhost:%1").arg(port), "shared.zebproject"), 0) << what << m_Output;
        EXPECT_THAT(m_Output, Not(HasSubstr("Listening")));
        SCOPED_TRACE(what);
        expectSameJobs(getJobs("local.zebproject"), getJobs("shared.zebproject"));
        // Equal results alone could come from the sender doing everything itself. This message
        // shows that the worker took part, and takeLog() then clears it, so the next case needs a
        // new one.
        worker.waitFor("positions of a remote job tried");
        EXPECT_THAT(worker.takeLog(), Not(HasSubstr("WARN"))) << what;
    }
}

TEST_F(SharedJobs, LoseNothingWhenTheOtherProgramFreezesOrDies)
{
    ASSERT_EQ(runScript({findContacts("bowl")}, "", "local.zebproject"), 0) << m_Output;
    const std::string expected = getJobs("local.zebproject");
    // A stopped worker keeps its connection open and says nothing more, while a killed one loses
    // it. The sender has to do the missing work itself in both cases.
    for (const int signal : {SIGSTOP, SIGKILL}) {
        const quint16 port = findFreePort();
        Worker worker(m_Folder.path(), port);
        QProcess sender;
        start(sender, getScript({findContacts("bowl")}, QString("localhost:%1").arg(port), "shared.zebproject"),
              OneCore);
        // Only a signal after the connection, with a moment for the work to begin, hits a worker
        // that already holds a part of the job.
        worker.waitFor("Incoming connection");
        QThread::msleep(300);
        worker.send(signal);
        EXPECT_NE(finish(sender), Killed) << m_Output;
        SCOPED_TRACE(signal);
        expectSameJobs(expected, getJobs("shared.zebproject"));
    }
}

TEST_F(SharedJobs, AreNeverServedByARunOfAScript)
{
    qunsetenv("TAMSOR_ALONE");
    // Four programs at once are given the same port. None may listen on it or fail because of the
    // others.
    const auto runFour = [this](quint16 port) {
        std::array<QProcess, 4> programs;
        for (QProcess& program : programs)
            start(program, {QString("setnetworksettings(1,%1,[],0,0)").arg(port), "clearscene"});
        for (QProcess& program : programs) {
            EXPECT_EQ(finish(program), 0) << m_Output;
            EXPECT_THAT(m_Output, Not(HasSubstr("Listen")));
        }
    };
    // First the port is already taken by this server, then it is free, so both situations are
    // covered.
    QTcpServer neighbour;
    EXPECT_TRUE(neighbour.listen());
    runFour(neighbour.serverPort());
    runFour(findFreePort());
    // The variable belongs to the whole test process, so the tests that follow need it back.
    qputenv("TAMSOR_ALONE", "1");
}

TEST_F(SharedJobs, FindTheirWayWithoutAListOfPrograms)
{
    if (runsInOwnNetwork())
        return;
    const QString host = QHostInfo::localHostName() + ".local:%1";
    // Both workers announce themselves, and each must find the other but never list itself as a
    // client.
    const quint16 ports[] = {findFreePort(), findFreePort()};
    Worker first(m_Folder.path(), ports[0], true);
    auto second = std::make_unique<Worker>(m_Folder.path(), ports[1], true);
    first.waitFor("Discovered client: " + host.arg(ports[1]));
    second->waitFor("Discovered client: " + host.arg(ports[0]));
    EXPECT_THAT(second->takeLog(), Not(AnyOf(HasSubstr(host.arg(ports[1]).toStdString()), HasSubstr("Cannot queue"))));

    // The search begins with the first job, and by the last one all have been found.
    qunsetenv("TAMSOR_ALONE");
    // This replaces the network settings from getScript(): the list of clients stays empty, and
    // the fourth argument is 1 instead of 0.
    QStringList script{QString("setnetworksettings(1,%1,[],1,0)").arg(findFreePort())};
    for (int i = 0; i < 6; ++i)
        script << findContacts("bowl");
    EXPECT_EQ(runScript(script, "", "shared.zebproject"), 0) << m_Output;
    // Both workers must have tried positions, so finding only one of them is not enough.
    first.waitFor("positions of a remote job tried");
    second->waitFor("positions of a remote job tried");

    // Ends the second worker by a kill, so it cannot sign off itself; the first still has to
    // notice that it is gone.
    second.reset();
    first.waitFor("Client has gone: " + host.arg(ports[1]));
    // The log of the first worker has not been taken since its start, so this covers its whole
    // life.
    EXPECT_THAT(first.takeLog(), Not(HasSubstr(host.arg(ports[0]).toStdString())));
}

TEST_F(SharedJobs, WaitForNoDaemonThatIsFrozen)
{
    if (runsInOwnNetwork())
        return;
    qunsetenv("TAMSOR_ALONE");
    // The variable holds process numbers separated by single spaces. A stopped process stays
    // stopped, so each round has one more frozen daemon than the last.
    for (const QByteArray& process : qgetenv("TAMSOR_DISCOVERY").split(' ')) {
        ASSERT_EQ(::kill(process.toInt(), SIGSTOP), 0);
        QElapsedTimer time;
        // The clock starts before the worker, so the limit covers its start as well as the script,
        // which switches the search on before and after its job.
        time.start();
        const Worker worker(m_Folder.path(), findFreePort(), true);
        const QString settings = QString("setnetworksettings(1,%1,[],1,0)").arg(findFreePort());
        EXPECT_EQ(run(getScript({settings, findContacts("bowl"), settings}, "", "shared.zebproject")), 0) << m_Output;
        EXPECT_LT(time.elapsed(), 60000) << process.toStdString();
    }
}
