/*
 * Registers two detection handlers by name and runs a detection in a fixed order: first the
 * announcement, then the delivery into the groups. The octree variant adds one message of its own
 * and otherwise follows the same path.
 */
#include "module_collision/detection/kdtreebasehandler.h"

#include "kernel/log/warn.h"
#include "module_collision/detection/collisiontypes.h"

using zeb::log::warn;

namespace zeb::collision::handler::kdtree {

namespace {

// The array is there for its initialisers: they register the handlers as a side effect of static
// initialisation.
const bool m_registered[] = {
    CollisionTypes::registerAlgorithm<KDTreeHandlerThCPLIGL>("kdtree threaded pool list global"),
    CollisionTypes::registerAlgorithm<OctreeKDTreeHandlerThCPLIGL>(CollisionTypes::DefaultHandlerName)};

} // namespace

void KDTreeBaseHandler::detect(const DetectionRequest& request, const CollisionGroupsMap& groups)
{
    if (!request.hasSeveralModels)
        return;
    announce(request);
    deliver(request, groups);
}

void KDTreeBaseHandler::announce(const DetectionRequest& request)
{
    emit textUpdate(QStringLiteral("starting kdtree calculation"));
    emit textUpdate(QStringLiteral("building kdtrees"));
    // Only a warning; detect() goes on to deliver() afterwards.
    if (!request.isMoverKnown)
        warn("There is no part set for a sceneElement?");
}

void OctreeKDTreeHandlerThCPLIGL::announce(const DetectionRequest& request)
{
    emit textUpdate(QStringLiteral("starting octree reposition"));
    KDTreeBaseHandler::announce(request);
}

} // namespace zeb::collision::handler::kdtree
