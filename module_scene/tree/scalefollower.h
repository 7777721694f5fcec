#pragma once

#include "kernel/math/matrix.h"

namespace zeb::scene {

/// For types whose setTransformMatrix() takes other elements along. When the scene takes another scale, every
/// element is given its own place, and none must be moved twice.
class ScaleFollower
{
public:
    virtual ~ScaleFollower() = default;
    /// Takes the transform that the element has in the new scale, and moves no other element.
    virtual void followScale(const zeb::math::Matrix4& transform, double factor) = 0;
};

} // namespace zeb::scene
