/*
 * Turns the running number of a placement into indices, a transform and a result entry. The
 * constructor makes one matrix per self angle, so that getTransform() has only the tilt left to
 * work out. An Attempt from getAttempt() serves both getTransform() and createResult(). The result
 * entries point into the grid's own lists, so the grid must outlive them.
 */
#include "module_indentation/search/placements.h"

using zeb::math::Matrix4;
using zeb::math::NumericTraits;

namespace zeb::indentation {

namespace {

/// Away from the axis towards the direction. Not by the angle between them, since the axis of the turn has not the
/// length 1; the roundings to single precision count too.
Matrix4 getTilt(const Vector4& direction, const Vector4& axis)
{
    if (direction == axis)
        return Matrix4::createIdentity();
    const double cosine = float(direction.dot(axis)) / (direction.length() * axis.length());
    const double angle = float(std::acos(cosine));
    // A cosine that is rounded to just above 1 makes acos() return a NaN, and the comparison is
    // then false.
    const bool isUsable = angle >= NumericTraits<double>::Epsilon; // not for a NaN
    return isUsable ? Matrix4::createRotation(direction.cross(axis), angle) : Matrix4::createIdentity();
}

} // namespace

Placements::Placements(GridPointer grid, const Matrix& pose, const Vector4& center)
    : m_Grid(std::move(grid))
    , m_Pose(pose)
    , m_Center(center)
{
    for (const double angle : m_Grid->getSelfAngles())
        m_SelfTurns.push_back(angle == 0 ? Matrix::createIdentity()
                                         : Matrix::createRotation(m_Grid->getShieldInfo().sphereDirection, angle));
}

Attempt Placements::getAttempt(std::uint32_t position, std::size_t n) const
{
    // Directions run fastest: with 5 of them, n = 13 gives self angle 2 and direction 3.
    const std::size_t directions = m_Grid->getRotations().size();
    return {position, std::uint32_t(n / directions), std::uint32_t(n % directions)};
}

Matrix4 Placements::getTransform(const Attempt& attempt) const
{
    Matrix placed = m_Pose;
    const Vector4& position = m_Grid->getPositions()[attempt.position];
    for (unsigned row = 0; row < 4; ++row)
        placed(row, 3) = row < 3 ? position[row] - m_Center[row] : position[row];
    const Matrix tilt = getTilt(m_Grid->getRotations()[attempt.direction], m_Grid->getShieldInfo().sphereDirection);
    // The rightmost matrix acts first: the element is placed relative to the centre, tilted, then
    // turned about the sphere direction. The loop below adds the centre again, which was
    // subtracted above.
    Matrix turned = m_SelfTurns[attempt.selfAngle] * tilt * placed;
    for (unsigned row = 0; row < 3; ++row)
        turned(row, 3) += m_Center[row];
    return turned;
}

std::shared_ptr<GridJob::GridResultEntry> Placements::createResult(const Attempt& attempt) const
{
    auto result = std::make_shared<GridJob::GridResultEntry>();
    result->positionIndex = attempt.position;
    result->directionIndex = attempt.direction;
    result->position = &m_Grid->getPositions()[attempt.position];
    result->direction = &m_Grid->getRotations()[attempt.direction];
    result->selfAngle = m_Grid->getSelfAngles()[attempt.selfAngle];
    result->info = result->createInfo();
    return result;
}

} // namespace zeb::indentation
