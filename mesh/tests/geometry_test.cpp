/*
 * Checks the fitting of a plane to points and the search for the first face that a ray meets.
 * Small cases have answers known by hand; on larger meshes the search is held to a loop over
 * single faces, or to rays aimed at the centre of a known face. A ray is given by two points, and
 * its parameter t is 0 at the first and 1 at the second.
 */
#include "mesh/geometry.h"

#include "mesh/tests/shapes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace zeb::mesh {
namespace {

using scene::CFaceO;
using scene::CMeshO;
using shapes::Point;

TEST(FitPlane, LooksDownOnPointsInCounterClockwiseOrder)
{
    std::vector<Point> square = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    // The square runs counter-clockwise seen from above, yet its normal is expected to point down,
    // against the right-hand rule. Reversing the points at the end of the loop turns it up for the
    // second pass.
    for (const double z : {-1.0, 1.0}) {
        const auto plane = fitPlane(square);
        ASSERT_TRUE(plane);
        EXPECT_LE(length(plane->base - Point(0.5, 0.5, 0)), 1e-15);
        EXPECT_LE(length(plane->normal - Point(0, 0, z)), 1e-15);
        std::reverse(square.begin(), square.end());
    }
}

TEST(FitPlane, NeedsPointsThatSpanAPlane)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_FALSE(fitPlane({{0, 0, 0}, {1, 0, 0}}));
    // These are multiples of (1, 2, 3) and lie on one line, so more points do not help.
    EXPECT_FALSE(fitPlane({{0, 0, 0}, {1, 2, 3}, {2, 4, 6}, {3, 6, 9}, {7, 14, 21}}));
    EXPECT_FALSE(fitPlane({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}}));
    EXPECT_FALSE(fitPlane({{0, 0, 0}, {1, 0, 0}, {0, 1, nan}}));
}

TEST(NearestHit, FindsTheFirstFaceOnTheWay)
{
    const Point far(0.2, 0.2, -5), near(0.2, 0.2, 5);
    const std::vector<Point> points = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}};
    const CFaceO* face = nullptr;
    Point hit;
    double t = 7;
    const auto number = [&](const CMeshO& mesh, const Point& from, const Point& through) {
        // The index is taken at once, because the meshes passed as temporaries below are gone when
        // the statement ends.
        return nearestHit(mesh, {}, {from, through}, face, hit, t) ? int(mesh.face.indexOf(face)) : -1;
    };

    const CMeshO single = shapes::mesh(points, {{0, 1, 2}});
    // Three ways to miss: passing beside the face, pointing away from it, and running parallel to
    // it. None may touch `face` or `t`.
    EXPECT_EQ(number(single, {2, 2, 5}, {2, 2, -5}), -1);
    EXPECT_EQ(number(single, near, {0.2, 0.2, 9}), -1);
    EXPECT_EQ(number(single, near, {0.3, 0.2, 5}), -1);
    EXPECT_EQ(face, nullptr);
    EXPECT_EQ(t, 7);
    EXPECT_EQ(number(single, near, far), 0);
    // From z = 5 to z = -5 the face at z = 0 lies halfway.
    EXPECT_EQ(t, 0.5);
    EXPECT_EQ(hit, Point(0.2, 0.2, 0));

    // The face at z = 1 is met first, at t = 0.4, whatever its place in the list. Of two faces
    // with the same corners the lower index wins.
    EXPECT_EQ(number(shapes::mesh(points, {{0, 1, 2}, {3, 4, 5}}), near, far), 1);
    EXPECT_EQ(number(shapes::mesh(points, {{3, 4, 5}, {0, 1, 2}}), near, far), 0);
    EXPECT_EQ(number(shapes::mesh(points, {{0, 1, 2}, {3, 4, 5}, {4, 5, 3}}), near, far), 1);
}

/// Rounding decides on corners and edges, and must decide as it does for each face alone.
TEST(NearestHit, AgreesWithTheTestOfSingleFaces)
{
    const CMeshO mesh = shapes::sheet(12);
    // Aims at a corner and at the middle of the opposite edge of each face, where neighbouring
    // faces compete for the hit.
    for (const CFaceO& aim : mesh.face)
        for (const Point& target : {aim.V(0)->P(), (aim.V(1)->P() + aim.V(2)->P()) / 2.0}) {
            const vcg::Line3<double> ray{{-70, 11, 23}, target};
            const CFaceO *expected = nullptr, *face = nullptr;
            Point hit;
            double t, nearest = 1e300;
            for (const CFaceO& each : mesh.face) {
                const Point corners[] = {each.V(0)->P(), each.V(1)->P(), each.V(2)->P()};
                // Strictly less, so of faces hit at the same t the first one stays, as in the
                // search.
                if (rayTriangle(ray, corners, hit, t) && t < nearest) {
                    expected = &each;
                    nearest = t;
                }
            }
            nearestHit(mesh, {}, ray, face, hit, t);
            EXPECT_EQ(face, expected);
        }
}

/// Each face is met at its centre, also in later parts of a large mesh that is placed elsewhere.
TEST(NearestHit, FollowsThePlacement)
{
    const CMeshO mesh = shapes::sheet(200);
    const auto placement = vcg::Matrix44<double>::translation({100, -20, 3});
    for (std::size_t i = 0; i < mesh.face.size(); i += 7777) {
        const CFaceO& expected = mesh.face[i];
        const Point centre = placement * ((expected.V(0)->P() + expected.V(1)->P() + expected.V(2)->P()) / 3.0);
        const CFaceO* face = nullptr;
        Point hit;
        double t;
        // The ray starts 50 above the placed centre and passes through it, so the hit is expected
        // at t = 1.
        ASSERT_TRUE(nearestHit(mesh, placement, {centre + Point(0, 0, 50), centre}, face, hit, t));
        EXPECT_EQ(face, &expected);
        EXPECT_NEAR(t, 1, 1e-12);
    }
}

} // namespace
} // namespace zeb::mesh
