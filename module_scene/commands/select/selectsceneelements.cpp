/*
 * Turns a list of element names into a selection event. The scene is used here for looking up
 * names; the change of selection is left to those who listen for the event. Set 1 brings the
 * names, while set 2 brings none and so ends in an event with an empty list, which stands for
 * deselecting.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

/// Makes the named elements the selected ones: all of them, or nothing changes.
class SelectSceneElement : public Command
{
public:
    SelectSceneElement()
        : Command(new CommandDescriptor("Selects the scene elements to manipulate", "selectsceneelements"))
    {
        m_ExecutionMode = Application;
        ParameterSet select(1, "Select mutiple scene elements");
        select.addParameter(new Parameter<std::vector<QString>>("names", "The names of the scene elements to select"));
        getParameterSets() = {select, ParameterSet(2, "Deselect all scene elements")};
    }

    void execute() override
    {
        // Stays empty for set 2: the loop is then skipped and the empty list is fired.
        std::vector<QString> names;
        if (getSelectedID() == 1 && !readParameters(getSelectedParameterSet(), names))
            return warn("Parameter failure");
        SceneElement::List elements;
        for (const QString& name : names) {
            // A null element may enter the list here, but the return below drops the whole local
            // list before anything is fired.
            elements.push_back(_GlobalScene()->getSceneElement(name));
            if (!elements.back())
                return warn(QObject::tr("Sceneelement '%1' to select does not exists").arg(name));
        }
        // The list is a local variable, so the address passed here is good until execute() returns
        // and must not be kept.
        fire(zeb::events::SCENE_ELEMENTS_SELECTION, &elements);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<SelectSceneElement>();

} // namespace

} // namespace zeb::commands::scene
