/*
 * Sets up the scene's share of the application: places for its commands in menu, toolbar and
 * settings, the undo history and the advice shown in the workspace. The constructor makes these
 * and starts listening for deleted elements; initialize() then refreshes the import plug-ins.
 * Advice watches the global scene by itself and needs no calls from the module.
 */
#include "module_scene/modulescene.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/overseer.h"
#include "kernel/main/window/workspace.h"
#include "module_scene/gui/refresher.h"
#include "module_scene/io/importer.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/scenehistory.h"
#include "module_scene/tree/scene.h"

#include <QMainWindow>

using namespace zeb::main;

namespace zeb::scene {

/// Tells one who has closed the last view how to see the models again.
class ModuleScene::Advice
{
public:
    explicit Advice(Workspace* workspace)
        : mp_Workspace(workspace)
    {
    }

private:
    // Sets an empty advice when no model is left, which takes back a text set earlier.
    void update() const
    {
        if (mp_Workspace)
            mp_Workspace->setAdvice(_GlobalScene()->getFirstSceneElementByType(SceneVCGModel::TypeName)
                                        ? QObject::tr("The models are still there. Scene > New scene window (V) shows "
                                                      "them.")
                                        : QString());
    }

    const QPointer<Workspace> mp_Workspace;
    zeb::gui::Refresher m_Refresher{[this] { update(); }};
    // Stands after m_Refresher because it is built with it; being destroyed first, it stops
    // watching while the refresher still exists.
    zeb::gui::Refresher::Watch m_Watch{m_Refresher, *_GlobalScene()};
};

InformationObject* ModuleScene::createInformation()
{
    return new InformationObject("Handles scene items", "Scene", QIcon(":/module_scene/image/scenemodule.png"));
}

ModuleScene::ModuleScene(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("Scene"), 2000}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{QObject::tr("Element"), 100},
                                                  {QObject::tr("Scene"), 200},
                                                  {QObject::tr("Selection Mode"), 400},
                                                  {QObject::tr("Drawing"), 500}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {
        {QObject::tr("Scene"), 100}, {QObject::tr("Transformation"), 90}, {QObject::tr("Project"), 80}};
    mp_SceneHistory = std::make_unique<SceneHistory>();
    // Without a main window there is no advice at all. With another kind of central widget the
    // cast gives null, and update() does nothing.
    if (const QMainWindow* const window = Overseer::getMainWindow())
        mp_Advice = std::make_unique<Advice>(qobject_cast<Workspace*>(window->centralWidget()));
    listen(this, zeb::events::SCENE_ELEMENT_DELETED, &ModuleScene::elementDeleted);
}

ModuleScene::~ModuleScene()
{
    // The registered handler is bound to this object, so it has to go before the members do.
    EventManager::unregisterAllEventFunctionsOf(this);
    delete zeb::io::scene::Importer::getInstance();
}

void ModuleScene::elementDeleted(const Event* event)
{
    // Clears the whole history, not just the steps of this element.
    if (static_cast<const SceneElement*>(event->getSender())->isTransformable())
        UndoRedoManager::clear();
}

void ModuleScene::initialize(boost::function<void(QString)> progress)
{
    progress("Loading input plugins");
    zeb::io::scene::Importer::getInstance()->refreshPlugins();
}

} // namespace zeb::scene

ZEB_MODULE(zeb::scene::ModuleScene)
