#pragma once

#include "mesh/types.h"

#include <cmath>
#include <optional>
#include <vector>

namespace zeb::mesh {

inline bool isFinite(const vcg::Point3<double>& p)
{
    return std::isfinite(p[0]) && std::isfinite(p[1]) && std::isfinite(p[2]);
}

struct PlaneFit
{
    vcg::Point3<double> base, normal;
};

/// The plane with the smallest squared distances to the points. For points listed counter-clockwise as seen from
/// above, the normal points down. No result for fewer than three points or for points on one line.
std::optional<PlaneFit> fitPlane(const std::vector<vcg::Point3<double>>& points);

/// Where the ray that starts at `origin` and runs through `second` meets the triangle; t is 1 at `second`.
/// Without a hit the results are undefined.
bool rayTriangle(const vcg::Line3<double>& ray, const vcg::Point3<double> corners[3], vcg::Point3<double>& hit,
                 double& t);

/// The first live face that the ray meets when `placement` is applied to the mesh; of equally near ones the one
/// with the lowest index. Without a hit the results stay as they are.
bool nearestHit(const scene::CMeshO& mesh, const vcg::Matrix44<double>& placement, const vcg::Line3<double>& ray,
                const scene::CFaceO*& face, vcg::Point3<double>& hit, double& t);

} // namespace zeb::mesh
