#pragma once

#include "kernel/math/vector4.h"

namespace zeb::math {

/// An axis-aligned box as centre, size and eight corners.
///
/// Corner i lies on the upper side of x, y, z where bit 0, 1, 2 of i is set.
class Box4
{
public:
    Box4() = default;
    Box4(const Vector4& center, const Vector4& size);

    const Vector4& getCenter() const { return m_Center; }
    const Vector4& getSize() const { return m_Size; }
    const Vector4& getVertex(unsigned i) const { return m_Vertices[i]; }

    /// Writes the box to the log.
    void dump() const;

private:
    Vector4 m_Center;
    Vector4 m_Size;
    Vector4 m_Vertices[8];
};

} // namespace zeb::math
