#pragma once

#include "mesh/contact/regions.h"
#include "module_collision/groups/collisionmaps.h"

namespace zeb::collision {

/// The project's collision distance as it is now, in the units of the scene.
double getSceneCollisionDistance();
/// The same in the units of the models, whichever scale the scene has.
double getModelCollisionDistance();

/// All that a detection depends on, as it is when the request is made. Whatever happens to the scene, the
/// selection or the settings afterwards does not change the answer.
struct DetectionRequest
{
    /// A mover is a key of byUnit, or a multiple selection: then the units of its members move together. Several
    /// movers leave their places to each other too, as does a selection with a part of a unit.
    DetectionRequest(const ElementSet& movers, const GroupBindingMap& byModel, GroupBindingMap byUnit,
                     ElementMatrixMap matrices);
    DetectionRequest(const ElementHandle& mover, const GroupBindingMap& byModel, GroupBindingMap byUnit,
                     ElementMatrixMap matrices)
        : DetectionRequest(ElementSet{mover}, byModel, std::move(byUnit), std::move(matrices))
    {
    }

    GroupBindingMap byUnit;
    /// The complete matrix of every model.
    ElementMatrixMap matrices;
    ElementSet movingModels;
    bool isMoverKnown = true;
    /// Whether every unit is tested against every other one, and not just those that move against those that rest.
    bool testsAllUnits;
    bool hasSeveralModels;
    /// Whether one mover takes along all of several models, so that no contact changes.
    bool movesAllModels;
    double distance;
    zeb::mesh::contact::Adjacency adjacency;
    /// Handler::getGeneration() as it was. No time step is made once that has risen.
    unsigned generation;
};

} // namespace zeb::collision
