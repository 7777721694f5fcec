#pragma once

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/listen.h"

#include <initializer_list>

namespace zeb::events {

/// Clears the undo history at some events, after which its steps no longer fit.
class UndoRedoAdapter
{
public:
    explicit UndoRedoAdapter(std::initializer_list<unsigned long> events)
    {
        for (const unsigned long event : events)
            zeb::main::listen(this, event, &UndoRedoAdapter::clearHistory);
    }
    ~UndoRedoAdapter() { zeb::main::EventManager::unregisterAllEventFunctionsOf(this); }
    UndoRedoAdapter(const UndoRedoAdapter&) = delete;
    UndoRedoAdapter& operator=(const UndoRedoAdapter&) = delete;

private:
    void clearHistory(const zeb::main::Event*) { zeb::main::UndoRedoManager::clear(); }
};

} // namespace zeb::events
