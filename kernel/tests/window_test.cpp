/*
 * Drives the main window, its workspace, console, command input and dialogs through real Qt
 * widgets and events. A test module with known entries is registered before the tests run, and
 * some tests use the host's shared main window while others build their own with openWindow().
 * Much of the interface changes only when the event loop runs, so expectations are often wrapped
 * in soon(), which keeps the loop going until they hold. Settings, the undo lists and the macro
 * recorder are shared by the tests, so several of them reset what they rely on or leave behind.
 */
#include "kernel/gui/zfiledialog.h"
#include "kernel/gui/zprogressdialog.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/window/commandinput.h"
#include "kernel/main/window/consoleview.h"
#include "kernel/main/window/contextmenuupdater.h"
#include "kernel/main/window/defaultcommandwidget.h"
#include "kernel/main/window/mainwindow.h"
#include "kernel/main/window/typingguard.h"
#include "kernel/main/window/workspace.h"
#include "kernel/tests/testcommand.h"
#include "kernel/tests/threads.h"
#include "tests/support/commandaction.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/userinput.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QCompleter>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QSpinBox>
#include <QStatusBar>
#include <QTabBar>
#include <QTableWidget>
#include <QTemporaryDir>
#include <QTest>
#include <QToolBar>
#include <QVBoxLayout>
#include <QWindow>

#include <gmock/gmock.h>

using namespace zeb::main;
using testing::AllOf;
using testing::ElementsAre;
using testing::Ge;
using testing::IsEmpty;
using testing::Le;

namespace {

constexpr auto Menu = CommandGUIDescriptor::MENU;
constexpr auto ToolBar = CommandGUIDescriptor::TOOLBAR;
constexpr auto ContextMenu = CommandGUIDescriptor::CONTEXTMENU;

/// Entries of all kinds, the last ones first.
class Entries : public Command
{
public:
    Entries()
        : Command(new CommandDescriptor("", "entries"))
    {
        m_ExecutionMode = Application;
        // Added out of order, so that a sorted menu cannot come from the order of adding. The two
        // entries at 10 tie and are expected as they were added, and the step from 10 to 60 is
        // expected to show as a separator.
        add(Menu, "Elsewhere", 0, "Stranger");
        add(Menu, "Scene", 60, "Measure");
        add(Menu, "Scene", 10, "Show");
        add(Menu, "Scene", 10, "Show too");
        add(Menu, "Project", 110, "Settings");
        add(Menu, "Project", 0, "New");
        add(ToolBar, "Scene", 0, "Show");
        add(ContextMenu, "scenetree", 5, "Hide");
        add(ContextMenu, "scenetree", 0, "Rename");
        add(ContextMenu, "gridjobs", 0, "Refine");
    }
    void execute() override {}

private:
    void add(CommandGUIDescriptor::GUIFLAG flag, const char* group, int position, const char* text)
    {
        getCommandGUIDescriptors().push_back(new CommandGUIDescriptor(flag, group, position, "entries", text, nullptr));
    }
};

class TestModule : public Module
{
public:
    explicit TestModule(InformationObject* information)
        : Module(information)
    {
        // Project has the lower number and is expected before Scene, although it is listed second.
        // Elsewhere has no position here and is expected behind Tools.
        m_Positions[Menu] = {{"Scene", 2000}, {"Project", 1000}};
    }
    static InformationObject* createInformation() { return new InformationObject("", "Test", QIcon()); }
};

// Constants of one source file are initialised from top to bottom, so the command is registered
// before the next line hosts the module.
const bool g_Registered = SingleModuleFactory<TestModule>::registerCommand<Entries>();
const auto* const g_Host = zeb::test::hostModules<TestModule>();

/// Whether it comes true while the event loop runs.
bool soon(const std::function<bool()>& condition)
{
    // Returns as soon as the condition holds. The 30 seconds are only spent when it stays false,
    // so the limit can be generous without slowing a passing test.
    return QTest::qWaitFor(condition, 30000);
}

/// The texts in a menu or tool bar; separators are "-".
std::vector<std::string> textsOf(const QWidget& widget)
{
    std::vector<std::string> texts;
    for (const QAction* action : widget.actions())
        texts.push_back(action->isSeparator() ? "-" : action->text().toStdString());
    return texts;
}

QMenu& menuOf(const QMainWindow& window, const QString& title)
{
    for (const QAction* action : window.menuBar()->actions())
        if (action->text() == title)
            return *action->menu();
    // The result is a reference, so there is no empty value to return. The exception makes the
    // calling test fail at once.
    throw std::out_of_range("No such menu");
}

/// The main window, as it stands after a start of the program.
std::unique_ptr<MainWindow> openWindow()
{
    // Calling this twice stands for two starts of the program. Both build the same panels and tool
    // bars, so a remembered layout finds its widgets again. The second Element panel is later
    // looked up by the object name "Element 2".
    auto window = std::make_unique<MainWindow>();
    window->addPanel("Points", Qt::BottomDockWidgetArea);
    window->addPanel("Element", Qt::LeftDockWidgetArea);
    window->addPanel("Element", Qt::LeftDockWidgetArea);
    window->showEntries({}, {{"Scene", 0, {}}, {"Drawing", 0, {}}}, {});
    window->show();
    // A size that is asked for earlier can be lost to the first one.
    EXPECT_TRUE(QTest::qWaitForWindowExposed(window.get()));
    return window;
}

} // namespace

TEST(MainWindow, ShowsTheEntriesOfAllModulesInOrder)
{
    const QMainWindow& window = *Overseer::getMainWindow();
    MenuAndToolbarManager::getInstance()->rebuild();
    EXPECT_THAT(textsOf(*window.menuBar()),
                ElementsAre("File", "Edit", "View", "Project", "Scene", "Tools", "Elsewhere", "Window"));
    EXPECT_THAT(textsOf(menuOf(window, "Scene")), ElementsAre("Show", "Show too", "-", "Measure"));
    EXPECT_THAT(textsOf(menuOf(window, "Project")), ElementsAre("New", "Settings"))
        << "the recent projects replace everything from the last separator on";
    EXPECT_THAT(textsOf(*window.findChild<QToolBar*>("toolbar Scene")), ElementsAre("Show"));
}

TEST(MainWindow, KeepsTheShortcutsOfAHiddenToolBar)
{
    // The entry and the counter are declared before the window, so they are destroyed after it.
    // The window holds a pointer to the entry, whose function writes to the counter.
    int triggered = 0;
    CommandGUIDescriptor entry(ToolBar, "Scene", 0, "nothing", "Measure", nullptr);
    entry.setShortcut(QKeySequence("Ctrl+G, M"));
    entry.setGUIOpenFunction([&](QAction*, CommandGUIDescriptor*) { ++triggered; });
    const auto window = openWindow();
    window->showEntries({}, {{"Scene", 0, {&entry}}}, {});
    window->findChild<QToolBar*>("toolbar Scene")->hide();
    window->activateWindow();
    // Qt runs a shortcut of this kind only in the active window, so keys sent earlier could be
    // lost.
    ASSERT_TRUE(soon([&] { return window->isActiveWindow(); }));
    QTest::keySequence(window.get(), entry.getQAction()->shortcut());
    EXPECT_EQ(triggered, 1);
}

TEST(MainWindow, ShowsEveryRunWithItsProgressAndStopsIt)
{
    // Shows its parameter as progress and then idles until it is aborted. A run therefore ends
    // only when somebody stops it, which keeps its row on screen for as long as the test needs.
    const auto work = [](TestCommand& self) {
        self.updateProcessed(self.getText().toInt());
        while (!self.isAborted())
            QThread::msleep(1);
    };
    TestCommand& command = registerCommand(new TestCommand("work", Command::Own, work));
    command.withSet(0, {parameter<int>()})->m_Abortable = true;
    const auto window = openWindow();
    // Tells the runs apart by their progress, as work(10) stands at 10 and work(20) at 20. Hidden
    // rows don't count, so a null result means that the run is no longer shown.
    const auto findRow = [&window](int percent) -> QWidget* {
        for (QWidget* row : window->findChildren<DefaultCommandWidget*>())
            if (row->isVisible() && row->findChild<QProgressBar*>()->value() == percent)
                return row;
        return nullptr;
    };

    ConsoleView::append("The disk is nearly full.", ConsoleView::Warning);
    // A warning is expected to leave the status bar alone, unlike the error at the end of the
    // test.
    EXPECT_EQ(window->statusBar()->currentMessage(), "");

    Overseer::executeNativeCommand("work(10)");
    Overseer::executeNativeCommand("work(20)");
    for (const int percent : {10, 20}) {
        ASSERT_TRUE(soon([&] { return findRow(percent); }));
        findRow(percent)->findChild<QPushButton*>()->click();
        EXPECT_TRUE(soon([&] { return !findRow(percent); }));
        // Sets up the last expectation, where an error has to reach the status bar because the
        // console is out of sight.
        window->findPanel("Console")->hide();
    }
    command.abort();
    // The state is read only after the wait, so that it is the final one.
    command.getFuture()->wait();
    EXPECT_EQ(command.getFuture()->getState(), Future::Aborted);

    ConsoleView::append("The disk is full.", ConsoleView::Error);
    EXPECT_EQ(window->statusBar()->currentMessage(), "The disk is full.") << "while the console is hidden";
}

TEST(MainWindow, KeepsContextMenusFilled)
{
    QMenu menu;
    {
        // Hide was added first but has position 5, so Rename at 0 comes before it. The updater is
        // to fill the menu when it is made and again at each rebuild, without doubling entries.
        // After the end of this block the menu must stay empty.
        const ContextMenuUpdater updater(&menu, "scenetree");
        EXPECT_THAT(textsOf(menu), ElementsAre("Rename", "Hide"));
        menu.clear();
        MenuAndToolbarManager::getInstance()->rebuild();
        EXPECT_THAT(textsOf(menu), ElementsAre("Rename", "Hide"));
    }
    menu.clear();
    MenuAndToolbarManager::getInstance()->rebuild();
    EXPECT_THAT(textsOf(menu), IsEmpty());
}

TEST(MainWindow, RemembersWhereTheUserHasPutEverything)
{
    {
        // The block closes and destroys the first window before the second is built, as between
        // two runs of the program.
        const auto window = openWindow();
        window->addDockWidget(Qt::RightDockWidgetArea, window->findPanel("Points"));
        window->addToolBar(Qt::LeftToolBarArea, window->findChild<QToolBar*>("toolbar Drawing"));
        window->findChild<QDockWidget*>("Element 2")->hide();
        // This panel is not among those that openWindow() adds, so its place has to be remembered
        // until somebody adds it.
        window->addDockWidget(Qt::TopDockWidgetArea, window->addPanel("Late", Qt::LeftDockWidgetArea));
        window->getWorkspace()->arrange(Workspace::Tiles);
        EXPECT_TRUE(window->close());
    }
    const auto window = openWindow();
    EXPECT_EQ(window->dockWidgetArea(window->findPanel("Points")), Qt::RightDockWidgetArea);
    EXPECT_EQ(window->toolBarArea(window->findChild<QToolBar*>("toolbar Drawing")), Qt::LeftToolBarArea);
    EXPECT_FALSE(window->findPanel("Element")->isHidden());
    EXPECT_TRUE(window->findChild<QDockWidget*>("Element 2")->isHidden()) << "each of two with one title";
    // The left area is asked for, but the remembered top area is expected to win.
    EXPECT_EQ(window->dockWidgetArea(window->addPanel("Late", Qt::LeftDockWidgetArea)), Qt::TopDockWidgetArea);
    EXPECT_EQ(window->getWorkspace()->getArrangement(), Workspace::Tiles);
}

TEST(MainWindow, PanelsHaveTheirOldSizesWhenTheWindowHasGrownToItsOwn)
{
    constexpr QSize Full(1200, 800);
    QSize size;
    // Drops the layout that earlier tests may have stored, so the sizes below start from the
    // default.
    zebSettings()->remove("mainwindow");
    {
        const auto window = openWindow();
        window->resize(Full);
        // The two widths add up to the full 1200, which leaves the console far more than the 700
        // checked below.
        window->resizeDocks({window->findPanel("Points"), window->findPanel("Console")}, {300, 900}, Qt::Horizontal);
        QCoreApplication::processEvents();
        // Taken before the passing panel appears. That panel squeezes the console and is not added
        // to the second window, so this earlier size is the one that must come back.
        size = window->findPanel("Console")->size();
        EXPECT_GT(size.width(), 700);
        QDockWidget* const passing = window->addPanel("Properties of a model", Qt::RightDockWidgetArea);
        passing->setMinimumWidth(400);
        passing->show();
        QCoreApplication::processEvents();
        EXPECT_LT(window->findPanel("Console")->width(), size.width());
        EXPECT_TRUE(window->close());
    }
    const auto window = openWindow();
    // Comes to 720 by 480, too small for the old panel sizes. They have to be kept until the
    // window has grown to 1200 by 800, and hiding a panel in between must not be undone by that.
    window->resize(Full * 0.6);
    QCoreApplication::processEvents();
    window->findPanel("Points")->hide();
    window->resize(Full);
    QCoreApplication::processEvents();
    EXPECT_TRUE(window->findPanel("Points")->isHidden()) << "what has changed meanwhile stays";
    window->findPanel("Points")->show();
    QCoreApplication::processEvents();
    // But for rounding.
    EXPECT_SOON(window->findPanel("Console")->width(), AllOf(Ge(size.width() - 2), Le(size.width() + 2)));
    EXPECT_EQ(window->findPanel("Console")->height(), size.height());
}

// Gives M to an entry and then presses M in eight kinds of widget. Where the letter has a use, as
// text, as the start of editing or as a search, the entry must stay quiet. Only the plain picture
// widget and the table handed to TypingGuard are expected to run it.
TEST(MainWindow, LettersOfShortcutsCanBeTypedAnywhere)
{
    int triggered = 0;
    CommandGUIDescriptor entry(Menu, "Scene", 0, "nothing", "Measure", nullptr);
    entry.setShortcut(QKeySequence("M"));
    entry.setGUIOpenFunction([&](QAction*, CommandGUIDescriptor*) { ++triggered; });
    const auto window = openWindow();
    window->showEntries({{"Scene", 0, {&entry}}}, {}, {});

    auto* const table = new QTableWidget(1, 1);
    table->setItem(0, 0, new QTableWidgetItem);
    table->setCurrentCell(0, 0);
    auto* const choice = new QComboBox;
    choice->addItems({"groove", "mandible"});
    auto* const marks = new QTableWidget(2, 2);
    marks->setEditTriggers(QTableWidget::NoEditTriggers);
    for (const int row : {0, 1})
        marks->setItem(row, 1, new QTableWidgetItem(row ? "mandible" : "groove"));
    marks->setItem(0, 0, new QTableWidgetItem);
    marks->item(0, 0)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    marks->setCurrentCell(0, 0);
    auto* const tree = new QTableWidget(1, 1);
    TypingGuard::keepShortcuts(*tree);
    auto* const console = new QPlainTextEdit;
    console->setReadOnly(true);
    auto* const picture = new QWidget;
    picture->setFocusPolicy(Qt::StrongFocus);

    auto* const content = new QWidget;
    auto* const layout = new QVBoxLayout(content);
    const std::vector<QWidget*> fields{new QLineEdit, new QSpinBox, table, choice, marks, console, tree, picture};
    for (QWidget* field : fields)
        layout->addWidget(field);
    QDockWidget* const panel = window->findPanel("Points");
    panel->setWidget(content);
    panel->show();
    // A floating panel is a window of its own, so the shortcut has to work from there as well as
    // from the docked panel.
    for (const bool isFloating : {false, true}) {
        panel->setFloating(isFloating);
        panel->activateWindow();
        ASSERT_TRUE(soon([&] { return panel->isActiveWindow(); }));
        for (QWidget* field : fields) {
            field->setFocus();
            // Sent to the widget that really has the focus, which can be a part inside the field,
            // such as the editor of a cell.
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_M);
            // The exchange reads the counter and sets it back to 0 for the next field. The
            // comparison also demands exactly one call, since true equals 1.
            EXPECT_EQ(std::exchange(triggered, 0), field == picture || field == tree)
                << field->metaObject()->className();
        }
        // The line edit is not cleared between the rounds, so it holds one letter after the docked
        // round and two after the floating one.
        EXPECT_EQ(static_cast<QLineEdit*>(fields.front())->text(), isFloating ? "mm" : "m");
        EXPECT_EQ(choice->currentText(), "mandible");
        EXPECT_EQ(marks->currentItem()->text(), "mandible") << "the row is found by its text";
    }
    EXPECT_TRUE(qt_sendShortcutOverrideEvent(picture, 0, Qt::Key_M, Qt::NoModifier, "m"));
    // The last argument marks the key as repeating. The counter was 0 after the loop, so the press
    // and its repeat together must have run the entry once.
    qt_sendShortcutOverrideEvent(picture, 0, Qt::Key_M, Qt::NoModifier, "m", true);
    EXPECT_EQ(triggered, 1) << "also while the key is held down";
}

// The shortcut is made of the keys for copy and paste, the hardest case for a sequence. Copying in
// one widget and pasting in another must still do just that, and only a widget with no use for
// either key may complete the sequence.
TEST(MainWindow, ShortcutsOfTwoStrokesTakeNoKeysFromATextField)
{
    int triggered = 0;
    CommandGUIDescriptor entry(Menu, "Scene", 0, "nothing", "Contacts", nullptr);
    entry.setShortcut(QKeySequence("Ctrl+C, Ctrl+V"));
    entry.setGUIOpenFunction([&](QAction*, CommandGUIDescriptor*) { ++triggered; });
    const auto window = openWindow();
    window->showEntries({{"Scene", 0, {&entry}}}, {}, {});
    auto* const content = new QWidget;
    auto* const layout = new QVBoxLayout(content);
    auto* const console = new QPlainTextEdit("message");
    console->setReadOnly(true);
    auto* const number = new QLineEdit;
    auto* const picture = new QWidget;
    picture->setFocusPolicy(Qt::StrongFocus);
    auto* const table = new QTableWidget(1, 1);
    table->setItem(0, 0, new QTableWidgetItem("7.25"));
    for (QWidget* const part : QWidgetList{console, number, picture, table})
        layout->addWidget(part);
    window->setCentralWidget(content);
    window->activateWindow();
    ASSERT_TRUE(soon([&] { return window->isActiveWindow(); }));
    const auto press = [](QWidget* field, Qt::Key key) {
        field->setFocus();
        QTest::keyClick(field, key, Qt::ControlModifier);
    };

    console->selectAll();
    press(console, Qt::Key_C);
    press(number, Qt::Key_V);
    EXPECT_EQ(number->text(), "message");
    table->setCurrentCell(0, 0);
    press(table, Qt::Key_C);
    number->clear();
    press(number, Qt::Key_V);
    EXPECT_EQ(number->text(), "7.25");
    // The picture takes no copy, so this first stroke leaves the sequence waiting for Ctrl+V. The
    // digits typed next must all arrive in the number field, and none may be swallowed by the
    // waiting sequence.
    press(picture, Qt::Key_C);
    number->setFocus();
    number->clear();
    QTest::keyClicks(number, "5.0");
    EXPECT_EQ(number->text(), "5.0");
    EXPECT_EQ(triggered, 0);
    press(picture, Qt::Key_C);
    press(picture, Qt::Key_V);
    EXPECT_EQ(triggered, 1);
}

TEST(MainWindow, StaysOpenWhenSomebodyRefuses)
{
    const auto window = openWindow();
    // The connection is direct, so the event is refused while close() is still running, and
    // close() can return false.
    QObject::connect(window.get(), &MainWindow::closing, [](QCloseEvent* event) { event->ignore(); });
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(window->isVisible());
}

TEST(MainWindow, AsksWhatIsToBecomeOfAMacroThatIsBeingRecorded)
{
    const auto window = openWindow();
    MacroRecorder* const recorder = Overseer::getCommandProcessor()->getMacroRecorder();
    // The recorder belongs to the command processor and not to this window. It therefore outlives
    // the window and has to be stopped at the end, or later tests would meet a running recording.
    recorder->start();
    recorder->add("undo");
    const auto close = [&window] { window->close(); };
    EXPECT_EQ(zeb::test::answerBox(QMessageBox::Cancel, close), "A macro is being recorded. Save it?");
    // Cancel must keep both the window and the recording. Discard, below, lets the window close.
    EXPECT_TRUE(window->isVisible() && recorder->isRecording());
    zeb::test::answerBox(QMessageBox::Discard, close);
    EXPECT_FALSE(window->isVisible());
    recorder->stop();
}

TEST(MainWindow, BringsAPanelThatIsAskedForToTheFront)
{
    const auto window = openWindow();
    QDockWidget* const first = window->addPanel("First", Qt::RightDockWidgetArea);
    QDockWidget* const second = window->addPanel("Second", Qt::RightDockWidgetArea);
    // Both panels share one area and lie in tabs. The third pass matters most, because first is
    // then behind second and has to come forward again.
    for (QDockWidget* panel : {first, second, first}) {
        panel->hide();
        panel->show();
        // A panel behind another tab counts as shown but has no visible region, so isVisible()
        // would say too little here.
        EXPECT_TRUE(soon([panel] { return !panel->visibleRegion().isEmpty(); }));
    }
    // Proves that the two really are in tabs, without which the loop would show nothing.
    EXPECT_THAT(window->tabifiedDockWidgets(first), testing::Contains(second));
}

TEST(Workspace, GivesATabToEveryOpenWindow)
{
    Workspace workspace;
    workspace.resize(800, 600);
    workspace.show();
    // Counts visible tabs only, because the tab of a hidden window may still exist in the bar.
    const auto visibleTabs = [&workspace] {
        const auto* const bar = workspace.findChild<QTabBar*>();
        int count = 0;
        for (int i = 0; i < bar->count(); ++i)
            count += bar->isTabVisible(i);
        return count;
    };

    auto* const content = new QLabel("content");
    QMdiSubWindow* const window = workspace.addWindow("Scene", content);
    EXPECT_EQ(content->parentWidget(), window);
    EXPECT_TRUE(window->isHidden());
    EXPECT_EQ(visibleTabs(), 0);
    window->show();
    EXPECT_TRUE(soon([&] { return visibleTabs() == 1; }));

    QMdiSubWindow* const kept = workspace.addWindow("Scene", new QLabel);
    EXPECT_EQ(kept->windowTitle(), "Scene 2");
    // Closing now merely hides this window. Its tab must vanish although the window stays in the
    // list, while the first window is deleted by its close.
    kept->setAttribute(Qt::WA_DeleteOnClose, false);
    kept->show();
    EXPECT_TRUE(soon([&] { return visibleTabs() == 2; }));
    kept->close();
    EXPECT_TRUE(soon([&] { return visibleTabs() == 1; }));

    // Becomes null when the window is destroyed. That happens later in the event loop, hence the
    // wait after close().
    const QPointer<QMdiSubWindow> deleted = window;
    window->close();
    EXPECT_TRUE(soon([&] { return !deleted; }));
    EXPECT_EQ(workspace.subWindowList(), QList<QMdiSubWindow*>{kept});
}

TEST(Workspace, InTabsOneWindowIsActiveAndFillsIt)
{
    Workspace workspace;
    workspace.resize(800, 600);
    workspace.show();
    // It is activated later, which would choose a window, too.
    workspace.activateWindow();
    ASSERT_TRUE(soon([&] { return workspace.isActiveWindow(); }));
    const auto add = [&workspace](const QString& title) {
        QMdiSubWindow* const window = workspace.addWindow(title, new QLabel);
        window->showMaximized();
        return window;
    };
    // Disabled while it is shown and lowered, so that it does not become the active window. The
    // check after prepare() relies on this, since Report must still be active.
    const auto addBehind = [&] {
        QMdiSubWindow* const window = workspace.addWindow("Behind", new QLabel);
        window->setEnabled(false);
        window->showMaximized();
        window->lower();
        window->setEnabled(true);
    };
    // Each case changes the order or state of the windows without taking the activity from Report.
    // The bar holds Scene at 0 and Report at 1 when a case starts, so moveTab(1, 0) puts Report
    // first.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"another came behind it", addBehind},
        {"another is hidden", [&] { workspace.addWindow("Hidden", new QLabel); }},
        {"its tab was moved", [&] { workspace.findChild<QTabBar*>()->moveTab(1, 0); }},
        {"it is only hidden", [&] { workspace.activeSubWindow()->setAttribute(Qt::WA_DeleteOnClose, false); }},
    };
    for (const auto& [name, prepare] : cases) {
        SCOPED_TRACE(name);
        add("Scene");
        QMdiSubWindow* const closed = add("Report");
        prepare();
        EXPECT_EQ(workspace.activeSubWindow(), closed);
        closed->close();
        // The point 400, 300 is the middle of the 800 by 600 workspace, so the child found there
        // shows which window is really in front. The last part makes sure that the selected tab
        // belongs to the active window, which fails if tabs and windows get out of step.
        const auto isFilled = [&] {
            const QMdiSubWindow* const active = workspace.activeSubWindow();
            return active && active != closed && active->size() == workspace.viewport()->size() &&
                   active->isAncestorOf(workspace.viewport()->childAt(400, 300)) &&
                   workspace.subWindowList().indexOf(workspace.activeSubWindow()) ==
                       workspace.findChild<QTabBar*>()->currentIndex();
        };
        EXPECT_TRUE(soon(isFilled));
        // Also removes windows that are only hidden, so the next case starts with an empty
        // workspace.
        qDeleteAll(workspace.subWindowList());
    }
}

TEST(Workspace, TilesWindowsThatComeLater)
{
    Workspace workspace;
    workspace.resize(800, 600);
    workspace.show();
    workspace.arrange(Workspace::Tiles);
    QList<QMdiSubWindow*> windows;
    for (int i = 0; i < 4; ++i) {
        windows.append(workspace.addWindow("Window", new QLabel));
        windows.last()->show();
    }
    // The union equals the whole area only if the tiles leave no gap and none sticks out. It would
    // not notice an overlap, so the first and last window are compared separately.
    const auto covered = [&windows] {
        QRegion region;
        for (const QMdiSubWindow* window : windows)
            region += window->geometry();
        return region;
    };
    EXPECT_TRUE(soon([&] { return covered() == QRegion(0, 0, 800, 600); }));
    EXPECT_FALSE(windows[0]->geometry().intersects(windows[3]->geometry()));

    // Moves a tile by hand and then adds a child inside another window. If that inner change led
    // to a new tiling, the first window would jump back from 50, 50.
    windows[0]->move(50, 50);
    (new QLabel(windows[1]->widget()))->show();
    QCoreApplication::processEvents();
    EXPECT_EQ(windows[0]->pos(), QPoint(50, 50)) << "only the inside of another window has changed";
}

TEST(Workspace, KeepsAWindowThatStaysOnTopInSight)
{
    Workspace workspace;
    workspace.resize(1000, 700);
    workspace.show();
    QMdiSubWindow* const view = workspace.addWindow("View", new QLabel);
    view->show();
    const QPointer<QMdiSubWindow> tool = workspace.addWindow("Tool", new QLabel);
    tool->setWindowFlags(tool->windowFlags() | Qt::WindowStaysOnTopHint);
    tool->setMinimumSize(600, 200);
    tool->show();
    const auto isInSight = [&](const QWidget* window, const QPoint& at) {
        return window->isAncestorOf(workspace.viewport()->childAt(at));
    };
    // The tool stays above the view and is at least 600 wide, so it has to open away from the
    // middle for this point to show the view.
    EXPECT_TRUE(soon([&] { return isInSight(view, workspace.viewport()->rect().center()); }));

    tool->setGeometry(30, 40, 620, 300);
    // In every arrangement the tool must keep the place it was given and stay in front, even when
    // a later window arrives and the view is activated.
    for (const auto arrangement : {Workspace::Tiles, Workspace::Free, Workspace::Tabs}) {
        workspace.arrange(arrangement);
        workspace.addWindow("Later", new QLabel)->show();
        workspace.setActiveSubWindow(view);
        QCoreApplication::processEvents();
        EXPECT_EQ(tool->geometry(), QRect(30, 40, 620, 300));
        EXPECT_TRUE(isInSight(tool, tool->geometry().center()));
        EXPECT_TRUE(view->isVisible());
    }

    QMdiSubWindow* const second = workspace.addWindow("Second tool", new QLabel);
    second->setWindowFlag(Qt::WindowStaysOnTopHint);
    second->show();
    second->setGeometry(tool->geometry());
    // Both tools cover the same spot. The one raised last has to be in front of the other, and
    // raising the view afterwards must not put it above either.
    for (QMdiSubWindow* top : {tool.data(), second}) {
        top->raise();
        view->raise();
        EXPECT_TRUE(isInSight(top, tool->geometry().center()));
    }
    delete second;

    // The tool is 620 by 300 and no longer fits, but its minimum of 600 by 200 does. Moving it
    // alone is not enough, so it must also shrink.
    workspace.resize(610, 280);
    EXPECT_TRUE(soon([&] { return workspace.viewport()->rect().contains(tool->geometry()); }));
    tool->close();
    EXPECT_TRUE(soon([&] { return !tool; }));
}

TEST(Workspace, OpensATallToolBesideTheMiddleOfTheView)
{
    Workspace workspace;
    workspace.resize(1300, 400);
    workspace.show();
    auto* const content = new QLabel;
    // The content needs more height than the 150 set on the tool below, and the tool has to
    // respect the larger need. At 330 of 400 there is no room above or below the middle, while 500
    // fits into the right half of 1300.
    content->setMinimumSize(500, 330);
    QMdiSubWindow* const tool = workspace.addWindow("Tool", content);
    tool->setWindowFlag(Qt::WindowStaysOnTopHint);
    tool->setMinimumSize(500, 150);
    tool->show();
    EXPECT_GT(tool->height(), 330);
    EXPECT_GT(tool->x(), workspace.viewport()->width() / 2);
}

TEST(Entry, OfUndoIsGreyWhileAPathIsCalculated)
{
    struct Nothing : Memento
    {
        void setState() override {}
        Memento* clone() override { return new Nothing; }
    };
    UndoRedoManager::addMemento(new Nothing);
    TestCommand path("path");
    {
        const CalculationTurn turn(path);
        EXPECT_FALSE(zeb::test::actionOf("undo")->isEnabled());
        // A new step would normally make undo available. While the turn exists the entry has to
        // stay grey, and it becomes usable when the turn is destroyed at the end of the block.
        UndoRedoManager::addMemento(new Nothing);
        EXPECT_FALSE(zeb::test::actionOf("undo")->isEnabled());
    }
    EXPECT_TRUE(zeb::test::actionOf("undo")->isEnabled());
    EXPECT_FALSE(zeb::test::actionOf("redo")->isEnabled());
    // The steps are held for the whole program, so they would show up in later tests.
    UndoRedoManager::clear();
}

TEST(Entry, ChangesFromAnyThreadWithoutWaiting)
{
    int triggered = 0;
    CommandGUIDescriptor entry(Menu, "Test", 0, "nothing", "Play", nullptr);
    QAction& action = *entry.getQAction();
    action.setCheckable(true);
    entry.setGUIOpenFunction([&](QAction* opened, CommandGUIDescriptor*) {
        ++triggered;
        EXPECT_TRUE(opened->isChecked()) << "has changed its mark already";
    });

    // The application thread waits for the other one without serving it.
    std::thread([&] {
        entry.setChecked(true);
        entry.setText("Stop");
        entry.enableQAction(false);
        // The getters must give the new values at once on the calling thread, while the action
        // itself follows when the event loop runs. A setter that waited for the application thread
        // would hang here, because that thread is blocked in join().
        EXPECT_TRUE(entry.isChecked());
        EXPECT_EQ(entry.getNameOnGUI(), "Stop");
    }).join();
    EXPECT_TRUE(soon([&] { return action.isChecked(); }));
    EXPECT_EQ(action.text(), "Stop");
    action.trigger();
    EXPECT_EQ(triggered, 0) << "is disabled, and marks run nothing";

    action.setEnabled(true);
    // Takes the mark away so that the trigger sets it again. Qt toggles a checkable action before
    // it reports the trigger, so the function finds it checked.
    entry.setChecked(false);
    action.trigger();
    EXPECT_EQ(triggered, 1);
}

TEST(Console, ShowsLinesOfAllThreadsInOrder)
{
    const ConsoleView view;
    // The application thread is blocked until all three lines are written, so writing must not
    // wait for it. The view gets them once the event loop runs.
    std::thread([] {
        for (int i = 0; i < 3; ++i)
            qConsole("Line %d of %s", i, "a thread");
    }).join();
    EXPECT_TRUE(
        soon([&] { return view.toPlainText() == "Line 0 of a thread\nLine 1 of a thread\nLine 2 of a thread"; }));
}

TEST(Console, KeepsWhatIsSelectedWhenLinesCome)
{
    ConsoleView view;
    ConsoleView::append("one");
    ASSERT_TRUE(soon([&] { return view.toPlainText() == "one"; }));
    EXPECT_EQ(view.textCursor().selectedText(), "");

    // The selection must neither grow with the new line nor be lost, so that text can be copied
    // while output goes on.
    view.selectAll();
    ConsoleView::append("two");
    ASSERT_TRUE(soon([&] { return view.toPlainText() == "one\ntwo"; }));
    EXPECT_EQ(view.textCursor().selectedText(), "one");
}

TEST(ProgressDialog, LivesOnAnotherThreadAndTellsOfCancelling)
{
    const auto findWindow = []() -> QDialog* {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (widget->windowTitle() == "Saving ..." && widget->isVisible())
                return static_cast<QDialog*>(widget);
        return nullptr;
    };
    std::unique_ptr<zeb::util::ZProgressDialog> dialog;
    bool isCanceled = false;
    std::thread([&] {
        dialog = std::make_unique<zeb::util::ZProgressDialog>("Saving ...", true);
        // The thread that makes the dialog ends right after this, so a queued call to it would not
        // be delivered. The direct connection runs the function inside click(), which lets the
        // flag be read straight away.
        QObject::connect(
            dialog.get(), &zeb::util::ZProgressDialog::canceled, dialog.get(), [&] { isCanceled = true; },
            Qt::DirectConnection);
        dialog->setValue(40);
    }).join();
    EXPECT_TRUE(soon([&] { return findWindow(); }));
    EXPECT_EQ(findWindow()->findChild<QProgressBar*>()->value(), 40);
    QTest::keyClick(findWindow(), Qt::Key_Escape);
    EXPECT_TRUE(findWindow()) << "the work goes on";
    findWindow()->findChild<QPushButton*>()->click();
    EXPECT_TRUE(isCanceled);

    // The dialog object is destroyed on yet another thread, and its window has to disappear
    // through the event loop of the application thread.
    std::thread([&] { dialog.reset(); }).join();
    EXPECT_TRUE(soon([&] { return !findWindow(); }));
}

TEST(CommandInput, KeepsWhatWasBegunAndChosen)
{
    Overseer::getMainWindow()->show();
    auto* const field = Overseer::getMainWindow()->findChild<CommandInput*>();
    field->activateWindow();
    field->setFocus();
    ASSERT_TRUE(QTest::qWaitFor([&] { return field->hasFocus(); }));
    QTest::keyClicks(field, "help");
    QTest::keyClick(field, Qt::Key_Escape);
    QTest::keyClick(field, Qt::Key_Return);
    // This line is begun but not sent, while help has gone into the history. Down has nothing
    // newer to show and must leave the text alone. Up then brings help, and the next Down has to
    // return the unfinished line.
    QTest::keyClicks(field, "rotate(a");
    QTest::keyClick(field, Qt::Key_Down);
    EXPECT_EQ(field->text(), "rotate(a");
    QTest::keyClick(field, Qt::Key_Up);
    EXPECT_EQ(field->text(), "help");
    QTest::keyClick(field, Qt::Key_Down);
    EXPECT_EQ(field->text(), "rotate(a");

    field->clear();
    QTest::keyClicks(field, "set");
    QAbstractItemView* const names = field->completer()->popup();
    ASSERT_TRUE(QTest::qWaitFor([&] { return names->isVisible(); }));
    QTest::keyClick(names, Qt::Key_Down);
    QTest::keyClick(names, Qt::Key_Down);
    // Read before Return, which closes the list. Return must put this name into the field and not
    // send it, or the field would be empty.
    const QString chosen = names->currentIndex().data().toString();
    QTest::keyClick(names, Qt::Key_Return);
    EXPECT_EQ(field->text(), chosen);
    field->clear();
    Overseer::getMainWindow()->hide();
}

TEST(FileDialog, GivesANameTheSuffixOfItsType)
{
    const QTemporaryDir folder;
    zebSettings()->setValue("lastfolder", folder.path());
    const QStringList types{"PNG-File (*.png)", "Photos (*.jpg *.jpeg)"};
    const auto save = [&](const QString& name, int type) {
        zeb::util::ZFileDialog dialog(QFileDialog::AcceptSave, "Save", types, "lastfolder");
        dialog.selectNameFilter(types[type]);
        dialog.findChild<QLineEdit*>("fileNameEdit")->setText(name);
        // QFileDialog makes accept() protected, but it is public in QDialog. The call is virtual,
        // so the file dialog's own version still runs.
        static_cast<QDialog&>(dialog).accept();
        EXPECT_EQ(dialog.result(), QDialog::Accepted);
        return QDir(folder.path()).relativeFilePath(dialog.selectedFiles().value(0)).toStdString();
    };
    EXPECT_EQ(save("femur", 0), "femur.png");
    EXPECT_EQ(save("femur", 1), "femur.jpg");
    // The part after the last dot, 03, is not a suffix of any type offered, so it counts as part
    // of the name. The type has two suffixes and the first, jpg, is added.
    EXPECT_EQ(save("femur_2024.05.03", 1), "femur_2024.05.03.jpg");
    EXPECT_EQ(save("femur.JPEG", 0), "femur.jpeg") << "that of another type";
}

TEST(FileDialog, OpensWhereTheLastFileWas)
{
    using zeb::util::ZFileDialog;
    const QTemporaryDir folder;
    const auto getFolder = [](const char* key) {
        return ZFileDialog(QFileDialog::AcceptOpen, "Open", {}, key).directory().path();
    };
    zebSettings()->remove(ZFileDialog::LastFolder);
    zebSettings()->setValue("images", "/no/such/folder");
    // The stored folder does not exist and the general entry was removed, so only the home folder
    // is left.
    EXPECT_EQ(getFolder("images"), QDir::homePath());

    ZFileDialog dialog(QFileDialog::AcceptSave, "Save", {}, "images");
    dialog.findChild<QLineEdit*>("fileNameEdit")->setText(folder.filePath("a"));
    static_cast<QDialog&>(dialog).accept();
    EXPECT_EQ(getFolder("images"), folder.path());
    // Nothing was stored under videos. The folder comes from the general entry, which accepting
    // the images dialog must have set as well.
    EXPECT_EQ(getFolder("videos"), folder.path());
}

TEST(Dialog, StaysInFrontOfTheWindowThatItWasOpenedFrom)
{
    QWidget* const window = Overseer::getMainWindow();
    window->show();
    // Has no parent on purpose of the check, so the tie to the main window must be made when the
    // dialog is shown.
    QDialog dialog;
    dialog.show();
    EXPECT_EQ(dialog.windowHandle()->transientParent(), window->windowHandle());
    window->hide();
}
