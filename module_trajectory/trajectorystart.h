#pragma once

#include "module_scene/tree/pose.h"

/// What the Start buttons do: check the path that the user has laid out in the scene, bring the moving element to
/// its beginning, make a savepoint and run the command that calculates. A refusal is a warning and changes nothing.
///
/// Any thread. The application thread only launches the calculation; every other one runs it to its end, and gets
/// an exception when it fails. Lambda is in the user's lengths.
namespace zeb::trajectory {

/// Moves a model or a group along the ScenePath.
void startTrajectory(zeb::scene::SceneElement* element, double lambda);
/// Moves the parent of the SceneTrianglePath along it.
void startAdvancedTrajectory(double lambda);

/// For the calculation: it goes on with the undo step that began when the last start moved the element, so that one
/// undo takes both back. Null when there is none, or another calculation has it.
std::unique_ptr<zeb::scene::UndoOfMoves> takeUndoOfStart();

} // namespace zeb::trajectory
