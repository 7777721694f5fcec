#pragma once

#include "mesh/types.h"

#include <array>
#include <cstdint>
#include <vector>

namespace zeb::mesh::ply {

/// The numbers of a triangle's corners in their polygon.
using Cut = std::array<std::uint32_t, 3>;

/// Cuts a polygon, which may be a little out of plane, into two triangles less than it has corners. Empty when the fan
/// about its first corner covers it exactly, as that of every convex one does, or when nothing does, since the polygon
/// crosses itself.
std::vector<Cut> cutPolygon(const std::vector<vcg::Point3<double>>& corners);

} // namespace zeb::mesh::ply
