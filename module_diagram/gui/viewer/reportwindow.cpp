/*
 * Gives report windows their tool bars, titles, shortcuts and dealings with the workspace window
 * around them. A shortcut takes two steps: event() claims the key before the program's shortcuts
 * see it, and keyPressEvent() then triggers the action if the focused widget left the key alone.
 * The source decides the title, and follows when its document is renamed. The window may stand
 * alone or inside a QMdiSubWindow, so the methods that need the frame look for it anew through
 * parentWidget().
 */
#include "module_diagram/gui/viewer/reportwindow.h"

#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_diagram/gui/keyclaim.h"
#include "module_diagram/gui/viewer/sceneview.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/projectevents.h"

#include <QFileInfo>
#include <QKeyEvent>
#include <QMdiArea>
#include <QMdiSubWindow>

namespace zeb::diagram::report::gui {

namespace {

bool matches(const QKeyEvent& key, const QKeySequence& shortcut)
{
    // Key and modifiers are joined as in a QKeySequence. Without the keypad flag, a plus from the
    // number pad matches as well.
    const int pressed = key.key() | int(key.modifiers() & ~Qt::KeypadModifier);
    // Many keyboards need Shift to type a sign or a digit.
    const bool isSign = key.key() < Qt::Key_A;
    // Ctrl+Shift+Plus also matches Ctrl+Plus, but Ctrl+Shift+A does not match Ctrl+A. The test for
    // an empty shortcut comes first, because there are actions without one.
    return !shortcut.isEmpty() && (shortcut[0] == pressed || (isSign && shortcut[0] == (pressed & ~int(Qt::SHIFT))));
}

} // namespace

ReportWindow::ReportWindow(QWidget* parent)
    : QWidget(parent)
{
    new KeyClaim(this);
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    rows->addLayout(mp_ToolbarLayout);
    mp_ToolbarLayout->setSpacing(12);
    // The stretch stays last and pushes the tool bars to the left.
    mp_ToolbarLayout->addStretch();

    connect(DocumentManager::getInstance(), &DocumentManager::renamed, this,
            [this](const QString& oldName, const QString& newName) {
                if (m_Source == DocumentManager::SourcePrefix + oldName)
                    setSource(DocumentManager::SourcePrefix + newName);
            });
    zeb::main::listen(this, zeb::events::PROJECT_NEW, &ReportWindow::closeEditor);
}

ReportWindow::~ReportWindow()
{
    // Qt drops its connections along with the object, but this registration has to be ended by
    // hand.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void ReportWindow::closeEditor(const zeb::main::Event*)
{
    // Widgets may be touched on the application thread only. The flag is set before closing, so
    // that code running during the close sees it, and a second event does not close again.
    zeb::util::runOnApplicationThread([this] {
        if (!std::exchange(m_IsAbandoned, true))
            closeWindow();
    });
}

void ReportWindow::setSource(const QString& source)
{
    m_Source = source;
    updateTitles();
}

void ReportWindow::updateTitles()
{
    // A document goes by its name, a path by its last part, and an empty source by "unnamed". Qt
    // shows the mark of unsaved work in place of [*].
    const QString file = m_Source.isEmpty() ? tr("unnamed") : QFileInfo(m_Source).fileName();
    const QString name = DocumentManager::findName(m_Source).value_or(file);
    setWindowTitle(tr("%1[*] - Document").arg(name));
    // The workspace window would keep the title that it was opened with.
    if (auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget())) {
        frame->setWindowTitle(name + "[*]");
        frame->setWindowModified(isWindowModified());
    }
}

void ReportWindow::addToolbarAction(const QString& toolbar, QAction* action)
{
    if (!m_Toolbars.contains(toolbar)) {
        auto* const bar = new QToolBar(toolbar, this);
        // The number of bars so far is the place just before the stretch: 0 for the first, 1 for
        // the second. So the map must grow only afterwards.
        mp_ToolbarLayout->insertWidget(m_Toolbars.size(), bar);
        m_Toolbars.insert(toolbar, bar);
    }
    // Or it would clash with the main window's also while the focus is elsewhere.
    action->setShortcutContext(Qt::WidgetShortcut);
    m_Toolbars[toolbar]->addAction(action);
}

QAction* ReportWindow::createToolbarAction(const QString& toolbar, const QString& text)
{
    return createToolbarAction(toolbar, QIcon(), text);
}

QAction* ReportWindow::createToolbarAction(const QString& toolbar, const QIcon& icon, const QString& text)
{
    auto* const action = new QAction(icon, text, this);
    addToolbarAction(toolbar, action);
    return action;
}

void ReportWindow::showAsDocument(Place place)
{
    QMdiSubWindow* const window = zeb::main::Overseer::getWorkspaceWindow(tr("Document"), this);
    // The frame exists only from here on, and takes over title and mark.
    updateTitles();
    window->setWindowIcon(getIcon("document"));
    if (place == Place::InFront) {
        window->showMaximized();
        setFocus();
        return;
    }
    // A window that is disabled is not activated when it comes.
    window->setEnabled(false);
    if (window->mdiArea()->viewMode() == QMdiArea::TabbedView)
        window->showMaximized();
    else
        window->show();
    window->lower();
    window->setEnabled(true);
}

bool ReportWindow::isClosed() const
{
    // A minimised frame hides this widget but is not hidden itself; once closed, it is hidden too,
    // even if it was minimised.
    const auto* const frame = qobject_cast<const QMdiSubWindow*>(parentWidget());
    return isHidden() && !(frame && frame->isMinimized() && !frame->isHidden());
}

void ReportWindow::comeForward()
{
    if (auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget())) {
        // Restored first, since a widget hidden in a minimised frame cannot take the focus.
        if (frame->isMinimized())
            frame->showNormal();
        frame->mdiArea()->setActiveSubWindow(frame);
    }
    activateWindow();
    setFocus();
}

bool ReportWindow::closeWindow()
{
    auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    // The frame asks this widget in turn when it closes, so a refusal here keeps both open.
    return frame ? frame->close() : close();
}

void ReportWindow::addZoomTools(SceneView* view, const QString& controlKey)
{
    // The name of the control key only goes into the texts; the shortcuts stay the same.
    const QString bar = tr("View");
    addTool(bar, "viewmag+", tr("Zoom in (%1++)").arg(controlKey), Qt::CTRL + Qt::Key_Plus, view, &SceneView::zoomIn);
    addTool(bar, "viewmag-", tr("Zoom out (%1+-)").arg(controlKey), Qt::CTRL + Qt::Key_Minus, view,
            &SceneView::zoomOut);
    addTool(bar, "viewmagfit", tr("Zoom page width (%1+0)").arg(controlKey), Qt::CTRL + Qt::Key_0, view,
            &SceneView::zoomToWidth);
    addTool(bar, "viewmag1", tr("Zoom to page"), {}, view, &SceneView::zoomToPage);
}

/// The shortcuts of the tool bars come before those of the program, also while they are greyed.
bool ReportWindow::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride)
        for (const QToolBar* const bar : qAsConst(m_Toolbars))
            for (const QAction* const action : bar->actions())
                if (matches(*static_cast<QKeyEvent*>(event), action->shortcut())) {
                    // Accepting the override makes Qt deliver the key as an ordinary press instead
                    // of looking for a shortcut.
                    event->accept();
                    return true;
                }
    return QWidget::event(event);
}

/// Qt passes the mark of unsaved work on only to a frame with the same title.
void ReportWindow::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    if (frame && event->type() == QEvent::ModifiedChange)
        frame->setWindowModified(isWindowModified());
}

/// Comes here unless the focused widget has a use for the key.
void ReportWindow::keyPressEvent(QKeyEvent* event)
{
    // The map is sorted by name, so of two equal shortcuts the bar whose name sorts first wins,
    // not the leftmost.
    for (const QToolBar* const bar : qAsConst(m_Toolbars)) {
        for (QAction* const action : bar->actions()) {
            // Unlike in event(), a hidden bar or a greyed action is passed over. It returns right
            // after the trigger, as the slot may have closed the window.
            if (!bar->isHidden() && bar->isEnabled() && action->isEnabled() && matches(*event, action->shortcut()))
                return action->trigger();
        }
    }
    QWidget::keyPressEvent(event);
}

} // namespace zeb::diagram::report::gui
