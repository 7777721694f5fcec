/*
 * Lets another machine try positions of a running job and puts its results among those of the
 * local run. execute() connects, sends project, element names and grid in open(), and then trades
 * points for answers in shareOut() until the queue has no more or the machine is given up. A
 * position taken from the queue either ends in an answer that is read or goes back through
 * giveBack(). Queue, findings, room and the number of warnings are shared with the other workers
 * of the run.
 */
#include "module_indentation/commands/remotegridworker.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/gui/gridjobspanel.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/remote/protocol.h"
#include "network/zebsocket.h"

#include <QFile>
#include <QScopeGuard>

#include <limits>

using namespace zeb::indentation;
using namespace zeb::main;

namespace zeb::commands::indentation {

namespace {

/// How soon a stop is noticed, in milliseconds.
constexpr int WaitSlice = 100;
/// A machine whose answers are of no use as often as this is left alone. Each one is a warning.
constexpr std::size_t MostRefusals = 100;
/// In bytes. Larger answers wait until there is room for them.
constexpr unsigned SmallAnswer = 1 << 22;
/// How long an answer may take from its first byte to its last, in milliseconds.
constexpr int LongestTransfer = 300000;

} // namespace

RemoteGridWorker::RemoteGridWorker(const Host& host, const Run& run)
    : Command(new CommandDescriptor("remote grid calculater", "remotegridworker"))
    , m_Host(host)
    , m_Run(run)
    , m_Balance(run.queue)
{
    m_ExecutionMode = Own;
    m_Abortable = true;
}

// Both flags are needed: sending looks at m_Abort, while the loop and the receiving look at
// m_IsOver. weigh() sets just the second one, so close() can still send its farewell.
void RemoteGridWorker::abort()
{
    Command::abort();
    m_IsOver = true;
}

void RemoteGridWorker::weigh()
{
    // Returns early when the end is already decided, so the note appears once at most.
    if (m_IsOver || !m_Balance.isLoss())
        return;
    m_IsOver = true;
    const QString note = QObject::tr("%1 helps no more: it costs this job more time than it saves.").arg(m_Host.name);
    zeb::log::Logger::log(4000, "%s", qPrintable(note));
    zeb::gui::indentation::GridJobsPanel::addNote(note);
}

void RemoteGridWorker::execute()
{
    Socket socket;
    updateProcessed(-1);
    updateText(QObject::tr("Connecting to %1").arg(m_Host.name));
    // No position has been taken yet, so a failure here leaves nothing to give back.
    if (!socket.connectToHostAndWait(m_Host.name, static_cast<unsigned short>(m_Host.port), m_Abort) || !open(socket))
        return warn(socket.errorString());
    m_IsOpen = true;
    shareOut(socket);
    close(socket);
}

// Sends what the other machine needs before the first point. The first failure ends it, and the
// later parts are not sent.
bool RemoteGridWorker::open(Socket& socket)
{
    if (!socket.send(protocol::GridJob, protocol::writeVersion(), m_Abort) ||
        !socket.sendCommand(protocol::Uuid, GridManager::getInstance()->getUuid(), m_Abort) || !sendProject(socket))
        return false;
    updateText(QObject::tr("Sending element names"));
    // The project may have taken minutes to arrive.
    const auto sendName = [&](const QString& message, const ElementHandle& element) {
        // Asks for the name only at the moment of sending, so a change during the transfer of the
        // project is still seen.
        return socket.sendCommand(message, m_Run.import.getNameElsewhere(element), m_Abort);
    };
    if (!sendName(protocol::MovingName, m_Run.job.getMovingElement()) ||
        !sendName(protocol::StaticName, m_Run.job.getStaticElement()))
        return false;
    updateText(QObject::tr("Sending grid"));
    const QByteArray grid =
        protocol::writeElement([this](QXmlStreamWriter* writer) { m_Run.job.getGrid()->save(writer); });
    // A null array stands for a grid that could not be written and is not sent.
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
    // Connected for this transfer alone. Otherwise the small messages sent later would overwrite
    // the progress of the job.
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
    // The answer to the former position, received but not yet read. It is read after the next
    // point was sent, so neither side waits for the other: send B, read A, receive B, send C, read
    // B.
    std::unique_ptr<Answer> last;
    bool goesOn = true;
    const auto readLast = [&] {
        // Moving empties last, so a second call does nothing. read() stands before goesOn so that
        // an answer which has arrived is still used when the connection has failed. The room of a
        // large answer is free again once the answer goes out of scope here.
        if (const auto answer = std::move(last))
            goesOn = read(*answer) && goesOn;
    };
    while (goesOn && !m_IsOver) {
        // Others may be waiting for it, and this worker for them.
        if (m_Run.queue.countWaiting() == 0)
            readLast();
        // Taking a position may mean waiting for other workers, which is kept apart from the time
        // spent on this machine.
        m_Balance.pause();
        // The queue is told which positions this machine has already failed at.
        const std::optional<Position> position = m_Run.queue.take(m_Refused);
        if (!position)
            break;
        // Equal addresses mean that the other side runs on this very machine.
        m_Balance.begin(socket.peerAddress() == socket.localAddress());
        fire(events::POSITION_CALCULATION_STARTED, *position);
        Answer answer{*position, {}, {}};
        goesOn = goesOn && send(socket, *position);
        readLast();
        updateText(QObject::tr("Waiting for remote job"));
        // Is skipped when the sending failed or the former answer ended the work. The position
        // just taken then goes back below.
        goesOn = goesOn && receive(socket, answer);
        if (goesOn)
            last = std::make_unique<Answer>(std::move(answer));
        else
            giveBack(*position);
    }
    // After a break the last answer may still be unread.
    readLast();
}

bool RemoteGridWorker::send(Socket& socket, Position position)
{
    updateText(QObject::tr("Sending point"));
    const std::size_t total = m_Run.job.getGrid()->getPositions().size(), waiting = m_Run.queue.countWaiting();
    // Counts what all workers have taken, not just this one: of 200 positions with 50 waiting, it
    // shows 75.
    updateProcessed(int(100.0 * (total - waiting) / total));
    const protocol::Task task{m_Run.job.getGrid()->getPositions()[position], unsigned(waiting)};
    return socket.sendCommand(protocol::Point, protocol::writeTask(task), m_Abort);
}

bool RemoteGridWorker::receive(Socket& socket, Answer& answer)
{
    QString name;
    unsigned int length = 0;
    if (!socket.receiveCommand(name, length, m_IsOver))
        return false;
    // The length is announced by the other side, so it is checked before any of the data is
    // fetched.
    if (name != protocol::Result || length > protocol::LargestAnswer) {
        warn("The answer is none, or too large");
        return false;
    }
    if (length > SmallAnswer) {
        // In kibibytes, as the room is counted: 5 MiB take 5120. Waiting in slices lets a stop be
        // noticed while other answers fill the room.
        const int share = int(length >> 10);
        while (!m_Run.room.tryAcquire(share, WaitSlice))
            if (m_IsOver)
                return false;
        // From here on the room belongs to the answer and is returned with it, also when the
        // transfer fails.
        answer.room = QSemaphoreReleaser(m_Run.room, share);
    }
    // The limit covers the transfer alone. Waiting for the header above includes the calculation,
    // which may take long.
    socket.setTimeLimit(LongestTransfer);
    const bool hasCome = socket.receiveData(answer.text, length, m_IsOver);
    socket.setTimeLimit(-1);
    return hasCome;
}

/// False when the other machine does not speak the language of jobs, or is of no help.
bool RemoteGridWorker::read(const Answer& answer)
{
    updateText(QObject::tr("Importing remote result"));
    m_Balance.beginReading();
    // Ends the measuring on every way out of the function.
    const auto atEnd = qScopeGuard([this] { m_Balance.endReading(); });
    const JobPointer job = m_Run.import.readJob(answer.text, [this] { return m_IsOver.load(); });
    // An unreadable job ends the work with this machine, while results that do not fit only count
    // as a refusal. The position is open again in both cases.
    if (!job || !take(*job, answer.position)) {
        m_Refused.insert(answer.position);
        giveBack(answer.position);
    }
    // Different positions are counted. With 99 refused the work goes on, with 100 it ends.
    return job && m_Refused.size() < MostRefusals;
}

bool RemoteGridWorker::take(GridJob& answer, Position position)
{
    // Checked before the position is completed, so a useless answer leaves it open for others.
    const std::optional<std::vector<Finding>> findings = m_Run.import.importResults(answer, position);
    if (!findings)
        return false;
    // Another worker may have been faster.
    if (m_Run.queue.complete(position)) {
        // Only the worker that completes the position adds findings, so none are counted twice.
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
    // Another worker may have completed the position meanwhile. The event above has then marked it
    // as unknown, and this one sets that right.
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
    // Waits in slices, so an abort ends even a farewell that the other side does not answer.
    while (socket.state() != Socket::UnconnectedState && !isAborted())
        socket.waitForDisconnected(WaitSlice);
}

void RemoteGridWorker::fire(unsigned long event, Position position) const
{
    const GridPointer& grid = m_Run.job.getGrid();
    // Needs the full name, since the member would hide the free function.
    zeb::main::fire(event, &grid->getPositions()[position], grid.get());
}

void RemoteGridWorker::warn(const QString& reason) const
{
    if (isAborted())
        return;
    const QString text = QString("%1:%2: %3").arg(m_Host.name).arg(m_Host.port).arg(reason);
    // The count is shared and lowered in one atomic step. With 3 left, the next three problems
    // reach the console, from whichever worker, and later ones just the log.
    if (m_Run.warningsLeft-- > 0)
        zeb::log::warn(text);
    else
        zeb::log::Logger::log(3000, "%s", qPrintable(text));
}

} // namespace zeb::commands::indentation
