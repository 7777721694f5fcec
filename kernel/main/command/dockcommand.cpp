/*
 * Creates a hidden dock around a panel and toggles it on each execute(). An event filter passes
 * the dock's show and hide events on to the first entry, so the check mark also follows when the
 * user closes the dock by hand.
 */
#include "kernel/main/command/dockcommand.h"

#include "kernel/main/overseer.h"

#include <QEvent>

namespace zeb::main {

DockCommand::DockCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry, const QString& title,
                         Qt::DockWidgetArea area, QWidget* panel)
    : Command(descriptor, entry)
    , mp_Dock(Overseer::registerDockWidget(title, area))
{
    // Widgets may be used on the application thread only.
    m_ExecutionMode = Application;
    mp_Dock->setWidget(panel);
    mp_Dock->hide();
    mp_Dock->installEventFilter(this);
}

DockCommand::~DockCommand()
{
    // Null if the dock was destroyed before, for instance by its parent; deleting null does
    // nothing.
    delete mp_Dock;
}

void DockCommand::execute()
{
    // The dock's own state: isVisible() would also be false while just the main window is hidden.
    const bool show = mp_Dock->isHidden();
    mp_Dock->setVisible(show);
    if (show)
        mp_Dock->raise();
}

bool DockCommand::eventFilter(QObject*, QEvent* event)
{
    if ((event->type() == QEvent::Show || event->type() == QEvent::Hide) && !getCommandGUIDescriptors().empty())
        getCommandGUIDescriptors().front()->setChecked(event->type() == QEvent::Show);
    // False lets the dock handle the event as usual.
    return false;
}

CommandGUIDescriptor* DockCommand::createToolBarEntry(const QString& group, int position, const QString& commandName,
                                                      const QString& text, const QString& icon,
                                                      const QKeySequence& shortcut)
{
    auto* const entry =
        new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, group, position, commandName, text, new QIcon(icon));
    entry->setShortcut(shortcut);
    // Without this, the setChecked() in eventFilter() would have no effect on the action.
    entry->getQAction()->setCheckable(true);
    return entry;
}

} // namespace zeb::main
