#pragma once

#include "kernel/main/programmdescription.h"

#include <QCloseEvent>
#include <QDockWidget>
#include <QMainWindow>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QSettings>
#include <QThread>

#include <memory>

namespace zeb::util {
class Worker;
}

namespace zeb::main {

class CommandProcessor;
class MainWindow;
class ModuleManager;

/// The host's front: what modules ask of the program. Window functions belong to the application
/// thread, all others to any.
class Overseer : public QObject
{
    Q_OBJECT
public:
    class OutputConsole
    {
    public:
        /// One line for the user, from any thread.
        void appendText(const QString& line);
    };

    Overseer();
    ~Overseer() override;

    /// Before the Overseer is made: windows exist but never appear, dialogs are closed as cancelled,
    /// and console lines go to the standard output.
    static void setBatchMode();
    static bool isBatchMode();
    /// Before the first setting is read: keeps them in this file instead of the user's own.
    static void setSettingsFile(const QString& path);

    static Overseer* getInstance();
    static QThread* getApplicationThread();

    /// Runs the worker on the application thread; called there, before it returns.
    static void transmitWorker(zeb::util::Worker* worker);

    /// Runs a command string in the command's own mode, recorded as a user action.
    static void executeNativeCommand(const QString& text);
    static void executeCommand(const QString& text, int mode, bool record);
    static CommandProcessor* getCommandProcessor();
    static ModuleManager* getModuleManager();

    /// Each thread gets its own object on the same settings, so no lock is needed.
    static QSettings* getQSettings();

    static OutputConsole* getOutputConsole();
    static QMainWindow* getMainWindow();
    static QMenuBar* getMenuBar();
    static ProgrammDescription* getProgrammDescription();

    /// Start directory of file dialogs.
    static QString homeDirPath();
    /// Shown in the window title; may be empty. Any thread.
    static void setProjectName(const QString& name);

    /// A new dock on every call, also for a title in use; the caller may delete it.
    static QDockWidget* registerDockWidget(const QString& title, Qt::DockWidgetArea area);
    /// The first with this title, or null.
    static QDockWidget* findDockWidget(const QString& title);
    /// A window that holds the content as widget(); hidden until show(), deleted on close unless
    /// the caller clears that attribute.
    static QMdiSubWindow* getWorkspaceWindow(const QString& title, QWidget* content);

signals:
    /// Comes before the answer is looked at: a directly connected slot may refuse the closing.
    void mainWindowClosed(QCloseEvent* event);

private:
    std::unique_ptr<ProgrammDescription> mp_Description;
    std::unique_ptr<CommandProcessor> mp_CommandProcessor;
    std::unique_ptr<MainWindow> mp_MainWindow;
};

} // namespace zeb::main

/// The same as Overseer::getQSettings().
QSettings* zebSettings();

/// printf-like line on the output console.
void qConsole(const char* format, ...) __attribute__((format(printf, 1, 2)));
