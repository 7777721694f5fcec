#include "module_trajectory/search/stepgeometry.h"

namespace zeb::trajectory {

double divideIntoSteps(double length, double width)
{
    const double steps = length / width;
    const double whole = std::round(steps);
    return std::abs(steps - whole) < 1e-9 * whole ? whole : steps;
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
    // Not the vectors' difference and dot product, which would snap at the epsilon of a float.
    zeb::math::Vector<float, 3> normal;
    for (unsigned i = 0; i < 3; ++i)
        normal[i] = float(to[i]) - float(from[i]);
    normal = normal.normalized();
    const auto heightOf = [&](const Vector4& p) {
        return normal[0] * float(p[0]) + normal[1] * float(p[1]) + normal[2] * float(p[2]);
    };
    return heightOf(point) > heightOf(planePoint);
}

} // namespace zeb::trajectory
