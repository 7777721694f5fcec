/*
 * Ties two scene events to the undo history for as long as the object lives: the constructor
 * registers one clearing function for both with this object as their owner, and the destructor
 * withdraws them by that owner.
 */
#include "module_scene/undoredoadapter.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/eventmanager.h"
#include "module_scene/tree/sceneevents.h"

using zeb::main::EventManager;

namespace zeb::events::scene {

UndoRedoAdapter::UndoRedoAdapter()
{
    const auto clearHistory = [](const zeb::main::Event*) { zeb::main::UndoRedoManager::clear(); };
    for (const unsigned long event : {SCENE_ELEMENT_DELETED, SCENE_GLOBALSCALING_CHANGED})
        EventManager::registerEventFunction(event, new EventManager::Function(clearHistory), this, nullptr);
}

UndoRedoAdapter::~UndoRedoAdapter()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

} // namespace zeb::events::scene
