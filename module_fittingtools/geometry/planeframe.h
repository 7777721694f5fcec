#pragma once

#include "module_fittingtools/geometry/point.h"

namespace zeb::fittingtools {

/// The turn that takes the z axis to the normal of a plane, by the right-hand rule.
struct Orientation
{
    /// The normal has length 1.
    static Orientation fromNormal(const Point& normal);
    /// Without an axis the plane is level, and the angle tells only whether it faces up or down.
    static Orientation fromAxis(const Point& axis, double degree);

    Point getNormal() const;

    /// Zero for no turn.
    Point axis;
    double degree = 0;
};

/// Where an area lies once its plane is turned back to be level.
struct PlaneFrame
{
    Orientation orientation;
    /// The turned base, negated.
    Point center;
    double xMin = 0, xMax = 0, yMin = 0, yMax = 0;
};

/// The normal has length 1.
PlaneFrame findPlaneFrame(const Point& normal, const Point& base, const Triangles& area);

/// The unit normal of a plane through two points. At 0 degrees the plane holds the origin too; from there it turns
/// about the axis from the second point to the first, by the right-hand rule. Zero for points in line with the origin.
Point getTurnedNormal(const Point& first, const Point& second, double degree);

} // namespace zeb::fittingtools
