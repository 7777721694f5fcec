#pragma once

#include "module_collision/detection/collisionhandler.h"

namespace zeb::collision::handler::bruteforce {

/// "bruteforce": tests every pair of units, whichever has moved, and keeps no distances.
class BruteForceHandler : public CollisionHandler
{
public:
    /// Makes a time step even for a single model.
    void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) override;
    ContactSearch createSearch(const DetectionRequest& request) const override;
};

/// The same for a list of models, each on its own. Not registered.
class BruteForceHandlerTh : public BruteForceHandler
{
public:
    /// With fewer than two models nothing happens.
    void calculate(const ElementHandle& mover, const zeb::scene::SceneElement::List& models,
                   const CollisionGroupsMap& groups, const ElementMatrixMap& matrices);
};

} // namespace zeb::collision::handler::bruteforce
