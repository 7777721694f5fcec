#pragma once

#include "module_collision/groups/collisionmaps.h"
#include "module_scene/tree/pose.h"

namespace zeb::trajectory {

using zeb::collision::ElementHandle;
using zeb::collision::ElementMatrixMap;
using zeb::collision::ElementSet;
using zeb::collision::GroupBindingMap;
using zeb::scene::Poses;

/// A step of the triangle path: its columns are the points joint one, joint two and apex.
using ResultTriangle = zeb::math::Matrix<double, 4, 3>;
/// How far proper motion has displaced each element; (0, 0, 0, 1) is not at all.
using DeltaMap = std::map<ElementHandle, zeb::math::Vector4, zeb::scene::ByCreation>;

} // namespace zeb::trajectory
