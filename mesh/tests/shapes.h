#pragma once

#include "mesh/types.h"

#include <array>
#include <vector>

/// Small meshes for the tests.
namespace zeb::mesh::shapes {

using Point = vcg::Point3<double>;
using Triangle = std::array<int, 3>;

inline scene::CMeshO mesh(const std::vector<Point>& points, const std::vector<Triangle>& triangles)
{
    scene::CMeshO result;
    result.resize(int(points.size()), int(triangles.size()));
    for (std::size_t i = 0; i < points.size(); ++i)
        result.vert[i].P() = points[i];
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        for (int corner = 0; corner < 3; ++corner)
            result.face[i].V(corner) = &result.vert[triangles[i][corner]];
    }
    return result;
}

/// The numbers of a face's vertices.
inline Triangle cornersOf(const scene::CMeshO& mesh, const scene::CFaceO& face)
{
    return {int(mesh.vert.indexOf(face.V(0))), int(mesh.vert.indexOf(face.V(1))), int(mesh.vert.indexOf(face.V(2)))};
}

inline std::vector<Triangle> triangles(const scene::CMeshO& mesh)
{
    std::vector<Triangle> result;
    for (const scene::CFaceO& face : mesh.face)
        result.push_back(cornersOf(mesh, face));
    return result;
}

inline std::vector<Point> points(const scene::CMeshO& mesh)
{
    std::vector<Point> result;
    for (const scene::CVertexO& vertex : mesh.vert)
        result.push_back(vertex.P());
    return result;
}

/// The eight corners of x 10…20, y −4…4, z 0…2, and its sides as quads that look outwards.
inline const std::vector<Point> BoxPoints = {{10, -4, 0}, {20, -4, 0}, {20, 4, 0}, {10, 4, 0},
                                             {10, -4, 2}, {20, -4, 2}, {20, 4, 2}, {10, 4, 2}};
inline const std::vector<std::array<int, 4>> BoxQuads = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4},
                                                         {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}};

inline std::vector<Triangle> boxTriangles()
{
    std::vector<Triangle> result;
    for (const auto& q : BoxQuads) {
        result.push_back({q[0], q[1], q[2]});
        result.push_back({q[0], q[2], q[3]});
    }
    return result;
}

/// The box as 12 triangles with 36 vertices of their own.
inline scene::CMeshO boxSoup()
{
    std::vector<Point> points;
    std::vector<Triangle> triangles;
    for (const Triangle& triangle : boxTriangles()) {
        const int first = int(points.size());
        triangles.push_back({first, first + 1, first + 2});
        for (const int corner : triangle)
            points.push_back(BoxPoints[corner]);
    }
    return mesh(points, triangles);
}

/// A wavy sheet of size * size vertices, with the coordinates that a file of floats has.
inline scene::CMeshO sheet(int size)
{
    std::vector<Point> points;
    std::vector<Triangle> triangles;
    for (int j = 0; j < size; ++j) {
        for (int i = 0; i < size; ++i) {
            const double x = i * 60.0 / size;
            const double y = j * 60.0 / size;
            points.push_back(Point(vcg::Point3<float>(Point(x, y, 2 * std::sin(0.7 * x) * std::cos(0.9 * y)))));
            if (i + 1 == size || j + 1 == size)
                continue;
            const int a = j * size + i;
            triangles.push_back({a, a + 1, a + size});
            triangles.push_back({a + 1, a + size + 1, a + size});
        }
    }
    return mesh(points, triangles);
}

} // namespace zeb::mesh::shapes
