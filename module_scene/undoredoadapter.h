#pragma once

namespace zeb::events::scene {

/// Clears the undo history when an element is deleted: its steps may refer to the element.
class UndoRedoAdapter
{
public:
    UndoRedoAdapter();
    ~UndoRedoAdapter();
    UndoRedoAdapter(const UndoRedoAdapter&) = delete;
    UndoRedoAdapter& operator=(const UndoRedoAdapter&) = delete;
};

} // namespace zeb::events::scene
