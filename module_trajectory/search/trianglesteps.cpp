#include "module_trajectory/search/trianglesteps.h"

#include "kernel/math/quaternion.h"

namespace zeb::trajectory {

namespace {

/// More than can ever be walked, and still exact as a double.
constexpr double MostSteps = 1e15;

/// As Matrix::createRotation() takes it.
struct Rotation
{
    Vector4 axis;
    double angle = 0;
};

Matrix4 createTranslation(const Vector4& by)
{
    return Matrix4::createTranslation(by[0], by[1], by[2]);
}

/// Turns about `centre`, and then goes by `translation`.
Matrix4 createMovement(const Vector4& translation, const Vector4& centre, const Rotation& rotation)
{
    return createTranslation(translation) * createTranslation(centre) *
           Matrix4::createRotation(rotation.axis, rotation.angle) * createTranslation(-centre);
}

/// Whether the corners lie in a line, but for rounding. That leaves the turn about the line open.
bool isLine(const JointAxisTriangle& triangle)
{
    const Vector4 side = triangle.getApex() - triangle.getJointOne(),
                  axis = triangle.getJointTwo() - triangle.getJointOne();
    return !(side.cross(axis).length() > 1e-6 * side.length() * axis.length());
}

/// Along the corners of a line; zero when all three are one point.
Vector4 getLineDirection(const JointAxisTriangle& triangle)
{
    const Vector4& axis = triangle.getAxisDirection();
    return axis.length() > 0 ? axis : triangle.getApexDirection();
}

/// A unit vector that is square to both directions.
Vector4 getCommonNormal(const Vector4& a, const Vector4& b)
{
    if (const Vector4 normal = a.cross(b); normal.length() > 1e-9)
        return normal.normalized();
    // One of two axes is far enough from both.
    const Vector4 other = std::abs(a[0]) < 0.9 ? Vector4(1, 0, 0, 0) : Vector4(0, 1, 0, 0);
    return a.cross(other).normalized();
}

/// The turn by at most π that carries one pair of directions onto the other. Those of a pair are square to each other.
Rotation calculateTurn(const Vector4& u, const Vector4& uNormal, const Vector4& v, const Vector4& vNormal)
{
    const Vector4 uThird = u.cross(uNormal), vThird = v.cross(vNormal);
    Matrix4 matrix = Matrix4::createIdentity();
    for (unsigned row = 0; row < 3; ++row)
        for (unsigned column = 0; column < 3; ++column)
            matrix(row, column) = v[row] * u[column] + vNormal[row] * uNormal[column] + vThird[row] * uThird[column];
    const zeb::math::Quaternion<double> q(matrix);
    const Vector4 direction(q.x(), q.y(), q.z(), 0);
    // A quaternion and its negative are the same turn, the one the long way round.
    const Vector4 axis = (q.w() < 0 ? -direction : direction).normalized();
    // In single precision, so that what the corners have lost far away does not tell.
    return {{float(axis[0]), float(axis[1]), float(axis[2]), 0},
            float(2 * std::atan2(direction.length(), std::abs(q.w())))};
}

Rotation calculateRotation(const JointAxisTriangle& from, const JointAxisTriangle& to)
{
    if (!isLine(from) && !isLine(to))
        return calculateTurn(from.getApexDirection(), from.getNormal(), to.getApexDirection(), to.getNormal());
    const Vector4 u = getLineDirection(from), v = getLineDirection(to);
    if (u.length() == 0 || v.length() == 0)
        return {};
    const Vector4 normal = getCommonNormal(u, v);
    return calculateTurn(u, normal, v, normal);
}

/// The centroid goes to `point`, and the triangle turns about it as its last step has turned it.
TrianglePointer createMovedTriangle(const Vector4& point, const JointAxisTriangle& triangle)
{
    return triangle.createTransformed(createTranslation(point) * triangle.getLastTurn() *
                                      createTranslation(-triangle.getCentroid()));
}

} // namespace

double getTriangleDistance(const JointAxisTriangle& from, const JointAxisTriangle& to)
{
    const double halfAxis = (from.getJointTwo() - from.getJointOne()).length() / 2;
    return std::max({(to.getApex() - from.getApex()).length(), (to.getAxisCenter() - from.getAxisCenter()).length(),
                     halfAxis * (to.getAxisDirection() - from.getAxisDirection()).length()});
}

std::size_t countTriangleSteps(const JointAxisTriangle& from, const JointAxisTriangle& to, double width)
{
    const double count = std::ceil(divideIntoSteps(getTriangleDistance(from, to), width));
    return count > 0 ? std::size_t(std::min(count, MostSteps)) : 0;
}

TriangleSteps::TriangleSteps(TrianglePointer from, TrianglePointer to, double width)
    : m_From(std::move(from))
    , m_To(std::move(to))
    , m_Count(countTriangleSteps(*m_From, *m_To, width))
{
    if (m_Count == 0)
        return;
    const Rotation rotation = calculateRotation(*m_From, *m_To);
    m_StepTranslation = scaled(m_To->getAxisCenter() - m_From->getAxisCenter(), 1.0 / double(m_Count));
    m_RotationAxis = rotation.axis;
    m_StepAngle = rotation.angle / double(m_Count);
}

TrianglePointer TriangleSteps::next()
{
    ++m_Taken;
    m_Translation += m_StepTranslation;
    m_Angle += m_StepAngle;
    const TrianglePointer step =
        m_From->createTransformed(createMovement(m_Translation, m_From->getAxisCenter(), {m_RotationAxis, m_Angle}));
    step->setLastTurn(Matrix4::createRotation(m_RotationAxis, m_StepAngle));
    return step;
}

TrianglePointer TriangleSteps::nextOnWay()
{
    TrianglePointer step = next();
    if (!isAtEnd())
        return step;
    m_To->setTransform(step->getTransform());
    return m_To;
}

TrianglePointer calculateFirstStepTowards(const Vector4& point, const TrianglePointer& triangle, double width)
{
    const TrianglePointer moved = createMovedTriangle(point, *triangle);
    TriangleSteps steps(triangle, moved, width);
    return steps.isAtEnd() ? moved : steps.nextOnWay();
}

TrianglePointer calculateFirstStepInDirection(const Vector4& from, const Vector4& to, const TrianglePointer& triangle,
                                              double length)
{
    return calculateFirstStepTowards(calculatePointBasedOnRotation(from, to, length), triangle, length);
}

} // namespace zeb::trajectory
