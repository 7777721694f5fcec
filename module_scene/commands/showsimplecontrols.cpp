/*
 * Registers a command for a dock panel with simple controls; showing and hiding it is the work of
 * DockCommand, to which the constructor hands the title, the panel and the right side as its
 * place.
 */
#include "kernel/main/dockcommand.h"
#include "module_scene/gui/simplecontrolgui.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;

namespace zeb::commands::scene {

/// Shows or hides the panel that moves elements by numbers.
class ShowSimpleControls : public DockCommand
{
public:
    // The panel is created together with the command, not when it is first shown.
    ShowSimpleControls()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows the simple control GUI"), "showsimplecontrols"), nullptr,
                      QObject::tr("Simple Controls"), Qt::RightDockWidgetArea, new zeb::gui::SimpleControlGUI)
    {
    }
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<ShowSimpleControls>();

} // namespace

} // namespace zeb::commands::scene
