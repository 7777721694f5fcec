/*
 * Puts a panel for the lines of the global scene into the bottom dock area, with a tool bar entry
 * to reach it. A static initialiser registers the command, so nothing has to call into this code.
 */
#include "kernel/main/command/dockcommand.h"
#include "module_scene/gui/setuplinesgui.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "setuplines";

} // namespace

/// Shows or hides the list of lines.
class SetupLines : public DockCommand
{
public:
    // SetupPoints looks the dock up by the title "Setup Lines", so a new title must be changed
    // there too.
    SetupLines()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows the line setup"), Name),
                      createToolBarEntry(QObject::tr("Drawing"), 5, Name, QObject::tr("Setup Lines"),
                                         ":/module_scene/image/setuplines.png", QKeySequence("Ctrl+G, Ctrl+L")),
                      QObject::tr("Setup Lines"), Qt::BottomDockWidgetArea,
                      new zeb::gui::SetupLinesGUI(zeb::scene::_GlobalScene()))
    {
    }
};

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetupLines>();

} // namespace

} // namespace zeb::commands::scene
