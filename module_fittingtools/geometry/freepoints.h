#pragma once

#include "module_fittingtools/geometry/point.h"

#include <optional>

namespace zeb::fittingtools {

/// Finds the nearest of a list of points that are taken one after the other. Points go by their numbers in the list.
///
/// A k-d tree in an array: the middle of a range is its node, and the two halves are its subtrees. Each node counts
/// the free points of its range, so that a search passes over what is used up. It gives what a look at every point
/// gives, ties included.
class FreePoints
{
public:
    /// All are free at first.
    explicit FreePoints(const std::vector<Point>& points);

    /// Of equally near points the first in the list; nothing when all are taken.
    std::optional<std::size_t> findNearest(const Point& place) const;
    /// A free point.
    void take(std::size_t number);
    std::size_t countTaken() const;

private:
    struct Node
    {
        Point point;
        std::size_t number;
        int axis = 0;
        bool isFree = true;
        std::size_t freeInRange = 0;
    };
    struct Nearest;

    void build(std::size_t begin, std::size_t end);
    void search(std::size_t begin, std::size_t end, const Point& place, Nearest& nearest) const;

    std::vector<Node> m_Nodes;
    /// For each number its node.
    std::vector<std::size_t> m_Places;
};

} // namespace zeb::fittingtools
