#include "module_diagram/gui/viewer/reportwindow.h"

#include "kernel/main/overseer.h"
#include "module_diagram/gui/viewer/sceneview.h"
#include "module_diagram/report/storage/documentmanager.h"

#include <QKeyEvent>
#include <QMdiSubWindow>

namespace zeb::diagram::report::gui {

namespace {

bool matches(const QKeyEvent& key, const QKeySequence& shortcut)
{
    const int pressed = key.key() | int(key.modifiers() & ~Qt::KeypadModifier);
    // Many keyboards need Shift to type a sign or a digit.
    const bool isSign = key.key() < Qt::Key_A;
    return !shortcut.isEmpty() && (shortcut[0] == pressed || (isSign && shortcut[0] == (pressed & ~int(Qt::SHIFT))));
}

} // namespace

ReportWindow::ReportWindow(QWidget* parent)
    : QWidget(parent)
{
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    rows->addLayout(mp_ToolbarLayout);
    mp_ToolbarLayout->setSpacing(12);
    mp_ToolbarLayout->addStretch();

    connect(DocumentManager::getInstance(), &DocumentManager::renamed, this,
            [this](const QString& oldName, const QString& newName) {
                if (m_Source == DocumentManager::SourcePrefix + oldName)
                    setSource(DocumentManager::SourcePrefix + newName);
            });
}

void ReportWindow::addToolbarAction(const QString& toolbar, QAction* action)
{
    if (!m_Toolbars.contains(toolbar)) {
        auto* const bar = new QToolBar(toolbar, this);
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

void ReportWindow::showAsDocument()
{
    QMdiSubWindow* const window = zeb::main::Overseer::getWorkspaceWindow(tr("Document"), this);
    window->setWindowIcon(getIcon("document"));
    window->showMaximized();
    setFocus();
}

bool ReportWindow::closeWindow()
{
    auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    return frame ? frame->close() : close();
}

void ReportWindow::addZoomTools(SceneView* view, const QString& controlKey)
{
    const QString bar = tr("View");
    addTool(bar, "viewmag+", tr("Zoom in (%1++)").arg(controlKey), Qt::CTRL + Qt::Key_Plus, view, &SceneView::zoomIn);
    addTool(bar, "viewmag-", tr("Zoom out (%1+-)").arg(controlKey), Qt::CTRL + Qt::Key_Minus, view,
            &SceneView::zoomOut);
    addTool(bar, "viewmagfit", tr("Zoom page width (%1+0)").arg(controlKey), Qt::CTRL + Qt::Key_0, view,
            &SceneView::zoomToWidth);
    addTool(bar, "viewmag1", tr("Zoom to page"), {}, view, &SceneView::zoomToPage);
}

QAction* ReportWindow::findAction(const QKeyEvent& key) const
{
    for (const QToolBar* const bar : m_Toolbars) {
        for (QAction* const action : bar->actions()) {
            if (!bar->isHidden() && bar->isEnabled() && action->isEnabled() && matches(key, action->shortcut()))
                return action;
        }
    }
    return nullptr;
}

/// The question comes up to here unless the focused widget claims the key. The press then goes to that widget.
bool ReportWindow::event(QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride || !findAction(*static_cast<QKeyEvent*>(event)))
        return QWidget::event(event);
    (focusWidget() ? focusWidget() : this)->installEventFilter(this);
    event->accept();
    return true;
}

bool ReportWindow::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    watched->removeEventFilter(this);
    QAction* const action = findAction(*static_cast<QKeyEvent*>(event));
    if (action)
        action->trigger();
    return action != nullptr;
}

} // namespace zeb::diagram::report::gui
