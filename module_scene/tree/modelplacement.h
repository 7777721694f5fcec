#pragma once

#include "module_scene/tree/sceneelement.h"

#include <vector>

namespace zeb::scene {

/// Whether two boxes, turned in any way, have a point in common. Boxes that touch do; a box with a
/// value that is not finite has no points.
bool boundingBoxesIntersect(const zeb::math::Box4& a, const zeb::math::Box4& b);

/// How far a box has to move along z until it meets none of the others.
double findFreePlace(zeb::math::Box4 box, const std::vector<zeb::math::Box4>& others);

/// Multiplies the positions of elements and of their origins: they keep their places relative to each
/// other when the scene takes another scale.
void rescalePositions(const SceneElement::List& elements, double factor);

} // namespace zeb::scene
