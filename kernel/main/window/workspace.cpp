#include "kernel/main/window/workspace.h"

#include <QApplication>
#include <QEvent>
#include <QMdiSubWindow>
#include <QPainter>
#include <QPointer>
#include <QTabBar>
#include <QTimer>

#include <functional>

namespace zeb::main {

namespace {

/// Round a floating window, and between the corners of several.
constexpr int Gap = 12;

bool staysOnTop(const QWidget& window)
{
    return window.windowFlags().testFlag(Qt::WindowStaysOnTopHint);
}

/// The workspace does not scroll. The title bar stays within reach also when the window cannot be made small enough.
void fitInto(QWidget& window, const QSize& room)
{
    window.resize(window.size().boundedTo(room));
    window.move(qBound(0, window.x(), std::max(0, room.width() - window.width())),
                qBound(0, window.y(), std::max(0, room.height() - window.height())));
}

} // namespace

/// Changing the flags of a window sends no event, so they are looked at when it is shown.
class Workspace::Window : public QMdiSubWindow
{
public:
    void setVisible(bool visible) override
    {
        auto* const workspace = static_cast<Workspace*>(mdiArea());
        if (visible && staysOnTop(*this) && workspace && workspace->subWindowList().contains(this))
            workspace->lift(*this);
        QMdiSubWindow::setVisible(visible);
        if (visible && staysOnTop(*this))
            raise();
    }

protected:
    /// Outside the area's list, it would take the keyboard whenever the main window is active again.
    bool event(QEvent* event) override
    {
        const bool isOfMainWindow =
            event->type() == QEvent::WindowActivate || event->type() == QEvent::WindowDeactivate;
        return isOfMainWindow && staysOnTop(*this) ? QWidget::event(event) : QMdiSubWindow::event(event);
    }

    void showEvent(QShowEvent* event) override
    {
        if (!isBackWithMainWindow(*event))
            QMdiSubWindow::showEvent(event);
    }

    bool eventFilter(QObject* object, QEvent* event) override
    {
        return !isBackWithMainWindow(*event) && QMdiSubWindow::eventFilter(object, event);
    }

private:
    /// It was minimised.
    bool isBackWithMainWindow(const QEvent& event) const
    {
        return event.type() == QEvent::Show && event.spontaneous() && staysOnTop(*this);
    }
};

Workspace::Workspace(QWidget* parent)
    : QMdiArea(parent)
{
    setTabsClosable(true);
    setTabsMovable(true);
    setDocumentMode(true);
    setFrameShape(QFrame::NoFrame);
    setBackground(QColor("#cdd2da"));
    arrange(Tabs);
}

QString Workspace::findFreeTitle(const QString& title) const
{
    const QList<QMdiSubWindow*> windows = subWindowList();
    const auto isTaken = [&windows](const QString& name) {
        return std::any_of(windows.begin(), windows.end(), [&name](const QWidget* window) {
            return !window->isHidden() && window->windowTitle() == name;
        });
    };
    QString free = title;
    for (int number = 2; isTaken(free); ++number)
        free = QString("%1 %2").arg(title).arg(number);
    return free;
}

QMdiSubWindow* Workspace::addWindow(const QString& title, QWidget* content)
{
    auto* window = new Window;
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWidget(content);
    window->setWindowTitle(findFreeTitle(title));
    window->hide();
    addSubWindow(window);
    window->resize(comfortableSize(*window));
    window->installEventFilter(this);
    updateTabs();
    return window;
}

/// Takes the window out of the area's list, which would give it a tab and the whole room.
void Workspace::lift(QMdiSubWindow& window)
{
    window.removeEventFilter(this);
    removeSubWindow(&window);
    window.setParent(viewport());
    window.setWindowFlags(Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                          Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint);
    window.setWindowState(Qt::WindowNoState);
    window.setGeometry(findFloatingPlace(window));
    fitInto(window, viewport()->size());
    updateTabs();
}

QList<QMdiSubWindow*> Workspace::findFloatingWindows() const
{
    QList<QMdiSubWindow*> windows = viewport()->findChildren<QMdiSubWindow*>(QString(), Qt::FindDirectChildrenOnly);
    for (QMdiSubWindow* arranged : subWindowList())
        windows.removeOne(arranged);
    // A window that is just coming or going is not in the area's list either.
    const auto isArranged = [](const QWidget* window) { return !staysOnTop(*window); };
    windows.erase(std::remove_if(windows.begin(), windows.end(), isArranged), windows.end());
    return windows;
}

/// The lower right corner, and clear of the middle as far as the window can be made small enough: beside it or below
/// it, wherever more of the window is left.
QRect Workspace::findFloatingPlace(const QMdiSubWindow& window) const
{
    const QList<QMdiSubWindow*> floating = findFloatingWindows();
    const int gap = Gap * (1 + std::count_if(floating.begin(), floating.end(), std::not_fn(&QWidget::isHidden)));
    const QRect room = viewport()->rect().adjusted(Gap, Gap, -gap, -gap);
    const QSize least = window.minimumSize().isEmpty() ? window.minimumSizeHint() : window.minimumSize();
    QRect place(QPoint(), window.sizeHint().boundedTo(room.size()).expandedTo(least));
    place.moveBottomRight(room.bottomRight());
    const QPoint middle = viewport()->rect().center() + QPoint(Gap, Gap);
    if (!place.contains(middle))
        return place;
    QRect beside = place, below = place;
    beside.setLeft(std::min(middle.x() + 1, place.right() + 1 - least.width()));
    below.setTop(std::min(middle.y() + 1, place.bottom() + 1 - least.height()));
    const auto getArea = [](const QRect& rect) { return rect.width() * rect.height(); };
    return !beside.contains(middle) && getArea(beside) > getArea(below) ? beside : below;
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
    // The area filters the events of the whole application: a scroll bar that comes is no window.
    if (!object->isWidgetType() || object->parent() != viewport())
        return QMdiArea::eventFilter(object, event);
    if (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent)
        QTimer::singleShot(0, this, &Workspace::rearrange);
    // The floating windows stay in front. To raise them sends the same event.
    if ((event->type() == QEvent::ZOrderChange || event->type() == QEvent::ShowToParent) &&
        !staysOnTop(*static_cast<QWidget*>(object)))
        for (QMdiSubWindow* window : findFloatingWindows())
            window->raise();
    return QMdiArea::eventFilter(object, event);
}

bool Workspace::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::Resize)
        for (QMdiSubWindow* window : findFloatingWindows())
            fitInto(*window, viewport()->size());
    const bool isHandled = QMdiArea::viewportEvent(event);
    if (event->type() == QEvent::ChildRemoved)
        keepOneActive();
    return isHandled;
}

void Workspace::setAdvice(const QString& advice)
{
    if (advice == m_Advice)
        return;
    m_Advice = advice;
    viewport()->update();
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
                     m_Advice.isEmpty() ? tr("Load a model from the menu File, or a project from the menu Project.")
                                        : m_Advice);
}

/// After windows have come or gone.
void Workspace::rearrange()
{
    viewport()->update();
    if (m_Arrangement == Tiles)
        tileSubWindows();
    else if (m_Arrangement == Tabs)
        updateTabs();
    keepOneActive();
}

/// The area activates none when the active window goes after others were added behind it, were hidden, or have got
/// another place among the tabs. In tabs, parts of several windows would be in sight.
void Workspace::keepOneActive()
{
    if (!activeSubWindow())
        activateNext();
    QMdiSubWindow* const active = activeSubWindow();
    if (m_Arrangement == Tabs && active && !active->isHidden() && !active->isMaximized())
        active->showMaximized();
}

/// The one whose tab is chosen already, or else the topmost. Whoever types outside the workspace goes on there.
void Workspace::activateNext()
{
    const auto* const bar = findChild<QTabBar*>();
    QList<QMdiSubWindow*> candidates = subWindowList(StackingOrder);
    if (QMdiSubWindow* const chosen = bar ? subWindowList().value(bar->currentIndex()) : nullptr)
        candidates.append(chosen);
    const auto next = std::find_if(candidates.rbegin(), candidates.rend(), std::not_fn(&QWidget::isHidden));
    if (next == candidates.rend())
        return;
    const QPointer<QWidget> focused = QApplication::focusWidget();
    setActiveSubWindow(*next);
    if (focused && !isAncestorOf(focused))
        focused->setFocus();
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
