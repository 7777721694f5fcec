#pragma once

#include "mesh/types.h"

#include <boost/container/flat_map.hpp>
#include <boost/container/flat_set.hpp>

/// Parts of one mesh, as sorted vectors in the order of the mesh's indices. Inserting one by one is slow
/// unless it goes in that order; ready vectors are taken over by adopt_sequence(ordered_unique_range, …).
namespace zeb::collision {

using FaceSet = boost::container::flat_set<const zeb::scene::CFaceO*>;
using VertexSet = boost::container::flat_set<const zeb::scene::CVertexO*>;
/// For a vertex in contact, how far the nearest vertex of the other side is, in scene units.
using DistanceField = boost::container::flat_map<const zeb::scene::CVertexO*, double>;

/// Connected contact faces, with the distances of those of their corners that have one.
struct Region
{
    FaceSet faces;
    DistanceField distances;
};

} // namespace zeb::collision
