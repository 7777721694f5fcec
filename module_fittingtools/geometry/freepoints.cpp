/*
 * Answers nearest-point queries over a shrinking set with a k-d tree that is built once and never
 * rearranged. Taking a point only clears its flag and lowers the counts on the way down to it, and
 * a search skips ranges whose count is 0. build(), search() and take() all derive a node's
 * position from its range by the same formula, so a change to one of them must be made in all
 * three.
 */
#include "module_fittingtools/geometry/freepoints.h"

#include <algorithm>
#include <limits>

namespace zeb::fittingtools {

// The best point so far. The huge starting distance keeps a search from passing over a half before
// it has found a point.
struct FreePoints::Nearest
{
    std::optional<std::size_t> number;
    double distance = std::numeric_limits<double>::max();
};

FreePoints::FreePoints(const std::vector<Point>& points)
    : m_Places(points.size())
{
    m_Nodes.reserve(points.size());
    for (const Point& point : points)
        m_Nodes.push_back({point, m_Nodes.size()});
    build(0, m_Nodes.size());
}

/// Splits across the longest side, since sections are flat and often straight.
void FreePoints::build(std::size_t begin, std::size_t end)
{
    if (begin == end)
        return;
    vcg::Box3<double> box;
    for (std::size_t i = begin; i < end; ++i)
        box.add(m_Nodes[i].point);
    const Point size = box.max - box.min;
    const int axis = int(std::max_element(size.v, size.v + 3) - size.v);

    // For the range 0 to 5, the end excluded, the node is 2 and the halves are 0 to 2 and 3 to 5.
    // A range of one point has two empty halves, which end the recursion.
    const std::size_t middle = (begin + end) / 2;
    std::nth_element(m_Nodes.begin() + begin, m_Nodes.begin() + middle, m_Nodes.begin() + end,
                     [axis](const Node& a, const Node& b) { return a.point[axis] < b.point[axis]; });
    Node& node = m_Nodes[middle];
    node.axis = axis;
    node.freeInRange = end - begin;
    // Final at this point, since the recursion reorders only the two halves beside the node.
    m_Places[node.number] = middle;
    build(begin, middle);
    build(middle + 1, end);
}

std::optional<std::size_t> FreePoints::findNearest(const Point& place) const
{
    Nearest nearest;
    search(0, m_Nodes.size(), place, nearest);
    return nearest.number;
}

void FreePoints::search(std::size_t begin, std::size_t end, const Point& place, Nearest& nearest) const
{
    const std::size_t middle = (begin + end) / 2;
    if (begin == end || m_Nodes[middle].freeInRange == 0)
        return;
    const Node& node = m_Nodes[middle];
    if (node.isFree) {
        const double distance = length(node.point - place);
        if (distance < nearest.distance || (distance == nearest.distance && node.number < nearest.number))
            nearest = {node.number, distance};
    }

    // The signed distance to the node's splitting plane. With the place at 4 and the node at 6 it
    // is -2: the lower half is searched first, and the upper one only if the best distance is
    // still 2 or more.
    const double beyond = place[node.axis] - node.point[node.axis];
    const auto searchHalf = [&](bool isLower) {
        isLower ? search(begin, middle, place, nearest) : search(middle + 1, end, place, nearest);
    };
    searchHalf(beyond < 0);
    // Also at the same distance: an earlier point may lie there.
    if (std::abs(beyond) <= nearest.distance)
        searchHalf(beyond >= 0);
}

// Each count on the path includes this point, so each drops by one. Taking a point twice would
// spoil the counts, and searches would then miss free points.
void FreePoints::take(std::size_t number)
{
    const std::size_t place = m_Places[number];
    m_Nodes[place].isFree = false;
    for (std::size_t begin = 0, end = m_Nodes.size();;) {
        const std::size_t middle = (begin + end) / 2;
        --m_Nodes[middle].freeInRange;
        if (place == middle)
            return;
        if (place < middle)
            end = middle;
        else
            begin = middle + 1;
    }
}

std::size_t FreePoints::countTaken() const
{
    // The middle node of the whole array is the root, whose count covers all points.
    return m_Nodes.empty() ? 0 : m_Nodes.size() - m_Nodes[m_Nodes.size() / 2].freeInRange;
}

} // namespace zeb::fittingtools
