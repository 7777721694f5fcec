/*
 * Holds the program together: it owns the command processor and the main window, and its static
 * functions reach them through g_Instance. The constructor sets that pointer before it makes
 * either, and the destructor clears it last. Command texts pass through the interpreter to the
 * processor, while names set for the project are posted to the application thread. One of two
 * event filters watches windows as they appear, depending on the batch flag. Functions that use
 * g_Instance without a test need a living Overseer.
 */
#include "kernel/main/overseer.h"

#include "kernel/gui/look.h"
#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/simplecommandinterpreter.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/main/usersettings.h"
#include "kernel/main/window/consoleview.h"
#include "kernel/main/window/mainwindow.h"
#include "kernel/main/window/workspace.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QLabel>
#include <QMessageBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QWindow>

#include <cstdarg>

namespace zeb::main {

namespace {

Overseer* g_Instance = nullptr;
bool g_BatchMode = false;

QString textOf(const QDialog& dialog)
{
    QStringList texts;
    for (const QLabel* label : dialog.findChildren<QLabel*>())
        texts.append(label->text());
    // simplified() turns line breaks and runs of spaces into single spaces, so the text fits one
    // log entry.
    return texts.join(' ').simplified();
}

/// Neither asks anything nor tells of a failure.
bool onlyInforms(const QDialog& dialog)
{
    // A message box with a warning or critical icon counts as a problem even with one button.
    // Otherwise the buttons decide: a lone OK only informs, while Yes and No make two and so ask
    // something.
    const auto* const box = qobject_cast<const QMessageBox*>(&dialog);
    const bool isProblem = box && (box->icon() == QMessageBox::Warning || box->icon() == QMessageBox::Critical);
    return !isProblem && dialog.findChildren<QPushButton*>().size() <= 1;
}

/// Keeps every window off the screen, and answers every dialog with cancel.
class BatchFilter : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override
    {
        // The filter returns false on every path, so the widget still receives its event.
        if (event->type() != QEvent::Show || !object->isWidgetType())
            return false;
        auto* widget = static_cast<QWidget*>(object);
        if (!widget->isWindow())
            return false;
        widget->setAttribute(Qt::WA_DontShowOnScreen);
        auto* dialog = qobject_cast<QDialog*>(widget);
        // Queued, because the dialog is only just being shown; it is cancelled once control is
        // back in an event loop. With the dialog as context, the call is dropped if the dialog is
        // deleted first. Progress dialogs are spared, as cancelling one would stop the work that
        // it shows.
        if (dialog && !qobject_cast<QProgressDialog*>(dialog))
            QMetaObject::invokeMethod(
                dialog, [dialog] { cancel(dialog); }, Qt::QueuedConnection);
        return false;
    }

private:
    static void cancel(QDialog* dialog)
    {
        zeb::log::Logger::log(onlyInforms(*dialog) ? 3000 : 2000,
                              "Nobody answers in a batch run, so the dialog '%s' is cancelled: %s",
                              qUtf8Printable(dialog->windowTitle()), qUtf8Printable(textOf(*dialog)));
        // A message box without a button for "no" refuses to close.
        if (!dialog->close())
            dialog->reject();
    }
};

/// Keeps a dialog that was given no parent in front of the window that it was opened from: once behind it, it would
/// block the program unseen.
class DialogFilter : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override
    {
        // Spontaneous show events come from the window system, such as when a minimised window is
        // restored; only showing by the program itself matters here.
        if (event->type() != QEvent::Show || event->spontaneous() || !object->isWidgetType())
            return false;
        const auto* const window = static_cast<QWidget*>(object);
        if (window->windowType() != Qt::Dialog || window->parentWidget())
            return false;
        // The active one may have closed itself to make room.
        const QWidget* const active = QApplication::activeWindow();
        const QWidget* const opener = active && active->isVisible() ? active : Overseer::getMainWindow();
        // Links just the native windows. The dialog's QWidget parent stays null, so its ownership
        // does not change.
        if (opener && opener != window)
            window->windowHandle()->setTransientParent(opener->windowHandle());
        return false;
    }
};

// A null mode stands for the command's own execution mode. Nothing runs unless the interpreter
// returns a command, knows it and has not refused it.
void runCommandString(const QString& text, const int* mode, bool record)
{
    bool known = false;
    bool refused = false;
    Command* command = SimpleCommandInterpreter().interpretCommand(text, known, refused);
    if (!command || !known || refused)
        return;
    Overseer::getCommandProcessor()->processCommand(command, mode ? *mode : command->getExecutionMode(), record);
}

} // namespace

Overseer::Overseer()
    : mp_Description(new ProgrammDescription)
{
    Q_ASSERT(!g_Instance);
    // Set before the members are made, so that code running in their constructors finds the
    // instance. Until each is finished, its getter returns null.
    g_Instance = this;
    zeb::gui::installLook();
    // The flag is read only here to choose the filter, so setBatchMode() must come before the
    // constructor.
    if (g_BatchMode) {
        QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
        qApp->installEventFilter(new BatchFilter(this));
    } else {
        qApp->installEventFilter(new DialogFilter(this));
    }
    mp_CommandProcessor = std::make_unique<CommandProcessor>();
    mp_MainWindow = std::make_unique<MainWindow>();
    connect(mp_MainWindow.get(), &MainWindow::closing, this, &Overseer::mainWindowClosed);
}

Overseer::~Overseer()
{
    // The window goes first, while the command processor still exists for it. Settings are stored
    // after both, so that changes made during their destruction are included.
    mp_MainWindow.reset();
    mp_CommandProcessor.reset();
    usersettings::store();
    g_Instance = nullptr;
}

void Overseer::setBatchMode()
{
    g_BatchMode = true;
}

bool Overseer::isBatchMode()
{
    return g_BatchMode;
}

void Overseer::setSettingsFile(const QString& path)
{
    usersettings::setFile(path);
}

Overseer* Overseer::getInstance()
{
    return g_Instance;
}

QThread* Overseer::getApplicationThread()
{
    // Null as long as there is no application object.
    return QCoreApplication::instance() ? QCoreApplication::instance()->thread() : nullptr;
}

void Overseer::transmitWorker(zeb::util::Worker* worker)
{
    WorkerQueue::transmit(worker);
}

void Overseer::executeNativeCommand(const QString& text)
{
    runCommandString(text, nullptr, true);
}

void Overseer::executeCommand(const QString& text, int mode, bool record)
{
    runCommandString(text, &mode, record);
}

CommandProcessor* Overseer::getCommandProcessor()
{
    return g_Instance ? g_Instance->mp_CommandProcessor.get() : nullptr;
}

ModuleManager* Overseer::getModuleManager()
{
    return ModuleManager::getInstance();
}

QSettings* Overseer::getQSettings()
{
    // Each thread opens its own object on its first call and keeps it until the thread ends.
    // Callers must neither delete the pointer nor pass it to another thread.
    thread_local const std::unique_ptr<QSettings> settings = usersettings::open();
    return settings.get();
}

void Overseer::OutputConsole::appendText(const QString& line)
{
    ConsoleView::append(line);
}

Overseer::OutputConsole* Overseer::getOutputConsole()
{
    static OutputConsole console;
    return &console;
}

QMainWindow* Overseer::getMainWindow()
{
    return g_Instance ? g_Instance->mp_MainWindow.get() : nullptr;
}

QMenuBar* Overseer::getMenuBar()
{
    // Needs the main window; unlike getMainWindow(), it has no answer for the time before or after
    // it.
    return getMainWindow()->menuBar();
}

ProgrammDescription* Overseer::getProgrammDescription()
{
    return g_Instance->mp_Description.get();
}

QString Overseer::homeDirPath()
{
    return QDir::homePath();
}

/// What the application thread sets is shown at once, and must not be overtaken by a name that is still on its way.
void Overseer::setProjectName(const QString& name)
{
    static std::atomic<unsigned int> newest{0};
    // The number is taken in the calling thread, when the name is set. If a worker sets "A" as
    // number 1 and the application thread then sets "B" as number 2, "A" arrives late, finds
    // newest at 2 and is dropped. The instance is tested on arrival, since the program may have
    // ended meanwhile.
    zeb::util::postToApplicationThread([name, number = ++newest] {
        if (number == newest && g_Instance && g_Instance->mp_MainWindow)
            g_Instance->mp_MainWindow->setProjectName(name);
    });
}

QDockWidget* Overseer::registerDockWidget(const QString& title, Qt::DockWidgetArea area)
{
    return g_Instance->mp_MainWindow->addPanel(title, area);
}

QDockWidget* Overseer::findDockWidget(const QString& title)
{
    return g_Instance->mp_MainWindow->findPanel(title);
}

QMdiSubWindow* Overseer::getWorkspaceWindow(const QString& title, QWidget* content)
{
    return g_Instance->mp_MainWindow->getWorkspace()->addWindow(title, content);
}

} // namespace zeb::main

QSettings* zebSettings()
{
    return zeb::main::Overseer::getQSettings();
}

void qConsole(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    QString line = QString::vasprintf(format, arguments);
    va_end(arguments);
    // Drops one line break only, as the console takes whole lines: "done\n" becomes "done", while
    // "done\n\n" keeps one break.
    if (line.endsWith('\n'))
        line.chop(1);
    zeb::main::Overseer::getOutputConsole()->appendText(line);
}
