#pragma once

#include "mesh/contact/regions.h"
#include "module_collision/groups/collisionmaps.h"

namespace zeb::collision {

/// The project's collision distance as it is now, in scene units.
double getSceneCollisionDistance();

/// All that a detection depends on, as it is when the request is made. Whatever happens to the scene, the
/// selection or the settings afterwards does not change the answer.
struct DetectionRequest
{
    /// The mover is a key of byUnit, or a multiple selection: then the units of its members move together.
    DetectionRequest(const ElementHandle& mover, const GroupBindingMap& byModel, GroupBindingMap byUnit,
                     ElementMatrixMap matrices);

    GroupBindingMap byUnit;
    /// The complete matrix of every model.
    ElementMatrixMap matrices;
    ElementSet movingModels;
    bool isMoverKnown = true;
    bool hasSeveralModels;
    double distance;
    zeb::mesh::contact::Adjacency adjacency;
    /// The Handler's. No time step is made once it has risen.
    unsigned generation;
};

} // namespace zeb::collision
