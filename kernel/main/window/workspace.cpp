#include "kernel/main/window/workspace.h"

#include <QApplication>
#include <QEvent>
#include <QMdiSubWindow>
#include <QPainter>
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
    setBackground(QColor("#cdd2da"));
    arrange(Tabs);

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
    window->resize(comfortableSize(*window));
    window->installEventFilter(this);
    updateTabs();
    return window;
}

void Workspace::arrange(Arrangement arrangement)
{
    m_Arrangement = arrangement;
    setViewMode(arrangement == Tabs ? TabbedView : SubWindowView);
    if (arrangement == Free) {
        cascadeSubWindows();
        for (QMdiSubWindow* window : subWindowList())
            window->resize(comfortableSize(*window));
    }
    rearrange();
}

/// Views of a scene have no size of their own.
QSize Workspace::comfortableSize(const QMdiSubWindow& window) const
{
    return window.sizeHint().expandedTo(QSize(width() / 2, height() * 2 / 3));
}

bool Workspace::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent)
        QTimer::singleShot(0, this, &Workspace::rearrange);
    return QMdiArea::eventFilter(object, event);
}

/// Tells a new user where to begin.
void Workspace::paintEvent(QPaintEvent* event)
{
    QMdiArea::paintEvent(event);
    const QList<QMdiSubWindow*> windows = subWindowList();
    if (std::any_of(windows.begin(), windows.end(), [](const QWidget* window) { return !window->isHidden(); }))
        return;

    QPainter painter(viewport());
    QRect icon(0, 0, 72, 72);
    icon.moveCenter(viewport()->rect().center() - QPoint(0, icon.height() / 3));
    painter.setOpacity(0.7);
    QApplication::windowIcon().paint(&painter, icon);
    painter.drawText(viewport()->rect().adjusted(0, icon.bottom() + 16, 0, 0), Qt::AlignHCenter | Qt::TextWordWrap,
                     tr("Load a model from the menu File, or a project from the menu Project."));
}

/// After windows have come or gone.
void Workspace::rearrange()
{
    viewport()->update();
    if (m_Arrangement == Tiles)
        tileSubWindows();
    else if (m_Arrangement == Tabs)
        updateTabs();
}

/// A window that was closed but not deleted keeps no tab.
void Workspace::updateTabs()
{
    auto* bar = findChild<QTabBar*>();
    const QList<QMdiSubWindow*> windows = subWindowList();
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
    // A bar without visible tabs has no height, and the area does not see by itself that it needs room again.
    QEvent placeBar(QEvent::LayoutDirectionChange);
    QMdiArea::event(&placeBar);
}

} // namespace zeb::main
