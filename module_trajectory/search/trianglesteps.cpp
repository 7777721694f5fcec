#include "module_trajectory/search/trianglesteps.h"

#include "kernel/math/quaternion.h"

#include <QtGlobal>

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

/// What carries direction u onto v. The plane chooses between the two ways to write it.
Rotation calculateRotationBetween(const Vector4& u, const Vector4& v, const SidePlane& plane)
{
    const double angle = float(std::acos(getRoundedCosine(u, v)));
    if (u == v || std::isnan(angle))
        return {};
    if (plane.getSide(v) < 0)
        return {u.cross(v).normalized(), -angle};
    return {v.cross(u).normalized(), angle};
}

/// The angle is from 0 to 2π, and the axis in single precision.
Rotation getRotationOf(const Matrix4& matrix)
{
    const zeb::math::Quaternion<double> q(matrix);
    const Vector4 direction(q.x(), q.y(), q.z(), 0);
    const double length = direction.length();
    if (length == 0)
        qWarning("Quaternion::axis(): Axis not well defined for zero Quaternion. Use (0,0,1) instead.");
    const Vector4 axis = length == 0 ? Vector4(0, 0, 1, 0) : direction / length;
    return {{float(axis[0]), float(axis[1]), float(axis[2]), 0}, 2 * std::atan2(length, q.w())};
}

Rotation calculateRotation(const JointAxisTriangle& from, const JointAxisTriangle& to)
{
    const Vector4& apex = from.getApexDirection();
    const SidePlane plane(Matrix4::createRotation(from.getNormal(), M_PI_2) * apex, apex);

    const Rotation ofNormal = calculateRotationBetween(from.getNormal(), to.getNormal(), plane);
    const Matrix4 first = createMovement(to.getAxisCenter() - from.getAxisCenter(), from.getAxisCenter(), ofNormal);
    const TrianglePointer turned = from.createTransformed(first);

    const Rotation ofApex = calculateRotationBetween(turned->getApexDirection(), to.getApexDirection(), plane);
    if (ofApex.angle == 0)
        return ofNormal;
    return getRotationOf(createMovement({}, turned->getAxisCenter(), ofApex) * first);
}

/// The centroid goes to `point`, and the triangle turns about it as its last transform has turned it.
TrianglePointer createMovedTriangle(const Vector4& point, const JointAxisTriangle& triangle)
{
    const Matrix4 turn = getNextStep(triangle.getLastTransform(), {0, 0, 0, 1});
    return triangle.createTransformed(createTranslation(point) * turn * createTranslation(-triangle.getCentroid()));
}

} // namespace

std::size_t countTriangleSteps(const JointAxisTriangle& from, const JointAxisTriangle& to, double width)
{
    const double distance =
        std::max((to.getApex() - from.getApex()).length(), (to.getAxisCenter() - from.getAxisCenter()).length());
    const double count = std::ceil(divideIntoSteps(distance, width));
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
    return m_From->createTransformed(createMovement(m_Translation, m_From->getAxisCenter(), {m_RotationAxis, m_Angle}));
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
