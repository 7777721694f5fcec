#pragma once

#include "module_collision/detection/kdtreebasehandler.h"

namespace zeb::collision::handler {

/// Says, fast enough for a model that is being dragged, whether it would come too near to another. Only a sample
/// of the moving vertices is tested. Any thread.
class RealTimeCollision : public kdtree::OctreeKDTreeHandlerThCPLIGL
{
public:
    /// With the percentage of the user's settings.
    RealTimeCollision();

    /// Holds from the next test on; 1 or less means all vertices.
    void setPercentOfPoints(int percent) { m_PercentOfPoints = percent; }

    /// Where the element's next step would take it.
    zeb::math::Matrix4 getElementMatrix(const ElementHandle& element) const
    {
        return element->getFutureCompleteTransformMatrix();
    }

    /// True when the mover is in contact at these matrices.
    bool checkCollision(const ElementHandle& mover, const GroupBindingMap& byModel, const GroupBindingMap& byUnit,
                        const ElementMatrixMap& matrices);
    /// Leaves the groups alone; the answer is isCollision().
    void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) override;

private:
    bool touches(const DetectionRequest& request);

    std::atomic<int> m_PercentOfPoints;
};

} // namespace zeb::collision::handler
