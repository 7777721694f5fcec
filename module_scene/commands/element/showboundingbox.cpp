/*
 * Switches the bounding box of an element on or off and keeps the command's text, check mark and
 * availability in step with the element. toggle changes the element, while showState reads it and
 * changes nothing but the command.
 */
#include "kernel/main/command/refuse.h"
#include "module_scene/commands/togglecommand.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::scene;
using zeb::main::refuse;

namespace zeb::commands::scene {

class ShowBoundingBox : public ToggleCommand
{
public:
    ShowBoundingBox()
        : ToggleCommand({"showbbox", QObject::tr("Shows the bounding box"), "bbox", "B", 10, 10,
                         zeb::events::SCENE_ELEMENT_BBOX_SHOWN, zeb::events::SCENE_ELEMENT_BBOX_HIDDEN})
    {
    }

protected:
    void toggle(SceneElement& element) override
    {
        // showState disables the command for an element without a box, but the test is made here
        // as well, so such an element gets a message instead of a change.
        if (element.hasBoundingBox())
            element.showBoundingBox(!element.isBoundingBoxVisible());
        else
            refuse(QObject::tr("Element '%1' has no bounding box").arg(element.getName()));
    }

    void showState(const SceneElement* element) override
    {
        // False without an element and for the node of a multiple selection. The tests below rely
        // on it to stop before they use a null pointer.
        const bool isSingle = element && element->getTypeName() != MultipleElementsSelection::TypeName;
        const bool isShown = isSingle && element->isBoundingBoxVisible();
        disableCommand(!isSingle || !element->hasBoundingBox());
        setChecked(isShown);
        updateText(isShown ? QObject::tr("Hides the bounding box") : QObject::tr("Shows the bounding box"));
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<ShowBoundingBox>();

} // namespace

} // namespace zeb::commands::scene
