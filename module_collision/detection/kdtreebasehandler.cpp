#include "module_collision/detection/kdtreebasehandler.h"

#include "kernel/log/warn.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/groups/collisiongroups.h"

using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::scene::Corner;
using zeb::scene::CVertexO;

namespace zeb::collision::handler::kdtree {

namespace {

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
    if (!request.isMoverKnown)
        warn("There is no part set for a sceneElement?");
}

bool KDTreeBaseHandler::facesAroundVerticesCollide(const Matrix4& placeA, const CVertexO* a, const Matrix4& placeB,
                                                   const CVertexO* b)
{
    for (Corner atA = a->firstCorner(); atA.face; atA = atA.face->nextCorner(atA.index))
        for (Corner atB = b->firstCorner(); atB.face; atB = atB.face->nextCorner(atB.index))
            if (CollisionGroup::faceCollides(atA.face, atB.face, placeA, placeB))
                return true;
    return false;
}

bool KDTreeBaseHandler::vertexFacesCollide(const Matrix4& placeA, const CVertexO* a, const CVertexO* b)
{
    return b->owner && facesAroundVerticesCollide(placeA, a, b->owner->getCompleteTransformMatrix(), b);
}

__uint128_t KDTreeBaseHandler::pairKey(std::int64_t a, std::int64_t b)
{
    return __uint128_t(std::max<std::uint64_t>(a, b)) << 64 | std::min<std::uint64_t>(a, b);
}

void OctreeKDTreeHandlerThCPLIGL::announce(const DetectionRequest& request)
{
    emit textUpdate(QStringLiteral("starting octree reposition"));
    KDTreeBaseHandler::announce(request);
}

} // namespace zeb::collision::handler::kdtree
