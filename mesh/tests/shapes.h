/*
 * Builds small meshes with known shapes and reads meshes back as plain lists, so that tests can
 * compare them. The shapes come down to a list of points and a list of index triples, which mesh
 * turns into vertices and faces. Some list their points directly, while others go through Builder,
 * which merges equal points so that neighbouring faces share vertices. bitsOf turns a mesh into a
 * string of bytes for exact comparison.
 */
#pragma once

#include "mesh/types.h"

#include <array>
#include <map>
#include <vector>

/// Small meshes for the tests.
namespace zeb::mesh::shapes {

using Point = vcg::Point3<double>;
using Triangle = std::array<int, 3>;

// Sets positions and corners only, no normals or box. Each index must be from 0 to points.size() -
// 1.
inline scene::CMeshO mesh(const std::vector<Point>& points, const std::vector<Triangle>& triangles)
{
    scene::CMeshO result;
    // Both sizes are set before the faces take addresses of vertices, as growing the vertices
    // later could move them.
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

// Gives each face as vertex numbers instead of pointers, so lists from different meshes can be
// compared.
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
// Corners run counter-clockwise seen from outside. The first quad, 0, 3, 2, 1, goes along +y and
// then +x, so its normal points to -z, out of the bottom.
inline const std::vector<std::array<int, 4>> BoxQuads = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4},
                                                         {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}};

inline std::vector<Triangle> boxTriangles()
{
    std::vector<Triangle> result;
    // Each quad is cut from its first to its third corner, which keeps the direction: 0, 3, 2, 1
    // gives 0, 3, 2 and 0, 2, 1.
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
        // Numbers start at the count of points so far, so the third triangle gets 6, 7, 8 and
        // shares no vertex even where positions are equal.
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
            // The step is 60 / size, so the last vertex stops short of 60: with size 6, x goes
            // from 0 to 50.
            const double x = i * 60.0 / size;
            const double y = j * 60.0 / size;
            // Going through float and back rounds the coordinates, so writing them as floats and
            // reading them again loses nothing.
            points.push_back(Point(vcg::Point3<float>(Point(x, y, 2 * std::sin(0.7 * x) * std::cos(0.9 * y)))));
            // The last column and row start no square, which leaves 2 * (size - 1) * (size - 1)
            // triangles, none for size 1.
            if (i + 1 == size || j + 1 == size)
                continue;
            const int a = j * size + i;
            triangles.push_back({a, a + 1, a + size});
            triangles.push_back({a + 1, a + size + 1, a + size});
        }
    }
    return mesh(points, triangles);
}

/// Collects triangles by their corners; equal points become one vertex.
class Builder
{
public:
    // The braces evaluate a, b and c from left to right, so new points are numbered in that order.
    void add(const Point& a, const Point& b, const Point& c) { m_Triangles.push_back({at(a), at(b), at(c)}); }

    /// size * size squares with the sides u and v, two triangles each.
    void addGrid(const Point& origin, const Point& u, const Point& v, int size)
    {
        // Neighbouring squares calculate a common corner from the same i and j and get exactly the
        // same point, which at then merges. The faces look towards cross(u, v).
        const auto point = [&](int i, int j) { return origin + u * double(i) + v * double(j); };
        for (int j = 0; j < size; ++j) {
            for (int i = 0; i < size; ++i) {
                add(point(i, j), point(i + 1, j), point(i, j + 1));
                add(point(i + 1, j), point(i + 1, j + 1), point(i, j + 1));
            }
        }
    }

    /// With all edges halved so many times, and the points pushed out to the radius.
    void addOnSphere(const Point& a, const Point& b, const Point& c, double radius, int halvings)
    {
        // The corners must have length 1 for the scaled points to lie on the sphere.
        if (halvings == 0)
            return add(a * radius, b * radius, c * radius);
        // a + b and b + a round alike, so two triangles with a common edge get the same midpoint
        // and stay connected.
        const Point ab = normalized(a + b), bc = normalized(b + c), ca = normalized(c + a);
        // Three triangles at the corners and one in the middle, all turning the same way as the
        // original. Each halving makes four times as many.
        for (const auto& [p, q, r] : {std::array{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}})
            addOnSphere(p, q, r, radius, halvings - 1);
    }

    scene::CMeshO build() const { return mesh(m_Points, m_Triangles); }

private:
    int at(const Point& point)
    {
        // The next free number is only a proposal: emplace keeps an existing entry, and the point
        // then gets its earlier number. Points that differ by rounding remain separate.
        const auto [entry, isNew] = m_Numbers.emplace(point, int(m_Points.size()));
        if (isNew)
            m_Points.push_back(point);
        return entry->second;
    }

    std::map<Point, int> m_Numbers;
    std::vector<Point> m_Points;
    std::vector<Triangle> m_Triangles;
};

/// 1,280 faces from those of an icosahedron.
inline scene::CMeshO sphere(double radius)
{
    // With the golden ratio t, neighbouring corners are 2 apart, such as (0, 1, t) and (0, -1, t).
    // The next distance is 2 * t, about 3.24, so a tolerance of 0.1 is enough for isEdge.
    const double t = (1 + std::sqrt(5.0)) / 2;
    std::vector<Point> corners;
    for (const double a : {-1.0, 1.0}) {
        for (const double b : {-t, t})
            corners.insert(corners.end(), {{0, a, b}, {a, b, 0}, {b, 0, a}});
    }
    const auto isEdge = [](const Point& a, const Point& b) { return std::abs(length(a - b) - 2) < 0.1; };
    Builder builder;
    for (const Point& a : corners) {
        for (const Point& b : corners) {
            for (const Point& c : corners) {
                // Each face turns up in six orders. Having a as the smallest corner leaves two,
                // and the positive product keeps the one that looks outwards. The 20 faces then
                // give 20 * 4 * 4 * 4 = 1,280.
                if (a < b && a < c && isEdge(a, b) && isEdge(b, c) && isEdge(c, a) && dot(a, cross(b, c)) > 0)
                    builder.addOnSphere(normalized(a), normalized(b), normalized(c), radius, 3);
            }
        }
    }
    return builder.build();
}

/// From −4 to 4, with 8 * 8 squares on each side.
inline scene::CMeshO cube()
{
    const Point axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    Builder builder;
    for (int i = 0; i < 3; ++i) {
        // For i = 0 the sides are y and x, whose cross product is -z, outwards at z = -4. The
        // opposite grid has -x and -y, which gives +z at z = 4. Whole coordinates make the edges
        // of the sides merge exactly.
        builder.addGrid({-4, -4, -4}, axes[(i + 1) % 3], axes[i], 8);
        builder.addGrid({4, 4, 4}, -axes[i], -axes[(i + 1) % 3], 8);
    }
    return builder.build();
}

/// Three flat sheets of 50 * 50 squares that meet in the z axis at 120 degrees.
inline scene::CMeshO threeSheets()
{
    Builder builder;
    for (int i = 0; i < 3; ++i)
        builder.addGrid({}, {std::cos(i * 2 * M_PI / 3), std::sin(i * 2 * M_PI / 3), 0}, {0, 0, 1}, 50);
    return builder.build();
}

/// All that a mesh tells of its elements, to be compared bit for bit.
inline std::string bitsOf(const scene::CMeshO& mesh)
{
    std::string bits;
    // Appends the raw bytes of each value in turn. Unlike ==, this tells 0.0 from -0.0.
    const auto add = [&](const auto&... values) {
        (bits.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    };
    // Stores the number of the face rather than its pointer, since addresses differ between two
    // equal meshes.
    const auto addCorner = [&](scene::Corner corner) { add(mesh.face.indexOf(corner.face), corner.index); };
    add(mesh.vn, mesh.fn, mesh.bbox);
    for (const scene::CVertexO& vertex : mesh.vert) {
        add(vertex.P(), vertex.N(), vertex.C(), vertex.flags());
        addCorner(vertex.firstCorner());
    }
    for (const scene::CFaceO& face : mesh.face) {
        add(cornersOf(mesh, face), face.N(), face.flags());
        for (int i = 0; i < 3; ++i) {
            addCorner(face.nextCorner(i));
            addCorner(face.neighbour(i));
        }
    }
    return bits;
}

} // namespace zeb::mesh::shapes
