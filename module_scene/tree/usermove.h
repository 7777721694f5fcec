#pragma once

#include "module_scene/tree/pose.h"

namespace zeb::scene {

/// One move of an element by the user. Its undo step comes with the first change of place, so that a move that is
/// refused, or that leads nowhere, leaves undo and redo as they were.
class UserMove
{
public:
    explicit UserMove(const zeb::util::ZPointer<SceneElement>& element);

    const Pose& getStart() const { return m_Start; }
    /// False once the scene has another scale, in which the start is another place. Undo goes no further back then.
    bool isWhole() const;
    /// While the move goes on: has undo know of what has changed up to now.
    void noteChange();
    void finish();

private:
    zeb::util::ZPointer<SceneElement> m_Element;
    Pose m_Start;
    double m_Scale;
    /// Until something has changed.
    std::unique_ptr<zeb::main::Memento> mp_Undo;
};

} // namespace zeb::scene
