#pragma once

namespace zeb::events::scene {

/// Clears the undo history when an element is deleted, since its steps may refer to the element, and when the scene
/// takes another scale, in which their places would be others.
class UndoRedoAdapter
{
public:
    UndoRedoAdapter();
    ~UndoRedoAdapter();
    UndoRedoAdapter(const UndoRedoAdapter&) = delete;
    UndoRedoAdapter& operator=(const UndoRedoAdapter&) = delete;
};

} // namespace zeb::events::scene
