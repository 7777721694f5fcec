/*
 * Keeps a handle to the focused element up to date from focus events and tells derived classes
 * through focusChanged() when it has changed. The handle is guarded by a mutex, as the focus can
 * move on one thread while a command asks for it on another.
 */
#include "module_scene/commands/scenecommand.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::SceneElement;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

SceneCommand::SceneCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
{
    // A default for derived classes, which may set another mode in their own constructors.
    m_ExecutionMode = Application;
    listen(this, zeb::events::SCENE_ELEMENT_FOCUSED, &SceneCommand::sceneElementFocused);
}

SceneCommand::~SceneCommand()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

Command* SceneCommand::clone() const
{
    auto* const copy = static_cast<SceneCommand*>(Command::clone());
    // The copy has not heard the earlier focus event, so it is given the element here.
    if (copy)
        copy->mp_FocusedElement = getFocusedElement();
    else
        logError("bad things!");
    return copy;
}

void SceneCommand::setCheckable(bool checkable)
{
    for (const CommandGUIDescriptor* entry : getCommandGUIDescriptors())
        entry->getQAction()->setCheckable(checkable);
}

void SceneCommand::setChecked(bool checked)
{
    for (CommandGUIDescriptor* entry : getCommandGUIDescriptors()) {
        // Tested for each entry by itself, so setCheckable(true) has to come before this call.
        if (entry->getQAction()->isCheckable())
            entry->setChecked(checked);
        else
            warn("QAction is not checkable!");
    }
}

ZPointer<SceneElement> SceneCommand::getFocusedElement() const
{
    const std::lock_guard lock(m_Mutex);
    return mp_FocusedElement;
}

void SceneCommand::sceneElementFocused(const Event* event)
{
    // Released without the lock: the last handle takes the element with it.
    ZPointer<SceneElement> element(static_cast<SceneElement*>(event->getData()));
    {
        const std::lock_guard lock(m_Mutex);
        // A repeated event for the same element ends here and causes no focusChanged().
        if (element == mp_FocusedElement)
            return;
        std::swap(element, mp_FocusedElement);
    }
    // Called after the mutex is released: overrides call getFocusedElement(), which locks the same
    // mutex, and that one is not recursive.
    focusChanged();
}

} // namespace zeb::commands::scene
