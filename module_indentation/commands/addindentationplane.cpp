/*
 * Adds a new indentation plane to the global scene each time the command runs, from the Scene
 * menu, by shortcut or by name. Registration happens during static initialisation, so nothing has
 * to call this code explicitly.
 */
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/moduleindentation.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/commands/tools/addingcommand.h"

using namespace zeb::main;

namespace zeb::commands::indentation {

/// Puts a plane into the scene, across its z axis.
class AddIndentationPlane : public zeb::commands::trajectory::AddingCommand
{
public:
    AddIndentationPlane()
        : AddingCommand(new CommandDescriptor("Add a Indentation-Plane", "addindentationplane"),
                        new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 19,
                                                 "addindentationplane", QObject::tr("Add indentation plane"),
                                                 new QIcon(":/module_indentation/image/plane.png")))
    {
        m_ExecutionMode = Application;
        getEntry().setShortcut(QKeySequence("Ctrl+I, Ctrl+P"));
    }

    void execute() override
    {
        zeb::scene::_GlobalScene()->addElement(new zeb::scene::indentation::SceneIndentationPlane("IndentationPlane"));
    }
};

namespace {

// The variable exists for its initialiser, which hands the command to the module's factory.
const bool isRegistered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<AddIndentationPlane>();

} // namespace

} // namespace zeb::commands::indentation
