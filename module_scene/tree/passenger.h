#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// For types that follow an element which need not be their parent. Among several elements they get their places last,
/// so that they are not carried away from there again.
class Passenger
{
public:
    virtual ~Passenger() = default;
};

inline bool isPassenger(const SceneElement* element)
{
    return dynamic_cast<const Passenger*>(element);
}

} // namespace zeb::scene
