#pragma once

#include "kernel/math/matrix.h"

namespace zeb::math {

/// A box as centre, size and eight corners; empty while the centre's last component is 0.
///
/// Seen from the centre, the corners lie at (+,+,+), (+,−,+), (−,−,+), (−,+,+), (−,−,−), (−,+,−),
/// (+,+,−), (+,−,−). Mapped boxes keep this order but not the directions.
class Box4
{
public:
    Box4() = default;
    Box4(const Vector4& center, const Vector4& size);

    const Vector4& getCenter() const { return m_Center; }
    const Vector4& getSize() const { return m_Size; }
    const Vector4& getVertex(unsigned i) const { return m_Vertices[i]; }
    bool isEmpty() const { return m_Center[3] == 0; }

    /// Centre and corners mapped by the matrix; the size stays as it is.
    Box4 transformed(const Matrix4& matrix) const;
    /// Scaled about the origin, the size too.
    Box4 scaled(double factor) const;

    /// Writes the box to the log.
    void dump() const;

private:
    Vector4 m_Center;
    Vector4 m_Size;
    Vector4 m_Vertices[8];
};

} // namespace zeb::math
