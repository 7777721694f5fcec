#pragma once

#include "kernel/main/window/menuandtoolbarmanager.h"

#include <QDockWidget>
#include <QMainWindow>
#include <QSet>

#include <map>

namespace zeb::main {

class CommandRows;
class Workspace;

/// The program's window: menus and tool bars of the commands, panels around a workspace, the console
/// with the running commands, and a status bar. It remembers where the user has put everything.
class MainWindow : public QMainWindow
{
    Q_OBJECT
public:
    MainWindow();
    ~MainWindow() override;

    void setProjectName(const QString& name);

    /// A new panel, in the place where the user left the one of this title.
    QDockWidget* addPanel(const QString& title, Qt::DockWidgetArea area);
    QDockWidget* findPanel(const QString& title) const;
    Workspace* getWorkspace() const { return mp_Workspace; }

    /// Menus, tool bars and shortcuts of the commands' present entries. The first call also puts
    /// everything where the user left it, so the panels that are there from the start come before.
    void showEntries(const std::vector<MenuAndToolbarManager::Group>& menus,
                     const std::vector<MenuAndToolbarManager::Group>& toolBars,
                     const std::vector<MenuAndToolbarManager::Group>& contextMenus);

signals:
    void closing(QCloseEvent* event);
    /// The closing was not refused.
    void closed();

protected:
    void closeEvent(QCloseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    QMenu* createPopupMenu() override;

private:
    void createConsole();
    void moveCommandsToStatusBar();
    QDockWidget* findNeighbour(Qt::DockWidgetArea area) const;
    void createViewMenu();
    void createWindowMenu();
    void fillPanelMenu(QMenu* menu);
    void fillWindowMenu();
    void showMenus(const std::vector<MenuAndToolbarManager::Group>& groups);
    void showToolBars(const std::vector<MenuAndToolbarManager::Group>& groups);

    void restoreLayout();
    void restoreSizes();
    void showFloatingPanelsAgain();
    void arrangeAnew();
    void saveLayout();

    Workspace* mp_Workspace;
    QDockWidget* mp_Console = nullptr;
    CommandRows* mp_CommandRows = nullptr;
    QMenu* mp_ViewMenu = nullptr;
    QMenu* mp_WindowMenu = nullptr;
    QList<QMenu*> m_Menus;
    QSet<QString> m_PanelNames;
    /// The panels that are there from the start.
    QSet<QString> m_LastingPanels;
    std::map<QString, QToolBar*> m_ToolBars;
    bool m_LayoutRestored = false;
    bool m_Restoring = false;
    /// The layout as it was when the program ended; empty once the window has its size.
    QByteArray m_StoredLayout;
};

/// Adds entries to a menu, with a separator where their positions leave a wide gap.
void addEntries(QMenu* menu, const std::vector<CommandGUIDescriptor*>& entries, bool separators);

} // namespace zeb::main
