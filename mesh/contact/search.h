#pragma once

#include "mesh/contact/regions.h"
#include "mesh/contact/shape.h"

namespace zeb::mesh::contact {

/// A mesh at a place in the scene. Any finite matrix will do; a rotation with one scale and a shift is fastest.
struct Body
{
    const Shape* shape;
    Matrix matrix;
};

/// Two different bodies that are tested against each other, by their places in the list. The mover comes first.
struct Pair
{
    std::size_t first, second;
};

/// A question to the search. For many placements, keep it and change its matrices.
///
/// A live vertex is in contact when, both placed by place(), it is strictly nearer than the distance to a live vertex
/// of a body that its own is paired with. All live faces around it are contact faces. There is no contact at a
/// distance that is not above 0, at a position that is not finite, or with a matrix that is not.
struct Arrangement
{
    std::vector<Body> bodies;
    std::vector<Pair> pairs;
    double distance = 0;
};

/// For each body, the connected regions of its contact faces.
std::vector<Regions> findRegions(const Arrangement& arrangement, Adjacency adjacency);

/// Whether, in any pair, a vertex of the first body's Sample is in contact with any vertex of the second.
bool sampleTouches(const Arrangement& arrangement, int percent);

/// The verdict on a placement: whether, in any pair, a contact face of the first body intersects a contact face of
/// the second. With whom the faces are in contact does not matter. Much cheaper than finding the regions.
bool penetrates(const Arrangement& arrangement);

/// What makes penetrates() true, without the cost of the regions: for each body, in ascending order, the contact
/// faces that intersect a contact face of a partner. Only pairs of one of the first `movers` bodies with a later one
/// are searched; all pairs make contact faces.
std::vector<Indices> findCrossingFaces(const Arrangement& arrangement, std::size_t movers);

} // namespace zeb::mesh::contact
