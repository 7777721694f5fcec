#pragma once

#include "mesh/types.h"

#include <algorithm>
#include <optional>

namespace zeb::mesh {

/// A weighted sum of squared distances to planes, as a function of the place p: p·Mp + 2 s·p + h.
///
/// Places count from a point of the owner's choice near those planes. So the numbers stay small, and as exact as the
/// shape needs them, wherever the mesh lies.
class Quadric
{
public:
    using Point = vcg::Point3<double>;

    /// The plane goes through the origin; its normal has length 1.
    void addPlane(const Point& normal, double weight)
    {
        const Point n = normal * weight;
        m_Diagonal += Point(n[0] * normal[0], n[1] * normal[1], n[2] * normal[2]);
        m_Mixed += Point(n[1] * normal[2], n[2] * normal[0], n[0] * normal[1]);
    }

    /// The same function, with places that count from `origin`.
    Quadric seenFrom(const Point& origin) const
    {
        const Point change = product(origin);
        Quadric result(*this);
        result.m_Slope += change;
        result.m_Height += dot(origin, m_Slope + result.m_Slope);
        return result;
    }

    friend Quadric operator+(const Quadric& a, const Quadric& b)
    {
        Quadric sum;
        sum.m_Diagonal = a.m_Diagonal + b.m_Diagonal;
        sum.m_Mixed = a.m_Mixed + b.m_Mixed;
        sum.m_Slope = a.m_Slope + b.m_Slope;
        sum.m_Height = a.m_Height + b.m_Height;
        return sum;
    }

    double at(const Point& place) const
    {
        const double sum = dot(place, product(place) + m_Slope + m_Slope) + m_Height;
        return sum < 0 ? 0 : sum; // rounding may carry it below 0; NaN stays
    }

    /// Where the sum is smallest. None when that is a line or a plane, as far as rounding lets one tell.
    std::optional<Point> lowest() const
    {
        constexpr double Rounding = 1e-12;
        const Point x(m_Diagonal[0], m_Mixed[2], m_Mixed[1]);
        const Point y(m_Mixed[2], m_Diagonal[1], m_Mixed[0]);
        const Point z(m_Mixed[1], m_Mixed[0], m_Diagonal[2]);
        const Point yz = cross(y, z);
        const double determinant = dot(x, yz);
        const double size = m_Diagonal[0] + m_Diagonal[1] + m_Diagonal[2];
        if (!(determinant > Rounding * size * size * size))
            return {};
        return (yz * m_Slope[0] + cross(z, x) * m_Slope[1] + cross(x, y) * m_Slope[2]) / -determinant;
    }

private:
    Point product(const Point& p) const
    {
        return {m_Diagonal[0] * p[0] + m_Mixed[2] * p[1] + m_Mixed[1] * p[2],
                m_Mixed[2] * p[0] + m_Diagonal[1] * p[1] + m_Mixed[0] * p[2],
                m_Mixed[1] * p[0] + m_Mixed[0] * p[1] + m_Diagonal[2] * p[2]};
    }

    Point m_Diagonal, m_Mixed; // of the symmetric matrix M: xx yy zz, and yz zx xy
    Point m_Slope;
    double m_Height = 0;
};

} // namespace zeb::mesh
