#pragma once

#include "module_collision/groups/facesets.h"
#include "module_scene/tree/sceneelement.h"

#include <map>
#include <memory>
#include <set>

/// What is kept for each element, always in the order in which the elements were made. Comparing reads the
/// elements, so only those that live may be looked up.
namespace zeb::collision {

class CollisionGroups;

using CollisionGroupsPtr = zeb::util::ZPointer<CollisionGroups>;
using ElementHandle = zeb::util::ZPointer<zeb::scene::SceneElement>;
using ElementSet = std::set<ElementHandle, zeb::scene::ByCreation>;

/// Models that move together form a unit and are not tested against each other. These maps come in pairs:
/// first `byModel`, from a model to all models of its unit; then `byUnit`, from the element that moves a
/// unit to its models. Copies share the sets, so a set is never changed once its map is filled.
using GroupBindingMap = std::map<ElementHandle, std::shared_ptr<ElementSet>, zeb::scene::ByCreation>;

/// A copy keeps the groups alive, and through them their models.
using CollisionGroupsMap = std::map<const zeb::scene::SceneElement*, CollisionGroupsPtr, zeb::scene::ByCreation>;

using ElementMatrixMap = std::map<ElementHandle, zeb::math::Matrix4, zeb::scene::ByCreation>;
using ModelFaceMap = std::map<const zeb::scene::SceneElement*, FaceSet, zeb::scene::ByCreation>;
/// The regions of one time step, for each model in the order of their lowest faces.
using ModelRegionsMap = std::map<const zeb::scene::SceneElement*, std::vector<Region>, zeb::scene::ByCreation>;

} // namespace zeb::collision
