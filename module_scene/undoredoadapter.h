#pragma once

#include "kernel/main/event.h"

namespace zeb::events::scene {

/// Clears the undo history when an element is deleted: its steps may refer to the element.
class UndoRedoAdapter
{
public:
    UndoRedoAdapter();
    ~UndoRedoAdapter();

private:
    void elementDeleted(const zeb::main::Event* event);
};

} // namespace zeb::events::scene
