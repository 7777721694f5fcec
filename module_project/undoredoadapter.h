#pragma once

namespace zeb::events::project {

/// Clears the undo history with every other project: its steps belong to the elements of the old one.
class UndoRedoAdapter
{
public:
    UndoRedoAdapter();
    ~UndoRedoAdapter();
    UndoRedoAdapter(const UndoRedoAdapter&) = delete;
    UndoRedoAdapter& operator=(const UndoRedoAdapter&) = delete;
};

} // namespace zeb::events::project
