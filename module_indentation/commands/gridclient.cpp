/*
 * Receives a job from another program over a socket and answers it position by position. The
 * connection first passes the checks for version and sender, then takes the only turn, and
 * receives project, names and grid completely before the user's scene is touched. After that the
 * scene is saved if the user agrees, replaced by the sender's, and searched for each position
 * sent. Nearly every step can end the job early, and scope objects then undo the steps in reverse
 * order, with the socket closed last. An abort, whether by the user or by a lost sender, is polled
 * throughout.
 */
#include "module_indentation/commands/gridclient.h"

#include "kernel/io/temporaryfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/simplecommandinterpreter.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "mesh/parallel.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/remote/answer.h"
#include "module_indentation/remote/borrowedscene.h"
#include "module_indentation/remote/projectcheck.h"
#include "module_indentation/remote/reception.h"
#include "module_indentation/remote/senderwatch.h"
#include "module_indentation/search/gridsearch.h"
#include "module_project/commands/load.h"
#include "module_project/commands/save.h"
#include "module_project/gui/scenequestion.h"
#include "module_project/projectevents.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"
#include "network/zebsocket.h"

#include <QMainWindow>
#include <QMdiSubWindow>
#include <QScopeGuard>
#include <QXmlStreamReader>

#include <climits>

using namespace zeb::indentation;
using namespace zeb::main;
using zeb::commands::project::Load;
using zeb::commands::project::Save;
using zeb::io::network::Socket;
using zeb::project::SceneQuestion;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneLocker;

namespace zeb::commands::indentation {

namespace {

enum Level { Information = 3000, Debug = 4000 };

/// How long a sender may be silent before it has sent its job, and then before it goes on with it, in milliseconds.
constexpr int LongestSilence = 10000;
constexpr int LongestPause = 60000;
/// How long all of the job may take to arrive.
constexpr int LongestOpening = 300000;
/// How long the user may think about a job.
constexpr int LongestThought = 60000;
// Waiting loops wake up this often, in milliseconds, to look at what does not wake them, such as
// the state of the socket.
constexpr int WaitSlice = 100;

void log(Level level, const QString& text)
{
    // The text goes in as an argument, not as the format, because it may contain percent signs.
    zeb::log::Logger::log(level, "%s", qPrintable(text));
}

void complain(const QString& text)
{
    Reception::getInstance().complain(text);
}

/// A name that a sender has sent, for a message.
QString quote(const QString& name)
{
    // A name of 50 characters is shown as its first 40 and three dots.
    constexpr int Longest = 40;
    return '\'' + (name.size() > Longest ? name.left(Longest) + "..." : name) + '\'';
}

/// Reports, which are closed with the project. Tools, which stay on top of all documents, only follow the scene.
struct OpenDocuments
{
    bool areAny = false;
    /// What is typed is no part of the project yet.
    bool areUnsaved = false;
};

OpenDocuments findOpenDocuments()
{
    int windows = 0;
    bool areUnsaved = false;
    // Windows may only be touched on the application thread. The results are captured by
    // reference, so this has to return after the function has run.
    zeb::util::runOnApplicationThread([&] {
        for (const auto* const window : Overseer::getMainWindow()->findChildren<QMdiSubWindow*>()) {
            if (window->isHidden() || window->windowFlags().testFlag(Qt::WindowStaysOnTopHint))
                continue;
            ++windows;
            areUnsaved |= window->isWindowModified();
        }
        // Scene windows were counted too but are no documents. With three windows, two of them of
        // the scene, one remains and areAny is true.
        windows -= int(zeb::gui::Viewer::getInstance()->getNumberOfSceneWindows());
    });
    return {windows > 0, areUnsaved};
}

/// Not every change marks the project as changed.
bool hasUserWork()
{
    // The windows are looked at last, and only if the scene and the project show no work.
    return !_GlobalScene()->isClean() || zeb::project::hasUnsavedChanges() || findOpenDocuments().areAny;
}

/// Else the user is told.
bool areDocumentsSaved()
{
    const bool areSaved = !findOpenDocuments().areUnsaved;
    if (!areSaved)
        complain("A document with unsaved changes is open, ignoring remote job!");
    return areSaved;
}

} // namespace

struct GridClient::Opening
{
    // Lives as long as serve() runs, since the project is loaded from its path after the whole job
    // has come.
    zeb::io::TemporaryFile project;
    QString movingName, staticName;
    std::shared_ptr<Grid> grid;
};

GridClient::GridClient(Socket* socket)
    : GuestCommand(new CommandDescriptor("Handles the client connection", "gridclient"))
    , mp_Socket(socket)
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    m_ThreadObjects.push_back(socket);
}

// Defined here, where Socket is complete; the header only declares it, and the unique pointer has
// to delete it.
GridClient::~GridClient() = default;

void GridClient::execute()
{
    // On the thread that the socket lives on. The sender may come back at once, so it is the last thing.
    const auto hangUp = qScopeGuard([this] { mp_Socket.reset(); });
    updateProcessed(-1);
    log(Information, "Incoming connection from: " + mp_Socket->peerAddress().toString());
    mp_Socket->setQuiet(true);
    // Both limits are short for the greeting. serve() extends the total time, and tryPositions()
    // sets both anew.
    mp_Socket->setSilenceLimit(LongestSilence);
    mp_Socket->setTimeLimit(LongestSilence);
    Reception& reception = Reception::getInstance();
    if (reception.isClosed())
        return log(Debug, "The user does not want to be disturbed.");
    if (reception.isTurnedAway(mp_Socket->peerAddress()))
        return log(Debug, "The sender was too slow before.");
    {
        // Held only for the greeting and given back at the end of this block. A turn already taken
        // ends the call before anything is read.
        const auto place = reception.enter();
        if (!place || reception.isTurnTaken())
            return log(Debug, "A job is currentlly processed.");
        if (!isWelcome())
            return;
    }
    // Another connection may have taken the turn during the greeting, so it is checked again. It
    // is declared after hangUp and so released before the socket closes: a sender that comes back
    // at once finds the turn free.
    const auto turn = reception.takeTurn();
    if (!turn || !GuestStay::isPossible())
        return log(Debug, "A job is currentlly processed.");
    serve();
}

bool GridClient::isWelcome()
{
    const QByteArray expected = protocol::writeVersion();
    QByteArray version;
    QString uuid;
    // Reads exactly as many bytes as this program's own version has, so a different version shows
    // in the comparison, or as a message that does not come.
    if (!hasCome(mp_Socket->receiveFixed(protocol::GridJob, expected.size(), version, m_Abort)))
        return false;
    if (version != expected) {
        complain("Invalid magic/version received!");
        return false;
    }
    if (!hasCome(mp_Socket->receiveAtMost(protocol::Uuid, protocol::LongestUuid, uuid, m_Abort)))
        return false;
    // A program that reached itself would have to give up its own scene for its own job.
    const bool isOther = uuid != GridManager::getInstance()->getUuid();
    if (!isOther)
        log(Debug, "Sending and receiving on the same instance is not supported.");
    return isOther;
}

/// Touches nothing of the user's before all of the job is there.
void GridClient::serve()
{
    mp_Socket->setTimeLimit(LongestOpening);
    Opening opening;
    if (!receive(opening))
        return;
    if (!areDocumentsSaved())
        return;
    // An empty name has two meanings: there was nothing to save, or the user gave no file. In the
    // second case askForScene() has aborted the command, which the next check catches.
    const QString copy = hasUserWork() ? askForScene() : QString();
    if (isAborted())
        return;
    // From here on a lost sender aborts the command, so that long steps end without looking at the
    // socket themselves.
    const SenderWatch watch(*mp_Socket, [this] { abort(); });
    const GuestStay stay(*this);
    if (!stay)
        return log(Debug, "The program works for its user.");
    // Asked a second time, because the user may have typed something while the question was open.
    if (!areDocumentsSaved())
        return;
    // The mouse is to move no model, neither those that are being saved nor the sender's. Nothing else is greyed.
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM);
    // Without a copy the scene was clean before the stay began, but may have been changed since;
    // then the job is refused. With a copy, it goes on only if the saving succeeded.
    if (copy.isEmpty() ? hasUserWork() : !saveCopy(copy))
        return complain("Scene is not clean, ignoring remote job!");
    if (isAborted() || !isSenderThere())
        return;

    const Activity::Scope work(Activity::ForStranger, this);
    // Has to outlive the search, which works on the elements loaded into it.
    const BorrowedScene scene;
    if (!loadProject(opening.project.getPath())) {
        if (!isAborted())
            complain("The project of a remote job was not loaded whole");
        return;
    }
    opening.project.close();
    if (const std::optional<Job> job = findJob(opening))
        tryPositions(*job);
}

bool GridClient::receive(Opening& opening)
{
    // The order is that of the messages: project, moving name, static name, grid. The first one
    // that fails skips the rest, and the grid stays null.
    if (receiveProject(opening.project) &&
        hasCome(mp_Socket->receiveAtMost(protocol::MovingName, protocol::LongestName, opening.movingName, m_Abort) &&
                mp_Socket->receiveAtMost(protocol::StaticName, protocol::LongestName, opening.staticName, m_Abort)))
        opening.grid = receiveGrid();
    // Remembered by address, and looked up by execute() before the next connection from there may
    // greet.
    if (mp_Socket->isTimeUp())
        Reception::getInstance().turnAway(mp_Socket->peerAddress());
    return bool(opening.grid);
}

bool GridClient::receiveProject(zeb::io::TemporaryFile& file)
{
    if (!file.open()) {
        complain(file.errorString());
        return false;
    }
    // The user's own work needs room too.
    const auto longest = unsigned(std::min<qint64>(zeb::io::TemporaryFile::getRoom() / 2, UINT_MAX));
    if (!hasCome(mp_Socket->receiveAtMost(protocol::ProjectFile, longest, &file, m_Abort)))
        return false;
    // The check below reads the file by its path, so buffered bytes have to be written first.
    if (!file.flush()) {
        complain(file.errorString());
        return false;
    }
    // Done before anything is loaded. The check also returns false when it was aborted, which says
    // nothing about the project and is therefore not reported as damage.
    const bool isScene = isSceneOnly(file.getPath(), [this] { return isAborted(); });
    if (!isScene && !isAborted())
        complain("The project of a remote job is damaged, or holds more than a scene");
    return isScene;
}

std::shared_ptr<Grid> GridClient::receiveGrid()
{
    QByteArray text;
    if (!hasCome(mp_Socket->receiveAtMost(protocol::Grid, protocol::LargestGrid, text, m_Abort)))
        return nullptr;
    const Activity::Scope work(Activity::ForStranger, this);
    std::shared_ptr<Grid> grid;
    protocol::readElement(
        text, [this] { return isAborted(); },
        [&grid](QXmlStreamReader* reader) {
            // Skips whatever surrounds the grid and stops at the first one that can be loaded.
            while (!grid && !reader->atEnd())
                if (reader->readNext() == QXmlStreamReader::StartElement && reader->name() == QLatin1String("grid"))
                    grid = Grid::load(reader);
            if (reader->hasError())
                complain(reader->errorString());
        });
    if (!grid)
        complain("Could not load grid!");
    return grid;
}

QString GridClient::askForScene()
{
    const SceneQuestion question(
        *this,
        {QObject::tr("Remote project"),
         QObject::tr(
             "A remote job wants to use your ZEB, but your scene is not clean. You could save now your work and "
             "continue or ignore this job, too. Do you want to clear your scene?"),
         "remote job", "Scene is not clean, ignoring remote job!"},
        LongestThought);
    // Goes on until there is a file or an abort. A sender that leaves ends the wait too, but not
    // while the user is answering.
    while (question.getFile().isEmpty() && !isAborted() && (question.isBeingAnswered() || isSenderThere()))
        WaitPoint::waitFor([this] { return isAborted(); }, WaitSlice);
    const QString file = isAborted() ? QString() : question.getFile();
    // The user is not to be asked again by the next sender, or by the same one that only hangs up and comes back.
    if (file.isEmpty()) {
        // Closing makes execute() send later connections away, and the abort tells serve() that
        // the empty name means no.
        Reception::getInstance().close();
        abort();
    }
    return file;
}

bool GridClient::saveCopy(const QString& file)
{
    updateText(QObject::tr("Saving your scene to %1").arg(file));
    if (!run(std::make_unique<Save>(file, true)))
        return false;
    Overseer::getOutputConsole()->appendText(
        QObject::tr("Before the remote job, your scene was saved to %1").arg(file));
    // For the list of recent projects.
    fire(zeb::events::PROJECT_SAVED, &file);
    return true;
}

bool GridClient::loadProject(const QString& path)
{
    updateText(QObject::tr("Loading project"));
    // Stays false unless the event arrives, so a load that ends before reporting counts as failed,
    // and so does one that reports a partial result.
    bool isWhole = false;
    const auto noteOutcome = [&isWhole](const Event* event) {
        isWhole = !dynamic_cast<const events::PartlyLoadedEvent*>(event);
    };
    // Registered before the load starts, or its event would be missed. The function refers to the
    // local isWhole, so the guard must remove it before this method returns.
    EventManager::registerEventFunction(events::PROJECT_LOADED, new EventManager::Function(noteOutcome), this, nullptr);
    const auto stopListening = qScopeGuard([this] { EventManager::unregisterAllEventFunctionsOf(this); });
    bool isKnown = false, isRefused = false;
    // The result of run() is not used, because the event tells more: whether all of the project
    // was loaded.
    run(std::unique_ptr<Command>(
        SimpleCommandInterpreter().interpretCommand(Load::commandFor(path), isKnown, isRefused)));
    zeb::gui::Viewer::getInstance()->cleanUpWindows();
    GridManager::getInstance()->removeSceneGrids();
    // The user is not to be asked whether he wants to save it.
    zeb::project::forgetChanges();
    return isWhole && !isAborted();
}

std::optional<GridClient::Job> GridClient::findJob(const Opening& opening)
{
    const Job job{_GlobalScene()->getSceneElement(opening.movingName),
                  _GlobalScene()->getSceneElement(opening.staticName), opening.grid};
    // Both names come from the sender and may match nothing. This has to precede the next check,
    // which works with both elements.
    if (!job.mover || !job.resting) {
        complain(job.mover ? QString("Static object %1 was not found.").arg(quote(opening.staticName))
                           : QString("Moving object %1 was not found.").arg(quote(opening.movingName)));
        return std::nullopt;
    }
    // An element cannot be tried against itself, so one name sent twice is refused too.
    if (job.mover == job.resting || !GridJob::canTry(job.mover, job.resting)) {
        complain("The elements of a remote job must be two models or groups");
        return std::nullopt;
    }
    return job;
}

void GridClient::tryPositions(const Job& job)
{
    // Locks nothing: whatever the user starts ends this first.
    const JobRun run(*this);
    if (!run)
        return;
    GridSearch::Hooks hooks;
    hooks.isStopped = [&run] { return run.isStopped(); };
    int answers = 0;
    // Reports the count at whichever return ends the job.
    const auto tell =
        qScopeGuard([&answers] { log(Debug, QString("%1 positions of a remote job tried").arg(answers)); });
    // Serves all positions, so that one costs little more than its placements.
    std::optional<GridSearch> search;
    if (!zeb::mesh::parallel::runUnlessStopped(hooks.isStopped, [&] { search.emplace(job.mover, job.resting); }))
        return;

    // At least 1, since it is a divisor and the grid may have no positions. Has to be read before
    // the next line empties them.
    const double total = std::max<std::size_t>(job.grid->getPositions().size(), 1);
    job.grid->setPositions({});
    mp_Socket->setSilenceLimit(LongestPause);
    mp_Socket->setTimeLimit(-1);
    while (const std::optional<protocol::Task> task = receiveTask()) {
        // With 200 positions and 150 remaining this gives 25 percent. The number remaining comes
        // from the sender, so the clamp keeps 250 of 200 at 0.
        updateProcessed(int(std::clamp((total - task->remaining) / total, 0., 1.) * 100));
        updateText(QObject::tr("Executing local job"));
        // Each position gets its own copy with just that one entry; the received grid stays an
        // empty pattern for the next.
        const auto grid = std::make_shared<Grid>(*job.grid);
        grid->setPositions({task->position});
        const QByteArray answer = createAnswer(GridJob(job.mover, job.resting, grid), *search, hooks);
        if (answer.isNull())
            return;
        updateText(QObject::tr("Sending result"));
        if (!mp_Socket->send(protocol::Result, answer, m_Abort))
            return;
        ++answers;
    }
}

/// None at the end of the job.
std::optional<protocol::Task> GridClient::receiveTask()
{
    updateText(QObject::tr("Waiting for remote data"));
    QString name, text;
    unsigned int length = 0;
    // A farewell and a failure both end the loop of tryPositions(), but only the failure is
    // reported, by hasCome().
    if (!hasCome(mp_Socket->receiveCommand(name, length, m_Abort)) || name == protocol::Bye)
        return std::nullopt;
    // The announced length is checked before any of the data is read.
    if (name != protocol::Point || length > protocol::LongestTask) {
        complain("Invalid command received!");
        return std::nullopt;
    }
    if (!hasCome(mp_Socket->receiveData(text, length, m_Abort)))
        return std::nullopt;
    const std::optional<protocol::Task> task = protocol::readTask(text);
    if (!task)
        complain("Invalid points received!");
    return task;
}

bool GridClient::run(std::unique_ptr<Command> step)
{
    Future* const future = step->getFuture();
    future->setWait(true, 16);
    Overseer::getCommandProcessor()->processCommand(step.get(), Own);
    // Waits in slices, so that an abort of this command or the end of the program is noticed while
    // the step is at work.
    while (!future->getState() && !isAborted() && !WaitPoint::isShutDown())
        WaitPoint::waitFor([&] { return future->getState() || isAborted(); }, WaitSlice);
    if (isAborted())
        step->abort();
    // Even an aborted step is waited for: it runs from a bare pointer, and the unique pointer
    // would otherwise delete it while it is still in use.
    future->wait();
    const unsigned int state = future->getState();
    // The program has stopped, and the step may still be at work on its thread.
    if (!state)
        static_cast<void>(step.release());
    return state == Future::Finished;
}

bool GridClient::isSenderThere()
{
    // Does not wait, but lets the socket notice a closed connection; the state alone would be the
    // last one known.
    mp_Socket->waitForReadyRead(0);
    return mp_Socket->state() == Socket::ConnectedState;
}

bool GridClient::hasCome(bool isReceived) const
{
    if (!isReceived && !isAborted())
        complain("The sender of a remote job is given up: " + mp_Socket->errorString());
    return isReceived;
}

} // namespace zeb::commands::indentation
