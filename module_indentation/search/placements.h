#pragma once

#include "module_indentation/search/findings.h"

namespace zeb::indentation {

/// The own transforms that the moving element gets at the placements of a grid. Peers compute the same ones.
class Placements
{
public:
    using Matrix = zeb::math::Matrix4;

    /// `pose` is the element's present transform with its origin. Whatever stands at a position is turned about
    /// `center`, the place of the element that rests: about the scene's origin, a job far away would find nothing.
    Placements(GridPointer grid, const Matrix& pose, const Vector4& center);

    std::size_t countAtPosition() const { return m_SelfTurns.size() * m_Grid->getRotations().size(); }
    /// The n-th one at a position.
    Attempt getAttempt(std::uint32_t position, std::size_t n) const;
    Matrix getTransform(const Attempt& attempt) const;
    /// Knows its place in the grid, and nothing of contacts.
    std::shared_ptr<GridJob::GridResultEntry> createResult(const Attempt& attempt) const;

private:
    const GridPointer m_Grid;
    const Matrix m_Pose;
    const Vector4 m_Center;
    std::vector<Matrix> m_SelfTurns;
};

} // namespace zeb::indentation
