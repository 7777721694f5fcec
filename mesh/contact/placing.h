#pragma once

#include "mesh/geometry.h"

/// Where two meshes touch. Nothing here changes a mesh or keeps state between calls that a caller could see: any
/// number of threads may ask at once, also from inside parallel loops, and get the same bits.
namespace zeb::mesh::contact {

using Point = vcg::Point3<double>;
using Triangle = vcg::Triangle3<double>;
/// The host's matrix becomes one by Matrix::fromColumns(matrix.data()).
using Matrix = vcg::Matrix44<double>;
/// Places in a mesh's array of vertices or faces, or in a list.
using Indices = std::vector<std::uint32_t>;

/// Placed coordinates of a smaller magnitude become 0.
constexpr double SmallestCoordinate = 1e-12;

/// The point in the scene, bit for bit as the host's matrix places it. The last row of the matrix has no say.
inline Point place(const Matrix& matrix, const Point& p)
{
    const auto coordinate = [&](const double* row) {
        const double sum = row[0] * p[0] + row[1] * p[1] + row[2] * p[2] + row[3];
        return std::abs(sum) < SmallestCoordinate ? 0 : sum;
    };
    return {coordinate(matrix.m[0]), coordinate(matrix.m[1]), coordinate(matrix.m[2])};
}

inline Triangle place(const Matrix& matrix, const scene::CFaceO& face)
{
    return {{place(matrix, face.V(0)->P()), place(matrix, face.V(1)->P()), place(matrix, face.V(2)->P())}};
}

using mesh::isFinite;

inline bool isFinite(const Triangle& t)
{
    return isFinite(t.p[0]) && isFinite(t.p[1]) && isFinite(t.p[2]);
}

} // namespace zeb::mesh::contact
