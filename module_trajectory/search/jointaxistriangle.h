#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"
#include "module_trajectory/search/stepgeometry.h"

namespace zeb::trajectory {

class JointAxisTriangle;
using TrianglePointer = zeb::util::ZPointer<JointAxisTriangle>;

/// Three points that are fixed to a moving model: two joints, which form an axis, and an apex. The
/// corners never change. Directions have the length 1, or 0 where the triangle is degenerate.
class JointAxisTriangle : public zeb::util::ZMemoryManaged<JointAxisTriangle>
{
public:
    /// Joint one, joint two and apex as columns.
    using Corners = zeb::math::Matrix<double, 4, 3>;

    JointAxisTriangle(const Vector4& jointOne, const Vector4& jointTwo, const Vector4& apex);
    explicit JointAxisTriangle(const Corners& corners);

    const Vector4& getJointOne() const { return m_JointOne; }
    const Vector4& getJointTwo() const { return m_JointTwo; }
    const Vector4& getApex() const { return m_Apex; }
    Corners getCorners() const;

    const Vector4& getAxisCenter() const { return m_AxisCenter; }
    const Vector4& getNormal() const { return m_Normal; }
    /// From the axis' centre to the apex.
    const Vector4& getApexDirection() const { return m_ApexDirection; }
    /// From joint one to joint two.
    const Vector4& getAxisDirection() const { return m_AxisDirection; }
    const Vector4& getCentroid() const { return m_Centroid; }

    /// What carried the first triangle of the path here. The moving element's matrix at this triangle
    /// is this times its matrix at the start.
    const Matrix4& getTransform() const { return m_Transform; }
    void setTransform(const Matrix4& transform) { m_Transform = transform; }
    /// How the last step has turned it; without a translation.
    const Matrix4& getLastTurn() const { return m_LastTurn; }
    void setLastTurn(const Matrix4& turn) { m_LastTurn = turn; }

    TrianglePointer createTransformed(const Matrix4& matrix) const;

private:
    Vector4 m_JointOne;
    Vector4 m_JointTwo;
    Vector4 m_Apex;
    Vector4 m_AxisCenter;
    Vector4 m_Normal;
    Vector4 m_ApexDirection;
    Vector4 m_AxisDirection;
    Vector4 m_Centroid;
    Matrix4 m_Transform = Matrix4::createIdentity();
    Matrix4 m_LastTurn = Matrix4::createIdentity();
};

/// Tells to which side of a plane a direction points.
struct SidePlane
{
    /// The plane with this normal that holds `direction`.
    SidePlane(const Vector4& normal, const Vector4& direction);

    /// Above 0 on the side of the normal.
    double getSide(const Vector4& direction) const;

    double offset;
    Vector4 normal;
};

/// The limits of a triangle path against a reference, its first triangle. 0 is no limit.
class JointAxisConstraint
{
public:
    /// The radii limit how far each joint goes, in the unit of the corners. The angles, in radians,
    /// limit the apex' turn about the axis: `apexFrom` to the side of the normal, `apexTo` to the other.
    JointAxisConstraint(TrianglePointer reference, double radiusOne, double radiusTwo, double apexFrom, double apexTo);

    bool isSatisfiedBy(const TrianglePointer& candidate) const;

private:
    bool allowsApexOf(const JointAxisTriangle& candidate) const;

    TrianglePointer m_Reference;
    double m_RadiusOne;
    double m_RadiusTwo;
    double m_ApexFrom;
    double m_ApexTo;
    SidePlane m_ApexPlane;
};

} // namespace zeb::trajectory
