#pragma once

#include "kernel/math/matrix.h"

namespace zeb::math {

/// A rotation as x, y, z and the scalar part w, in the sense of Matrix::createRotation.
template <class T>
class Quaternion
{
public:
    constexpr Quaternion() = default;
    constexpr Quaternion(T x, T y, T z, T w)
        : m_Values{x, y, z, w}
    {
    }

    /// The turn of the upper left 3 × 3 part, by its largest component; ties go to w, x, y, z in this order.
    explicit Quaternion(const Matrix<T, 4, 4>& m)
    {
        const T d0 = m(0, 0), d1 = m(1, 1), d2 = m(2, 2);
        const T tx = 1 + d0 - d1 - d2, ty = 1 - d0 + d1 - d2, tz = 1 - d0 - d1 + d2, tw = 1 + d0 + d1 + d2;
        const T big = std::max(tz, std::max(ty, std::max(tx, tw)));
        const T s = std::sqrt(4 * big);
        if (big == tw)
            *this = {(m(1, 2) - m(2, 1)) / s, (m(2, 0) - m(0, 2)) / s, (m(0, 1) - m(1, 0)) / s, T(0.25) * s};
        else if (big == tx)
            *this = {T(0.25) * s, (m(0, 1) + m(1, 0)) / s, (m(0, 2) + m(2, 0)) / s, (m(1, 2) - m(2, 1)) / s};
        else if (big == ty)
            *this = {(m(0, 1) + m(1, 0)) / s, T(0.25) * s, (m(1, 2) + m(2, 1)) / s, (m(2, 0) - m(0, 2)) / s};
        else
            *this = {(m(0, 2) + m(2, 0)) / s, (m(1, 2) + m(2, 1)) / s, T(0.25) * s, (m(0, 1) - m(1, 0)) / s};
    }

    T x() const { return m_Values[0]; }
    T y() const { return m_Values[1]; }
    T z() const { return m_Values[2]; }
    T w() const { return m_Values[3]; }
    T operator[](unsigned i) const { return m_Values[i]; }

    Quaternion operator*(const Quaternion& q) const
    {
        return {w() * q.x() + x() * q.w() + y() * q.z() - z() * q.y(),
                w() * q.y() - x() * q.z() + y() * q.w() + z() * q.x(),
                w() * q.z() + x() * q.y() - y() * q.x() + z() * q.w(),
                w() * q.w() - x() * q.x() - y() * q.y() - z() * q.z()};
    }

    /// The exact counterpart of the constructor above.
    Matrix<T, 4, 4> getMatrix() const { return Matrix<T, 4, 4>::createFromQuaternion(x(), y(), z(), w()); }

private:
    T m_Values[4] = {};
};

} // namespace zeb::math
