#pragma once

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/memento.h"

#include <functional>
#include <memory>

namespace zeb::events {

/// After every undo and redo, on its thread; no data.
inline const unsigned long UNDO_OR_REDO_DONE = EventHandler::addEvent("Global", "UNDO_OR_REDO_DONE");

} // namespace zeb::events

namespace zeb::main {

/// The undo and redo lists. Any thread, also under scene locks and from inside setState().
class UndoRedoManager
{
public:
    static UndoRedoManager* getInstance();

    /// Takes one undo step over, and empties the redo list.
    static void addMemento(Memento* memento);
    /// The undo step that the work adds on this thread, for the caller to add once there is something to undo. Null
    /// when the work adds none.
    static std::unique_ptr<Memento> withholdMemento(const std::function<void()>& work);
    static void clear();
    static void undo();
    static void redo();

    static bool canUndo();
    static bool canRedo();
};

} // namespace zeb::main
