#pragma once

#include "kernel/math/box4.h"

#include <vector>

namespace zeb::scene {

/// Whether two boxes, turned in any way, have a point in common. Boxes that touch do; a box with a
/// value that is not finite has no points.
bool boundingBoxesIntersect(const zeb::math::Box4& a, const zeb::math::Box4& b);

/// How far a box has to move along z until it meets none of the others.
double findFreePlace(zeb::math::Box4 box, const std::vector<zeb::math::Box4>& others);

} // namespace zeb::scene
