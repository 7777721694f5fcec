#pragma once

#include "module_fittingtools/geometry/point.h"

#include <set>

namespace zeb::fittingtools {

struct MeanPlane
{
    /// Its length means nothing, but is 0 where the normals of the faces cancel.
    Point normal;
    Point base;
    /// The faces, projected onto the plane.
    Triangles area;
};

/// The plane through the mean of the faces' barycentres, with the mean of their stored normals: no least-squares
/// fit, and large and small faces count alike. There must be a face.
MeanPlane fitMeanPlane(const std::set<const zeb::scene::CFaceO*>& faces);

} // namespace zeb::fittingtools
