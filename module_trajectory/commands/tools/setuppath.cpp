/*
 * Two commands open and close the setup panels for the two kinds of path, and opening one also
 * makes its kind the current mode. The shared base class takes the mode from the panel, places the
 * dock next to the scene tree and redirects the toolbar entry to toggle(). That issues command
 * strings, the first of which runs execute(), so the mode is switched whether the panel is opened
 * by the entry or by the command itself.
 */
#include "kernel/main/command/dockcommand.h"
#include "kernel/main/overseer.h"
#include "module_trajectory/gui/setuppathgui.h"
#include "module_trajectory/gui/setuptrianglepathgui.h"
#include "module_trajectory/moduletrajectory.h"

#include <QMainWindow>

using namespace zeb::main;
using namespace zeb::gui::trajectory;

namespace zeb::commands::trajectory {

namespace {

/// Shows the setup of one kind of path and makes that kind the current one, or hides the setup.
class SetupCommand : public DockCommand
{
public:
    void execute() override
    {
        DockCommand::execute();
        // Asked after the base class has changed the panel, so this is the new state. Closing a
        // panel leaves the mode as it is.
        if (!getWidget()->isHidden())
            zeb::trajectory::TrajectoryHandler::getInstance()->switchMode(m_Mode);
    }

protected:
    // Filled by position from the brace lists below, so the order of the fields matters to both
    // commands.
    struct Look
    {
        const char* name;
        QString description;
        int position;
        QString text;
        const char* icon;
        const char* shortcut;
        QString title;
    };

    SetupCommand(const Look& look, SetupPanel* panel)
        : DockCommand(new CommandDescriptor(look.description, look.name),
                      createToolBarEntry(QObject::tr("Trajectory"), look.position, look.name, look.text, look.icon,
                                         QKeySequence(look.shortcut)),
                      look.title, Qt::BottomDockWidgetArea, panel)
        , m_Mode(panel->getMode())
    {
        getCommandGUIDescriptors().front()->setGUIOpenFunction([this](auto...) { toggle(); });
        // The window is used without a check, so the commands have to be constructed after it
        // exists. The scene tree may be absent; then the panel just stays where it is.
        QMainWindow* const window = Overseer::getMainWindow();
        QDockWidget* const sceneTree = Overseer::findDockWidget(QObject::tr("Scene Tree"));
        // The bottom area is the one passed to DockCommand above, so a panel that floats or lies
        // elsewhere has been moved. Such a place is kept, and only a panel still at the bottom
        // becomes a tab beside the scene tree.
        const bool isPlacedByUser =
            getWidget()->isFloating() || window->dockWidgetArea(getWidget()) != Qt::BottomDockWidgetArea;
        if (sceneTree && !isPlacedByUser)
            window->tabifyDockWidget(sceneTree, getWidget());
    }

private:
    /// A macro keeps the kind of path, without the panel.
    void toggle()
    {
        Overseer::executeNativeCommand(getName());
        // The command counts the modes from 1, hence the added one, as in writeShowPathStep(). It
        // is issued only when the first command has left the panel open.
        if (!getWidget()->isHidden())
            Overseer::executeNativeCommand(QString("switchtrajectorymode(%1)").arg(m_Mode + 1));
    }

    const SetupPanel::Mode m_Mode;
};

struct SetupPath : SetupCommand
{
    SetupPath()
        : SetupCommand({"setuppath", QObject::tr("Shows the collision path setup"), 0,
                        QObject::tr("Setup collisionpath"), ":/module_trajectory/image/setupscenepath.png",
                        "Ctrl+P, Ctrl+S", QObject::tr("Collisionpath")},
                       new SetupPathGUI)
    {
    }
};

struct SetupTrianglePath : SetupCommand
{
    SetupTrianglePath()
        : SetupCommand({"setuptrianglepath", QObject::tr("Shows the advanced collision path setup"), 80,
                        QObject::tr("Setup advanced collisionpath"), ":/module_trajectory/image/setuptrianglepath.png",
                        "Ctrl+P, Ctrl+C", QObject::tr("Advanced collisionpath")},
                       new SetupTrianglePathGUI)
    {
    }
};

using Factory = zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory;
// The second registration is tried only if the first returned true.
const bool isRegistered = Factory::registerCommand<SetupPath>() && Factory::registerCommand<SetupTrianglePath>();

} // namespace

} // namespace zeb::commands::trajectory
