#include "module_indentation/commands/gridclient.h"

#include "kernel/io/temporaryfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/commandturns.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/waitpoint.h"
#include "module_collision/handler.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/gui/scenequestion.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/remote/projectcheck.h"
#include "module_indentation/search/gridsearch.h"
#include "module_project/commands/clearscene.h"
#include "module_project/commands/load.h"
#include "module_project/commands/save.h"
#include "module_project/projectevents.h"
#include "module_project/projectfile.h"
#include "module_project/projectlock.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"
#include "network/zebsocket.h"

#include <QDir>
#include <QScopeGuard>
#include <QXmlStreamReader>

using namespace zeb::indentation;
using namespace zeb::main;
using zeb::commands::project::ClearScene;
using zeb::commands::project::Load;
using zeb::commands::project::Save;
using zeb::gui::indentation::SceneQuestion;
using zeb::io::network::Socket;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneLocker;

namespace zeb::commands::indentation {

namespace {

constexpr char Source[] = "commands/gridclient";
constexpr zeb::log::Warner warn(Source);
enum Level { Information = 3000, Debug = 4000 };

/// How long a sender may be silent before it has sent its job, in milliseconds.
constexpr int LongestSilence = 10000;
constexpr int WaitSlice = 100;
/// Of a sender whom nobody has let in yet, in bytes.
constexpr unsigned int LongestUuid = 1024;
/// While this command itself changes the scene.
constexpr std::int64_t OwnChange = -1;

void log(Level level, const QString& text)
{
    zeb::log::Logger::log(level, Source, __LINE__, "execute", nullptr, "%s", qPrintable(text));
}

/// The program's readiness to serve; one client has it at a time.
class Readiness
{
public:
    /// None while the program works for its own user, or serves another one.
    explicit Readiness(const Command& client)
        : m_IsOurs(!m_IsTaken.exchange(true))
    {
        if (m_IsOurs && (isSceneInUse() || isScriptRunning(client)))
            release();
    }
    ~Readiness()
    {
        if (m_IsOurs)
            release();
    }
    Readiness(const Readiness&) = delete;
    Readiness& operator=(const Readiness&) = delete;

    explicit operator bool() const { return m_IsOurs; }

private:
    static bool isSceneInUse() { return _GlobalScene()->isTransformLocked() || _GlobalScene()->isStructureLocked(); }

    static bool isScriptRunning(const Command& client)
    {
        CommandTurns* const turns = ModuleManager::getCommand("executescript")->getTurns();
        if (!turns->tryBegin(&client))
            return true;
        turns->end(&client);
        return false;
    }

    void release()
    {
        m_IsOurs = false;
        m_IsTaken = false;
    }

    static inline std::atomic<bool> m_IsTaken{false};
    bool m_IsOurs;
};

bool saveCopy(const QString& file)
{
    const std::unique_ptr<Save> save(new Save(file, true));
    save->getFuture()->setWait(true, 16);
    Overseer::getCommandProcessor()->processCommand(save.get(), Command::Inline);
    save->getFuture()->wait();
    return save->getFuture()->getState() == Future::Finished;
}

/// Not every change marks the project as changed.
bool hasUserWork()
{
    return !_GlobalScene()->isClean() || zeb::project::hasUnsavedChanges();
}

void clearScene()
{
    Overseer::getCommandProcessor()->processCommand(new ClearScene(false), Command::Inline);
}

} // namespace

GridClient::GridClient(Socket* socket)
    : Command(new CommandDescriptor("Handles the client connection", "gridclient"))
    , mp_Socket(socket)
    , m_Generation(OwnChange)
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    m_ThreadObjects.push_back(socket);
}

GridClient::~GridClient() = default;

void GridClient::execute()
{
    // On the thread that the socket lives on. The sender may come back at once, so it is the last thing.
    const auto hangUp = qScopeGuard([this] { mp_Socket.reset(); });
    updateProcessed(-1);
    log(Information, "Incoming connection from: " + mp_Socket->peerAddress().toString());
    const Readiness readiness(*this);
    if (!readiness)
        return log(Debug, "A job is currentlly processed.");

    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM | SceneLocker::LOCK_STRUCTURE);
    m_Generation = GridManager::getInstance()->getGeneration();
    listen(this, events::GRIDJOB_DONE, &GridClient::jobsChanged);
    listen(this, events::PROJECT_LOADED, &GridClient::projectLoaded);
    const auto stopListening = qScopeGuard([this] { EventManager::unregisterAllEventFunctionsOf(this); });
    serve();
}

void GridClient::serve()
{
    mp_Socket->setSilenceLimit(LongestSilence);
    if (!isWelcome())
        return;
    {
        zeb::io::TemporaryFile project(QDir::tempPath() + "/zeb_tmp_XXXXXX" + zeb::project::TemporarySuffix);
        if (!project.open())
            return warn(project.errorString());
        if (!receiveProject(project) || !loadProject(project.fileName()))
            return;
    }
    const auto atEnd = qScopeGuard([this] { leaveScene(); });
    if (!m_IsLoadedWhole)
        return warn("The project of a remote job was not loaded whole");
    if (const std::optional<Job> job = receiveJob())
        tryPositions(*job);
}

bool GridClient::isWelcome()
{
    const QByteArray expected = protocol::writeVersion();
    QByteArray version;
    QString uuid;
    if (!mp_Socket->receiveFixed(protocol::GridJob, expected.size(), version, m_Abort)) {
        warnOfConnection();
        return false;
    }
    if (version != expected) {
        warn("Invalid magic/version received!");
        return false;
    }
    QString name;
    unsigned int length = 0;
    if (!mp_Socket->receiveCommand(name, length, m_Abort) || name != protocol::Uuid || length > LongestUuid ||
        !mp_Socket->receiveData(uuid, length, m_Abort)) {
        warnOfConnection();
        return false;
    }
    const bool isOther = uuid != GridManager::getInstance()->getUuid();
    if (!isOther)
        log(Debug, "Sending and receiving on the same instance is not supported.");
    return isOther;
}

bool GridClient::receiveProject(zeb::io::TemporaryFile& file)
{
    std::optional<SceneQuestion> question;
    if (hasUserWork())
        question.emplace(*this);
    // Received while the user thinks about it: otherwise a sender that has gone would not be noticed.
    if (!receiveFile(file))
        return false;
    if (!isSceneOnly(file.fileName())) {
        warn("The project of a remote job is damaged, or holds more than a scene");
        return false;
    }
    if (!question) {
        // He may have begun to write a report since.
        const bool mayGo = !hasUserWork();
        if (!mayGo)
            warn("Scene is not clean, ignoring remote job!");
        return mayGo;
    }
    while (!question->getAnswer()) {
        if (isAborted() || (!question->isBeingAnswered() && !isSenderThere()))
            return false;
        WaitPoint::waitFor([this] { return isAborted(); }, WaitSlice);
    }
    const QString copy = question->getAnswer()->file;
    const bool mayGo = copy.isEmpty() || saveCopy(copy);
    if (!mayGo)
        warn("Scene is not clean, ignoring remote job!");
    return mayGo && isSenderThere();
}

bool GridClient::receiveFile(zeb::io::TemporaryFile& file)
{
    updateText(QObject::tr("Receiving project"));
    const auto progress =
        QObject::connect(mp_Socket.get(), &Socket::progress, [this](int percent) { updateProcessed(percent); });
    const bool isReceived = mp_Socket->receive(protocol::ProjectFile, &file, m_Abort);
    QObject::disconnect(progress);
    updateProcessed(-1);
    if (!isReceived)
        warnOfConnection();
    else if (!file.flush())
        warn(file.errorString());
    else
        return true;
    return false;
}

/// False when the scene is still the user's. All in one, so that no project of his comes between the decision and the
/// load.
bool GridClient::loadProject(const QString& path)
{
    updateText(QObject::tr("Loading project"));
    CommandTurns* const turns = ModuleManager::getCommand(Load::CommandName)->getTurns();
    if (!turns->tryBegin(this))
        return false;
    const auto endTurn = qScopeGuard([this, turns] { turns->end(this); });
    const Activity::Scope holding(Activity::Lock, this);
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    const zeb::project::ProjectLock lock;
    if (isAborted() || !isSceneOurs())
        return false;
    m_Generation = OwnChange;
    clearScene();
    Overseer::executeCommand(Load::commandFor(path), Inline, false);
    zeb::gui::Viewer::getInstance()->cleanUpWindows();
    GridManager::getInstance()->removeSceneGrids();
    zeb::project::forgetChanges();
    m_Generation = GridManager::getInstance()->getGeneration();
    return true;
}

std::optional<GridClient::Job> GridClient::receiveJob()
{
    updateText(QObject::tr("Receiving element names"));
    Job job;
    job.mover = receiveElement(protocol::MovingName, "Moving object '%1' was not found.");
    job.resting = job.mover ? receiveElement(protocol::StaticName, "Static object '%1' was not found.") : nullptr;
    if (!job.resting)
        return std::nullopt;
    zeb::collision::GroupBindingMap byModel, byUnit;
    zeb::collision::Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
    if (job.mover == job.resting || !byUnit.count(job.mover) || !byUnit.count(job.resting)) {
        warn("The elements of a remote job must be two models or groups");
        return std::nullopt;
    }
    updateText(QObject::tr("Receiving grid"));
    job.grid = receiveGrid();
    return job.grid ? std::make_optional(job) : std::nullopt;
}

ElementHandle GridClient::receiveElement(const QString& message, const QString& complaint)
{
    QString name;
    if (!mp_Socket->receiveValidCommand(message, name, m_Abort)) {
        warnOfConnection();
        return nullptr;
    }
    const ElementHandle element = _GlobalScene()->getSceneElement(name);
    if (!element)
        warn(complaint.arg(name));
    return element;
}

std::shared_ptr<Grid> GridClient::receiveGrid()
{
    QByteArray text;
    if (!mp_Socket->receiveValidCommand(protocol::Grid, text, m_Abort)) {
        warnOfConnection();
        return nullptr;
    }
    std::shared_ptr<Grid> grid;
    QXmlStreamReader reader(text);
    while (!grid && !reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == QLatin1String("grid"))
            grid = Grid::load(&reader);
    if (reader.hasError())
        warn(reader.errorString());
    if (!grid)
        warn("Could not load grid!");
    return grid;
}

void GridClient::tryPositions(const Job& job)
{
    JobRun run(*this);
    if (!run || isSceneForeign())
        return;
    const auto atEnd = qScopeGuard([this] {
        // Whoever has stopped the run is about to change the scene, and so makes it his.
        m_IsTakenOver = isAborted() && CalculationBarrier::isAnyStanding();
        if (!m_IsTakenOver)
            m_Barrier.emplace(CalculationBarrier::Await);
    });
    run.lock();
    // Serves all positions, so that one costs little more than its placements.
    const GridSearch search(job.mover);
    std::atomic<bool> isSenderGone{false};
    GridSearch::Hooks hooks;
    hooks.isStopped = [&] { return isSenderGone || run.isStopped(); };
    hooks.paused = [&](double) {
        isSenderGone = !isSenderThere();
        run.letOthersStore();
    };

    const double total = std::max<std::size_t>(job.grid->getPositions().size(), 1);
    job.grid->setPositions({});
    mp_Socket->setSilenceLimit(0);
    int answers = 0;
    const auto tell =
        qScopeGuard([&answers] { log(Debug, QString("%1 positions of a remote job tried").arg(answers)); });
    while (const std::optional<protocol::Task> task = receiveTask()) {
        updateProcessed(int(std::clamp((total - task->remaining) / total, 0., 1.) * 100));
        updateText(QObject::tr("Executing local job"));
        const auto grid = std::make_shared<Grid>(*job.grid);
        grid->setPositions({task->position});
        PositionQueue queue(1);
        Findings findings;
        search.run(grid, queue, findings, hooks);
        if (hooks.isStopped())
            return;
        GridJob answer(job.mover, job.resting, grid);
        answer.setResults(search.createResults(grid, findings));
        const QByteArray result = protocol::writeElement([&](QXmlStreamWriter* writer) { answer.save(writer); });
        updateText(QObject::tr("Sending result"));
        if (result.isNull() || !mp_Socket->send(protocol::Result, result, m_Abort))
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
    if (!mp_Socket->receiveCommand(name, length, m_Abort)) {
        warnOfConnection();
        return std::nullopt;
    }
    if (name == protocol::Bye)
        return std::nullopt;
    if (name != protocol::Point) {
        warn("Invalid command received!");
        return std::nullopt;
    }
    if (!mp_Socket->receiveData(text, length, m_Abort)) {
        warnOfConnection();
        return std::nullopt;
    }
    const std::optional<protocol::Task> task = protocol::readTask(text);
    if (!task)
        warn("Invalid points received!");
    return task;
}

void GridClient::leaveScene()
{
    {
        const CalculationBarrier barrier(CalculationBarrier::Stop);
        const zeb::project::ProjectLock lock;
        // A report that the user has written meanwhile would go with the scene.
        if (isSceneOurs() && !zeb::project::hasUnsavedChanges()) {
            m_Generation = OwnChange;
            clearScene();
        }
    }
    m_Barrier.reset();
}

bool GridClient::isSenderThere()
{
    mp_Socket->waitForReadyRead(0);
    return mp_Socket->state() == Socket::ConnectedState;
}

bool GridClient::isSceneForeign() const
{
    return m_Generation != OwnChange && m_Generation != GridManager::getInstance()->getGeneration();
}

/// Waits for a change that has begun, such as a large model that is being added.
bool GridClient::isSceneOurs() const
{
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
    return !m_IsTakenOver && !isSceneForeign();
}

void GridClient::projectLoaded(const Event* event)
{
    m_IsLoadedWhole = m_Generation == OwnChange && !dynamic_cast<const events::PartlyLoadedEvent*>(event);
}

void GridClient::jobsChanged(const Event*)
{
    if (isSceneForeign())
        abort();
}

void GridClient::warnOfConnection() const
{
    if (!isAborted())
        warn("The sender of a remote job is given up: " + mp_Socket->errorString());
}

} // namespace zeb::commands::indentation
