#pragma once

#include "mesh/contact/placing.h"

namespace zeb::mesh::contact {

/// Whether two triangles have a point in common; touching counts. Triangles whose boxes are apart never have, nor do
/// those that a plane parts by more than rounding. Only a case that rounding decides can depend on their order.
bool intersect(const Triangle& a, const Triangle& b);

using Triangles = std::vector<Triangle>;

/// Whether intersect() holds for any triangle of the first list with any of the second. Stops at the first hit.
bool anyIntersect(const Triangles& first, const Triangles& second);

/// Places in two lists, ascending.
struct Intersecting
{
    Indices first, second;
};

/// The triangles of each list that intersect one of the other.
Intersecting findIntersecting(const Triangles& first, const Triangles& second);

} // namespace zeb::mesh::contact
