/*
 * Collects the planes above an element once, then tests points and rays against that copy. A plane
 * that moves later has no effect on an existing object.
 */
#include "module_scene/elements/cuts.h"

#include "module_scene/elements/clippingplane.h"

#include <algorithm>
#include <limits>

namespace zeb::scene {

Cuts::Cuts(const SceneElement& element)
{
    // Starts at the parent, so a plane does not cut itself. Planes without a number do not clip in
    // the view either.
    for (auto above = element.getParentSceneElement(); above; above = above->getParentSceneElement())
        if (const auto* const plane = dynamic_cast<const ClippingPlane*>(above.get()); plane && plane->getNumber() >= 0)
            m_Planes.push_back({plane->getEquation(), plane->isColoringEnabled()});
}

bool Cuts::leave(const Vector& point) const
{
    return std::all_of(m_Planes.begin(), m_Planes.end(),
                       [&point](const Plane& plane) { return plane.equation.dot(point) >= 0; });
}

Cuts::Rest Cuts::getRest(const Vector& from, const Vector& to) const
{
    Rest rest{0, std::numeric_limits<double>::infinity(), false};
    for (const Plane& plane : m_Planes) {
        const double height = plane.equation.dot(from);
        const double rise = plane.equation.dot(to) - height;
        // The ray starts behind this plane and never comes out. An end of -1 before a begin of 0
        // says that nothing is left.
        if (height < 0 && rise <= 0)
            return {0, -1, false};
        // Heights of -2 at from and 2 at to give a rise of 4 and a crossing at t = 0.5, where the
        // rest begins. Heights of 3 and -3 also cross at 0.5, but there it ends. With a rise of 0
        // the quotient is infinite or NaN, and neither branch uses it.
        const double crossing = -height / rise;
        if (height < 0 && crossing > rest.begin)
            rest = {crossing, rest.end, plane.isCapped};
        else if (height >= 0 && rise < 0)
            rest.end = std::min(rest.end, crossing);
    }
    return rest;
}

} // namespace zeb::scene
