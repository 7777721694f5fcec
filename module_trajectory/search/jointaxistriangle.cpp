/*
 * Describes a pose by three points and decides whether a later pose keeps within limits set
 * against a first one. A triangle derives its centre, normal and directions once from its corners;
 * moving it makes a new triangle that also carries the accumulated transform. The constraint
 * checks the joints' distances first, then turns the candidate's axis onto that of the reference
 * and measures what is left of the apex' turn.
 */
#include "module_trajectory/search/jointaxistriangle.h"

namespace zeb::trajectory {

namespace {

constexpr double RadiusTolerance = 1e-6;

Vector4 getColumn(const JointAxisTriangle::Corners& corners, unsigned column)
{
    return {corners(0, column), corners(1, column), corners(2, column), corners(3, column)};
}

double getRoundedDot(const Vector4& a, const Vector4& b)
{
    // Rounding to float makes products equal that differ only by noise in the last digits of a
    // double, so that getSide() can be exactly 0.
    return float(a.dot(b));
}

double getRoundedAngle(const Vector4& a, const Vector4& b)
{
    // Rounding can lift the quotient just above 1, where acos has no value; hence the clamp.
    // Neither vector may be zero, which allowsApexOf() rules out beforehand.
    return float(std::acos(std::clamp(getRoundedDot(a, b) / (a.length() * b.length()), -1.0, 1.0)));
}

bool isWithin(double radius, const Vector4& a, const Vector4& b)
{
    return radius == 0 || (a - b).length() < radius + RadiusTolerance;
}

} // namespace

// Members are initialised in the order of their declaration, and the apex direction reads the
// centre, so m_AxisCenter must stay declared before it. Joints (0,0,0) and (2,0,0) with the apex
// (1,1,0) give the centre (1,0,0), the apex direction (0,1,0) and the normal (0,0,-1).
JointAxisTriangle::JointAxisTriangle(const Vector4& jointOne, const Vector4& jointTwo, const Vector4& apex)
    : m_JointOne(jointOne)
    , m_JointTwo(jointTwo)
    , m_Apex(apex)
    , m_AxisCenter(jointOne + scaled(jointTwo - jointOne, 0.5))
    , m_Normal((apex - jointOne).cross(jointTwo - jointOne).normalized())
    , m_ApexDirection((apex - m_AxisCenter).normalized())
    , m_AxisDirection((jointTwo - jointOne).normalized())
    , m_Centroid((jointOne + jointTwo + apex) / 3.0)
{
}

JointAxisTriangle::JointAxisTriangle(const Corners& corners)
    : JointAxisTriangle(getColumn(corners, 0), getColumn(corners, 1), getColumn(corners, 2))
{
}

JointAxisTriangle::Corners JointAxisTriangle::getCorners() const
{
    Corners corners;
    for (unsigned row = 0; row < 4; ++row) {
        corners(row, 0) = m_JointOne[row];
        corners(row, 1) = m_JointTwo[row];
        corners(row, 2) = m_Apex[row];
    }
    return corners;
}

TrianglePointer JointAxisTriangle::createTransformed(const Matrix4& matrix) const
{
    TrianglePointer result(new JointAxisTriangle(matrix * m_JointOne, matrix * m_JointTwo, matrix * m_Apex));
    // The new matrix stands on the left because it acts after all that has carried the triangle
    // here.
    result->m_Transform = matrix * m_Transform;
    result->m_LastTurn = getNextStep(matrix, {0, 0, 0, 1});
    return result;
}

SidePlane::SidePlane(const Vector4& normal, const Vector4& direction)
    : offset(getRoundedDot(normal, direction))
    , normal(normal)
{
}

double SidePlane::getSide(const Vector4& direction) const
{
    return getRoundedDot(normal, direction) - offset;
}

JointAxisConstraint::JointAxisConstraint(TrianglePointer reference, double radiusOne, double radiusTwo, double apexFrom,
                                         double apexTo)
    : m_Reference(std::move(reference))
    , m_RadiusOne(radiusOne)
    , m_RadiusTwo(radiusTwo)
    , m_ApexFrom(apexFrom)
    , m_ApexTo(apexTo)
    , m_ApexPlane(m_Reference->getNormal(), m_Reference->getApexDirection())
{
}

bool JointAxisConstraint::isSatisfiedBy(const TrianglePointer& candidate) const
{
    return isWithin(m_RadiusOne, m_Reference->getJointOne(), candidate->getJointOne()) &&
           isWithin(m_RadiusTwo, m_Reference->getJointTwo(), candidate->getJointTwo()) && allowsApexOf(*candidate);
}

/// Once the candidate's axis is turned onto that of the reference, the two apex directions differ
/// only by the hinge angle about it.
bool JointAxisConstraint::allowsApexOf(const JointAxisTriangle& candidate) const
{
    const Vector4 zero;
    const Vector4& axis = candidate.getAxisDirection();
    const Vector4& referenceAxis = m_Reference->getAxisDirection();
    const Vector4& referenceApex = m_Reference->getApexDirection();
    if (axis == zero || referenceAxis == zero || referenceApex == zero || candidate.getApexDirection() == zero)
        return true;

    // Parallel and opposite axes have no cross product, about which nothing turns.
    const Matrix4 alignment =
        Matrix4::createRotation(axis.cross(referenceAxis).normalized(), -getRoundedAngle(axis, referenceAxis));
    const Vector4 apex = alignment * candidate.getApexDirection();
    // With a reference normal of (0,0,-1), an apex that leans towards negative z gets m_ApexFrom.
    // One exactly in the plane gets m_ApexTo.
    const double limit = m_ApexPlane.getSide(apex) > 0 ? m_ApexFrom : m_ApexTo;
    return limit == 0 || getRoundedAngle(referenceApex, apex) <= limit;
}

} // namespace zeb::trajectory
