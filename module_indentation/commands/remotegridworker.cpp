#include "module_indentation/commands/remotegridworker.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/eventmanager.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/remote/protocol.h"
#include "network/zebsocket.h"

#include <QFile>

#include <limits>

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

/// How soon a stop is noticed, in milliseconds.
constexpr int WaitSlice = 100;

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

void RemoteGridWorker::shareOut(Socket& socket)
{
    std::set<Position> refused;
    while (!isAborted()) {
        const std::optional<Position> position = m_Run.queue.take(refused);
        if (!position)
            return;
        const std::size_t total = m_Run.job.getGrid()->getPositions().size();
        updateProcessed(int(100.0 * (total - m_Run.queue.countWaiting()) / total));
        fire(events::POSITION_CALCULATION_STARTED, *position);
        const JobPointer answer = haveTried(socket, *position);
        const bool isTaken = answer && take(*answer, *position);
        if (isTaken)
            continue;
        giveBack(*position);
        if (!answer)
            return;
        refused.insert(*position);
    }
}

JobPointer RemoteGridWorker::haveTried(Socket& socket, Position position)
{
    updateText(QObject::tr("Sending point"));
    const protocol::Task task{m_Run.job.getGrid()->getPositions()[position], unsigned(m_Run.queue.countWaiting())};
    if (!socket.sendCommand(protocol::Point, protocol::writeTask(task), m_Abort))
        return nullptr;
    updateText(QObject::tr("Waiting for remote job"));
    QByteArray answer;
    if (!socket.receiveValidCommand(protocol::Result, answer, m_Abort))
        return nullptr;
    updateText(QObject::tr("Importing remote result"));
    return m_Run.import.readJob(answer);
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
    EventManager::fireEvent(Event(event, &grid->getPositions()[position], grid.get()));
}

void RemoteGridWorker::warn(const QString& reason) const
{
    constexpr zeb::log::Warner log("commands/remotegridworker");
    if (!isAborted())
        log(QString("%1:%2: %3").arg(m_Host.name).arg(m_Host.port).arg(reason), "execute");
}

} // namespace zeb::commands::indentation
