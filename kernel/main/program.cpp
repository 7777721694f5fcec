#include "kernel/main/program.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/functioncommand.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/problemcount.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/commandline.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/form/parameterform.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/main/usersettings.h"
#include "kernel/main/window/consoleview.h"
#include "kernel/main/window/mainwindow.h"
#include "kernel/main/window/settingsview.h"

#include <QApplication>
#include <QSet>
#include <QStatusBar>
#include <QTimer>

#include <atomic>

namespace zeb::main {

namespace {

enum ExitStatus { Success = 0, StoppedEarly = 1, HadProblems = 2 };

std::atomic<unsigned> g_LoggedProblems{0};

/// In batch mode the console is the terminal, where the log stands already.
void showProblem(int level, const char*, const QString& message)
{
    ++g_LoggedProblems;
    ProblemCount::note();
    if (!Overseer::isBatchMode())
        ConsoleView::append(message, level <= 1000 ? ConsoleView::Error : ConsoleView::Warning);
}

void showProgress(const QString& text)
{
    zeb::log::inform(text);
    QStatusBar* const statusBar = Overseer::getMainWindow()->statusBar();
    statusBar->showMessage(text);
    // There is no event loop yet that would paint it.
    statusBar->repaint();
}

/// A model may take from the project before it what does not fit both. One answer counts for all models.
class FileQuestions
{
public:
    bool mayLoad(const QString& command)
    {
        const QString name = command.section('(', 0, 0);
        if (!m_Declined.contains(name))
            zeb::util::runOnApplicationThread([&] {
                if (!mayStartByHand(command))
                    m_Declined.insert(name);
            });
        return !m_Declined.contains(name);
    }

private:
    QSet<QString> m_Declined;
};

/// A script relies on the files before it. One that does not load keeps no other from loading.
bool runCommands(CommandStep& step, const CommandLine& commandLine)
{
    const QString& script = commandLine.getScriptCommand();
    const bool isByHand = !commandLine.isBatch() && script.isEmpty();
    FileQuestions questions;
    bool isLoaded = true;
    for (const QString& command : commandLine.getLoadingCommands())
        if (!isByHand || questions.mayLoad(command))
            isLoaded = step.run(command) && isLoaded;
    if (!isLoaded && !script.isEmpty())
        zeb::log::Logger::log(1000, "The script does not run, because not all files before it were loaded: %s",
                              qUtf8Printable(script));
    return isLoaded && (script.isEmpty() || step.run(script));
}

bool storeSettings()
{
    if (usersettings::store())
        return true;
    zeb::log::Logger::log(1000, "The settings cannot be written to %s",
                          qUtf8Printable(Overseer::getQSettings()->fileName()));
    return false;
}

/// Their editors use the commands' parameters and panel factories, so they go before those.
void deleteForms()
{
    qDeleteAll(Overseer::getMainWindow()->findChildren<ParameterForm*>());
    delete Overseer::getMainWindow()->findChild<SettingsView*>();
}

} // namespace

Program::Program(const QString& moduleDirectory)
{
    // The main window decides when the program ends.
    QApplication::setQuitOnLastWindowClosed(false);
    zeb::log::Logger::setListener(&showProblem);

    ModuleManager* const modules = ModuleManager::getInstance();
    modules->addModule(HostFactory::getInstance());
    modules->loadModules(moduleDirectory);
    MenuAndToolbarManager::getInstance()->rebuild();
    Overseer::getMainWindow()->show();
    modules->initializeModules(&showProgress);
    Overseer::getMainWindow()->statusBar()->clearMessage();

    fire(zeb::events::SETTINGS_CHANGED);
    fire(zeb::events::KERNEL_IS_ONLINE);
}

Program::~Program()
{
    Overseer::getCommandProcessor()->shutDown();
    deleteForms();
    ModuleManager::getInstance()->unloadModules();
    WorkerQueue::shutDown();
    zeb::log::Logger::setListener({});
}

int Program::run(const CommandLine& commandLine)
{
    CommandProcessor* const processor = Overseer::getCommandProcessor();
    CommandStep step;
    bool isClosed = false;
    const QObject context;
    QObject::connect(static_cast<MainWindow*>(Overseer::getMainWindow()), &MainWindow::closed, &context, [&] {
        isClosed = true;
        processor->refuseNewCommands();
        step.abort();
        QTimer::singleShot(0, &context, &QCoreApplication::quit);
    });

    // Apart from the application thread, which serves the commands that are waited for.
    bool succeeded = false;
    const auto work = [&] {
        succeeded = runCommands(step, commandLine);
        if (commandLine.isBatch())
            zeb::util::postToApplicationThread(&QCoreApplication::quit);
    };
    zeb::util::FunctionCommand arguments(work, true, nullptr);
    arguments.getFuture()->setWait(true, 16);
    processor->processCommand(&arguments, Command::Own);

    QCoreApplication::exec();
    processor->shutDown();
    arguments.getFuture()->wait();

    const bool hasStoredSettings = storeSettings();
    if (!commandLine.isBatch())
        return hasStoredSettings ? Success : HadProblems;
    // A script that says "exit" ends where it wants to.
    if (!succeeded && !isClosed)
        return StoppedEarly;
    return countProblems() > 0 ? HadProblems : Success;
}

unsigned Program::countProblems()
{
    return g_LoggedProblems + zeb::main::countRefusals();
}

} // namespace zeb::main
