/*
 * Finds for each vertex of one surface the nearest vertex of another within a distance, by a k-d
 * tree built once for each surface. countNear carries the vertices into the other surface's frame,
 * so that its tree serves for each placement without being rebuilt. Blocks of vertices are worked
 * on in parallel; they only read the other tree and add to one shared count.
 */
#include "bench/yardsticks.h"
#include "mesh/parallel.h"

#include <nanoflann.hpp>

namespace zeb::bench {
namespace {

constexpr std::size_t LeafSize = 16;
constexpr std::size_t BlockSize = 512;

struct Cloud
{
    const std::vector<Point>& points;

    std::size_t kdtree_get_point_count() const { return points.size(); }
    double kdtree_get_pt(std::size_t i, std::size_t axis) const { return points[i][int(axis)]; }
    template <class Box>
    bool kdtree_get_bbox(Box&) const
    {
        // False makes nanoflann work out the box itself, which nearestDistance reads as root_bbox.
        return false;
    }
};

using Tree = nanoflann::KDTreeSingleIndexAdaptor<nanoflann::L2_Simple_Adaptor<double, Cloud>, Cloud, 3>;

Matrix inverseOfRigid(const Matrix& matrix)
{
    // A rotation's inverse is its transpose: i = 5 sets row 1, column 2 from row 2, column 1. The
    // shift is undone before the turn.
    Matrix turn;
    for (int i = 0; i < 9; ++i)
        turn.m[i / 3][i % 3] = matrix.m[i % 3][i / 3];
    return mesh::shapes::product(turn, Matrix::translation(-Point(matrix.m[0][3], matrix.m[1][3], matrix.m[2][3])));
}

/// Infinite unless the nearest point is within the distance.
double nearestDistance(const Tree& tree, const Point& p, double distance)
{
    for (int i = 0; i < 3; ++i) {
        if (p[i] < tree.root_bbox[i].low - distance || p[i] > tree.root_bbox[i].high + distance)
            return INFINITY;
    }
    std::uint32_t index;
    double squared;
    nanoflann::KNNResultSet<double, std::uint32_t> result(1);
    result.init(&index, &squared);
    // The result set keeps its limit in squared, so this must follow init, which would overwrite
    // it. A distance of 0.6 admits squares below 0.36.
    squared = distance * distance;
    tree.findNeighbors(result, p.v, {});
    return result.size() > 0 ? std::sqrt(squared) : INFINITY;
}

} // namespace

struct Nanoflann::Data
{
    // Comes before tree, whose initialiser uses it. It refers to the surface's points, so the
    // surface has to outlive this.
    Cloud cloud;
    Tree tree{3, cloud, {LeafSize}};
    std::vector<double> distances = {};
};

Nanoflann::Nanoflann(const Surface& surface)
    : mp_Data(new Data{{surface.points}})
{
}

Nanoflann::~Nanoflann() = default;

std::size_t Nanoflann::countNear(const Matrix& matrix, const Nanoflann& other, const Matrix& otherMatrix,
                                 double distance)
{
    const Matrix carry = mesh::shapes::product(inverseOfRigid(otherMatrix), matrix);
    const std::vector<Point>& points = mp_Data->cloud.points;
    std::vector<double>& distances = mp_Data->distances;
    distances.resize(points.size());
    std::atomic<std::size_t> count{0};
    const auto inBlock = [&](std::size_t begin, std::size_t end, std::size_t) {
        const auto along = [&](int i, const Point& p) {
            return carry.m[i][0] * p[0] + carry.m[i][1] * p[1] + carry.m[i][2] * p[2] + carry.m[i][3];
        };
        std::size_t found = 0;
        for (std::size_t i = begin; i < end; ++i) {
            const Point carried(along(0, points[i]), along(1, points[i]), along(2, points[i]));
            distances[i] = nearestDistance(other.mp_Data->tree, carried, distance);
            found += distances[i] < distance;
        }
        count += found;
    };
    mesh::parallel::forBlocks(points.size(), inBlock, BlockSize);
    return count;
}

} // namespace zeb::bench
