#pragma once

#include "kernel/exception.h"
#include "kernel/log/logger.h"
#include "kernel/math/vector4.h"

#include <QString>

#include <utility>

namespace zeb::math {

/// R rows and C columns, all zeros at first. Element (r, c) is stored at c · R + r, the order that
/// OpenGL takes as it is. Points are columns, so a translation stands in the last one.
template <class T, unsigned R, unsigned C>
class Matrix
{
public:
    constexpr Matrix() = default;

    static Matrix createIdentity()
    {
        static_assert(R == C, "only square matrices have an identity");
        Matrix result;
        for (unsigned i = 0; i < R; ++i)
            result(i, i) = T(1);
        return result;
    }

    static Matrix createTranslation(T x, T y, T z)
    {
        static_assert(R == 4 && C == 4, "only 4 × 4 matrices translate");
        Matrix result = createIdentity();
        result(0, 3) = x;
        result(1, 3) = y;
        result(2, 3) = z;
        return result;
    }

    static Matrix createScaling(T factor)
    {
        static_assert(R == 4 && C == 4, "only 4 × 4 matrices scale");
        Matrix result = createIdentity();
        for (unsigned i = 0; i < 3; ++i)
            result(i, i) = factor;
        return result;
    }

    /// Turns by -angle (radians) in the right-handed sense: +90° about z brings x to -y. The axis
    /// is not normalised. Stored macros rely on this sense, and so does Quaternion.
    static Matrix createRotation(const Vector<T, 4>& axis, T angle);
    /// The transpose of the textbook matrix for points as columns.
    static Matrix createFromQuaternion(T x, T y, T z, T w);

    T& operator()(unsigned row, unsigned column) { return m_Values[column * R + row]; }
    const T& operator()(unsigned row, unsigned column) const { return m_Values[column * R + row]; }
    /// In the order of storage.
    T& operator[](unsigned i) { return m_Values[i]; }
    const T& operator[](unsigned i) const { return m_Values[i]; }
    T* data() { return m_Values; }
    const T* data() const { return m_Values; }

    bool operator==(const Matrix& other) const { return std::equal(m_Values, m_Values + R * C, other.m_Values); }
    bool operator!=(const Matrix& other) const { return !(*this == other); }

    template <unsigned K>
    Matrix<T, R, K> operator*(const Matrix<T, C, K>& other) const
    {
        Matrix<T, R, K> result;
        for (unsigned c = 0; c < K; ++c)
            for (unsigned r = 0; r < R; ++r) {
                T sum = 0;
                for (unsigned k = 0; k < C; ++k)
                    sum += (*this)(r, k) * other(k, c);
                result(r, c) = sum;
            }
        return result;
    }

    /// Components below Epsilon become exactly 0.
    Vector<T, R> operator*(const Vector<T, C>& vector) const
    {
        Vector<T, R> result;
        for (unsigned r = 0; r < R; ++r) {
            T sum = 0;
            for (unsigned k = 0; k < C; ++k)
                sum += (*this)(r, k) * vector[k];
            result[r] = Vector<T, R>::clean(sum);
        }
        return result;
    }

    /// Throws for a singular matrix; only an exact zero pivot counts as one.
    Matrix getInverse() const;

    /// Writes the matrix to the log.
    void dump(const QString& title = QString()) const;

private:
    T m_Values[R * C] = {};
};

template <class T, unsigned R, unsigned C>
Matrix<T, R, C> Matrix<T, R, C>::createRotation(const Vector<T, 4>& axis, T angle)
{
    const T sine = std::sin(angle / 2);
    return createFromQuaternion(axis[0] * sine, axis[1] * sine, axis[2] * sine, std::cos(angle / 2));
}

template <class T, unsigned R, unsigned C>
Matrix<T, R, C> Matrix<T, R, C>::createFromQuaternion(T x, T y, T z, T w)
{
    const T n = x * x + y * y + z * z + w * w;
    const T s = n > 0 ? 2 / n : T(0);

    Matrix m = createIdentity();
    m(0, 0) = 1 - s * (y * y + z * z);
    m(1, 1) = 1 - s * (x * x + z * z);
    m(2, 2) = 1 - s * (x * x + y * y);
    m(0, 1) = s * (x * y + w * z);
    m(1, 0) = s * (x * y - w * z);
    m(0, 2) = s * (x * z - w * y);
    m(2, 0) = s * (x * z + w * y);
    m(1, 2) = s * (y * z + w * x);
    m(2, 1) = s * (y * z - w * x);
    return m;
}

/// Gauss-Jordan elimination in place with full pivoting. Among equal magnitudes the last one met
/// is the pivot, which fixes the bits of the result.
template <class T, unsigned R, unsigned C>
Matrix<T, R, C> Matrix<T, R, C>::getInverse() const
{
    static_assert(R == C, "only square matrices have an inverse");
    if (*this == createIdentity())
        return *this;

    Matrix a = *this;
    unsigned used[R] = {}, pivotRows[R] = {}, pivotColumns[R] = {};
    for (unsigned step = 0; step < R; ++step) {
        T best = 0;
        unsigned row = 0, column = 0;
        for (unsigned j = 0; j < R; ++j) {
            if (used[j] == 1)
                continue;
            for (unsigned k = 0; k < R; ++k)
                if (used[k] == 0 && std::abs(a(j, k)) >= best) {
                    best = std::abs(a(j, k));
                    row = j;
                    column = k;
                }
        }
        ++used[column];
        if (row != column)
            for (unsigned k = 0; k < R; ++k)
                std::swap(a(row, k), a(column, k));
        pivotRows[step] = row;
        pivotColumns[step] = column;

        const T pivot = a(column, column);
        if (pivot == T(0))
            throw zeb::Exception("Can't build inverse, because it's a singular matrix!");
        const T reciprocal = 1 / pivot;
        a(column, column) = 1;
        for (unsigned k = 0; k < R; ++k)
            a(column, k) *= reciprocal;
        for (unsigned l = 0; l < R; ++l) {
            if (l == column)
                continue;
            const T factor = a(l, column);
            a(l, column) = 0;
            for (unsigned k = 0; k < R; ++k)
                a(l, k) -= a(column, k) * factor;
        }
    }
    for (unsigned step = R; step-- > 0;)
        if (pivotRows[step] != pivotColumns[step])
            for (unsigned k = 0; k < R; ++k)
                std::swap(a(k, pivotRows[step]), a(k, pivotColumns[step]));
    return a;
}

template <class T, unsigned R, unsigned C>
void Matrix<T, R, C>::dump(const QString& title) const
{
    if (!title.isEmpty())
        zeb::log::Logger::log(4000, "%s", title.toLocal8Bit().constData());
    for (unsigned r = 0; r < R; ++r) {
        QString line = QString("%1 %2 : |\t").arg(reinterpret_cast<quintptr>(this), 0, 16).arg(r);
        for (unsigned c = 0; c < C; ++c)
            line += QString("%1\t").arg((*this)(r, c));
        line += "|";
        zeb::log::Logger::log(4000, "%s", line.toLocal8Bit().constData());
    }
}

using Matrix4 = Matrix<double, 4, 4>;

} // namespace zeb::math
