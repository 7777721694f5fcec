#pragma once

#include "module_scene/tree/pose.h"

namespace zeb::scene::trajectory {

/// Whether two matrices differ by no more than the rounding of products and inverses, or than the tolerance.
bool isSamePlace(const SceneElement::Matrix& a, const SceneElement::Matrix& b, double tolerance = 1e-9);

/// The part of `poses` that is about these models.
Poses selectPoses(const Poses& poses, const SceneElement::List& models);
/// Whether it is of a type that can go along a path.
bool isModelOrGroup(const SceneElement& element);
/// The model itself, or the models that go along when a group is set to a place.
SceneElement::List getMovingModels(SceneElement& modelOrGroup);
/// The poses that its models have when it has that transform.
Poses getPosesAt(SceneElement& modelOrGroup, const SceneElement::Matrix& transform);
/// The same at a position, turned as it is.
Poses getPosesAt(SceneElement& modelOrGroup, const SceneElement::Vector& position);

/// Whether the elements stand so; false when there are none. Groups do not count, since they follow their members.
bool areTaken(const Poses& poses);
/// How many of the models stand there, wherever their pivots are.
std::size_t countStanding(const Poses& poses);
/// Whether all models stand as at a step of a result or at a triangle of the path, so that a click brings them back.
/// A contact that was found where the user has placed them is none: undo shall bring that place back.
bool areAnyStoredPosesTaken();
/// Whether a calculation, or what stores the project, relies on where the models stand. A detection does not.
bool arePosesInUse();

} // namespace zeb::scene::trajectory
