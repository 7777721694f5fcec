#pragma once

#include "module_trajectory/results/steptypes.h"

/// What paths and grids share to test where a unit may stand. Where both binding maps are taken, `byUnit` comes first.
namespace zeb::trajectory {

using zeb::collision::CollisionGroupsMap;

/// The complete matrices of all units and their models, if `mover` had this own transform.
ElementMatrixMap createMatrixMapForCollision(const ElementHandle& mover, const zeb::math::Matrix4& transform,
                                             const GroupBindingMap& byUnit);

/// Replaces both maps by those in which `model` has left `group` and is a unit of its own. With `onlyOwnGroup`
/// they hold nothing outside that group. Sets that other maps share stay as they are.
void reBuildPartAndVCGMaps(const ElementHandle& group, const ElementHandle& model, GroupBindingMap& byUnit,
                           GroupBindingMap& byModel, bool onlyOwnGroup);

/// Warns once when meshes are so coarse that they may pass through each other, and names a distance that would do.
/// `scale` makes scene lengths.
void checkAverageEdgeLength(const GroupBindingMap& byUnit, double sceneDistance, double scale);

/// Warns when it is not.
bool isUnit(const ElementHandle& mover, const GroupBindingMap& byUnit);

/// Takes the last time step from every model; fires nothing.
void deleteLastTimeStep(const CollisionGroupsMap& groups);

// No run needs what follows: ContactSearch::penetrates() gives the verdict without a time step.

/// Whether no contact face of the mover's models intersects one of another model, in a stored time step with
/// these matrices. False, with a warning, for a mover that is no unit.
bool canDoMove(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
               const ElementMatrixMap& matrices, unsigned long timeStep);

/// The opposite of canDoMove(); but false, with a warning, for a mover that is no unit.
bool checkCollisionOccured(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
                           const ElementMatrixMap& matrices, unsigned long timeStep);
/// The answer of canDoMove() for a unit, found with an octree over each model's contact faces.
bool canMoveByOctree(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
                     const ElementMatrixMap& matrices, unsigned long timeStep);

/// Whether both have the same elements with exactly equal matrices. Logs what it compares.
bool equalMatrixMap(const ElementMatrixMap& first, const ElementMatrixMap& second);

} // namespace zeb::trajectory
