#include "kernel/main/running/commandprocessor.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/commandturns.h"
#include "kernel/main/command/future.h"
#include "kernel/main/parameter/argumentmatch.h"
#include "kernel/main/running/calculationevents.h"
#include "kernel/main/running/commandrun.h"
#include "kernel/main/running/commandthreads.h"
#include "kernel/main/running/gueststay.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/running/programend.h"
#include "kernel/main/running/stateplace.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/window/commandrows.h"
#include "kernel/main/window/consoleview.h"
#include "kernel/util/zpointer.h"

#include <QScopeGuard>

#include <map>

namespace zeb::main {

namespace {

/// How often a stopping program looks for new commands to abort.
constexpr int AbortInterval = 20;

std::atomic<bool> g_IsEnding{false};

/// Objects can only be pushed away from the thread they live in, and only be pulled from none.
void pushToNoThread(const std::list<QObject*>& objects)
{
    for (QObject* object : objects)
        object->moveToThread(nullptr);
}

void pullToThisThread(const std::list<QObject*>& objects)
{
    for (QObject* object : objects)
        object->moveToThread(QThread::currentThread());
}

/// A move or an undo that was asked for during a calculation comes after what was to be stored at its end.
void awaitStatePlaces(const Command& command, const std::function<bool()>& isNext)
{
    WaitPoint::waitFor([&] { return command.isAborted() || isCalculating() || isNext(); });
}

bool isGuest(const Command& command)
{
    return dynamic_cast<const GuestCommand*>(&command);
}

const Command& doerOf(const Command& command)
{
    const auto* const run = dynamic_cast<const CommandRun*>(&command);
    return run ? *run->getTarget() : command;
}

bool isRecordable(const Command& command)
{
    return !command.isInternal() && !dynamic_cast<const Unrecorded*>(&doerOf(command));
}

/// To be called in a catch block.
void logFailure(const Command& command, int level)
{
    zeb::log::Logger::log(level, "Command '%s' failed: %s", qPrintable(command.getName()),
                          qPrintable(zeb::Exception::describeCurrent()));
}

QString commandString(const Command& command)
{
    const auto* run = dynamic_cast<const CommandRun*>(&command);
    if (run && !run->getText().isEmpty())
        return run->getText();
    const Command& filled = doerOf(command);
    return writeCommandString(filled.getName(), filled.getSelectedParameterSet());
}

} // namespace

struct CommandProcessor::Private
{
    /// One run on its way to its thread and to its end.
    struct Run
    {
        Command* command;
        int mode;
        Activity::Handle starter;
        /// Its place among the runs that the end of the program waits for; 0 for steps of another run.
        quint64 number = 0;
        /// The number of its line in the macro; 0 for none.
        quint64 line = 0;
    };

    struct RunningCommand
    {
        const Command* command;
        std::shared_ptr<CommandProgress> progress;
        bool mustFinish;
        bool isInternal;
        bool isOfUser;
        bool isAborted = false;
    };

    void start(Command* command, int mode, bool record);
    bool admit(Run& run);
    void dispatch(const Run& run);
    void runOnOwnThread(const Run& run);
    void runOnApplicationThread(const Run& run);
    void execute(const Run& run);
    Future::State executeGuarded(Command& command);
    void announce(const Run& run, Future::State state);
    void letGo(const Run& run);
    void refuse(const Run& run);
    void abortAll();

    MacroRecorder recorder;
    CommandThreads threads;

    // Guarded by the mutex of the wait points.
    std::map<quint64, RunningCommand> running;
    quint64 lastNumber = 0;
    bool isStopping = false;
};

CommandProcessor::CommandProcessor()
    : mp_Private(new Private)
{
}

/// Commands that the end of the program does not wait for may still be running: what they use stays.
CommandProcessor::~CommandProcessor()
{
    if (!mp_Private->threads.waitForAll())
        static_cast<void>(mp_Private.release());
}

void CommandProcessor::processCommand(Command* command, int mode, bool record)
{
    mp_Private->start(command->getTurns() ? new CommandRun(command) : command, mode, record);
}

bool CommandProcessor::fillAndProcess(Command* command, int mode, bool record, const std::function<bool()>& fill)
{
    auto run = std::make_unique<CommandRun>(command);
    if (!command->getTurns()->tryBegin(run.get())) {
        zeb::log::warn(QString("'%1' is still running").arg(command->getName()));
        return false;
    }
    {
        // The run may have to stand in line behind one that needs the turn, so it does not keep it.
        const auto endTurn = qScopeGuard([&] { command->getTurns()->end(run.get()); });
        if (!fill())
            return false;
        run->keepValues();
    }
    mp_Private->start(run.release(), mode, record);
    return true;
}

void CommandProcessor::installThreadPool(const QString& name, int threads)
{
    mp_Private->threads.installPool(name, threads);
}

void CommandProcessor::registerCommandForPool(const QString& commandName, const QString& poolName)
{
    mp_Private->threads.assignPool(commandName, poolName);
}

QThreadPool* CommandProcessor::getInstalledThreadPool(const QString& name)
{
    return mp_Private->threads.getPool(name);
}

bool CommandProcessor::isRecording() const
{
    return mp_Private->recorder.isRecording();
}

MacroRecorder* CommandProcessor::getMacroRecorder()
{
    return &mp_Private->recorder;
}

void CommandProcessor::refuseNewCommands()
{
    g_IsEnding = true;
    WaitPoint::change([this] { mp_Private->isStopping = true; });
}

bool isProgramEnding()
{
    return g_IsEnding;
}

void CommandProcessor::shutDown()
{
    refuseNewCommands();
    const auto isOver = [this] {
        return std::all_of(mp_Private->running.begin(), mp_Private->running.end(),
                           [](const auto& entry) { return entry.second.isInternal; });
    };
    do
        mp_Private->abortAll();
    while (!WaitPoint::waitFor(isOver, AbortInterval) && !WaitPoint::isShutDown());
}

void CommandProcessor::Private::start(Command* command, int mode, bool record)
{
    command->getFuture()->begin();
    // A run of a registered command is new, and may have been aborted already.
    if (const auto* ofRegistered = dynamic_cast<const CommandRun*>(command))
        ofRegistered->getTarget()->getFuture()->begin();
    else
        command->m_Abort = false;

    Run run{command, mode, Activity::current()};
    if (!admit(run)) {
        zeb::log::inform(QString("'%1' does not start, since the program ends").arg(command->getName()));
        refuse(run);
        return;
    }
    if (record && recorder.isRecording() && isRecordable(*command))
        run.line = recorder.add(commandString(*command));
    if (mode != Command::Inline)
        pushToNoThread(command->m_ThreadObjects);
    dispatch(run);
}

/// Whether the run may start, which it may not while the program ends. What others wait for is
/// excepted: steps of a calculation, and everything that belongs to a command that must finish.
bool CommandProcessor::Private::admit(Run& run)
{
    const bool isInside = Activity::isInsideCommand();
    if (isInside && run.mode == Command::Inline)
        return true;

    bool isAdmitted = false;
    WaitPoint::change([&] {
        const bool belongsToOneThatMustFinish =
            isInside && std::any_of(running.begin(), running.end(), [](const auto& entry) {
                return entry.second.mustFinish && Activity::isInside(Activity::CommandRun, entry.second.command);
            });
        const bool mustFinish = belongsToOneThatMustFinish || run.command->mustFinish();
        isAdmitted = !isStopping || run.mode == Command::Inline || (isInside && mustFinish);
        if (!isAdmitted)
            return;
        run.number = ++lastNumber;
        const bool isInternal = run.command->isInternal();
        const bool isOfUser = !isInternal && !isGuest(*run.command);
        running[run.number] = {run.command, run.command->getProgress(), mustFinish, isInternal, isOfUser};
        if (isOfUser)
            GuestStay::userRunBegins();
    });
    return isAdmitted;
}

void CommandProcessor::Private::dispatch(const Run& run)
{
    switch (run.mode) {
    case Command::Application:
        return runOnApplicationThread(run);
    case Command::Inline:
        return execute(run);
    case Command::Ordered:
        if (Activity::isInsideCommand())
            break;
        return threads.startOrdered([this, run, isNext = StatePlace::makeCondition()] {
            awaitStatePlaces(*run.command, isNext);
            execute(run);
        });
    case Command::Pool:
        if (threads.startInPool(run.command->getName(), [this, run] { execute(run); }))
            return;
        break;
    }
    runOnOwnThread(run);
}

void CommandProcessor::Private::runOnOwnThread(const Run& run)
{
    if (auto* ofRegistered = dynamic_cast<CommandRun*>(run.command))
        ofRegistered->queueForTurn();
    if (!threads.startOwn([this, run] { execute(run); }))
        refuse(run);
}

void CommandProcessor::Private::runOnApplicationThread(const Run& run)
{
    bool hasRun = false;
    zeb::util::runOnApplicationThread([&] {
        hasRun = true;
        execute(run);
    });
    // The program has ended, and the application thread takes no more work.
    if (!hasRun)
        refuse(run);
}

void CommandProcessor::Private::execute(const Run& run)
{
    Command& command = *run.command;
    const Activity::Adoption adoption(run.starter);
    {
        const Activity::Scope scope(Activity::CommandRun, &command);
        const MacroRecorder::Run recorded(recorder, run.line);
        pullToThisThread(command.m_ThreadObjects);
        if (run.mode != Command::Inline && !command.isInternal() && !isGuest(command))
            CommandRows::add(command.getProgress());
        GuestStay::makeWayFor(command);
        const Future::State state = executeGuarded(command);
        if (state != Future::Finished && MacroRecorder::Run::leaveOut() && state == Future::Aborted)
            ConsoleView::append(QObject::tr("'%1' was stopped, so the macro has no line for it").arg(command.getName()),
                                ConsoleView::Warning);
        announce(run, state);
    }
    letGo(run);
}

Future::State CommandProcessor::Private::executeGuarded(Command& command)
{
    try {
        // A run that was stopped before still has to leave the line in which it waits for its turn.
        if (!command.isAborted() || dynamic_cast<const CommandRun*>(&command))
            command.execute();
        return command.isAborted() ? Future::Aborted : Future::Finished;
    } catch (const zeb::Exception& exception) {
        // It has logged its message itself.
        logFailure(command, exception.getMessage().isEmpty() ? 1000 : 3000);
    } catch (...) {
        logFailure(command, 1000);
    }
    return Future::Failed;
}

void CommandProcessor::Private::announce(const Run& run, Future::State state)
{
    run.command->getFuture()->announce(state);
    if (const auto* ofRegistered = dynamic_cast<const CommandRun*>(run.command))
        ofRegistered->getTarget()->getFuture()->announce(state);
}

void CommandProcessor::Private::letGo(const Run& run)
{
    // Before this function is over the command may be deleted by the thread that waits, and a registered one
    // by the end of the program: their futures must last.
    using FutureHandle = zeb::util::ZPointer<Future>;
    const FutureHandle future(run.command->getFuture());
    const auto* ofRegistered = dynamic_cast<const CommandRun*>(run.command);
    const FutureHandle ofTarget(ofRegistered ? ofRegistered->getTarget()->getFuture() : nullptr);

    if (run.mode != Command::Inline)
        CommandRows::remove(run.command->getProgress().get());
    run.command->getProgress()->release();
    if (!future->m_CommandIsWaiters)
        delete run.command;
    if (run.number)
        WaitPoint::change([&] {
            if (running.extract(run.number).mapped().isOfUser)
                GuestStay::userRunEnds();
        });
    if (ofTarget)
        ofTarget->letGo();
    future->letGo();
}

void CommandProcessor::Private::refuse(const Run& run)
{
    recorder.takeBack(run.line);
    announce(run, Future::Failed);
    letGo(run);
}

/// Each run once: overriders of abort() need not expect more.
void CommandProcessor::Private::abortAll()
{
    std::vector<std::shared_ptr<CommandProgress>> unaborted;
    WaitPoint::change([&] {
        for (auto& [number, command] : running)
            if (!command.mustFinish && !command.isInternal && !std::exchange(command.isAborted, true))
                unaborted.push_back(command.progress);
    });
    for (const auto& progress : unaborted)
        progress->abort();
}

} // namespace zeb::main
