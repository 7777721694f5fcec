/*
 * Goes through all models of the scene, clears the face selection of each and then informs the
 * scene's observers.
 */
#include "kernel/main/command/command.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::scene {

/// Unselects the faces of all models; selected elements and points stay.
class ClearSelection : public Command
{
public:
    ClearSelection()
        : Command(new CommandDescriptor("Clears the face selection", "clearselection"))
    {
        m_ExecutionMode = Application;
        // The base is given a command descriptor alone, so the toolbar entry is made and appended
        // here.
        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Selection Mode"), 10, getName(),
                                     "Clear face selection", new QIcon(":/module_scene/image/deselectallfaces.png"));
        entry->setShortcut(QKeySequence("Ctrl+0"));
        getCommandGUIDescriptors().push_back(entry);
    }

    void execute() override
    {
        // The search by type name is what the unchecked cast below relies on: each element it
        // returns has to be a SceneVCGModel.
        for (const auto& model : _GlobalScene()->getSceneElementsOfType(SceneVCGModel::TypeName))
            static_cast<SceneVCGModel&>(*model).clearFaceSelection();
        // Comes once after the loop, so observers find all models cleared and are not called for
        // each one.
        _GlobalScene()->informObservers(nullptr);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<ClearSelection>();

} // namespace

} // namespace zeb::commands::scene
