/*
 * Checks fitted planes, plane frames, grid lines, sections, traced lines and a nearest-point
 * search on small meshes whose results can be worked out by hand. Tracing builds on sections: a
 * plane cuts a mesh into points, and lines are then followed along them from one point towards
 * another. Short helpers supply callbacks that let each calculation run to its end.
 */
#include "module_fittingtools/geometry/freepoints.h"
#include "module_fittingtools/geometry/gridlines.h"
#include "module_fittingtools/geometry/meanplane.h"
#include "module_fittingtools/geometry/planeframe.h"
#include "module_fittingtools/geometry/tracing.h"
#include "module_fittingtools/tests/ring.h"

#include <gmock/gmock.h>

using namespace zeb::fittingtools;
using namespace testing;
using zeb::scene::CMeshO;
namespace shapes = zeb::mesh::shapes;

namespace {

Section cut(const CMeshO& mesh, const Point& normal, double offset)
{
    // This callback says whether to stop, so false lets the cut go on. The one of traceLines() has
    // the opposite sense: there true means go on.
    return intersectPlane(mesh, normal, offset, [] { return false; });
}

std::array<Polyline, 2> trace(const Section& section, const Point& from, const Point& to, double tolerance)
{
    return traceLines(section, from, to, tolerance, [](int) { return true; });
}

MeanPlane fitAll(CMeshO mesh)
{
    zeb::mesh::updateNormals(mesh, zeb::mesh::Normals::All);
    return fitMeanPlane({&mesh.face[0], &mesh.face[1]});
}

} // namespace

TEST(MeanPlane, SmallFacesCountAsMuchAsLargeOnes)
{
    // The areas are 45 and 4.5, yet both faces weigh the same: the unit normals (0, 0, 1) and (1,
    // 0, 0) average to (0.5, 0, 0.5), the centres (10, 1, 0) and (0, 1, 1) to (5, 1, 0.5).
    const MeanPlane plane = fitAll(shapes::mesh({{}, {30, 0, 0}, {0, 3, 0}, {0, 0, 3}}, {{0, 1, 2}, {0, 2, 3}}));
    EXPECT_EQ(plane.normal, Point(0.5, 0, 0.5));
    EXPECT_EQ(plane.base, Point(5, 1, 0.5));
    // The corner (30, 0, 0) is dropped onto the plane. Its offset from the base, (25, -1, -0.5),
    // times the normal is 12.25; divided by the normal's squared length 0.5 that is 24.5 normals,
    // which take 12.25 off x and z.
    EXPECT_LT(length(plane.area[0].p[1] - Point(17.75, 0, -12.25)), 1e-12);
}

TEST(MeanPlane, NormalsThatCancelLeaveTheFacesWhereTheyAre)
{
    const MeanPlane plane = fitAll(shapes::mesh({{}, {0, 1, 0}, {0, 0, 1}}, {{0, 1, 2}, {0, 2, 1}}));
    EXPECT_EQ(plane.normal, Point());
    EXPECT_EQ(plane.area[0].p[2], Point(0, 0, 1));
}

TEST(PlaneFrame, TheOrientationKeepsTheNormal)
{
    for (const Point& direction : {Point(0, 0, 1), {0, 0, -1}, {1e-9, 0, 1}, {0, 1e-7, -1}, {1, 0, 0}, {-3, 2, -1}}) {
        const Point normal = normalized(direction);
        EXPECT_LT(length(Orientation::fromNormal(normal).getNormal() - normal), 1e-14);
    }
    EXPECT_EQ(Orientation::fromNormal({0, 0, -1}).axis, Point(1, 0, 0));
    EXPECT_EQ(Orientation::fromAxis({}, 180.000005).getNormal(), Point(0, 0, -1));
}

TEST(PlaneFrame, TheExtentIsThatOfTheLevelledArea)
{
    // Levelling the normal x takes (x, y, z) to (-z, y, x).
    const PlaneFrame frame = findPlaneFrame({1, 0, 0}, {7, 2, 3}, {{{{7, 1, 2}, {7, 4, 2}, {7, 1, 5}}}});
    EXPECT_THAT((std::array{frame.xMin, frame.xMax, frame.yMin, frame.yMax}),
                Pointwise(DoubleNear(1e-12), {-5.0, -2.0, 1.0, 4.0}));
    // The centre is the levelled base point with its signs reversed: (7, 2, 3) becomes (-3, 2, 7)
    // and then (3, -2, -7).
    EXPECT_LT(length(frame.center - Point(3, -2, -7)), 1e-12);
}

TEST(PlaneFrame, ATurnedPlaneHoldsBothPointsHoweverFarApart)
{
    EXPECT_EQ(getTurnedNormal({0, 1, 0}, {2, 1, 0}, 0), Point(0, 0, -1));
    EXPECT_EQ(getTurnedNormal({0, 1, 0}, {2, 1, 0}, 90), Point(0, -1, 0));
    const Point first(123.4, -567.8, 90.1), second(-701.3, 33.3, 444.7);
    for (int degree = 0; degree <= 180; degree += 7)
        EXPECT_NEAR(dot(getTurnedNormal(first, second, degree), second - first), 0, 1e-11);
}

TEST(GridLines, CoverTheExtentWithABoundedNumber)
{
    // The count is the length over the step, rounded up: 3.5 / 1 gives 4 and 3 / 0.5 gives 6.
    // Where that would be far too many, the step grows instead, to a 1999th of the extent.
    EXPECT_THAT(coverExtent(0.2, 3.7, 1), FieldsAre(0.2, 1, 4, 4));
    EXPECT_THAT(coverExtent(-1, 2, 0.5), FieldsAre(-1, 0.5, 6, 2));
    EXPECT_THAT(coverExtent(0, 1e30, 1), FieldsAre(0, 1e30 / 1999, 1999, 1e30));
    for (const double maximum : {double(INFINITY), double(NAN), -5.0})
        EXPECT_EQ(coverExtent(0, maximum, 1).count, 0);

    EXPECT_THAT(surroundOrigin(5), FieldsAre(-1000, 5, 401, 1000));
    // A small step keeps the count at 2001 and covers less. The start still lies on the grid
    // counted from -1000, here 1667 steps of 0.375 further on.
    EXPECT_THAT(surroundOrigin(0.375), FieldsAre(-374.875, 0.375, 2001, 375.125));
    EXPECT_THAT(surroundOrigin(1e-9), FieldsAre(DoubleNear(-1e-6, 1e-9), 1e-9, 2001, DoubleNear(1e-6, 1e-9)));
}

TEST(Section, AVertexOnThePlaneCountsAsAboveIt)
{
    CMeshO mesh = shapes::mesh({{0, 0, 1}, {1, 0, 0}, {0, 1, 0}}, {{1, 0, 2}});
    EXPECT_THAT(cut(mesh, {0, 0, 1}, 1).points, ElementsAre(Point(0, 0, 1)));
    // Seen from the other side all three corners count as above the plane, so no edge crosses it.
    // The same holds for the zero normal.
    EXPECT_THAT(cut(mesh, {0, 0, -1}, -1).points, IsEmpty());
    EXPECT_THAT(cut(mesh, {}, 0).points, IsEmpty());
    EXPECT_THAT(cut(mesh, {0, 0, 1}, 0.5).points, ElementsAre(Point(0, 0.5, 0.5), Point(0.5, 0, 0.5)));
    EXPECT_THAT(intersectPlane(mesh, {0, 0, 1}, 0.5, [] { return true; }).points, IsEmpty());
    mesh.face[0].setFlags(zeb::scene::FaceFlag::Deleted);
    EXPECT_THAT(cut(mesh, {0, 0, 1}, 0.5).points, IsEmpty());
}

TEST(Tracing, LinesStayOnTheirCurveOfARing)
{
    const CMeshO ring = shapes::ring(300, 80);
    const Section section = cut(ring, {0, 0, 1}, 0.1);
    // Without a tolerance only the faces tell what is connected.
    for (const double tolerance : {2.0, 0.0}) {
        const auto lines = trace(section, {40, 0, 0}, {-40, 0, 0}, tolerance);
        for (const Polyline& line : lines) {
            // The cut leaves two closed curves of radius about 40 and 20; each line covers half of
            // the outer one, about 125.7.
            EXPECT_NEAR(getLineLength(line), 40 * M_PI, 1);
            EXPECT_THAT(line, Each(Truly([](const Point& point) { return length(point) > 39; })));
        }
        EXPECT_LT(lines[0][100][1] * lines[1][100][1], 0);
        EXPECT_EQ(lines[0].back(), lines[1].back());
    }
    // The target is on the other curve.
    EXPECT_NEAR(getLineLength(trace(section, {40, 0, 0}, {20, 0, 0}, 2)[0]), 80 * M_PI, 1);
    // Both lines draw on the same count. The first is granted five steps and ends with its start
    // and five points, the second keeps its start alone.
    int steps = 0;
    EXPECT_THAT(traceLines(section, {40, 0, 0}, {-40, 0, 0}, 2, [&](int) { return ++steps <= 5; }),
                ElementsAre(SizeIs(6), SizeIs(1)));
}

TEST(Tracing, ALineEndsAtTheBorderOfASheet)
{
    shapes::Builder sheet;
    sheet.addGrid({}, {1, 0, 0}, {0, 1, 0}, 16);
    const CMeshO mesh = sheet.build();
    const auto lines = trace(cut(mesh, {0, 1, 0}, 0.25), {8, 0.25, 0}, {12, 0.25, 0}, 3);
    EXPECT_EQ(lines[0].back(), Point(0, 0.25, 0));
    EXPECT_EQ(lines[1].back(), Point(12, 0.25, 0));
}

TEST(FreePoints, GiveWhatALookAtEveryPointGives)
{
    const CMeshO cube = shapes::cube(), ring = shapes::ring(60, 20);
    for (const auto& points : {shapes::points(cube), cut(cube, {0, 0, 1}, 0.5).points,
                               cut(ring, normalized(Point(0.1, 0.2, 1)), 1).points}) {
        FreePoints free(points);
        std::vector<bool> isTaken(points.size());
        Point place;
        for (std::size_t step = 0; step < points.size(); ++step) {
            std::optional<std::size_t> nearest;
            // The strict comparison leaves a tie to the lowest index, and findNearest() has to
            // break ties in the same way. The corners of a cube have many.
            for (std::size_t i = 0; i < points.size(); ++i)
                if (!isTaken[i] && (!nearest || length(points[i] - place) < length(points[*nearest] - place)))
                    nearest = i;
            ASSERT_EQ(free.findNearest(place), nearest);
            free.take(*nearest);
            isTaken[*nearest] = true;
            place = points[*nearest];
        }
        EXPECT_EQ(free.findNearest(place), std::nullopt);
    }
}
