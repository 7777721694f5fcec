#pragma once

#include "module_trajectory/search/jointaxistriangle.h"

#include <cstddef>

namespace zeb::trajectory {

/// How far the apex or the axis' centre goes, or a joint by the turn about that centre: the farthest of them. So no
/// turn is overlooked.
double getTriangleDistance(const JointAxisTriangle& from, const JointAxisTriangle& to);

/// The fewest equal steps in which that is no more than `width`. 0 when the triangle stays where it is.
std::size_t countTriangleSteps(const JointAxisTriangle& from, const JointAxisTriangle& to, double width);

/// The movement from one triangle to another in equal steps, which are made as they are asked for.
///
/// The axis' centre goes along a straight line, and the triangle turns about one fixed axis through
/// it, the shorter way. The shape stays that of `from`.
class TriangleSteps
{
public:
    TriangleSteps(TrianglePointer from, TrianglePointer to, double width);

    std::size_t getCount() const { return m_Count; }
    bool isAtEnd() const { return m_Taken == m_Count; }

    /// `from`, moved by one step more than the last time. Not at the end.
    TrianglePointer next();
    /// The same, but in place of the last step comes `to` itself, which takes that step's transform.
    TrianglePointer nextOnWay();

private:
    TrianglePointer m_From;
    TrianglePointer m_To;
    std::size_t m_Count;
    Vector4 m_StepTranslation;
    Vector4 m_RotationAxis;
    double m_StepAngle = 0;

    std::size_t m_Taken = 0;
    Vector4 m_Translation;
    double m_Angle = 0;
};

/// The first step of `triangle` on its way to a copy with its centroid at `point`. About that, the copy repeats the
/// turn of the triangle's last step.
TrianglePointer calculateFirstStepTowards(const Vector4& point, const TrianglePointer& triangle, double width);

/// The same, for the point at `length` from `from` towards `to`.
TrianglePointer calculateFirstStepInDirection(const Vector4& from, const Vector4& to, const TrianglePointer& triangle,
                                              double length);

} // namespace zeb::trajectory
