#include "kernel/main/command/command.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/moduleindentation.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;

namespace zeb::commands::indentation {

/// Puts a plane into the scene, across its z axis.
class AddIndentationPlane : public Command
{
public:
    AddIndentationPlane()
        : Command(new CommandDescriptor("Add a Indentation-Plane", "addindentationplane"))
    {
        m_ExecutionMode = Application;
        auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 19, getName(),
                                                     QObject::tr("Add indentation plane"),
                                                     new QIcon(":/module_indentation/image/plane.png"));
        entry->setShortcut(QKeySequence("Ctrl+I, Ctrl+P"));
        getCommandGUIDescriptors().push_back(entry);
    }

    void execute() override
    {
        zeb::scene::_GlobalScene()->addElement(new zeb::scene::indentation::SceneIndentationPlane("IndentationPlane"));
    }
};

namespace {

const bool m_Registered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<AddIndentationPlane>();

} // namespace

} // namespace zeb::commands::indentation
