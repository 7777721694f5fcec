#include "mesh/plypolygon.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace zeb::mesh::ply {

namespace {

using Point = vcg::Point3<double>;

/// The time may grow with the cube of their number. Larger polygons are not cut, or a file could keep us for hours.
constexpr std::size_t MostCorners = 1000;
/// Of the polygon's area. Smaller overlaps come from the rounding of the corners.
constexpr double Rounding = 1e-6;

struct Flat
{
    double x, y;
};

/// Twice the area, positive when the corners go anticlockwise.
double areaOf(const Flat& a, const Flat& b, const Flat& c)
{
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

bool isSame(const Flat& a, const Flat& b)
{
    return a.x == b.x && a.y == b.y;
}

/// As seen from the side from which the polygon goes anticlockwise, along the axis that is nearest to its normal.
std::vector<Flat> flatten(const std::vector<Point>& corners, const Point& normal)
{
    int axis = 0;
    for (const int other : {1, 2})
        if (std::abs(normal[other]) > std::abs(normal[axis]))
            axis = other;
    const int right = (axis + 1) % 3, up = (axis + 2) % 3;
    const double side = normal[axis] < 0 ? -1 : 1;
    std::vector<Flat> flat;
    flat.reserve(corners.size());
    for (const Point& corner : corners)
        flat.push_back({side * (corner[right] - corners[0][right]), corner[up] - corners[0][up]});
    return flat;
}

/// Cuts off one corner after the other whose triangle holds none of the rest.
class EarClipping
{
public:
    explicit EarClipping(const std::vector<Flat>& corners)
        : m_Corners(corners)
        , m_Left(corners.size())
    {
        std::iota(m_Left.begin(), m_Left.end(), 0);
    }

    std::vector<Cut> run()
    {
        std::vector<Cut> cuts;
        std::size_t place = 0;
        for (std::size_t refused = 0; m_Left.size() > 3;) {
            if (refused == 2 * m_Left.size())
                return {};
            // Corners in the middle of a straight side give triangles without an area, so they wait for a second round.
            const bool mayBeFlat = refused >= m_Left.size();
            place %= m_Left.size();
            const Cut cut = getCut(place);
            if (!isEar(cut) && !(mayBeFlat && getArea(cut) == 0)) {
                ++refused;
                ++place;
                continue;
            }
            cuts.push_back(cut);
            m_Left.erase(m_Left.begin() + std::ptrdiff_t(place));
            refused = 0;
        }
        cuts.push_back(getCut(1));
        return cuts;
    }

private:
    Cut getCut(std::size_t place) const
    {
        const std::size_t count = m_Left.size();
        return {m_Left[(place + count - 1) % count], m_Left[place], m_Left[(place + 1) % count]};
    }

    double getArea(const Cut& cut) const { return areaOf(m_Corners[cut[0]], m_Corners[cut[1]], m_Corners[cut[2]]); }

    bool isEar(const Cut& cut) const
    {
        const Flat &a = m_Corners[cut[0]], &b = m_Corners[cut[1]], &c = m_Corners[cut[2]];
        return getArea(cut) > 0 && std::none_of(m_Left.begin(), m_Left.end(), [&](std::uint32_t i) {
                   const Flat& other = m_Corners[i];
                   return !isSame(other, a) && !isSame(other, b) && !isSame(other, c) && areaOf(a, b, other) >= 0 &&
                          areaOf(b, c, other) >= 0 && areaOf(c, a, other) >= 0;
               });
    }

    const std::vector<Flat>& m_Corners;
    std::vector<std::uint32_t> m_Left;
};

} // namespace

std::vector<Cut> cutPolygon(const std::vector<Point>& corners)
{
    const auto getNormal = [&corners](std::size_t last) {
        return cross(corners[last - 1] - corners[0], corners[last] - corners[0]);
    };
    Point normal;
    for (std::size_t last = 2; last < corners.size(); ++last)
        normal = normal + getNormal(last);
    bool isCovered = true;
    for (std::size_t last = 2; last < corners.size() && isCovered; ++last)
        isCovered = dot(getNormal(last), normal) >= -Rounding * dot(normal, normal);
    if (isCovered || corners.size() > MostCorners)
        return {};
    return EarClipping(flatten(corners, normal)).run();
}

} // namespace zeb::mesh::ply
