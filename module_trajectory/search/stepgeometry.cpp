/*
 * Counts steps along a length, moves and turns points and transforms, and tells when a plane has
 * been passed, all without shared state, so that calls may come in any order.
 */
#include "module_trajectory/search/stepgeometry.h"

namespace zeb::trajectory {

double divideIntoSteps(double length, double width)
{
    const double steps = length / width;
    const double whole = std::round(steps);
    // 0.3 / 0.1 gives 2.9999999999999996 and becomes 3, while 2.5 stays. When `whole` is 0 so is
    // the tolerance, and a tiny length keeps its fraction, which a caller can still round up to
    // one step.
    return std::abs(steps - whole) < 1e-6 * whole ? whole : steps;
}

Vector4 scaled(const Vector4& vector, double factor)
{
    Vector4 result;
    for (unsigned i = 0; i < 4; ++i)
        result[i] = Vector4::clean(vector[i] * factor);
    return result;
}

Matrix4 getNextStep(Matrix4 transform, const Vector4& position)
{
    for (unsigned row = 0; row < 4; ++row)
        transform(row, 3) = position[row];
    return transform;
}

Matrix4 shifted(const Matrix4& transform, const Vector4& shift)
{
    return getNextStep(transform, Vector4(transform[12], transform[13], transform[14], transform[15]) + shift);
}

Vector4 rotate(const zeb::math::Vector<float, 3>& axis, const Vector4& centre, const Vector4& point, double angle)
{
    return Matrix4::createRotation({axis[0], axis[1], axis[2], 0}, angle) * (point - centre) + centre;
}

Vector4 calculatePointBasedOnRotation(const Vector4& from, const Vector4& to, double distance)
{
    return from + scaled((to - from).normalized(), distance);
}

bool checkIfPointIsBehindTargetPlane(const Vector4& planePoint, const Vector4& from, const Vector4& to,
                                     const Vector4& point)
{
    // Not the vectors' differences and dot product, which would take those of a small scene for 0.
    double height = 0, square = 0;
    for (unsigned i = 0; i < 3; ++i) {
        const double normal = to[i] - from[i];
        height += normal * (point[i] - planePoint[i]);
        square += normal * normal;
    }
    // Both sides carry the normal's length, so the margin is a millionth of the way from `from` to
    // `to`: 0.00001 for a way of 10. Equal points give 0 on both sides, hence false.
    return height > 1e-6 * square;
}

} // namespace zeb::trajectory
