/*
 * Opens a further scene window and, where needed, turns its camera to the models. The command
 * offers itself in the menu, the tool bar and the welcome entries, which createEntry() builds
 * alike. After opening the window, execute() passes its panel to showModels().
 */
#include "kernel/main/command/command.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/view/viewer.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "viewscene";

/// A new view looks at the origin, and the models may all stand elsewhere.
void showModels(zeb::gui::ScenePanel& panel)
{
    auto models = zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName);
    // Models without a bounding box give nothing to aim at.
    models.remove_if([](const auto& model) { return !model->hasBoundingBox(); });
    const std::vector<zeb::math::Box4> boxes = getPlacedBoxes(models);
    zeb::scene::Camera camera = panel.getCamera();
    const auto isSeen = [&](const auto& box) { return camera.sees(box, panel.getAspectRatio()); };
    // One visible box is enough to keep the camera as it is. With no boxes at all there is nothing
    // to show either.
    if (boxes.empty() || std::any_of(boxes.begin(), boxes.end(), isSeen))
        return;
    // This changes the local camera only; the panel gets it through setCamera().
    camera.show(boxes, panel.getAspectRatio());
    panel.setCamera(camera);
}

} // namespace

/// Opens one more window on the scene.
class ViewScene : public Command
{
public:
    ViewScene()
        : Command(new CommandDescriptor(QObject::tr("Shows the global scene"), Name),
                  createEntry(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 20))
    {
        // execute() creates a window, and Qt allows widgets on the GUI thread only.
        m_ExecutionMode = Application;
        // The front entry is the one for the menu. It alone gets the key, since Qt treats a
        // shortcut shared by two actions as ambiguous.
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("V"));
        getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Scene"), 0));
        getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::WELCOME, QString(), 30));
    }

    void execute() override { showModels(*zeb::gui::Viewer::getInstance()->createSceneWindow()->getPanel()); }

private:
    static CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position)
    {
        return new CommandGUIDescriptor(flag, group, position, Name, QObject::tr("New scene window"),
                                        new QIcon(":/module_scene/image/viewscene.png"));
    }
};

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<ViewScene>();

} // namespace

} // namespace zeb::commands::scene
