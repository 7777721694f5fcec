#include "module_indentation/commands/remotegridworker.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "mesh/parallel.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/remote/protocol.h"
#include "network/zebsocket.h"

#include <QElapsedTimer>
#include <QFile>

#include <limits>

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

constexpr char Source[] = "commands/remotegridworker";

/// How soon a stop is noticed, in milliseconds.
constexpr int WaitSlice = 100;
/// A machine whose answers are of no use as often as this is left alone. Each one is a warning.
constexpr std::size_t MostRefusals = 100;

/// Compares what the answers of another machine cost this one with what they save it. Where there are many contacts, to
/// read about them can take far longer than to find them.
class Balance
{
public:
    explicit Balance(const PositionQueue& queue)
        : m_Queue(queue)
        , m_Before(queue.countCompleteHere())
    {
        m_Time.start();
    }

    void add(std::int64_t nanoseconds)
    {
        m_Reading += nanoseconds * 1e-9;
        ++m_Answers;
    }

    bool isLoss() const
    {
        constexpr double TrialTime = 1;
        const double seconds = m_Time.elapsed() * 1e-3;
        const double here = double(m_Queue.countCompleteHere() - m_Before);
        // Of one core, for a position.
        return seconds > TrialTime && m_Reading / m_Answers * here > seconds * zeb::mesh::parallel::threadCount();
    }

private:
    const PositionQueue& m_Queue;
    const std::size_t m_Before;
    QElapsedTimer m_Time;
    double m_Reading = 0;
    int m_Answers = 0;
};

} // namespace

RemoteGridWorker::RemoteGridWorker(const Host& host, const Run& run)
    : Command(new CommandDescriptor("remote grid calculater", "remotegridworker"))
    , m_Host(host)
    , m_Run(run)
{
    m_ExecutionMode = Own;
    m_Abortable = true;
}

void RemoteGridWorker::execute()
{
    Socket socket;
    updateProcessed(-1);
    updateText(QObject::tr("Connecting to %1").arg(m_Host.name));
    if (!socket.connectToHostAndWait(m_Host.name, static_cast<unsigned short>(m_Host.port), m_Abort) || !open(socket))
        return warn(socket.errorString());
    m_IsOpen = true;
    shareOut(socket);
    close(socket);
}

bool RemoteGridWorker::open(Socket& socket)
{
    if (!socket.send(protocol::GridJob, protocol::writeVersion(), m_Abort) ||
        !socket.sendCommand(protocol::Uuid, GridManager::getInstance()->getUuid(), m_Abort) || !sendProject(socket))
        return false;
    updateText(QObject::tr("Sending element names"));
    if (!socket.sendCommand(protocol::MovingName, m_Run.job.getMovingElement()->getName(), m_Abort) ||
        !socket.sendCommand(protocol::StaticName, m_Run.job.getStaticElement()->getName(), m_Abort))
        return false;
    updateText(QObject::tr("Sending grid"));
    const QByteArray grid =
        protocol::writeElement([this](QXmlStreamWriter* writer) { m_Run.job.getGrid()->save(writer); });
    return !grid.isNull() && socket.send(protocol::Grid, grid, m_Abort);
}

bool RemoteGridWorker::sendProject(Socket& socket)
{
    updateText(QObject::tr("Sending project file"));
    QFile file(m_Run.projectFile);
    if (!file.open(QIODevice::ReadOnly)) {
        warn(file.errorString());
        return false;
    }
    const auto progress =
        QObject::connect(&socket, &Socket::progress, [this](int percent) { updateProcessed(percent); });
    const bool isSent = socket.send(protocol::ProjectFile, &file, static_cast<unsigned int>(file.size()), m_Abort);
    QObject::disconnect(progress);
    updateProcessed(-1);
    return isSent;
}

/// Each answer is read while the other machine is at work on the next position.
void RemoteGridWorker::shareOut(Socket& socket)
{
    std::unique_ptr<Answer> last;
    bool goesOn = true;
    Balance balance(m_Run.queue);
    const auto readLast = [&] {
        const auto answer = std::move(last);
        if (!answer)
            return;
        QElapsedTimer time;
        time.start();
        goesOn = read(*answer) && goesOn;
        balance.add(time.nsecsElapsed());
    };
    while (goesOn && !isAborted()) {
        if (balance.isLoss()) {
            zeb::log::Logger::log(4000, Source, __LINE__, "execute", nullptr,
                                  "%s helps no more: its answers take longer to read than to find",
                                  qPrintable(m_Host.name));
            break;
        }
        // Others may be waiting for it, and this worker for them.
        if (m_Run.queue.countWaiting() == 0)
            readLast();
        const std::optional<Position> position = m_Run.queue.take(m_Refused);
        if (!position)
            break;
        fire(events::POSITION_CALCULATION_STARTED, *position);
        Answer answer{*position, QByteArray()};
        goesOn = goesOn && send(socket, *position);
        readLast();
        updateText(QObject::tr("Waiting for remote job"));
        goesOn = goesOn && socket.receiveValidCommand(protocol::Result, answer.text, m_Abort);
        if (goesOn)
            last = std::make_unique<Answer>(answer);
        else
            giveBack(*position);
    }
    readLast();
}

bool RemoteGridWorker::send(Socket& socket, Position position)
{
    updateText(QObject::tr("Sending point"));
    const std::size_t total = m_Run.job.getGrid()->getPositions().size(), waiting = m_Run.queue.countWaiting();
    updateProcessed(int(100.0 * (total - waiting) / total));
    const protocol::Task task{m_Run.job.getGrid()->getPositions()[position], unsigned(waiting)};
    return socket.sendCommand(protocol::Point, protocol::writeTask(task), m_Abort);
}

/// False when the other machine does not speak the language of jobs, or is of no help.
bool RemoteGridWorker::read(const Answer& answer)
{
    updateText(QObject::tr("Importing remote result"));
    const JobPointer job = m_Run.import.readJob(answer.text, [this] { return isAborted(); });
    if (!job || !take(*job, answer.position)) {
        m_Refused.insert(answer.position);
        giveBack(answer.position);
    }
    return job && m_Refused.size() < MostRefusals;
}

bool RemoteGridWorker::take(GridJob& answer, Position position)
{
    const std::optional<std::vector<Finding>> findings = m_Run.import.importResults(answer, position);
    if (!findings)
        return false;
    // Another worker may have been faster.
    if (m_Run.queue.complete(position)) {
        m_Run.findings.add(*findings);
        fire(events::POSITION_CALCULATION_FINISHED, position);
    }
    return true;
}

void RemoteGridWorker::giveBack(Position position)
{
    // In this order the next worker tells of its start after this.
    fire(events::POSITION_CALCULATION_UNKNOWN, position);
    m_Run.queue.putBack(position);
    if (m_Run.queue.isComplete(position))
        fire(events::POSITION_CALCULATION_FINISHED, position);
}

void RemoteGridWorker::close(Socket& socket)
{
    if (socket.state() != Socket::ConnectedState)
        return;
    if (!socket.send(protocol::Bye, QByteArray(), m_Abort))
        return warn(socket.errorString());
    socket.disconnectFromHost();
    while (socket.state() != Socket::UnconnectedState && !isAborted())
        socket.waitForDisconnected(WaitSlice);
}

void RemoteGridWorker::fire(unsigned long event, Position position) const
{
    const GridPointer& grid = m_Run.job.getGrid();
    zeb::main::fire(event, &grid->getPositions()[position], grid.get());
}

void RemoteGridWorker::warn(const QString& reason) const
{
    constexpr zeb::log::Warner log(Source);
    if (!isAborted())
        log(QString("%1:%2: %3").arg(m_Host.name).arg(m_Host.port).arg(reason), "execute");
}

} // namespace zeb::commands::indentation
