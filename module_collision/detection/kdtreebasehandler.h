#pragma once

#include "module_collision/detection/collisionhandler.h"

namespace zeb::collision::handler::kdtree {

/// Tests the moving unit against every other one, and gives the contact vertices their distances.
class KDTreeBaseHandler : public CollisionHandler
{
public:
    /// With fewer than two models nothing happens. An unknown mover gets a warning and an empty step.
    void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) override;

protected:
    KDTreeBaseHandler() = default;

    /// Tells that the search begins, and warns of an unknown mover.
    virtual void announce(const DetectionRequest& request);
};

/// "kdtree threaded pool list global"
class KDTreeHandlerThCPLIGL : public KDTreeBaseHandler
{
};

/// "octree kdtree threaded pool list global", the default. It finds the same: the boxes of a mesh's tree are its
/// coarse stage, since spheres placed by a scaling or stretching matrix would lose contacts.
class OctreeKDTreeHandlerThCPLIGL : public KDTreeBaseHandler
{
protected:
    void announce(const DetectionRequest& request) override;
};

} // namespace zeb::collision::handler::kdtree
