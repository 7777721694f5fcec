/*
 * Converts between mesh points and the four-component vectors that matrices work on. The fourth
 * component decides whether a matrix's translation takes effect, so callers must choose between a
 * direction and a position.
 */
#pragma once

#include "kernel/math/vector4.h"
#include "mesh/types.h"

#include <vector>

namespace zeb::fittingtools {

/// In the coordinates of a mesh.
using Point = vcg::Point3<double>;
using Polyline = std::vector<Point>;
using Triangles = std::vector<vcg::Triangle3<double>>;

// Drops the fourth component without dividing by it.
inline Point toPoint(const zeb::math::Vector4& vector)
{
    return {vector[0], vector[1], vector[2]};
}

// With 0 at the end, a matrix turns the vector but does not shift it.
inline zeb::math::Vector4 toDirection(const Point& point)
{
    return {point[0], point[1], point[2], 0};
}

inline zeb::math::Vector4 toPosition(const Point& point)
{
    return {point[0], point[1], point[2], 1};
}

} // namespace zeb::fittingtools
