/*
 * Shows or hides the dock with the list of savepoints. The dock is made on the first execute() and
 * kept in a static pointer that all instances share. An event filter on the dock carries its state
 * over to the checkable tool bar entry, so execute() does not set the check mark itself.
 */
#include "module_history/commands/showsavepointgui.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/overseer.h"
#include "module_history/gui/savepointgui.h"

using namespace zeb::main;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "showsavepoints";

const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new ShowSavepointGUI; });

CommandGUIDescriptor* createEntry()
{
    auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("GENERAL"), 0, Name,
                                                 QObject::tr("Show savepoints"),
                                                 new QIcon(":/module_history/image/showsavepoints.png"));
    entry->getQAction()->setCheckable(true);
    return entry;
}

} // namespace

QPointer<QDockWidget> ShowSavepointGUI::mp_Dock;

ShowSavepointGUI::ShowSavepointGUI()
    : Command(new CommandDescriptor("Shows a GUI to manage savepoints", Name), createEntry())
{
    m_ExecutionMode = Application;
}

ShowSavepointGUI::~ShowSavepointGUI()
{
    // The QPointer is null once the dock has been deleted elsewhere, for instance with its parent
    // window, and then this does nothing.
    delete mp_Dock;
}

void ShowSavepointGUI::execute()
{
    QDockWidget* const dock = getDock();
    const bool show = dock->isHidden();
    dock->setVisible(show);
    if (show)
        dock->raise();
}

bool ShowSavepointGUI::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Show || event->type() == QEvent::Hide)
        getCommandGUIDescriptors().front()->setChecked(event->type() == QEvent::Show);
    // The event is only watched: true would keep it from the dock.
    return false;
}

QDockWidget* ShowSavepointGUI::getDock()
{
    if (!mp_Dock) {
        mp_Dock = Overseer::registerDockWidget(tr("Savepoints"), Qt::RightDockWidgetArea);
        mp_Dock->setWidget(new zeb::gui::history::SavepointGUI);
        mp_Dock->installEventFilter(this);
        // Hidden at first, so that the execute() which made the dock finds it hidden and shows it.
        mp_Dock->hide();
    }
    return mp_Dock;
}

} // namespace zeb::commands::history
