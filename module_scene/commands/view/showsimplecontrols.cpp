/*
 * Registers a command that docks the simple control panel on the right, with no tool bar entry
 * (nullptr).
 */
#include "module_scene/commands/view/showsimplecontrols.h"

#include "module_scene/gui/simplecontrolgui.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<ShowSimpleControls>();

} // namespace

// A constant initialiser, so the name is set before the dynamic initialisation of isRegistered,
// although that stands above it.
const char* const ShowSimpleControls::CommandName = "showsimplecontrols";

ShowSimpleControls::ShowSimpleControls()
    : DockCommand(new CommandDescriptor(QObject::tr("Shows the simple control GUI"), CommandName), nullptr,
                  QObject::tr("Simple Controls"), Qt::RightDockWidgetArea, new zeb::gui::SimpleControlGUI)
{
}

} // namespace zeb::commands::scene
