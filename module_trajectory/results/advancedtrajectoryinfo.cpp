/*
 * Brings the outcome of a triangle run into the lists that setSteps stores and announces; the
 * overload for one element builds its maps and then calls the other.
 */
#include "module_trajectory/results/advancedtrajectoryinfo.h"

namespace zeb::trajectory {

void AdvancedTrajectoryInfo::setTrianglesAndMatrices(std::deque<ResultTriangle> triangles, std::deque<Poses> matrices,
                                                     const DeltaMap& deltas, std::deque<bool> isProperMotion)
{
    setSteps(std::move(triangles), std::move(matrices), deltas, std::move(isProperMotion));
}

void AdvancedTrajectoryInfo::setTrianglesAndMatrices(const std::deque<zeb::math::Matrix4>& matrices,
                                                     std::deque<ResultTriangle> triangles, const ElementHandle& element)
{
    std::deque<Poses> maps;
    // Three matrices give three maps of one entry and three false flags, however many triangles
    // come with them.
    for (const zeb::math::Matrix4& matrix : matrices)
        maps.push_back({{element, {matrix, element->getOrigin()}}});
    setTrianglesAndMatrices(std::move(triangles), std::move(maps), {}, std::deque<bool>(matrices.size(), false));
}

} // namespace zeb::trajectory
