/*
 * Builds an FCL tree of bounding volumes over the triangles of a surface, once in the constructor,
 * and asks it whether two surfaces placed by their matrices touch.
 */
#include "bench/yardsticks.h"

#include <fcl/geometry/bvh/BVH_model.h>
#include <fcl/math/bv/OBBRSS.h>
#include <fcl/narrowphase/collision.h>

namespace zeb::bench {
namespace {

fcl::Transform3d transformOf(const Matrix& matrix)
{
    // The matrix lies row by row, while Eigen by default reads column by column, which would
    // transpose the rotation and misplace the shift.
    return fcl::Transform3d(Eigen::Matrix<double, 4, 4, Eigen::RowMajor>::Map(&matrix.m[0][0]));
}

} // namespace

struct Fcl::Data
{
    fcl::BVHModel<fcl::OBBRSSd> model;
};

Fcl::Fcl(const Surface& surface)
    : mp_Data(std::make_unique<Data>())
{
    std::vector<fcl::Vector3d> points;
    for (const Point& p : surface.points)
        points.emplace_back(p[0], p[1], p[2]);
    std::vector<fcl::Triangle> triangles;
    for (const auto& [a, b, c] : surface.triangles)
        triangles.emplace_back(a, b, c);
    mp_Data->model.beginModel(int(triangles.size()), int(points.size()));
    mp_Data->model.addSubModel(points, triangles);
    mp_Data->model.endModel();
}

Fcl::~Fcl() = default;

bool Fcl::intersects(const Matrix& matrix, const Fcl& other, const Matrix& otherMatrix) const
{
    fcl::CollisionResultd result;
    // The default request stops at the first contact, enough for a yes or no.
    return fcl::collide(&mp_Data->model, transformOf(matrix), &other.mp_Data->model, transformOf(otherMatrix),
                        fcl::CollisionRequestd(), result) > 0;
}

} // namespace zeb::bench
