#include "kernel/main/command/dockcommand.h"
#include "module_scene/gui/scenetree.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;

namespace zeb::commands::scene {

/// Shows the tree of the elements, which is there from the start.
class ViewSceneTree : public DockCommand
{
public:
    ViewSceneTree()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows the global scene tree"), "viewscenetree"), nullptr,
                      QObject::tr("Scene Tree"), Qt::BottomDockWidgetArea,
                      new zeb::gui::SceneTree(zeb::scene::_GlobalScene()))
    {
        getWidget()->show();
    }

    void execute() override
    {
        getWidget()->show();
        // It may be open already, behind another tab.
        getWidget()->raise();
    }
};

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<ViewSceneTree>();

} // namespace

} // namespace zeb::commands::scene
