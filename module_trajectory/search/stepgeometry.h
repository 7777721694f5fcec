#pragma once

#include "kernel/math/matrix.h"

namespace zeb::trajectory {

using zeb::math::Matrix4;
using zeb::math::Vector4;

/// How many steps of this width a length holds. The scene's scale rounds both, and the more, the farther away the path
/// lies; a whole number stays whole, so that the same path has as many steps in every scene.
double divideIntoSteps(double length, double width);

/// The product; components below Epsilon become exactly 0, as those of a sum do.
Vector4 scaled(const Vector4& vector, double factor);

/// An element's own transform with `position` in place of its translation.
Matrix4 getNextStep(Matrix4 transform, const Vector4& position);

/// What `transform` places, moved on by a direction.
Matrix4 shifted(const Matrix4& transform, const Vector4& shift);

/// `point` turned about the axis through `centre`, clockwise as seen from the axis' tip. A zero
/// axis turns nothing.
Vector4 rotate(const zeb::math::Vector<float, 3>& axis, const Vector4& centre, const Vector4& point, double angle);

/// The point at `distance` from `from` towards `to`; `from` when the two are equal.
Vector4 calculatePointBasedOnRotation(const Vector4& from, const Vector4& to, double distance);

/// Whether `point` lies beyond the plane through `planePoint` whose normal points from `from` to `to`, by more than
/// rounding could explain.
bool checkIfPointIsBehindTargetPlane(const Vector4& planePoint, const Vector4& from, const Vector4& to,
                                     const Vector4& point);

/// No approach counts as parallel to an obstacle.
inline bool checkParallelApproach()
{
    return false;
}

} // namespace zeb::trajectory
