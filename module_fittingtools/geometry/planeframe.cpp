#include "module_fittingtools/geometry/planeframe.h"

#include "kernel/math/matrix.h"

using zeb::math::Matrix4;

namespace zeb::fittingtools {

namespace {

/// Against the right-hand rule. What it gives for a vector has 0 for what is next to nothing.
Matrix4 turnBack(const Point& axis, double degree)
{
    return Matrix4::createRotation(toDirection(normalized(axis)), degree / 180 * M_PI);
}

} // namespace

Orientation Orientation::fromNormal(const Point& normal)
{
    // The arc cosine of z would lose half of the digits of a small tilt.
    const double angle = std::atan2(std::hypot(normal[0], normal[1]), normal[2]);
    return fromAxis(normalized(cross(Point(0, 0, 1), normal)), angle * 180 / M_PI);
}

Orientation Orientation::fromAxis(const Point& axis, double degree)
{
    if (length(axis) > 0)
        return {axis, degree};
    return degree > 90 ? Orientation{{1, 0, 0}, 180} : Orientation();
}

Point Orientation::getNormal() const
{
    return toPoint(turnBack(axis, -degree) * toDirection({0, 0, 1}));
}

PlaneFrame findPlaneFrame(const Point& normal, const Point& base, const Triangles& area)
{
    const Orientation orientation = Orientation::fromNormal(normal);
    const Matrix4 level = turnBack(orientation.axis, orientation.degree);
    vcg::Box3<double> box;
    for (const auto& triangle : area)
        for (const Point& corner : triangle.p)
            box.add(toPoint(level * toDirection(corner)));
    return {orientation, toPoint(level * toDirection(-base)), box.min[0], box.max[0], box.min[1], box.max[1]};
}

Point getTurnedNormal(const Point& first, const Point& second, double degree)
{
    return normalized(toPoint(turnBack(second - first, degree) * toDirection(normalized(cross(first, second)))));
}

} // namespace zeb::fittingtools
