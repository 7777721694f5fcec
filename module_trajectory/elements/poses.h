#pragma once

#include "module_collision/groups/collisionmaps.h"

/// A pose is the own transform of a model.
namespace zeb::scene::trajectory {

using Poses = zeb::collision::ElementMatrixMap;

/// Whether two matrices differ by no more than the rounding of products and inverses.
bool isSamePlace(const SceneElement::Matrix& a, const SceneElement::Matrix& b);

/// As they stand now.
Poses getPoses(const SceneElement::List& models);
/// What `poses` has for these models.
Poses selectPoses(const Poses& poses, const SceneElement::List& models);
/// Whether it is of a type that can go along a path.
bool isModelOrGroup(const SceneElement& element);
/// The model itself, or the models that go along when a group is set to a place.
SceneElement::List getMovingModels(SceneElement& modelOrGroup);

/// Whether the models stand so; false when there are none.
bool areTaken(const Poses& poses);
/// Whether a calculation, or what stores the project, relies on where the models stand. A detection does not.
bool arePosesInUse();
/// Without undo and without detection. Groups follow their models.
void takePoses(const Poses& poses);

} // namespace zeb::scene::trajectory
