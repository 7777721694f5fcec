/*
 * Runs a whole program through its life in a single test: it loads the module libraries, exchanges
 * an event and an exception with two of them, records a macro, and closes the window while
 * commands are running. The modules report through the journal, a property of the application
 * object that takeJournal() empties, so each comparison covers what happened since the last one.
 * The order matters: the endless commands must be running before the window closes, because the
 * end of the program has to stop them.
 */
#include "kernel/main/command/future.h"
#include "kernel/main/commandline.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/tests/modules/journal.h"
#include "kernel/tests/testcommand.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTemporaryFile>

#include <gtest/gtest.h>

using namespace zeb::main;

namespace {

/// Whether a module and this program know each other's events and exceptions.
void meet(const QString& module)
{
    QString greeting;
    // Only its address counts, as the key under which the function is registered and removed.
    int owner = 0;
    // The library has compiled its own Greeting and its own GREETING. The function is reached only
    // if both sides got the same event number, and the cast works only if both types count as one;
    // the catch below asks the same of Refusal.
    EventManager::registerEventFunction(GREETING, new EventManager::Function([&greeting](const Event* event) {
                                            if (const auto* derived = dynamic_cast<const Greeting*>(event))
                                                greeting = derived->text;
                                        }),
                                        &owner, nullptr);
    Command* const command = ModuleManager::getCommand("greet" + module);
    ASSERT_TRUE(command);
    try {
        command->execute();
        ADD_FAILURE() << "The module throws";
    } catch (const Refusal& refusal) {
        EXPECT_EQ(refusal.reason, module);
    }
    EXPECT_EQ(greeting, module);
    // The function refers to a local variable, so it must be gone before this returns.
    EventManager::unregisterAllEventFunctionsOf(&owner);
}

// Of the five commands only "work()" belongs in the macro: "early" and "late" run outside the
// recording, and "greetscene" throws.
QByteArray recordMacro()
{
    for (const char* name : {"early", "work", "late"})
        registerCommand(new TestCommand(name));
    const QTemporaryDir folder;
    // The space in the name checks that a path goes through the command string whole.
    QFile file(folder.filePath("my macro"));
    for (const QString& command : {QString("early"), QString("startmacro"), QString("greetscene"), QString("work()"),
                                   QString("stopmacro(%1)").arg(file.fileName()), QString("late")})
        Overseer::executeNativeCommand(command);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    return file.readAll();
}

/// Starts commands that need the application thread again and again, and never end by themselves.
void startEndlessCommands(std::atomic<int>& running)
{
    // Each round waits for the application thread. If that thread stopped serving such calls while
    // it waits for the commands to end, neither side could go on.
    const auto work = [&running](TestCommand& self) {
        ++running;
        while (!self.isAborted())
            zeb::util::runOnApplicationThread([] {});
        --running;
    };
    CommandProcessor* const processor = Overseer::getCommandProcessor();
    processor->installThreadPool("Endless", 2);
    processor->registerCommandForPool("endless", "Endless");
    // The pool has two threads, so both of its commands run at once and the count can reach four.
    for (const int mode : {Command::Ordered, Command::Own, Command::Pool, Command::Pool})
        processor->processCommand(new TestCommand("endless", Command::Own, work), mode);
    WaitPoint::waitFor([&running] { return running == 4; });
}

/// The user closes the window while a script saves a file. Gives what has happened.
QStringList closeDuringASave(Program& program)
{
    QStringList happened;
    const auto save = [&happened](TestCommand& self) {
        // The window belongs to the application thread, so the command, on its own thread, has it
        // closed there.
        zeb::util::runOnApplicationThread([] { Overseer::getMainWindow()->close(); });
        happened.append(CommandStep().run("helper") ? "helped" : "not helped");
        happened.append(self.isAborted() ? "aborted" : "saved");
    };
    // Lets the command finish after the close: it is not aborted and can even run "helper", which
    // needs the application thread. "next" has no such mark and never starts.
    registerCommand(new TestCommand("save", Command::Own, save)).m_MustFinish = true;
    registerCommand(new TestCommand("helper", Command::Application));
    registerCommand(new TestCommand("next", Command::Own, [&](TestCommand&) { happened.append("next"); }));

    QTemporaryFile script;
    EXPECT_TRUE(script.open());
    script.write("save\nnext\n");
    // Closing writes the buffered lines out for the program to read; the file itself stays until
    // the object is destroyed.
    script.close();
    EXPECT_EQ(program.run(CommandLine({"tamsor", "--script", script.fileName()})), 0);
    return happened;
}

} // namespace

/// A program of its own: nothing of the host waits after it.
TEST(Program, StartsAndEndsWithItsModules)
{
    Overseer::setBatchMode();
    // Outside the block, because the endless commands count in it for as long as the program
    // lives.
    std::atomic<int> running = 0;
    {
        Program program(QCoreApplication::applicationDirPath() + "/kernel_modules");
        // "extra" reports another interface version. It is created, dropped and recycled at once,
        // and so neither makes a command nor starts.
        EXPECT_EQ(takeJournal().join(", "),
                  "project begins, scene begins, extra begins, extra is lost, extra is recycled, welcome begins, "
                  "project makes its command, scene makes its command, welcome makes its command, "
                  "project starts, scene starts, welcome starts");
        meet("project");
        meet("scene");
        EXPECT_EQ(recordMacro(), "work()\n") << "the other one fails";
        startEndlessCommands(running);
        EXPECT_EQ(closeDuringASave(program), QStringList({"helped", "saved"}));
        EXPECT_EQ(running, 0);
    }
    // The program's destructor has run at the end of the block. Modules end in reverse order, each
    // one completely before the next, and its command is deleted before the module itself.
    EXPECT_EQ(takeJournal().join(", "),
              "welcome stops, welcome deletes its command, welcome ends, welcome is recycled, "
              "scene stops, scene deletes its command, scene ends, scene is recycled, "
              "project stops, project deletes its command, project ends, project is recycled");
}
