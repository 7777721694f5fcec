/*
 * Asks for the settings of a new diagram and shows it in a maximised window of the workspace. The
 * accepted dialog is not thrown away but handed to a CreateReportHandler together with the viewer.
 * With fewer than two models, or when the dialog is cancelled, no window is made.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_diagram/commands/menuentry.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/gui/viewer/createreporthandler.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/modulediagram.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <QMdiSubWindow>

using namespace zeb::gui::diagram;
using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "creatediagram";
constexpr char Icon[] = "createreport";

/// Asks for a diagram, and opens a window in which it follows the contacts.
class CreateDiagram : public Command, public Unrecorded
{
public:
    CreateDiagram()
        : Command(new CommandDescriptor(QObject::tr("open the diagram creation dialog"), Name),
                  createMenuEntry(Name, 10, QObject::tr("New ..."), Icon, "Ctrl+D, Ctrl+N"))
    {
        m_ExecutionMode = Application;
    }

    void execute() override
    {
        // Checked before the dialog is made, so that the user does not fill it in for nothing.
        if (zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2)
            return warn("A diagram needs at least two models");
        // The pointer owns the dialog, so a cancelled one is deleted on return.
        auto dialog = std::make_unique<DiagramSettingsDialog>();
        if (dialog->exec() != QDialog::Accepted)
            return;
        auto* const viewer = new zeb::diagram::report::gui::ReportViewer;
        // The title must be read before the dialog is moved into the handler, which leaves this
        // pointer null.
        QMdiSubWindow* const window = Overseer::getWorkspaceWindow(dialog->getDiagramTypeText(), viewer);
        new CreateReportHandler(std::move(dialog), viewer);
        window->setWindowIcon(zeb::diagram::getIcon(Icon));
        window->showMaximized();
        viewer->setFocus();
    }
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<CreateDiagram>();

} // namespace

} // namespace zeb::commands::diagram
