#include "kernel/main/command/refuser.h"
#include "module_scene/commands/viewcommand.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/scene.h"
#include "module_scene/view/scenepanel.h"

#include <algorithm>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::math::Box4;
using zeb::math::Vector4;

namespace zeb::commands::scene {

namespace {

constexpr Refuser refuse("commands/view/fittoview.cpp");
constexpr char Name[] = "fittoview";
/// The cotangent of 22.5°, half of the angle that the elements are to span.
constexpr double DistancePerHalfSize = 2.414213562373095;

std::vector<Box4> getBoxes(SceneElement::List elements)
{
    elements.remove_if([](const auto& element) { return !element || !element->hasBoundingBox(); });
    return getPlacedBoxes(elements);
}

/// Of the selected elements, or else of the focused one, or else of all.
std::vector<Box4> chooseBoxes(Scene& scene)
{
    std::vector<Box4> boxes = getBoxes(scene.getSelectedElements());
    if (boxes.empty())
        boxes = getBoxes({scene.getFocusedNode()});
    if (boxes.empty())
        boxes = getBoxes(scene.getElementList());
    return boxes;
}

Vector4 getMeanCenter(const std::vector<Box4>& boxes)
{
    Vector4 sum;
    for (const Box4& box : boxes)
        sum += box.getCenter();
    return sum / double(boxes.size());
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
        const Vector4 center = getMeanCenter(boxes);
        const Vector4 size = getUnion(boxes).getSize();
        const double aspect = double(std::max(panel.width(), 1)) / std::max(panel.height(), 1);
        const double distance = std::max(size[0] * DistancePerHalfSize / 2 / aspect, size[1] * DistancePerHalfSize / 2);
        panel.setRotation({0, 0, 0, 1});
        panel.setTranslation(-center[0], -center[1], -distance - (size[2] / 2 + center[2]));
    }
};

namespace {

const bool m_Registered = ModuleScene::ModuleSceneFactory::registerCommand<FitToView>();

} // namespace

} // namespace zeb::commands::scene
