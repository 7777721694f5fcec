#include "kernel/main/program.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/logger.h"
#include "kernel/main/commandline.h"
#include "kernel/main/commandprocessor.h"
#include "kernel/main/commandstep.h"
#include "kernel/main/eventmanager.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/modulemanager.h"
#include "kernel/main/workerqueue.h"
#include "kernel/util/functioncommand.h"
#include "kernel/util/workerdelegate.h"

#include <QApplication>
#include <QStatusBar>

#include <atomic>

namespace zeb::main {

namespace {

std::atomic<bool> g_HadProblems{false};

/// In batch mode the console is the terminal, where the log stands already.
void showProblem(int, const char*, const QString& message)
{
    g_HadProblems = true;
    if (!Overseer::isBatchMode())
        Overseer::getOutputConsole()->appendText(message);
}

void showProgress(const QString& text)
{
    zeb::log::Logger::log(3000, "main/program", __LINE__, __func__, nullptr, "%s", text.toLocal8Bit().constData());
    QStatusBar* const statusBar = Overseer::getMainWindow()->statusBar();
    statusBar->showMessage(text);
    // There is no event loop yet that would paint it.
    statusBar->repaint();
}

/// A script relies on the files before it. One that does not load keeps no other from loading.
bool runCommands(const QStringList& loading, const QString& script)
{
    CommandStep step;
    bool isLoaded = true;
    for (const QString& command : loading)
        isLoaded = step.run(command) && isLoaded;
    return isLoaded && (script.isEmpty() || step.run(script));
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

    EventManager::fireEvent(Event(zeb::events::SETTINGS_CHANGED, nullptr, nullptr));
    EventManager::fireEvent(Event(zeb::events::KERNEL_IS_ONLINE, nullptr, nullptr));
}

Program::~Program()
{
    Overseer::getCommandProcessor()->shutDown();
    ModuleManager::getInstance()->unloadModules();
    WorkerQueue::shutDown();
    zeb::log::Logger::setListener({});
}

int Program::run(const CommandLine& commandLine)
{
    // What a module lacks shows in the commands that need it.
    g_HadProblems = false;
    // Apart from the application thread, which serves the commands that are waited for.
    const auto work = [commandLine] {
        const bool succeeded = runCommands(commandLine.getLoadingCommands(), commandLine.getScriptCommand());
        if (commandLine.isBatch())
            zeb::util::postToApplicationThread(
                [succeeded] { QCoreApplication::exit(succeeded ? (g_HadProblems ? 2 : 0) : 1); });
    };
    Overseer::getCommandProcessor()->processCommand(new zeb::util::FunctionCommand(work, true, nullptr), Command::Own);
    return QCoreApplication::exec();
}

} // namespace zeb::main
