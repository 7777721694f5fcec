/*
 * Answers whether a mover would touch another model by testing a percentage of its vertices. Both
 * ways in, with loose maps or with a finished request, go through touches() and store its answer
 * in m_Collision; the groups are not written.
 */
#include "module_collision/detection/realtimecollision.h"

#include "module_collision/collisionsettings.h"

namespace zeb::collision::handler {

RealTimeCollision::RealTimeCollision()
    : m_PercentOfPoints(settings::RealTimePoints.read())
{
}

bool RealTimeCollision::checkCollision(const ElementHandle& mover, const GroupBindingMap& byModel,
                                       const GroupBindingMap& byUnit, const ElementMatrixMap& matrices)
{
    return m_Collision = touches(DetectionRequest(mover, byModel, byUnit, matrices));
}

void RealTimeCollision::detect(const DetectionRequest& request, const CollisionGroupsMap&)
{
    m_Collision = touches(request);
}

bool RealTimeCollision::touches(const DetectionRequest& request)
{
    // With fewer than two models the answer is false, without any announcement.
    if (!request.hasSeveralModels)
        return false;
    announce(request);
    return createSearch(request).sampleTouches(m_PercentOfPoints);
}

} // namespace zeb::collision::handler
