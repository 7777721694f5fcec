#pragma once

#include "module_scene/tree/sceneelement.h"

#include <optional>

namespace zeb::util::diagram {

/// Where the surface of the element is, without the scene's scaling. Unlike the transform, it stays when only the pivot
/// moves.
inline zeb::math::Matrix4 getSurfacePlace(const zeb::scene::SceneElement& element)
{
    return element.getTransformMatrix() * element.getOrigin();
}

/// None for a singular matrix.
inline std::optional<zeb::math::Matrix4> findInverse(const zeb::math::Matrix4& matrix)
{
    try {
        return matrix.getInverse();
    } catch (const zeb::Exception&) {
        return std::nullopt;
    }
}

/// Cut to single precision, as all angles are computed with it.
inline double roughDot(const zeb::math::Vector4& a, const zeb::math::Vector4& b)
{
    return float(a.dot(b));
}

/// The projection onto the plane that has this normal, of length 1.
inline zeb::math::Vector4 withoutPartAlong(const zeb::math::Vector4& vector, const zeb::math::Vector4& normal)
{
    return vector - normal * roughDot(vector, normal);
}

/// Each component cut towards zero to a multiple of 1 / steps.
inline zeb::math::Vector4 truncated(zeb::math::Vector4 vector, double steps)
{
    for (unsigned i = 0; i < 4; ++i)
        vector[i] = std::trunc(vector[i] * steps) / steps;
    return vector;
}

} // namespace zeb::util::diagram
