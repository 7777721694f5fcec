#include "mesh/contact/triangles.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <optional>

/// The test is that of T. Möller, "A Fast Triangle-Triangle Intersection Test" (1997), in its form without division and
/// without a tolerance. Where two triangles lie almost in one plane, or one has no area, that test answers from
/// rounding errors alone and may find a hit between triangles that are far apart. So a hit counts only if no plane
/// parts them.
namespace zeb::mesh::contact {
namespace {

using Three = std::array<double, 3>;

Point normalOf(const Triangle& t)
{
    return cross(t.p[1] - t.p[0], t.p[2] - t.p[0]);
}

/// How high the corners lie above a plane, times the length of its normal.
Three heights(const Triangle& t, const Point& normal, const Point& inPlane)
{
    const double offset = -dot(normal, inPlane);
    return {dot(normal, t.p[0]) + offset, dot(normal, t.p[1]) + offset, dot(normal, t.p[2]) + offset};
}

bool haveOneSign(const Three& values)
{
    return values[0] * values[1] > 0 && values[0] * values[2] > 0;
}

/// The corner that is alone on its side of the other triangle's plane; none if all lie in that plane.
std::optional<int> loneCorner(const Three& h)
{
    if (h[0] * h[1] > 0)
        return 2;
    if (h[0] * h[2] > 0)
        return 1;
    if (h[1] * h[2] > 0 || h[0] != 0)
        return 0;
    if (h[1] != 0)
        return 1;
    if (h[2] != 0)
        return 2;
    return std::nullopt;
}

/// Where a triangle passes through the other's plane: along one axis, its ends are at start + rise[i] / fall[i].
struct Passage
{
    Passage(const Triangle& t, const Three& heights, int lone, int axis)
        : start(t.p[lone][axis])
    {
        const int others[] = {lone == 0 ? 1 : 0, lone == 2 ? 1 : 2};
        for (int i = 0; i < 2; ++i) {
            rise[i] = (t.p[others[i]][axis] - start) * heights[lone];
            fall[i] = heights[lone] - heights[others[i]];
        }
    }

    double start, rise[2], fall[2];
};

/// All four ends are multiplied by all four denominators.
bool overlap(const Passage& a, const Passage& b)
{
    const double ofA = a.fall[0] * a.fall[1], ofB = b.fall[0] * b.fall[1], ofBoth = ofA * ofB;
    const auto [lowA, highA] =
        std::minmax({a.start * ofBoth + a.rise[0] * a.fall[1] * ofB, a.start * ofBoth + a.rise[1] * a.fall[0] * ofB});
    const auto [lowB, highB] =
        std::minmax({b.start * ofBoth + b.rise[0] * ofA * b.fall[1], b.start * ofBoth + b.rise[1] * ofA * b.fall[0]});
    return !(highA < lowB || highB < lowA);
}

/// Triangles of one plane, seen along the coordinate axis that is nearest to its normal.
class FlatView
{
public:
    explicit FlatView(const Point& normal)
    {
        const double x = std::abs(normal[0]), y = std::abs(normal[1]), z = std::abs(normal[2]);
        const int dropped = x > y ? (x > z ? 0 : 2) : (z > y ? 2 : 1);
        m_U = dropped == 0 ? 1 : 0;
        m_V = dropped == 2 ? 1 : 2;
    }

    bool overlap(const Triangle& a, const Triangle& b) const
    {
        for (int i = 0; i < 3; ++i) {
            for (int j = 0; j < 3; ++j) {
                if (edgesCross(a.p[i], a.p[(i + 1) % 3], b.p[j], b.p[(j + 1) % 3]))
                    return true;
            }
        }
        return contains(b, a.p[0]) || contains(a, b.p[0]);
    }

private:
    double turn(const Point& a, const Point& b) const { return a[m_V] * b[m_U] - a[m_U] * b[m_V]; }

    bool edgesCross(const Point& a0, const Point& a1, const Point& b0, const Point& b1) const
    {
        const Point a = a1 - a0, b = b0 - b1, apart = a0 - b0;
        const double whole = turn(a, b);
        const auto isWithin = [&](double part) {
            return whole > 0 ? part >= 0 && part <= whole : whole < 0 && part <= 0 && part >= whole;
        };
        return isWithin(turn(b, apart)) && isWithin(turn(apart, a));
    }

    bool contains(const Triangle& t, const Point& p) const
    {
        const auto side = [&](int i) { return turn(t.p[(i + 1) % 3] - t.p[i], p - t.p[i]); };
        return haveOneSign({side(0), side(1), side(2)});
    }

    int m_U, m_V;
};

int largestAxis(const Point& p)
{
    return int(std::max_element(p.v, p.v + 3, [](double a, double b) { return std::abs(a) < std::abs(b); }) - p.v);
}

bool seemToIntersect(const Triangle& a, const Triangle& b)
{
    const Point normalA = normalized(normalOf(a));
    const Three heightsB = heights(b, normalA, a.p[0]);
    if (haveOneSign(heightsB))
        return false;
    const Point normalB = normalOf(b);
    const Three heightsA = heights(a, normalB, b.p[0]);
    if (haveOneSign(heightsA))
        return false;
    const std::optional<int> loneA = loneCorner(heightsA), loneB = loneCorner(heightsB);
    if (!loneA || !loneB)
        return FlatView(normalA).overlap(a, b);
    const int axis = largestAxis(cross(normalA, normalB));
    return overlap({a, heightsA, *loneA, axis}, {b, heightsB, *loneB, axis});
}

bool haveBoxesApart(const Triangle& a, const Triangle& b)
{
    for (int axis = 0; axis < 3; ++axis) {
        const auto low = [&](const Triangle& t) { return std::min({t.p[0][axis], t.p[1][axis], t.p[2][axis]}); };
        const auto high = [&](const Triangle& t) { return std::max({t.p[0][axis], t.p[1][axis], t.p[2][axis]}); };
        if (high(a) < low(b) || high(b) < low(a))
            return true;
    }
    return false;
}

/// Looks for a plane between two triangles.
///
/// If they are apart, the shortest way between them joins a corner and a face, two edges, a corner and an edge, or two
/// corners, and a plane across that way parts them. All these directions are tried, so triangles without area need no
/// case of their own. A direction that rounding has spoilt does no harm: any plane that parts them is proof.
class Parting
{
public:
    /// Counts from a corner and in units of their extent, so that no product overflows.
    Parting(const Triangle& a, const Triangle& b)
    {
        const auto largest = [](const Point& p) { return std::abs(p[largestAxis(p)]); };
        double extent = DBL_MIN, coordinate = 0;
        for (const Point& p : {a.p[0], a.p[1], a.p[2], b.p[0], b.p[1], b.p[2]}) {
            extent = std::max(extent, largest(p - a.p[0]));
            coordinate = std::max(coordinate, largest(p));
        }
        for (int i = 0; i < 3; ++i) {
            m_A.p[i] = (a.p[i] - a.p[0]) / extent;
            m_B.p[i] = (b.p[i] - a.p[0]) / extent;
        }
        m_Rounding = 16 * DBL_EPSILON * (coordinate / extent);
    }

    bool exists() const
    {
        if (parts(normalOf(m_A)) || parts(normalOf(m_B)))
            return true;
        for (int i = 0; i < 3; ++i) {
            for (int j = 0; j < 3; ++j) {
                const Point edgeA = m_A.p[(i + 1) % 3] - m_A.p[i], edgeB = m_B.p[(j + 1) % 3] - m_B.p[j];
                const Point way = m_B.p[j] - m_A.p[i];
                if (parts(cross(edgeA, edgeB)) || parts(cross(edgeA, cross(edgeA, way))) ||
                    parts(cross(edgeB, cross(edgeB, way))) || parts(way))
                    return true;
            }
        }
        return false;
    }

private:
    bool parts(const Point& direction) const
    {
        const auto shadow = [&](const Triangle& t) {
            const double a = dot(direction, t.p[0]), b = dot(direction, t.p[1]), c = dot(direction, t.p[2]);
            return std::pair(std::min(std::min(a, b), c), std::max(std::max(a, b), c));
        };
        const auto [lowA, highA] = shadow(m_A);
        const auto [lowB, highB] = shadow(m_B);
        const double size = std::abs(direction[0]) + std::abs(direction[1]) + std::abs(direction[2]);
        return std::max(lowB - highA, lowA - highB) > m_Rounding * size + DBL_MIN;
    }

    Triangle m_A, m_B;
    double m_Rounding;
};

} // namespace

bool intersect(const Triangle& a, const Triangle& b)
{
    return !haveBoxesApart(a, b) && seemToIntersect(a, b) && !Parting(a, b).exists() && isFinite(a) && isFinite(b);
}

} // namespace zeb::mesh::contact
