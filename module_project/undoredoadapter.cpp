/*
 * Ties the undo history to the life of projects: building the adapter registers a function that
 * empties it, and destroying the adapter takes it back.
 */
#include "module_project/undoredoadapter.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/eventmanager.h"
#include "module_project/projectevents.h"

using zeb::main::EventManager;

namespace zeb::events::project {

UndoRedoAdapter::UndoRedoAdapter()
{
    const auto clearHistory = [](const zeb::main::Event*) { zeb::main::UndoRedoManager::clear(); };
    // Both registrations carry this adapter, by which the destructor finds them.
    for (const unsigned long event : {PROJECT_LOADED, PROJECT_NEW})
        EventManager::registerEventFunction(event, new EventManager::Function(clearHistory), this, nullptr);
}

UndoRedoAdapter::~UndoRedoAdapter()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

} // namespace zeb::events::project
