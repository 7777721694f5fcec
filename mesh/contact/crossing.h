#pragma once

#include "mesh/contact/search.h"

namespace zeb::mesh::contact {

/// What makes penetrates() true, without the cost of the regions: for each body, in ascending order, the contact
/// faces that intersect a contact face of a partner. Only pairs of one of the first `movers` bodies with a later one
/// are searched; all pairs make contact faces.
std::vector<Indices> findCrossingFaces(const Arrangement& arrangement, std::size_t movers);

} // namespace zeb::mesh::contact
