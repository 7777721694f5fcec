/*
 * Gives the moving commands their context menu entry, their two parameter sets and the search for
 * the element to move. Focus changes and the release of the transform lock both lead to
 * focusChanged(), which works out anew whether the entry is enabled; taking the lock just disables
 * the command.
 */
#include "module_scene/commands/movecommand.h"

#include "kernel/main/event/listen.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/focusform.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using zeb::scene::SceneElement;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

bool canBeMoved(const SceneElement& element)
{
    return element.isTransformable() && element.getTypeName() != zeb::scene::LinesSceneElement::TypeName;
}

MoveCommand::MoveCommand(CommandDescriptor* descriptor, int position, const QString& text)
    : SceneCommand(descriptor, new CommandGUIDescriptor(
                                   CommandGUIDescriptor::CONTEXTMENU, "scenetree", position, descriptor->getName(),
                                   text, new QIcon(":/module_scene/image/" + descriptor->getName() + ".png")))
{
    // Replaces the Application mode that the SceneCommand constructor has set.
    m_ExecutionMode = Ordered;
    // Gives the entry its first state: without a focused element it starts disabled.
    MoveCommand::focusChanged();
    listen(this, zeb::events::SCENE_TRANSFORM_LOCKED, &MoveCommand::transformLocked);
    listen(this, zeb::events::SCENE_TRANSFORM_UNLOCKED, &MoveCommand::transformUnlocked);
}

MoveCommand::~MoveCommand()
{
    // The base destructor does this too, but by then m_EntryMutex is gone, and a focus event would
    // still reach focusChanged().
    EventManager::unregisterAllEventFunctionsOf(this);
}

QWidget* MoveCommand::getGUIWindow(CommandGUIDescriptor* entry)
{
    return new zeb::gui::FocusForm(this, entry);
}

void MoveCommand::addParameterSets(const QString& nameDescription, const std::vector<AbstractParameter*>& parameters)
{
    // The ids 0 and 1 matter: namesElement() takes 0 for the set with the name.
    ParameterSet named(0, QString());
    ParameterSet focused(1, QString());
    named.addParameter(new Parameter<QString>("name", nameDescription));
    for (AbstractParameter* parameter : parameters) {
        // The name shifts the others by one place in this set, which is why readMove() reads a
        // name first when the set has one.
        named.addParameter(parameter);
        focused.addParameter(parameter);
    }
    getParameterSets() = {named, focused};
    getCommandGUIDescriptors().front()->useOnly({focused});
}

ZPointer<SceneElement> MoveCommand::findElement() const
{
    const auto scene = zeb::scene::_GlobalScene();
    if (!namesElement())
        return scene->getFocusedNode();
    QString name;
    return readParameters(mp_SelectedParameterSet, name) ? scene->getSceneElement(name) : ZPointer<SceneElement>();
}

void MoveCommand::focusChanged()
{
    // Released without the lock: the last handle takes the element with it.
    ZPointer<SceneElement> element;
    // Held over both the look at the focus and the change of the entry, so that an older result
    // can't overwrite a newer one. This mutex is taken before the one inside getFocusedElement();
    // taking them the other way round could deadlock.
    const std::lock_guard lock(m_EntryMutex);
    element = getFocusedElement();
    getCommandGUIDescriptors().front()->enableQAction(element && element->isTransformable() && !m_TransformLocked);
}

void MoveCommand::transformLocked(const Event*)
{
    disableCommand(true);
    m_TransformLocked = true;
}

void MoveCommand::transformUnlocked(const Event*)
{
    disableCommand(false);
    m_TransformLocked = false;
    // Must follow the clearing of the flag, which it reads. The focus may have moved during the
    // lock, so the entry may stay disabled.
    focusChanged();
}

} // namespace zeb::commands::scene
