/*
 * Puts a panel for the points of the global scene into the bottom dock area and registers its
 * command during static initialisation. If the panel for the lines is docked already, the
 * constructor puts it into a tab behind this one.
 */
#include "kernel/main/command/dockcommand.h"
#include "kernel/main/overseer.h"
#include "module_scene/gui/setuppointsgui.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "setuppoints";

} // namespace

/// Shows or hides the list of selected points.
class SetupPoints : public DockCommand
{
public:
    SetupPoints()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows the point setup"), Name),
                      createToolBarEntry(QObject::tr("Drawing"), 0, Name, QObject::tr("Setup Points"),
                                         ":/module_scene/image/setuppoints.png", QKeySequence("Ctrl+G, Ctrl+P")),
                      QObject::tr("Setup Points"), Qt::BottomDockWidgetArea,
                      new zeb::gui::SetupPointsGUI(zeb::scene::_GlobalScene()))
    {
        // Points come before lines, as in the tool bar.
        if (QDockWidget* const lines = Overseer::findDockWidget(QObject::tr("Setup Lines"))) {
            // Taken out of the layout first, then added again as a tab on the points' dock. If no
            // such dock is found, because the other command has not been built yet, the layout
            // stays as it is.
            Overseer::getMainWindow()->removeDockWidget(lines);
            Overseer::getMainWindow()->tabifyDockWidget(getWidget(), lines);
        }
    }
};

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetupPoints>();

} // namespace

} // namespace zeb::commands::scene
