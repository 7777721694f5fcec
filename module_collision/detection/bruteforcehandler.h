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

} // namespace zeb::collision::handler::bruteforce
