#pragma once

#include "mesh/types.h"

#include <boost/container/flat_map.hpp>
#include <boost/container/flat_set.hpp>

#include <algorithm>

/// Parts of one mesh, as sorted vectors in the order of the mesh's indices. Inserting one by one is slow
/// unless it goes in that order; ready vectors are taken over by adopt_sequence(ordered_unique_range, …).
namespace zeb::collision {

using FaceSet = boost::container::flat_set<const zeb::scene::CFaceO*>;
using VertexSet = boost::container::flat_set<const zeb::scene::CVertexO*>;
/// For a vertex in contact, how far the nearest vertex of the other side is, in scene units.
using DistanceField = boost::container::flat_map<const zeb::scene::CVertexO*, double>;

/// A set or field of entries in any order. Of several with one key, the first stays.
template <class Sorted>
Sorted toSet(typename Sorted::sequence_type entries)
{
    Sorted sorted;
    const auto isLess = sorted.value_comp();
    const auto isNotLess = [&isLess](const auto& a, const auto& b) { return !isLess(a, b); };
    if (!std::is_sorted(entries.begin(), entries.end(), isLess))
        std::stable_sort(entries.begin(), entries.end(), isLess);
    entries.erase(std::unique(entries.begin(), entries.end(), isNotLess), entries.end());
    sorted.adopt_sequence(boost::container::ordered_unique_range, std::move(entries));
    return sorted;
}

/// Connected contact faces, with the distances of those of their corners that have one.
struct Region
{
    FaceSet faces;
    DistanceField distances;
};

} // namespace zeb::collision
