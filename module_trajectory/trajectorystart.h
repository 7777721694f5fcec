#pragma once

#include "module_scene/tree/sceneelement.h"

/// What the Start buttons do: check the path that the user has laid out in the scene, make a savepoint and run the
/// command that calculates, which brings the moving element to the beginning of the path. A refusal is a warning and
/// changes nothing.
///
/// Any thread. The application thread only launches the calculation; every other one runs it to its end, and gets
/// an exception when it fails. Lambda is in the user's lengths.
namespace zeb::trajectory {

/// Moves a model or a group along the ScenePath.
void startTrajectory(zeb::scene::SceneElement* element, double lambda);
/// Moves the parent of the SceneTrianglePath along it.
void startAdvancedTrajectory(double lambda);

} // namespace zeb::trajectory
