/*
 * Builds matrices and plain triangle surfaces for tests. A surface starts as points and index
 * triangles, is moved by a matrix, and can be put in random order, which changes how it is stored
 * but not its shape. Random values come from a generator that the caller passes in, so the same
 * seed and order of calls repeat a run.
 */
#pragma once

#include "mesh/contact/placing.h"
#include "mesh/tests/shapes.h"

#include <algorithm>
#include <numeric>
#include <random>

/// Matrices and orders for meshes that are to touch.
namespace zeb::mesh::shapes {

using contact::Matrix;
using Random = std::mt19937;

inline Matrix rotation(const Point& axis, double angle)
{
    const Point u = normalized(axis);
    Matrix matrix;
    for (int column = 0; column < 3; ++column) {
        Point e;
        e[column] = 1;
        // Each column is the image of a unit vector, by Rodrigues' formula: for 90 degrees about
        // z, x turns to cross(z, x) = y.
        const Point turned =
            e * std::cos(angle) + cross(u, e) * std::sin(angle) + u * (u[column] * (1 - std::cos(angle)));
        for (int row = 0; row < 3; ++row)
            matrix.m[row][column] = turned[row];
    }
    return matrix;
}

/// First b, then a.
inline Matrix product(const Matrix& a, const Matrix& b)
{
    // The last row of a is not read and that of the result keeps its default, so this holds for
    // matrices without perspective.
    Matrix matrix;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 4; ++j)
            matrix.m[i][j] =
                a.m[i][0] * b.m[0][j] + a.m[i][1] * b.m[1][j] + a.m[i][2] * b.m[2][j] + a.m[i][3] * b.m[3][j];
    }
    return matrix;
}

inline Matrix shifted(const Matrix& matrix, const Point& by)
{
    return product(Matrix::translation(by), matrix);
}

inline double within(double limit, Random& random)
{
    return std::uniform_real_distribution(-limit, limit)(random);
}

inline Point inCube(double halfSide, Random& random)
{
    return {within(halfSide, random), within(halfSide, random), within(halfSide, random)};
}

/// All turns are equally likely: those of a quaternion with normally distributed parts.
inline Matrix randomTurn(Random& random)
{
    std::normal_distribution normal;
    const Point axis{normal(random), normal(random), normal(random)};
    // A quaternion holds half the angle: a last part of 0 gives 2 * 90 degrees, half a turn.
    return rotation(axis, 2 * std::atan2(length(axis), normal(random)));
}

struct Surface
{
    std::vector<Point> points;
    std::vector<Triangle> triangles;

    /// It has side * side vertices at(column, row), two triangles a cell.
    template <class At>
    static Surface grid(int side, const At& at)
    {
        Surface surface;
        for (int i = 0; i < side * side; ++i) {
            surface.points.push_back(at(i % side, i / side));
            // The last column and row start no cell. Side 3 gives 9 vertices and 8 triangles,
            // beginning with {0, 1, 4} and {0, 4, 3}.
            if (i % side < side - 1 && i / side < side - 1)
                surface.triangles.insert(surface.triangles.end(),
                                         {{i, i + 1, i + side + 1}, {i, i + side + 1, i + side}});
        }
        return surface;
    }

    void move(const Matrix& matrix)
    {
        for (Point& point : points)
            point = matrix * point;
    }

    /// The same surface with its vertices and faces in any order.
    void shuffle(Random& random)
    {
        // Vertex i goes to places[i], and the triangles are renumbered by the same table. The
        // points need a copy, as writing in place would overwrite some not yet moved.
        std::vector<int> places(points.size());
        std::iota(places.begin(), places.end(), 0);
        std::shuffle(places.begin(), places.end(), random);
        const std::vector<Point> before = points;
        for (std::size_t i = 0; i < before.size(); ++i)
            points[places[i]] = before[i];
        for (Triangle& t : triangles)
            t = {places[t[0]], places[t[1]], places[t[2]]};
        std::shuffle(triangles.begin(), triangles.end(), random);
    }
};

} // namespace zeb::mesh::shapes
