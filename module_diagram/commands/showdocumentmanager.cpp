/*
 * Registers a menu command that shows the dock with the document list, creating it at the first
 * use.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_diagram/commands/menuentry.h"
#include "module_diagram/gui/viewer/documentlist.h"
#include "module_diagram/modulediagram.h"

#include <QPointer>

using namespace zeb::main;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "showdocumentmanager";

QDockWidget* createDock()
{
    QDockWidget* const dock = Overseer::registerDockWidget(QObject::tr("Documents"), Qt::RightDockWidgetArea);
    dock->setWidget(new zeb::gui::diagram::DocumentManager);
    // Shares the tab group of the scene tree if that dock exists; otherwise the new dock stays on
    // its own in the right area.
    if (QDockWidget* const sceneTree = Overseer::findDockWidget(QObject::tr("Scene Tree")))
        Overseer::getMainWindow()->tabifyDockWidget(sceneTree, dock);
    return dock;
}

/// Brings the list of documents to the front.
class ShowDocumentManager : public Command, public Unrecorded
{
public:
    ShowDocumentManager()
        : Command(new CommandDescriptor("Shows the document manager", Name),
                  createMenuEntry(Name, 30, QObject::tr("Documents"), "documentmanager", "Ctrl+D, Ctrl+M"))
    {
        m_ExecutionMode = Application;
    }

    // The QPointer becomes null when the dock is deleted elsewhere, for instance by its parent, so
    // this does not delete twice and execute() makes a new dock.
    ~ShowDocumentManager() override { delete mp_Dock; }

    void execute() override
    {
        if (!mp_Dock)
            mp_Dock = createDock();
        mp_Dock->show();
        // show() alone could leave the dock hidden behind another tab of its group.
        mp_Dock->raise();
    }

private:
    QPointer<QDockWidget> mp_Dock;
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<ShowDocumentManager>();

} // namespace

} // namespace zeb::commands::diagram
