// Grid jobs on two machines: what a position costs on its way, and what another program saves.

#include "bench/hosting.h"
#include "bench/scanmodels.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/moduleindentation.h"
#include "module_indentation/remote/protocol.h"
#include "module_project/commands/sendproject.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_trajectory/moduletrajectory.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"
#include "tests/support/freeport.h"

#include <QProcess>
#include <QtWidgets>

#include <sched.h>
#include <sys/socket.h>

using namespace zeb::indentation;
using zeb::bench::run;
using zeb::bench::setUpBalls;
using zeb::io::network::Server;
using zeb::io::network::Socket;
using zeb::scene::_GlobalScene;

namespace {

/// The other half belongs to the other program.
constexpr int Cores = 4;
const std::atomic<bool> NoAbort{false};

/// With the dialog's angles.
QString getStart(double distance)
{
    return QString("startindentation([obstacle,mover],%1,5,5,85,95,85,95,[0,0,1],1,71,0,0,1,-5,5)").arg(distance);
}

void help(const QString& host)
{
    run(QString("setnetworksettings(0,1,[%1],0,0)").arg(host));
}

/// A program on the other cores.
class Worker
{
public:
    Worker()
    {
        QFile settings(m_Folder.filePath("settings.ini"));
        settings.open(QIODevice::WriteOnly);
        settings.write("[settings]\nindentationbonjourdiscovery=false\nindentationlisteningport=" +
                       QByteArray::number(m_Port) + '\n');
        settings.close();
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove("TAMSOR_ALONE");
        environment.insert("QT_QPA_PLATFORM", "offscreen");
        m_Program.setProcessEnvironment(environment);
        m_Program.setStandardErrorFile(QProcess::nullDevice());
        m_Program.start("taskset",
                        {"-c", QString("%1-%2").arg(Cores).arg(2 * Cores - 1),
                         QCoreApplication::applicationDirPath() + "/../bin/tamsor", "--settings", settings.fileName()});
        Socket socket;
        while (m_Program.state() != QProcess::NotRunning && !socket.connectToHostAndWait("127.0.0.1", m_Port))
            QThread::msleep(100);
        // It serves one at a time, and has to notice first that this one has gone.
        socket.abort();
        QThread::msleep(500);
    }
    ~Worker()
    {
        m_Program.kill();
        m_Program.waitForFinished();
    }

    quint16 getPort() const { return m_Port; }

private:
    const QTemporaryDir m_Folder;
    const quint16 m_Port = zeb::test::findFreePort();
    QProcess m_Program;
};

/// At most 2 ms from a position without contacts to its result.
void RoundTrip(benchmark::State& state)
{
    setUpBalls();
    run(getStart(200));
    const JobPointer job = GridManager::getInstance()->getGridJobs().back();
    const QString file = zeb::commands::project::SendProject::saveTempProject(false);
    const Worker worker;
    Socket socket;
    QFile project(file);
    const bool isOpen =
        project.open(QIODevice::ReadOnly) && socket.connectToHostAndWait("127.0.0.1", worker.getPort()) &&
        socket.send(protocol::GridJob, protocol::writeVersion()) && socket.sendCommand(protocol::Uuid, "benchmark") &&
        socket.send(protocol::ProjectFile, &project, unsigned(project.size()), NoAbort) &&
        socket.sendCommand(protocol::MovingName, "mover") && socket.sendCommand(protocol::StaticName, "obstacle") &&
        socket.send(protocol::Grid, protocol::writeElement([&](auto* writer) { job->getGrid()->save(writer); }));
    project.remove();
    const zeb::math::Vector4 free(1000 * _GlobalScene()->getGlobalScalingFactor(), 0, 0, 1);
    const auto tryPosition = [&] {
        QByteArray answer;
        return socket.sendCommand(protocol::Point, protocol::writeTask({free, 1})) &&
               socket.receiveValidCommand(protocol::Result, answer, NoAbort);
    };
    // The first one also waits for the project.
    if (!isOpen || !tryPosition())
        return state.SkipWithError("The other program does not serve");
    for (auto _ : state)
        tryPosition();
    socket.sendCommand(protocol::Bye);
}

/// 9261 placements at each position, with the smaller ball inside the other one and away from its surface.
constexpr char FewContacts[] = "startindentation([obstacle,mover],18,1,1,80,100,80,100,[0,0,1],1,19,0,0,1,-10,10)";

/// A job of more than 20 s with few contacts takes at most 0.65 of its time with another program of as many cores.
void Sharing(benchmark::State& state)
{
    setUpBalls();
    const Worker worker;
    for (auto _ : state) {
        help("");
        const double alone = run(FewContacts);
        help(QString("127.0.0.1:%1").arg(worker.getPort()));
        const double shared = run(FewContacts);
        state.SetIterationTime(shared);
        state.counters["alone_s"] = alone;
        state.counters["positions"] =
            GridManager::getInstance()->getGridJobs().back()->getGrid()->getPositions().size();
        state.counters["ratio"] = shared / alone;
    }
    help("");
}

/// A host that never answers costs at most 2 s.
void DeadHost(benchmark::State& state)
{
    setUpBalls();
    Server silent;
    silent.listen(QHostAddress::LocalHost);
    listen(silent.socketDescriptor(), 0);
    Socket first;
    first.connectToHostAndWait(silent.serverAddress(), silent.serverPort());
    for (auto _ : state) {
        help("");
        const double alone = run(getStart(30));
        help(QString("127.0.0.1:%1").arg(silent.serverPort()));
        state.SetIterationTime(std::max(run(getStart(30)) - alone, 1e-9));
    }
    help("");
}

BENCHMARK(RoundTrip)->Iterations(500)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(DeadHost)->Iterations(3)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(Sharing)->Iterations(1)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace

int main(int argc, char** argv)
{
    cpu_set_t cores;
    CPU_ZERO(&cores);
    for (int core = 0; core < Cores; ++core)
        CPU_SET(core, &cores);
    sched_setaffinity(0, sizeof cores, &cores);
    return zeb::bench::runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene,
                             zeb::collision::ModuleCollision, zeb::trajectory::ModuleTrajectory, ModuleIndentation>(
        argc, argv);
}
