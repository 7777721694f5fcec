/*
 * Runs a QMdiArea in which windows appear as tabs or as subwindows, and keeps the tab bar in step
 * with which windows are hidden. A window enters hidden through addWindow(), which puts an event
 * filter on it; each later show or hide comes back through that filter and leads to updateTabs().
 * Switching the view mode also ends there.
 */
#include "kernel/main/workspace.h"

#include <QEvent>
#include <QMdiSubWindow>
#include <QTabBar>
#include <QTimer>

namespace zeb::main {

Workspace::Workspace(QWidget* parent)
    : QMdiArea(parent)
{
    setTabsClosable(true);
    setTabsMovable(true);
    setDocumentMode(true);
    setFrameShape(QFrame::NoFrame);
    showAsTabs(true);

    // Among tabs a window that stays on top would cover the others for good.
    connect(this, &QMdiArea::subWindowActivated, this, [this](QMdiSubWindow* window) {
        if (window && viewMode() == TabbedView)
            window->raise();
    });
}

QMdiSubWindow* Workspace::addWindow(const QString& title, QWidget* content)
{
    auto* window = new QMdiSubWindow;
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWidget(content);
    window->setWindowTitle(title);
    window->hide();
    addSubWindow(window);
    // Installed after hide(), so the filter sees only later changes; the call below covers the
    // first state.
    window->installEventFilter(this);
    updateTabs();
    return window;
}

void Workspace::showAsTabs(bool tabs)
{
    const ViewMode mode = tabs ? TabbedView : SubWindowView;
    if (viewMode() == mode)
        return;
    setViewMode(mode);
    updateTabs();
}

void Workspace::tile()
{
    // Tabs have to go first, since tiling places windows next to each other.
    showAsTabs(false);
    tileSubWindows();
}

void Workspace::cascade()
{
    showAsTabs(false);
    cascadeSubWindows();
}

bool Workspace::eventFilter(QObject* object, QEvent* event)
{
    // The filter runs before the window handles the event, so the update waits for the event loop.
    if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent)
        QTimer::singleShot(0, this, &Workspace::updateTabs);
    return QMdiArea::eventFilter(object, event);
}

void Workspace::updateTabs()
{
    auto* bar = findChild<QTabBar*>();
    const QList<QMdiSubWindow*> windows = subWindowList();
    // Tab i is matched with window i, so unequal counts leave the bar alone.
    if (!bar || bar->count() != windows.size())
        return;
    bar->setExpanding(false);
    for (int i = 0; i < windows.size(); ++i) {
        // The bar forgets that it has to place its tabs when it is told what it knows.
        if (bar->isTabVisible(i) == windows[i]->isHidden())
            bar->setTabVisible(i, !windows[i]->isHidden());
        if (!windows[i]->testAttribute(Qt::WA_SetWindowIcon))
            bar->setTabIcon(i, QIcon());
    }
}

} // namespace zeb::main
