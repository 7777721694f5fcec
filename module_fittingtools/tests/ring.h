#pragma once

#include "mesh/operations.h"
#include "mesh/tests/shapes.h"

namespace zeb::mesh::shapes {

/// A tube of radius 10 round a circle of radius 30 in the plane z = 0, with 2 * along * around faces and adjacency.
inline scene::CMeshO ring(int along, int around)
{
    std::vector<Point> points;
    std::vector<Triangle> triangles;
    const auto at = [&](int i, int j) { return i % along * around + j % around; };
    for (int i = 0; i < along; ++i)
        for (int j = 0; j < around; ++j) {
            const double u = 2 * M_PI * i / along, v = 2 * M_PI * j / around;
            const double radius = 30 + 10 * std::cos(v);
            points.push_back({radius * std::cos(u), radius * std::sin(u), 10 * std::sin(v)});
            triangles.push_back({at(i, j), at(i + 1, j), at(i, j + 1)});
            triangles.push_back({at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)});
        }
    scene::CMeshO result = mesh(points, triangles);
    updateAdjacency(result, scene::CMeshO::FaceFace);
    return result;
}

} // namespace zeb::mesh::shapes
