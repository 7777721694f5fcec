#include "kernel/main/window/mainwindow.h"

#include "kernel/gui/look.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/overseer.h"
#include "kernel/main/usersettings.h"
#include "kernel/main/window/commandinput.h"
#include "kernel/main/window/commandrows.h"
#include "kernel/main/window/consoleview.h"
#include "kernel/main/window/macroquestion.h"
#include "kernel/main/window/typingguard.h"
#include "kernel/main/window/workspace.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMenuBar>
#include <QMessageBox>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <QToolBar>
#include <QToolButton>
#include <QToolTip>
#include <QVBoxLayout>
#include <QWindow>

namespace zeb::main {

namespace {

const UserSetting<QByteArray> StoredGeometry{"mainwindow/geometry", {}};
const UserSetting<QByteArray> StoredState{"mainwindow/state", {}};
constexpr UserSetting<int> StoredArrangement{"mainwindow/windows", Workspace::Tabs};
constexpr int LayoutVersion = 1;
constexpr int ViewMenuPlace = 300;
constexpr int GapOfSeparator = 40;
constexpr int ProblemDuration = 15000;
/// The time in which a new window gets its size from the desktop.
constexpr int TimeToGrow = 3000;

QAction* checkable(QAction* action, bool checked)
{
    action->setCheckable(true);
    action->setChecked(checked);
    return action;
}

/// Buttons have no room for their keys, so their tool tips tell them. False when there is nothing to add.
bool showToolTipWithKeys(QToolButton* button, const QHelpEvent& event)
{
    const QAction* const action = button->defaultAction();
    if (!action || action->shortcut().isEmpty() ||
        action->toolTip().endsWith('(' + action->shortcut().toString() + ')'))
        return false;
    const QString keys = action->shortcut().toString(QKeySequence::NativeText);
    QToolTip::showText(event.globalPos(), QString("%1 (%2)").arg(action->toolTip(), keys), button);
    return true;
}

/// Asks the user, who can make room on the disk first.
bool maySettingsGo(QWidget* parent)
{
    const QString text = QObject::tr("The settings cannot be written to %1.\nQuit and lose what was changed in them?");
    return QMessageBox::warning(parent, QObject::tr("Quit Application"), text.arg(Overseer::getQSettings()->fileName()),
                                QMessageBox::Discard | QMessageBox::Cancel,
                                QMessageBox::Cancel) == QMessageBox::Discard;
}

} // namespace

void addEntries(QMenu* menu, const std::vector<CommandGUIDescriptor*>& entries, bool separators)
{
    const CommandGUIDescriptor* former = nullptr;
    for (CommandGUIDescriptor* entry : entries) {
        if (separators && former && entry->getPosition() - former->getPosition() >= GapOfSeparator)
            menu->addSeparator();
        menu->addAction(entry->getQAction());
        former = entry;
    }
}

MainWindow::MainWindow()
    : mp_Workspace(new Workspace(this))
{
    setObjectName("mainwindow");
    qApp->installEventFilter(new TypingGuard(this));
    QApplication::setWindowIcon(QIcon(":/image/tamsor.png"));
    setCentralWidget(mp_Workspace);
    setDockOptions(AnimatedDocks | AllowNestedDocks | AllowTabbedDocks);
    setTabPosition(Qt::AllDockWidgetAreas, QTabWidget::North);
    setCorner(Qt::TopLeftCorner, Qt::LeftDockWidgetArea);
    setCorner(Qt::BottomLeftCorner, Qt::LeftDockWidgetArea);
    setCorner(Qt::TopRightCorner, Qt::RightDockWidgetArea);
    setCorner(Qt::BottomRightCorner, Qt::RightDockWidgetArea);
    setIconSize(zeb::gui::getIconSize(22));
    statusBar();
    setProjectName(QString());

    createConsole();
    createViewMenu();
    createWindowMenu();
}

MainWindow::~MainWindow()
{
    // Panels report their end to members of this class.
    qDeleteAll(findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly));
}

void MainWindow::setProjectName(const QString& name)
{
    const QString program = QCoreApplication::applicationName();
    setWindowTitle(name.isEmpty() ? program + "[*]" : QString("%1[*] \u2013 %2").arg(name, program));
}

void MainWindow::createConsole()
{
    auto* content = new QWidget;
    auto* layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    auto* view = new ConsoleView;
    layout->addWidget(view, 1);
    layout->addWidget(new CommandInput);

    mp_Console = new QDockWidget(tr("Console"), this);
    mp_Console->setObjectName("console");
    mp_Console->setWidget(content);
    addDockWidget(Qt::BottomDockWidgetArea, mp_Console);

    mp_CommandRows = new CommandRows;
    layout->insertWidget(0, mp_CommandRows);
    connect(mp_Console, &QDockWidget::visibilityChanged, this, [this, layout](bool isVisible) {
        if (isVisible)
            layout->insertWidget(0, mp_CommandRows);
        else
            moveCommandsToStatusBar();
    });
    connect(view, &ConsoleView::problemShown, this, [this, view](const QString& line) {
        if (view->viewport()->visibleRegion().isEmpty())
            statusBar()->showMessage(line.simplified(), ProblemDuration);
    });
}

/// Without the console in sight the user still sees what runs, and can stop it.
void MainWindow::moveCommandsToStatusBar()
{
    statusBar()->addPermanentWidget(mp_CommandRows);
    mp_CommandRows->show();
}

QDockWidget* MainWindow::addPanel(const QString& title, Qt::DockWidgetArea area)
{
    QString name = title;
    for (int i = 2; m_PanelNames.contains(name); ++i)
        name = QString("%1 %2").arg(title).arg(i);
    m_PanelNames.insert(name);

    auto* panel = new QDockWidget(title, this);
    panel->setObjectName(name);
    panel->installEventFilter(this);
    connect(panel, &QObject::destroyed, this, [this, name] { m_PanelNames.remove(name); });

    if (restoreDockWidget(panel))
        return panel;
    QDockWidget* neighbour = findNeighbour(area);
    addDockWidget(area, panel);
    if (neighbour)
        tabifyDockWidget(neighbour, panel);
    return panel;
}

/// Panels of one area share its space as tabs; the console stands beside them.
QDockWidget* MainWindow::findNeighbour(Qt::DockWidgetArea area) const
{
    for (QDockWidget* panel : findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly))
        if (panel != mp_Console && !panel->isFloating() && dockWidgetArea(panel) == area)
            return panel;
    return nullptr;
}

QDockWidget* MainWindow::findPanel(const QString& title) const
{
    for (QDockWidget* panel : findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly))
        if (panel->windowTitle() == title)
            return panel;
    return nullptr;
}

bool MainWindow::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::ToolTip)
        if (auto* button = qobject_cast<QToolButton*>(object))
            return showToolTipWithKeys(button, *static_cast<QHelpEvent*>(event));
    // A panel that is asked for comes to the front of its tabs.
    if (event->type() == QEvent::ShowToParent && !m_Restoring)
        if (auto* panel = qobject_cast<QDockWidget*>(object))
            panel->raise();
    return QMainWindow::eventFilter(object, event);
}

void MainWindow::createViewMenu()
{
    mp_ViewMenu = new QMenu(tr("View"), this);
    connect(mp_ViewMenu, &QMenu::aboutToShow, this, [this] { fillPanelMenu(mp_ViewMenu); });
}

/// All panels and tool bars. Of panels with the same title, which belong to single elements of the
/// scene or of a report, only the open ones.
void MainWindow::fillPanelMenu(QMenu* menu)
{
    qDeleteAll(menu->findChildren<QMenu*>());
    menu->clear();
    QList<QDockWidget*> panels = findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly);
    std::sort(panels.begin(), panels.end(), [](const QDockWidget* a, const QDockWidget* b) {
        return a->windowTitle().localeAwareCompare(b->windowTitle()) < 0;
    });
    for (int i = 0; i < panels.size(); ++i) {
        const auto sameTitle = [&](int other) {
            return other >= 0 && other < panels.size() && panels[other]->windowTitle() == panels[i]->windowTitle();
        };
        if (panels[i]->isHidden() && (sameTitle(i - 1) || sameTitle(i + 1)))
            continue;
        // The name of an element may have an "&".
        QAction* const entry = panels[i]->toggleViewAction();
        entry->setText(panels[i]->windowTitle().replace('&', "&&"));
        menu->addAction(entry);
    }
    if (m_ToolBars.empty())
        return;
    menu->addSeparator();
    QMenu* toolBars = menu->addMenu(tr("Tool Bars"));
    for (const auto& [title, toolBar] : m_ToolBars)
        toolBars->addAction(toolBar->toggleViewAction());
}

QMenu* MainWindow::createPopupMenu()
{
    auto* menu = new QMenu(this);
    fillPanelMenu(menu);
    return menu;
}

void MainWindow::createWindowMenu()
{
    mp_WindowMenu = new QMenu(tr("Window"), this);
    connect(mp_WindowMenu, &QMenu::aboutToShow, this, &MainWindow::fillWindowMenu);
}

void MainWindow::fillWindowMenu()
{
    mp_WindowMenu->clear();
    const auto addArrangement = [this](const QString& text, const char* icon, Workspace::Arrangement arrangement) {
        QAction* action = mp_WindowMenu->addAction(QIcon(icon), text);
        connect(checkable(action, arrangement == mp_Workspace->getArrangement()), &QAction::triggered, mp_Workspace,
                [this, arrangement] { mp_Workspace->arrange(arrangement); });
    };
    addArrangement(tr("Show as tabs"), ":/image/windowtabs.png", Workspace::Tabs);
    addArrangement(tr("Tile"), ":/image/windowtile.png", Workspace::Tiles);
    addArrangement(tr("Cascade"), ":/image/windowcascade.png", Workspace::Free);

    bool first = true;
    for (QMdiSubWindow* window : mp_Workspace->subWindowList()) {
        if (window->isHidden())
            continue;
        if (std::exchange(first, false))
            mp_WindowMenu->addSeparator();
        // A title keeps a place for the mark of changes, and a name in it may have an "&".
        QAction* action = mp_WindowMenu->addAction(window->windowTitle().remove("[*]").replace('&', "&&"));
        connect(checkable(action, window == mp_Workspace->activeSubWindow()), &QAction::triggered, window,
                [this, window] {
                    if (window->isMinimized())
                        window->showNormal();
                    mp_Workspace->setActiveSubWindow(window);
                });
    }
}

void MainWindow::showEntries(const std::vector<MenuAndToolbarManager::Group>& menus,
                             const std::vector<MenuAndToolbarManager::Group>& toolBars,
                             const std::vector<MenuAndToolbarManager::Group>& contextMenus)
{
    showMenus(menus);
    showToolBars(toolBars);
    // Shortcuts work also while their context menu is closed or their tool bar is hidden.
    for (const auto* groups : {&toolBars, &contextMenus})
        for (const auto& group : *groups)
            for (CommandGUIDescriptor* entry : group.entries)
                addAction(entry->getQAction());
    if (!std::exchange(m_LayoutRestored, true))
        restoreLayout();
}

void MainWindow::showMenus(const std::vector<MenuAndToolbarManager::Group>& groups)
{
    menuBar()->clear();
    qDeleteAll(m_Menus);
    m_Menus.clear();

    bool viewShown = false;
    for (const auto& group : groups) {
        if (!viewShown && group.place > ViewMenuPlace) {
            menuBar()->addMenu(mp_ViewMenu);
            viewShown = true;
        }
        QMenu* menu = menuBar()->addMenu(group.title);
        // The list of recent projects replaces everything from the last separator on.
        addEntries(menu, group.entries, group.title != QObject::tr("Project"));
        m_Menus.append(menu);
    }
    if (!viewShown)
        menuBar()->addMenu(mp_ViewMenu);
    menuBar()->addMenu(mp_WindowMenu);
}

void MainWindow::showToolBars(const std::vector<MenuAndToolbarManager::Group>& groups)
{
    for (const auto& [title, toolBar] : m_ToolBars)
        toolBar->clear();
    for (const auto& group : groups) {
        QToolBar*& toolBar = m_ToolBars[group.title];
        if (!toolBar) {
            toolBar = addToolBar(group.title);
            toolBar->setObjectName("toolbar " + group.title);
        }
        for (CommandGUIDescriptor* entry : group.entries) {
            toolBar->addAction(entry->getQAction());
            toolBar->widgetForAction(entry->getQAction())->installEventFilter(this);
        }
    }
}

void MainWindow::restoreLayout()
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    resize(screen.size() * 9 / 10);
    setWindowState(Qt::WindowMaximized);
    restoreGeometry(StoredGeometry.read());

    m_LastingPanels = m_PanelNames;
    m_Restoring = true;
    m_StoredLayout = StoredState.read();
    if (!restoreState(m_StoredLayout, LayoutVersion))
        arrangeAnew();
    m_Restoring = false;
    QTimer::singleShot(TimeToGrow, this, [this] { m_StoredLayout.clear(); });
    QTimer::singleShot(0, this, &MainWindow::showFloatingPanelsAgain);
    mp_Workspace->arrange(
        Workspace::Arrangement(qBound<int>(Workspace::Tabs, StoredArrangement.read(), Workspace::Free)));
}

/// A maximised window gets its size from the desktop soon after it has come on the screen. Until then the panels had to
/// share less room than the user had given them.
void MainWindow::resizeEvent(QResizeEvent* event)
{
    QMainWindow::resizeEvent(event);
    if (!m_StoredLayout.isEmpty())
        restoreSizes();
}

/// Panels that have come or gone meanwhile stay so.
void MainWindow::restoreSizes()
{
    QHash<QDockWidget*, bool> isHidden;
    for (QDockWidget* panel : findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly))
        isHidden[panel] = panel->isHidden();
    m_Restoring = true;
    restoreState(m_StoredLayout, LayoutVersion);
    m_Restoring = false;
    for (auto panel = isHidden.begin(); panel != isHidden.end(); ++panel)
        if (panel.key()->isHidden() != panel.value())
            panel.key()->setHidden(panel.value());
}

/// Panels that came on the screen before the main window do not belong to it yet, and would lie behind it.
void MainWindow::showFloatingPanelsAgain()
{
    for (QDockWidget* panel : findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
        if (!panel->isFloating() || panel->isHidden())
            continue;
        panel->hide();
        panel->windowHandle()->setTransientParent(windowHandle());
        panel->show();
    }
}

/// The first layout: the console to the right of the panels at the bottom, and as many rows of tool
/// bars as the window needs.
void MainWindow::arrangeAnew()
{
    removeDockWidget(mp_Console);
    addDockWidget(Qt::BottomDockWidgetArea, mp_Console);
    mp_Console->show();
    resizeDocks({mp_Console}, {height() / 4}, Qt::Vertical);

    const int screenWidth = QGuiApplication::primaryScreen()->availableGeometry().width();
    int used = 0;
    for (QToolBar* toolBar : findChildren<QToolBar*>(QString(), Qt::FindDirectChildrenOnly)) {
        const int width = toolBar->sizeHint().width();
        if (used > 0 && used + width > screenWidth) {
            insertToolBarBreak(toolBar);
            used = 0;
        }
        used += width;
    }
}

/// Panels that belong to single elements are not there at the next start. The others are stored with the sizes that
/// they have without them, or they would lose some of it every time.
void MainWindow::saveLayout()
{
    QList<QDockWidget*> passing = findChildren<QDockWidget*>(QString(), Qt::FindDirectChildrenOnly);
    const auto stays = [this](const QDockWidget* panel) {
        return panel->isHidden() || panel == mp_Console || m_LastingPanels.contains(panel->objectName());
    };
    passing.erase(std::remove_if(passing.begin(), passing.end(), stays), passing.end());
    for (QDockWidget* panel : qAsConst(passing))
        panel->hide();
    layout()->activate();
    usersettings::remember(StoredGeometry.key, saveGeometry());
    usersettings::remember(StoredState.key, saveState(LayoutVersion));
    for (QDockWidget* panel : qAsConst(passing))
        panel->show();
    usersettings::remember(StoredArrangement.key, mp_Workspace->getArrangement());
}

void MainWindow::closeEvent(QCloseEvent* event)
{
    event->accept();
    // A batch script ends where it says so: a question would get no answer.
    if (!Overseer::isBatchMode()) {
        emit closing(event);
        // The last to ask: whoever stays in the program goes on recording.
        event->setAccepted(event->isAccepted() && mayMacroGo());
    }
    if (!event->isAccepted())
        return;
    if (!Overseer::isBatchMode()) {
        saveLayout();
        event->setAccepted(usersettings::store() || maySettingsGo(this));
    }
    if (event->isAccepted())
        emit closed();
}

} // namespace zeb::main
