#pragma once

#include "module_scene/tree/sceneelement.h"

#include <vector>

namespace zeb::scene {

/// The element's box where it stands in the scene; the size stays that along its own axes.
zeb::math::Box4 getPlacedBox(const SceneElement& element);
/// Leaves out the empty ones.
std::vector<zeb::math::Box4> getPlacedBoxes(const SceneElement::List& elements);
/// The box around them all: parallel to the axes, unless it is around one box only.
zeb::math::Box4 getUnion(const std::vector<zeb::math::Box4>& boxes);

} // namespace zeb::scene
