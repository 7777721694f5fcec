#pragma once

#include "kernel/exception.h"
#include "kernel/math/numerictraits.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace zeb::math {

/// N numbers, zeros at first. Of four, the last is 1 for points and 0 for directions.
///
/// Sums, differences, quotients and dot products set components below Epsilon to exactly 0;
/// cross products and normalisation do not.
template <class T, unsigned N>
class Vector
{
public:
    constexpr Vector() = default;
    constexpr Vector(T x, T y, T z)
        : m_Values{x, y, z}
    {
        static_assert(N == 3, "a vector of three");
    }
    constexpr Vector(T x, T y, T z, T w)
        : m_Values{x, y, z, w}
    {
        static_assert(N == 4, "a vector of four");
    }
    /// A point.
    template <unsigned M, class = std::enable_if_t<M == 3 && N == 4>>
    explicit constexpr Vector(const Vector<T, M>& point)
        : m_Values{point[0], point[1], point[2], NumericTraits<T>::One}
    {
    }

    constexpr T& operator[](unsigned i) { return m_Values[i]; }
    constexpr const T& operator[](unsigned i) const { return m_Values[i]; }
    T* data() { return m_Values; }
    const T* data() const { return m_Values; }

    Vector operator+(const Vector& other) const
    {
        return make([&](unsigned i) { return m_Values[i] + other[i]; });
    }
    Vector operator-(const Vector& other) const
    {
        return make([&](unsigned i) { return m_Values[i] - other[i]; });
    }
    Vector operator/(T divisor) const
    {
        return make([&](unsigned i) { return m_Values[i] / divisor; });
    }
    Vector operator*(T factor) const
    {
        Vector result;
        for (unsigned i = 0; i < N; ++i)
            result[i] = m_Values[i] * factor;
        return result;
    }
    Vector operator-() const { return *this * T(-1); }
    Vector& operator+=(const Vector& other) { return *this = *this + other; }
    Vector& operator-=(const Vector& other) { return *this = *this - other; }

    bool operator==(const Vector& other) const { return std::equal(m_Values, m_Values + N, other.m_Values); }
    bool operator!=(const Vector& other) const { return !(*this == other); }

    /// Over all components, the fourth included.
    T dot(const Vector& other) const
    {
        T sum = 0;
        for (unsigned i = 0; i < N; ++i)
            sum += m_Values[i] * other[i];
        return clean(sum);
    }

    /// The cross product of the first three components; a fourth becomes 0.
    Vector cross(const Vector& other) const
    {
        Vector result;
        result[0] = m_Values[1] * other[2] - m_Values[2] * other[1];
        result[1] = m_Values[2] * other[0] - m_Values[0] * other[2];
        result[2] = m_Values[0] * other[1] - m_Values[1] * other[0];
        return result;
    }

    /// Over all components.
    T length() const
    {
        T sum = 0;
        for (const T value : m_Values)
            sum += value * value;
        return std::sqrt(sum);
    }

    /// The same direction with length 1; a vector without length stays as it is.
    Vector normalized() const
    {
        const T l = length();
        if (l == 0)
            return *this;
        Vector result;
        for (unsigned i = 0; i < N; ++i)
            result[i] = m_Values[i] / l;
        return result;
    }

    /// Divides by the last component, so that it becomes 1; throws when it is 0.
    void homogenize()
    {
        static_assert(N == 4, "only vectors of four are homogeneous");
        if (m_Values[3] == NumericTraits<T>::Zero)
            throw zeb::Exception("Vector cannot homogenized, because last element is zero.");
        if (m_Values[3] != NumericTraits<T>::One)
            *this = *this / m_Values[3];
    }

    /// 0 for a magnitude below Epsilon.
    static T clean(T value) { return std::abs(value) < NumericTraits<T>::Epsilon ? T(0) : value; }

private:
    template <class F>
    static Vector make(F component)
    {
        Vector result;
        for (unsigned i = 0; i < N; ++i)
            result[i] = clean(component(i));
        return result;
    }

    T m_Values[N] = {};
};

/// In radians; -1 when a length is 0.
template <class T>
T getAngle(const Vector<T, 3>& a, const Vector<T, 3>& b)
{
    const T lengths = a.length() * b.length();
    if (lengths == 0)
        return T(-1);
    // Not dot(), which takes the product of two short vectors for 0.
    const T product = a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
    // Rounding may carry the quotient of parallel vectors beyond 1.
    return std::acos(std::clamp(product / lengths, T(-1), T(1)));
}

using Vector3 = Vector<double, 3>;
using Vector4 = Vector<double, 4>;

} // namespace zeb::math
