#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// An element of a kind of which OpenGL offers only a few, such as clipping planes and lights.
class NumberedElement : public SceneElement
{
public:
    using SceneElement::SceneElement;

    /// -1 outside the scene, and when the scene had no number left: such an element must not touch
    /// any OpenGL state of its kind.
    int getNumber() const { return m_Number; }
    /// Only the scene calls it.
    virtual void setNumber(int number) { m_Number = number; }

private:
    std::atomic<int> m_Number{-1};
};

} // namespace zeb::scene
