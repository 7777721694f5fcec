/*
 * Runs commands through the shared processor and checks on which thread their work goes on, when
 * they take turns, how they end, who deletes them and what a macro recorder keeps of them. The
 * tests give a TestCommand a lambda as its work, start it with processCommand() or as a string
 * through Overseer, and block on a Countdown or on the command's future until it is over. The
 * lambdas refer to locals of their test, so a test has to see its runs through before it returns.
 */
#include "kernel/events/eventhandler.h"
#include "kernel/exception.h"
#include "kernel/log/logger.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/running/simplecommandinterpreter.h"
#include "kernel/main/running/stateplace.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/tests/host.h"
#include "kernel/tests/threads.h"
#include "kernel/util/zpointer.h"

#include <gmock/gmock.h>

using namespace zeb::main;
using testing::ElementsAre;

namespace {

/// The ends that a future has announced.
struct Ends : zeb::util::ZObserver
{
    void update(void* data, void*) override { states.push_back(*static_cast<unsigned int*>(data)); }
    std::vector<unsigned int> states;
};

CommandProcessor& processor()
{
    return *Overseer::getCommandProcessor();
}

/// Starts an object of its own and returns after its end.
void runAndWait(TestCommand::Work work, int mode)
{
    TestCommand command("helper", Command::Own, std::move(work));
    // Announces the wait before the start. A command without this mark is deleted by the processor
    // after its end, as BelongToTheProcessorOrToTheWaiter checks, and this one lives on the stack;
    // the wait() below keeps it there until its end.
    command.getFuture()->setWait(true, 16);
    processor().processCommand(&command, mode);
    command.getFuture()->wait();
}

/// Counts up to a number that others wait for.
class Countdown
{
public:
    explicit Countdown(int count)
        : m_Left(count)
    {
    }
    void count()
    {
        // m_Left has neither a lock nor an atomic type: it is changed inside WaitPoint::change()
        // and read inside waitFor(), and a new access has to do the same.
        WaitPoint::change([this] { --m_Left; });
    }
    void wait()
    {
        WaitPoint::waitFor([this] { return m_Left <= 0; });
    }
    // Forms a barrier: with a Countdown of 3, the first two callers stay in wait() until the third
    // has counted. Getting past it shows that the three were under way at the same time.
    void countAndWait()
    {
        count();
        wait();
    }

private:
    int m_Left;
};

struct StateTest : TestCommand, StateCommand
{
    using TestCommand::TestCommand;
};

} // namespace

TEST(Commands, RunOnTheThreadOfTheirMode)
{
    const QThread* const application = Overseer::getApplicationThread();
    const QThread* ordered = nullptr;
    runAndWait([&](TestCommand&) { ordered = QThread::currentThread(); }, Command::Ordered);
    EXPECT_NE(ordered, application);
    runAndWait([&](TestCommand&) { EXPECT_EQ(QThread::currentThread(), ordered); }, Command::Ordered);
    runAndWait([&](TestCommand&) { EXPECT_EQ(QThread::currentThread(), application); }, Command::Inline);
    runAndWait(
        [&](TestCommand&) {
            const QThread* const own = QThread::currentThread();
            EXPECT_NE(own, application);
            EXPECT_NE(own, ordered);
            // The application thread stands in the outer runAndWait() at this moment, so its wait
            // on the future has to serve work for mode Application, or neither side would go on.
            runAndWait([&](TestCommand&) { EXPECT_EQ(QThread::currentThread(), application); }, Command::Application);
            runAndWait([&](TestCommand&) { EXPECT_EQ(QThread::currentThread(), own); }, Command::Inline);
            runAndWait([&](TestCommand&) { EXPECT_NE(QThread::currentThread(), own); }, Command::Pool);
        },
        Command::Own);
}

TEST(Commands, RunAtOnceOnCopiesThatStopOneByOne)
{
    struct Copied : TestCommand
    {
        explicit Copied(const Work& work)
            : TestCommand("copied", Own, work)
        {
            m_RunsOnCopies = true;
            withSet(3, {parameter<QString>()});
        }
        Command* clone() const override { return new Copied(work); }
    };
    Countdown started(2);
    std::map<QString, TestCommand*> copies;
    const TestCommand& registered = registerCommand(new Copied([&](TestCommand& copy) {
        // Both runs write to the map from threads of their own, hence the change(). Counting
        // afterwards means that both entries are there once started lets the test go on.
        WaitPoint::change([&] { copies[copy.getText()] = &copy; });
        started.count();
        WaitPoint::waitFor([&] { return copy.isAborted(); });
    }));

    std::vector<std::unique_ptr<Command>> runs;
    for (const char* text : {"copied(a)", "copied(b)"}) {
        bool known = false, refused = false;
        runs.emplace_back(SimpleCommandInterpreter().interpretCommand(text, known, refused));
        runs.back()->getFuture()->setWait(true, 16);
        processor().processCommand(runs.back().get(), Command::Own);
    }
    started.wait();
    ASSERT_EQ(copies.size(), 2u);
    EXPECT_NE(copies["a"], &registered);

    runs[0]->abort();
    runs[0]->getFuture()->wait();
    EXPECT_FALSE(copies["b"]->isAborted());
    runs[1]->abort();
    runs[1]->getFuture()->wait();
}

TEST(Commands, MayWaitForEachOther)
{
    static const unsigned long SAVING = zeb::events::EventHandler::addEvent("Test", "SAVING");
    // Releases the event at the end of the observed command and then deletes itself, so it has to
    // be attached to one future that informs it a single time.
    struct Release : zeb::util::ZObserver
    {
        explicit Release(const Event* event)
            : event(event)
        {
        }
        void update(void*, void*) override
        {
            event->release();
            delete this;
        }
        const Event* event;
    };

    int owner = 0;
    bool innermostRan = false;
    EventManager::registerEventFunction(
        SAVING, new EventManager::Function([&](const Event* event) {
            // The waits form a chain: the ordered command waits for the event, the event for the
            // end of the answer, the answer for a second ordered command. The thread for ordered
            // commands must take on that one while it waits, or the test hangs.
            auto* const answer = new TestCommand("answer", Command::Own, [&](TestCommand&) {
                runAndWait([&](TestCommand&) { innermostRan = true; }, Command::Ordered);
            });
            answer->getFuture()->attachObserver(new Release(event));
            processor().processCommand(answer, Command::Own);
            event->wait();
        }),
        &owner, nullptr);
    runAndWait(
        [](TestCommand&) {
            Event event(SAVING, nullptr, nullptr, true);
            EventManager::fireEvent(event);
            event.wait();
        },
        Command::Ordered);
    EXPECT_TRUE(innermostRan);
    EventManager::unregisterAllEventFunctionsOf(&owner);
}

TEST(Commands, BlockAsManyThreadsAsTheyLike)
{
    constexpr int Many = 40;
    // With 40 parties in the barrier, a lower limit on the threads for mode Own would keep the
    // started commands waiting for good. The second Countdown is needed because the first can
    // reach zero while some lambdas still have to use these locals.
    Countdown all(Many), ended(Many);
    for (int i = 0; i < Many; ++i)
        processor().processCommand(new TestCommand("blocking", Command::Own,
                                                   [&](TestCommand&) {
                                                       all.countAndWait();
                                                       ended.count();
                                                   }),
                                   Command::Own);
    ended.wait();

    processor().installThreadPool("Workers", 3);
    processor().registerCommandForPool("worker", "Workers");
    Countdown pool(3), poolEnded(3);
    for (int i = 0; i < 3; ++i)
        processor().processCommand(new TestCommand("worker", Command::Pool,
                                                   [&](TestCommand&) {
                                                       pool.countAndWait();
                                                       poolEnded.count();
                                                   }),
                                   Command::Pool);
    poolEnded.wait();
    EXPECT_EQ(processor().getInstalledThreadPool("Workers")->maxThreadCount(), 3);
    EXPECT_EQ(processor().getInstalledThreadPool("Others"), nullptr);
}

TEST(Commands, TakeTurnsWithTheirOwnArguments)
{
    Countdown ended(3);
    QStringList files;
    registerCommand(new TestCommand("load", Command::Own, [&](TestCommand& self) {
        const QString file = self.getText();
        // Leaves time for load(b) to be asked for while load(a) is at work; the text read before
        // the pause must still be there after it, and not be replaced by the waiting run's.
        QThread::msleep(5);
        EXPECT_EQ(self.getText(), file);
        files.append(file);
        ended.count();
    })).withSet(0, {parameter<QString>()});
    for (const char* file : {"a", "b", "c"})
        Overseer::executeNativeCommand(QString("load(%1)").arg(file));
    ended.wait();
    EXPECT_EQ(files, QStringList({"a", "b", "c"}));
}

TEST(Commands, LeaveTheLineWhenTheyAreStoppedBeforeTheyBegin)
{
    registerCommand(new TestCommand("hurried"));
    bool known = false, refused = false;
    const std::unique_ptr<Command> run(SimpleCommandInterpreter().interpretCommand("hurried", known, refused));
    run->getFuture()->setWait(true, 16);
    run->abort();
    processor().processCommand(run.get(), Command::Own);
    run->getFuture()->wait();
    EXPECT_EQ(run->getFuture()->getState(), unsigned(Future::Aborted));
    // Shows that the stopped run gave up its place: had it kept it, this one would wait behind it
    // without an end.
    EXPECT_TRUE(CommandStep().run("hurried"));
}

TEST(Commands, MayRunInsideThemselves)
{
    QStringList texts;
    registerCommand(new TestCommand("nested", Command::Own, [&](TestCommand& self) {
        // The inner run fills the same registered command with its own text while the outer one is
        // halfway. It can't wait for the outer run to end, as that is its caller, and after it the
        // outer text has to be back.
        if (self.getText() == "outer")
            Overseer::executeCommand("nested(inner)", Command::Inline, false);
        texts.append(self.getText());
    })).withSet(0, {parameter<QString>()});
    Overseer::executeCommand("nested(outer)", Command::Inline, false);
    EXPECT_EQ(texts, QStringList({"inner", "outer"}));
}

TEST(Commands, LetTheirOwnRunsInOnlyWhileTheyWaitForThem)
{
    Countdown ended(1);
    QStringList texts;
    registerCommand(new TestCommand("starting", Command::Own, [&](TestCommand& self) {
        if (self.getText() == "outer") {
            // The run that is waited for may go ahead, since outer couldn't end without it. The
            // one sent off next has to stay in line until outer is over, although the pause gives
            // it the chance to slip in.
            EXPECT_TRUE(CommandStep().run("starting(awaited)"));
            Overseer::executeNativeCommand("starting(later)");
            giveOthersTime();
        }
        texts.append(self.getText());
        if (texts.size() == 3)
            ended.count();
    })).withSet(0, {parameter<QString>()});
    Overseer::executeNativeCommand("starting(outer)");
    ended.wait();
    EXPECT_EQ(texts, QStringList({"awaited", "outer", "later"}));
}

TEST(Commands, StopARunOfTheirOwnThatTheyWaitFor)
{
    struct Script : TestCommand
    {
        using TestCommand::TestCommand;
        void abort() override
        {
            // Passes the stop on to the run that the step waits for, so that the outer script
            // isn't left waiting for an inner one that loops until its abort.
            Command::abort();
            step.abort();
        }
        CommandStep step;
    };
    Countdown begun(1), ended(1);
    auto* const script = new Script("script");
    script->work = [&, script](TestCommand& self) {
        if (self.getText() == "outer") {
            EXPECT_FALSE(script->step.run("script(inner)"));
            return ended.count();
        }
        begun.count();
        while (!self.isAborted())
            giveOthersTime();
    };
    registerCommand(script).withSet(0, {parameter<QString>()});
    Overseer::executeNativeCommand("script(outer)");
    begun.wait();
    script->getProgress()->abort();
    ended.wait();
}

TEST(Commands, KeepTheValuesOfAFormWhileTheyStandInLine)
{
    Countdown ended(2), isAccepted(1);
    QStringList texts;
    TestCommand& command = registerCommand(new TestCommand("queued", Command::Ordered, [&](TestCommand& self) {
        texts.append(self.getText());
        ended.count();
    }));
    command.withSet(0, {parameter<QString>()});

    // Occupies the thread for ordered commands until both runs of queued have been asked for.
    // Without it the string's run could be over before the form puts its values into the same
    // command.
    const auto calculate = [&](TestCommand&) { isAccepted.wait(); };
    processor().processCommand(new TestCommand("calculate", Command::Ordered, calculate), Command::Ordered);
    Overseer::executeNativeCommand("queued(string)");
    EXPECT_TRUE(
        processor().fillAndProcess(&command, Command::Ordered, true, [&] { return command.setParameters({"form"}); }));
    isAccepted.count();
    ended.wait();
    EXPECT_EQ(texts, QStringList({"string", "form"}));
}

TEST(Commands, StoreWhatACalculationKeepsWaitingInTheOrderOfAsking)
{
    Countdown isCalculating(1), ended(5);
    QStringList done;
    const auto addCommand = [&](TestCommand* command, std::optional<CalculationBarrier::Kind> kind) {
        command->work = [&, kind](TestCommand& self) {
            std::optional<CalculationBarrier> barrier;
            if (kind)
                barrier.emplace(*kind);
            giveOthersTime();
            if (self.getText() == "c") {
                EXPECT_TRUE(WaitPoint::waitFor([&] { return done.contains("moved"); }, 60000)) << "asked for before";
            }
            WaitPoint::change([&] { done << self.getText(); });
            ended.count();
        };
        registerCommand(command).withSet(0, {parameter<QString>()});
    };
    addCommand(new StateTest("keep"), CalculationBarrier::Await);
    addCommand(new StateTest("bringback"), CalculationBarrier::Stop);
    addCommand(new TestCommand("shift", Command::Ordered), std::nullopt);

    const auto calculate = [&](TestCommand& self) {
        // Keeps the turn until the lambda returns, after path is noted. Nothing in the test aborts
        // this run by hand: that is left to a barrier of kind Stop, for the loop has no other end.
        const CalculationTurn turn(self);
        isCalculating.count();
        while (!self.isAborted())
            giveOthersTime();
        WaitPoint::change([&] { done << "path"; });
    };
    auto* const path = new TestCommand("path", Command::Ordered, calculate);
    processor().processCommand(path, Command::Ordered);
    isCalculating.wait();
    for (const char* command : {"keep(a)", "keep(b)", "shift(moved)", "bringback(c)", "keep(d)"})
        Overseer::executeNativeCommand(command);
    {
        // The list is compared while this barrier stands and before ended.wait(), so its
        // constructor itself has to wait for the five runs asked for before it.
        const CalculationBarrier asOfClearing(CalculationBarrier::Stop);
        EXPECT_EQ(done, QStringList({"path", "a", "b", "moved", "c", "d"}));
    }
    ended.wait();
}

TEST(Commands, ThatStoreLetGoOnWhatTheyWaitFor)
{
    Countdown isCleared(1), isAsking(1), isAnswered(1), ended(2);
    // Takes its barrier inside a run of keepchanging, a state command that waits for clear. The
    // barrier must not wait for that run in return.
    registerCommand(new TestCommand("clear", Command::Own,
                                    [](TestCommand&) { const CalculationBarrier barrier(CalculationBarrier::Stop); }));
    registerCommand(new StateTest("keepchanging", Command::Own, [&](TestCommand&) {
        EXPECT_TRUE(CommandStep().run("clear")) << "a part of the run";
        isCleared.wait();
        ended.count();
    }));
    registerCommand(new StateTest("keepasking", Command::Own, [&](TestCommand&) {
        // While this stands, a barrier has to pass the run by: the answer is given after the
        // clearing at the end of the test, so a clearing that waited for keepasking would hang.
        const StatePlace::Question question;
        isAsking.count();
        isAnswered.wait();
        ended.count();
    }));
    {
        const CalculationBarrier clearing(CalculationBarrier::Stop);
        Overseer::executeNativeCommand("keepchanging");
        giveOthersTime();
        // keepchanging may be under way by now and can't end before isCleared, which is counted
        // after this block; a barrier inside another one must therefore not wait for it.
        const CalculationBarrier within(CalculationBarrier::Stop);
    }
    isCleared.count();
    Overseer::executeNativeCommand("keepasking");
    isAsking.wait();
    {
        const CalculationBarrier clearing(CalculationBarrier::Stop);
    }
    isAnswered.count();
    ended.wait();
}

TEST(Commands, EndWithOneState)
{
    TestCommand& command = registerCommand(new TestCommand("ending", Command::Own));
    std::atomic<int> errors = 0;
    zeb::log::Logger::setListener([&](int level, const char*, const QString&) { errors += level == 1000; });

    struct Case
    {
        const char* description;
        TestCommand::Work work;
        unsigned int state;
        int errors;
    };
    // One object goes through the cases in turn. Whatever is thrown ends in 0x40 with one entry in
    // the log, even a plain number; an abort ends in 0x20 without one. The last case depends on
    // following the abort: its run must not start as a stopped one.
    const Case cases[] = {
        {"normal", [](TestCommand&) {}, 0x08, 0},
        {"exception", [](TestCommand&) { throw zeb::Exception("Full"); }, 0x40, 1},
        {"exception without a message", [](TestCommand&) { throw zeb::Exception(); }, 0x40, 1},
        {"standard exception", [](TestCommand&) { throw std::out_of_range("far"); }, 0x40, 1},
        {"number", [](TestCommand&) { throw 1; }, 0x40, 1},
        {"abort", [](TestCommand& self) { self.abort(); }, 0x20, 0},
        {"the next one", [](TestCommand& self) { EXPECT_FALSE(self.isAborted()); }, 0x08, 0},
    };
    for (const Case& c : cases) {
        Ends ends;
        errors = 0;
        command.work = c.work;
        command.getFuture()->attachObserver(&ends);
        processor().processCommand(&command, Command::Own);
        command.getFuture()->wait();
        command.getFuture()->detachObserver(&ends);
        EXPECT_THAT(ends.states, ElementsAre(c.state)) << c.description;
        EXPECT_EQ(errors, c.errors) << c.description;
    }
    zeb::log::Logger::setListener({});
}

TEST(Commands, BelongToTheProcessorOrToTheWaiter)
{
    struct Counted : TestCommand
    {
        explicit Counted(int& deletions)
            : TestCommand("counted")
            , deletions(deletions)
        {
        }
        ~Counted() override { ++deletions; }
        int& deletions;
    };
    // Even after its shutdown a processor has to bring a command to an end, here with state 0x40,
    // and to keep the same rules on who deletes it; otherwise the waits below would hang.
    CommandProcessor stopped;
    stopped.shutDown();
    for (CommandProcessor* const any : {&processor(), &stopped}) {
        int deletions = 0;
        auto* const awaited = new Counted(deletions);
        awaited->getFuture()->setWait(true, 16);
        any->processCommand(awaited, Command::Own);
        awaited->getFuture()->wait();
        EXPECT_EQ(awaited->getFuture()->getState(), any == &stopped ? 0x40u : 0x08u);
        EXPECT_EQ(deletions, 0);
        delete awaited;

        auto* const left = new Counted(deletions);
        // No wait is announced for this command, so it is the processor's to delete. The handle
        // keeps the future beyond it, as the wait may begin when the command is already gone.
        const zeb::util::ZPointer<Future> future(left->getFuture());
        any->processCommand(left, Command::Own);
        future->wait();
        // One deletion by the test and one by the processor. The future must not announce the end
        // before the deletion, or this could still read 1.
        EXPECT_EQ(deletions, 2);
    }
}

TEST(Commands, RunFromStringsWhileTheirEntryIsDisabled)
{
    int runs = 0;
    TestCommand& command =
        registerCommand(new TestCommand("disabled", Command::Application, [&](TestCommand&) { ++runs; }));
    auto* const entry =
        new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, "Test", 0, "disabled", "Entry", nullptr);
    command.getCommandGUIDescriptors().push_back(entry);

    // Shuts off the entry but not the name: the first trigger() leaves runs at 0, the string makes
    // it 1, and after the command is enabled again a trigger makes it 2.
    command.disableCommand(true);
    entry->getQAction()->trigger();
    EXPECT_EQ(runs, 0);
    Overseer::executeNativeCommand("disabled");
    EXPECT_EQ(runs, 1);
    command.disableCommand(false);
    entry->getQAction()->trigger();
    EXPECT_EQ(runs, 2);
}

TEST(Commands, ChangeTheirEntriesWithoutWaiting)
{
    int runs = 0;
    TestCommand& command =
        registerCommand(new TestCommand("checkable", Command::Application, [&](TestCommand&) { ++runs; }));
    auto* const entry =
        new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, "Test", 0, "checkable", "Entry", nullptr);
    command.getCommandGUIDescriptors().push_back(entry);
    entry->getQAction()->setCheckable(true);

    // Held by the holder while it changes the entry, the console and the project's name. The
    // application thread then blocks on it without serving work, so a call among them that waited
    // for that thread would stop both.
    std::mutex scene;
    Countdown isLocked(1), ended(1);
    processor().processCommand(new TestCommand("holder", Command::Own,
                                               [&](TestCommand&) {
                                                   const std::lock_guard lock(scene);
                                                   isLocked.count();
                                                   entry->setChecked(true);
                                                   entry->setText("Changed");
                                                   command.disableCommand(true);
                                                   Overseer::getOutputConsole()->appendText("Changed");
                                                   Overseer::setProjectName("Changed");
                                                   ended.count();
                                               }),
                               Command::Own);
    isLocked.wait();
    {
        const std::lock_guard lock(scene);
        EXPECT_TRUE(entry->isChecked());
    }
    ended.wait();
    while (WorkerQueue::serve(0)) {
    }
    EXPECT_TRUE(entry->getQAction()->isChecked());
    EXPECT_EQ(entry->getQAction()->text(), "Changed");
    EXPECT_FALSE(entry->getQAction()->isEnabled());
    EXPECT_EQ(runs, 0);
}

TEST(Macros, RecordWhatTheUserStartsAndReplay)
{
    QStringList done;
    const TestCommand::Work note = [&](TestCommand& self) {
        WaitPoint::change([&] { done.append(self.getName() + " " + self.getText()); });
    };
    // Takes the moves out for comparison and leaves an empty list for the next round. They are
    // sorted, since inline and ordered moves may end in varying order. The count has to be met
    // exactly: with one move too many, the wait could hang.
    const auto takeMoves = [&](int count) {
        WaitPoint::waitFor([&] { return done.size() == count; });
        done.sort();
        return std::exchange(done, {});
    };
    registerCommand(new TestCommand("move", Command::Ordered, note))
        .withSet(0, {parameter<QString>(), parameter<double>()});
    struct Window : TestCommand, Unrecorded
    {
        using TestCommand::TestCommand;
    };
    registerCommand(new Window("window", Command::Inline));
    registerCommand(new TestCommand("refused", Command::Inline, [](TestCommand&) { refuse("no"); }));
    registerCommand(new TestCommand("stopped", Command::Inline, [](TestCommand& self) { self.abort(); }));
    registerCommand(new TestCommand("group", Command::Inline,
                                    [](TestCommand&) { Overseer::executeNativeCommand("move(inner,1)"); }));

    MacroRecorder* const recorder = processor().getMacroRecorder();
    recorder->start();
    // What is started from here up to stop() leaves three lines: group stands for the move inside
    // it, which its replay brings back, and the run with false as its last argument, the window
    // and the two unfinished commands leave none.
    Overseer::executeNativeCommand("move(Model 1,2)");
    Overseer::executeNativeCommand("group");
    Overseer::executeCommand("move(silent,1)", Command::Inline, false);
    Overseer::executeNativeCommand("window");
    for (const char* const unfinished : {"refused", "stopped"})
        Overseer::executeNativeCommand(unfinished);

    // The view moves elements with objects of its own.
    auto* const dragged = new TestCommand("move", Command::Ordered, note);
    dragged->withSet(0, {parameter<QString>(), parameter<double>()});
    // The quotes keep the comma inside the first argument. The run gets a,b without them, and the
    // recorded line is expected to carry them again.
    ASSERT_TRUE(dragged->setParameters({"\"a,b\"", "0.1"}));
    processor().processCommand(dragged, Command::Inline, true);
    recorder->stop();
    EXPECT_EQ(takeMoves(4), QStringList({"move Model 1", "move a,b", "move inner", "move silent"}));

    EXPECT_EQ(recorder->getLines(), QStringList({"move(Model 1,2)", "group", "move(\"a,b\",0.1)"}));
    // The replay brings three moves, not four: the silent one left no line.
    for (const QString& line : recorder->getLines())
        Overseer::executeNativeCommand(line);
    EXPECT_EQ(takeMoves(3), QStringList({"move Model 1", "move a,b", "move inner"}));
}
