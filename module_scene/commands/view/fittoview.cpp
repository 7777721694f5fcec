/*
 * Moves the camera of a view so that the boxes of the chosen elements fill it. chooseBoxes() tries
 * the selection, then the focused element, then the whole scene, and aim() fits a copy of the
 * panel's camera to the result. If no element has a box, the command is refused and the camera
 * stays as it is.
 */
#include "kernel/main/command/refuse.h"
#include "module_scene/commands/viewcommand.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/scene.h"
#include "module_scene/view/scenepanel.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::math::Box4;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "fittoview";

// Takes the list by value because remove_if() shortens it, which must not touch the list of the
// caller.
std::vector<Box4> getBoxes(SceneElement::List elements)
{
    // Null elements are dropped here, so callers may pass a focused node that does not exist.
    elements.remove_if([](const auto& element) { return !element || !element->hasBoundingBox(); });
    return getPlacedBoxes(elements);
}

/// The boxes of the selected elements, or else of the focused one, or else of all.
std::vector<Box4> chooseBoxes(Scene& scene)
{
    std::vector<Box4> boxes = getBoxes(scene.getSelectedElements());
    // The test is on the boxes, not on the selection: if the selected elements have no bounding
    // box, the focused one is tried next.
    if (boxes.empty())
        boxes = getBoxes({scene.getFocusedNode()});
    if (boxes.empty())
        boxes = getBoxes(scene.getElementList());
    return boxes;
}

} // namespace

/// Has the active view look along z at what the user works with.
class FitToView : public ViewCommand
{
public:
    FitToView()
        : ViewCommand(new CommandDescriptor(QObject::tr("Fits all elements into the currently selected view"), Name),
                      new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 40, Name,
                                               "Show selected", new QIcon(":/module_scene/image/fittoview.png")))
    {
        m_ExecutionMode = Application;
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence(Qt::Key_F));
    }

protected:
    void aim(zeb::gui::ScenePanel& panel) override
    {
        const std::vector<Box4> boxes = chooseBoxes(*_GlobalScene());
        if (boxes.empty())
            return refuse(QObject::tr("There is no model to show"));
        // Works on a copy, so the panel gets one finished camera and not the steps in between.
        Camera camera = panel.getCamera();
        // This is the quaternion of no rotation. It is set before show(), so that the boxes are
        // fitted for the direction the view will have.
        camera.setRotation({0, 0, 0, 1});
        camera.show(boxes, panel.getAspectRatio());
        panel.setCamera(camera);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<FitToView>();

} // namespace

} // namespace zeb::commands::scene
