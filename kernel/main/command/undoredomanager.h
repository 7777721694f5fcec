#pragma once

#include "kernel/main/command/memento.h"

namespace zeb::main {

/// The undo and redo lists. Any thread, also under scene locks and from inside setState().
class UndoRedoManager
{
public:
    static UndoRedoManager* getInstance();

    /// Takes one undo step over, and empties the redo list.
    static void addMemento(Memento* memento);
    static void clear();
    static void undo();
    static void redo();

    static bool canUndo();
    static bool canRedo();
};

} // namespace zeb::main
