#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// For types whose box and place are those of the elements below them. They hear of a move by its end; whoever
/// places an element without transformFinish() tells them through refitAround().
class Enclosure
{
public:
    virtual ~Enclosure() = default;
    /// Moves no other element.
    virtual void refit() = 0;
};

/// The element itself, and all above it.
inline void refitAround(zeb::util::ZPointer<SceneElement> element)
{
    for (; element; element = element->getParentSceneElement())
        if (auto* const enclosure = dynamic_cast<Enclosure*>(element.get()))
            enclosure->refit();
}

} // namespace zeb::scene
