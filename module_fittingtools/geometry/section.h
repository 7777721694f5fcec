#pragma once

#include "module_fittingtools/geometry/point.h"

#include <functional>

namespace zeb::fittingtools {

/// Where a plane crosses the edges of a mesh.
struct Section
{
    /// In the order of the faces. No two are equal, but the two faces of an edge may round its point differently.
    std::vector<Point> points;
    /// For each point, those of its faces that brought a new point.
    std::vector<std::vector<const zeb::scene::CFaceO*>> faces;
};

/// With the plane of all P for which normal · P = offset. A vertex on the plane counts as above it.
/// Empty once isAborted(), which any thread may ask, says so.
Section intersectPlane(const zeb::scene::CMeshO& mesh, const Point& normal, double offset,
                       const std::function<bool()>& isAborted);

} // namespace zeb::fittingtools
