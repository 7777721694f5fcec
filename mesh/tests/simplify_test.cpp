/*
 * Runs simplified() on generated shapes and compares the result with what is known about each
 * shape: its radius, volume, area or height. Most tests go through simplifiedTo(), which adds the
 * checks that hold for any mesh, so even a test that ignores the result still checks something.
 * errorOf() and areaNormalOf() turn faces into numbers that can be compared. The last tests cover
 * the progress callback, costs that are not finite, and meshes where very many faces share one
 * vertex or edge.
 */
#include "mesh/simplify.h"

#include "mesh/operations.h"
#include "mesh/tests/shapes.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <limits>
#include <random>
#include <thread>

namespace zeb::mesh {
namespace {

using scene::CFaceO;
using scene::CVertexO;
using shapes::Point;
using shapes::Triangle;

/// Checks what holds for every result.
CMeshO simplifiedTo(const CMeshO& source, int target)
{
    CMeshO result = std::move(*simplified(source, target, {}));
    // Not an equality, because one collapse can take two faces at once and step over an odd
    // target.
    EXPECT_LE(result.fn, target);
    // Array sizes equal to the live counts mean that no deleted element was left in place.
    EXPECT_EQ(result.face.size(), std::size_t(result.fn));
    EXPECT_EQ(result.vert.size(), std::size_t(result.vn));
    std::vector<bool> isUsed(result.vert.size());
    for (const auto& [a, b, c] : shapes::triangles(result)) {
        EXPECT_TRUE(a != b && b != c && c != a);
        isUsed.at(a) = isUsed.at(b) = isUsed.at(c) = true;
    }
    // A vertex that no face uses any more must have gone too.
    EXPECT_EQ(std::count(isUsed.begin(), isUsed.end(), false), 0);
    return result;
}

struct Error
{
    double rootMeanSquare, largest;
};

/// At 15 points of each face.
template <class Distance>
Error errorOf(const CMeshO& mesh, const Distance& distance)
{
    double sum = 0, largest = 0;
    for (const CFaceO& face : mesh.face) {
        // Weights in quarters give 5 + 4 + 3 + 2 + 1 = 15 points, corners included. Quarters are
        // exact in binary, so a + b <= 1 does not lose the points on the edge.
        for (double a = 0; a <= 1; a += 0.25) {
            for (double b = 0; a + b <= 1; b += 0.25) {
                const double error = distance(face.V(0)->P() * a + face.V(1)->P() * b + face.V(2)->P() * (1 - a - b));
                sum += error * error;
                // std::max passes over a NaN here, but the sum turns into NaN and then fails the
                // check of the mean.
                largest = std::max(largest, std::abs(error));
            }
        }
    }
    // Without faces this is 0 / 0, a NaN, which fails every EXPECT_LE.
    return {std::sqrt(sum / (15 * mesh.fn)), largest};
}

Point areaNormalOf(const CFaceO& face)
{
    // The length is the area and the direction follows the order of the corners: (0,0,0), (2,0,0),
    // (0,2,0) give (0,0,2).
    return cross(face.V(1)->P() - face.V(0)->P(), face.V(2)->P() - face.V(0)->P()) / 2.0;
}

TEST(Simplify, ReachesTheTargetExactlyAndLeavesTheSourceAlone)
{
    const CMeshO sphere = shapes::sphere(10);
    const std::string before = shapes::bitsOf(sphere);
    // The sphere has 1280 faces, so 5000 changes nothing. On a closed surface faces go in pairs,
    // so 641 ends at 640.
    for (const auto& [target, faces] : {std::pair(640, 640), {641, 640}, {2, 2}, {0, 0}, {5000, 1280}})
        EXPECT_EQ(simplifiedTo(sphere, target).fn, faces);
    // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both meshes as bytes when it fails.
    EXPECT_TRUE(shapes::bitsOf(sphere) == before);
    EXPECT_TRUE(shapes::bitsOf(simplifiedTo(sphere, 1280)) == before);
    EXPECT_LE(errorOf(simplifiedTo(sphere, 640), [](const Point& p) { return length(p) - 10; }).rootMeanSquare, 0.05);
}

TEST(Simplify, GivesTheSameFacesAtAnyScale)
{
    const auto expected = shapes::triangles(simplifiedTo(shapes::sphere(10), 640));
    // Both factors are powers of two, which change only the exponent of a double. Rounding stays
    // the same, so exactly the same faces can be asked for.
    for (const double scale : {1024.0, 1.0 / (1 << 20)})
        EXPECT_EQ(shapes::triangles(simplifiedTo(shapes::sphere(10 * scale), 640)), expected) << scale;
}

TEST(Simplify, KeepsTheCornersOfACube)
{
    CMeshO cube = simplifiedTo(shapes::cube(), 12);
    double volume = 0;
    // Each face spans a tetrahedron with the origin. With all faces turned outwards the signed
    // volumes add up to that of the cube, 8 * 8 * 8 = 512.
    for (const CFaceO& face : cube.face)
        volume += dot(face.V(0)->P(), areaNormalOf(face)) / 3;
    // The result's box is expected to equal the source's, as a later test checks, so only a new
    // one tells where the remaining corners lie.
    updateBox(cube);
    EXPECT_EQ(cube.fn, 12);
    EXPECT_NEAR(volume, 512, 1e-6);
    EXPECT_LE(length(cube.bbox.min + Point(4, 4, 4)), 1e-6);
    EXPECT_LE(length(cube.bbox.max - Point(4, 4, 4)), 1e-6);
}

TEST(Simplify, KeepsBordersAndTheLineWhereThreeSheetsMeet)
{
    const CMeshO sheets = shapes::threeSheets();
    // Each sheet has 50 rows of 51 vertices of its own, and all three share one more row of 51.
    ASSERT_EQ(sheets.vn, 3 * 50 * 51 + 51);
    for (const int target : {150, 6}) {
        const CMeshO result = simplifiedTo(sheets, target);
        double area = 0;
        for (const CFaceO& face : result.face)
            area += length(areaNormalOf(face));
        // Three sheets of 50 * 50. The area would change if an outer border or the common line
        // moved; 6 faces are just two for each sheet.
        EXPECT_NEAR(area, 7500, 1e-6) << target;
    }
    EXPECT_LE(simplifiedTo(sheets, 2).fn, 2);
}

TEST(Simplify, StaysCloseToAWavySheet)
{
    const CMeshO result = simplifiedTo(shapes::sheet(224), 24865);
    // Measured along z, which is never less than the true distance to the surface.
    const Error error =
        errorOf(result, [](const Point& p) { return p[2] - 2 * std::sin(0.7 * p[0]) * std::cos(0.9 * p[1]); });
    // The target is odd, so a collapse that takes two faces may end one below it.
    EXPECT_GE(result.fn, 24864);
    EXPECT_LE(error.rootMeanSquare, 0.022);
    EXPECT_LE(error.largest, 0.12);
}

/// Every element carries its number in the upper bits of its flags.
TEST(Simplify, KeepsOrderAndDataOfWhatIsLeft)
{
    CMeshO source = shapes::sphere(10);
    source.enable(CMeshO::FaceColor | CMeshO::FaceMark);
    for (std::uint32_t i = 0; i < source.vert.size(); ++i) {
        // Twelve bits are left for the number, enough for 4096 elements. Vertex 3 gets 0x300020
        // and should come back as 0x300000, without the Visited bit.
        source.vert[i].assignFlags(i << 20 | 0x20);
        source.vert[i].C().r = std::uint8_t(i);
        source.vert[i].owner = reinterpret_cast<scene::SceneVCGModel*>(&source);
    }
    for (std::uint32_t i = 0; i < source.face.size(); ++i) {
        source.face[i].assignFlags(i << 20 | 0x40020);
        source.faceColor(i) = {1, 2, 3, 4};
    }
    // Setting the bit does not change the count, so fn is lowered by hand. The mask check on the
    // flags below would find this face if it came through.
    source.face[7].setFlags(scene::FaceFlag::Deleted);
    --source.fn;
    updateNormals(source, Normals::All);
    updateBox(source);
    updateAdjacency(source, CMeshO::FaceFace);

    const CMeshO result = simplifiedTo(source, 640);
    const auto byFlags = [](const scene::FlagWord& a, const scene::FlagWord& b) { return a.flags() < b.flags(); };
    EXPECT_TRUE(std::is_sorted(result.vert.begin(), result.vert.end(), byFlags));
    EXPECT_TRUE(std::is_sorted(result.face.begin(), result.face.end(), byFlags));
    for (const CVertexO& vertex : result.vert) {
        const CVertexO& original = source.vert[vertex.flags() >> 20];
        ASSERT_EQ(vertex.flags(), original.flags() & ~0x20u);
        // Normals of vertices are handed on as they were, although the vertices may have moved;
        // those of faces must fit the new corners.
        ASSERT_EQ(vertex.N(), original.N());
        ASSERT_EQ(vertex.C(), original.C());
        ASSERT_EQ(vertex.owner, nullptr);
        ASSERT_LT(length(vertex.P() - original.P()), 2.5); // edges are about 1.5 long
    }
    for (const CFaceO& face : result.face) {
        ASSERT_EQ(face.flags() & 0xfffff, 0x40000u);
        ASSERT_EQ(face.N(), normalized(areaNormalOf(face)));
        // The colours stay enabled but start again at the default white, not {1, 2, 3, 4}.
        ASSERT_EQ(result.faceColor(result.face.indexOf(&face)), vcg::Color4b());
        // Links are distances between faces, so one copied unchanged from the source could lead
        // out of the smaller array.
        ASSERT_TRUE(result.face.contains(face.neighbour(0).face));
    }
    EXPECT_FALSE(result.isEnabled(CMeshO::FaceMark) || result.isEnabled(CMeshO::VertexFace));
    EXPECT_EQ(result.bbox.max, source.bbox.max);
}

TEST(Simplify, ReportsOnTheCallingThreadAndStopsAtAnyCall)
{
    const CMeshO sheet = shapes::sheet(150);
    const auto caller = std::this_thread::get_id();
    // With the second target there is nothing to collapse, yet the callback must still be called
    // at least twice for the loop below.
    for (const int target : {1000, sheet.fn}) {
        std::vector<int> counts;
        const auto result = simplified(sheet, target, [&](int faces) {
            EXPECT_EQ(std::this_thread::get_id(), caller);
            counts.push_back(faces);
            return true;
        });
        EXPECT_EQ(counts.front(), sheet.fn);
        EXPECT_EQ(counts.back(), result->fn);
        EXPECT_TRUE(std::is_sorted(counts.rbegin(), counts.rend()));

        for (const int last : {1, 2}) {
            int calls = 0;
            // For last = 2 the first call returns true and the second false; the result is then
            // empty and no third call may follow.
            EXPECT_FALSE(simplified(sheet, target, [&](int) { return ++calls < last; }));
            EXPECT_EQ(calls, last);
        }
    }
    EXPECT_THROW(simplified(sheet, 10, [calls = 0](int) mutable { return ++calls < 2 ? true : throw 7; }), int);
}

TEST(Simplify, CollapsesEdgesWithoutAFiniteCostLast)
{
    CMeshO sheet = shapes::sheet(30);
    // Row 15, column 15 of a sheet with 30 vertices in a row. The flags mark the vertices on
    // either side of it in that row.
    sheet.vert[15 * 30 + 15].P()[2] = std::numeric_limits<double>::quiet_NaN();
    sheet.vert[15 * 30 + 16].setFlags(0x1000); // its neighbours have no sum of distances either
    sheet.vert[15 * 30 + 14].setFlags(0x1000);
    const CMeshO result = simplifiedTo(sheet, sheet.fn / 2);
    // The two flagged vertices and the one with NaN, the only value that differs from itself, must
    // all be left.
    EXPECT_EQ(std::count_if(result.vert.begin(), result.vert.end(),
                            [](const CVertexO& vertex) { return vertex.flags() || vertex.P() != vertex.P(); }),
              3);
}

/// Work that grew with the square of the faces at one vertex or edge would take hours here.
TEST(Simplify, ComesToAnEndWithAnyMesh)
{
    constexpr int Count = 30000;
    std::mt19937 random(1);
    const auto any = [&](int count) { return int(random() % count); };
    const auto onCircle = [](int i) {
        return Point(std::cos(2 * M_PI * i / Count), std::sin(2 * M_PI * i / Count), 0);
    };
    // Goes round 1 to 29999 and leaves out the tip, 0: next(29997) is 29999 and next(29998) is 1.
    const auto next = [](int i) { return 1 + (i + 1) % (Count - 1); };
    // Squares of 1e300 overflow to infinity and those of 1e-300 vanish to 0, so lengths and areas
    // fail in both directions.
    const double extremes[] = {0, 1, 1e300, 1e-300, HUGE_VAL, std::numeric_limits<double>::quiet_NaN()};
    const struct
    {
        const char* what;
        std::function<Point(int)> point;
        std::function<Triangle(int)> triangle;
    } cases[] = {
        {"cone, tip first", [&](int i) { return i ? onCircle(i) : Point(-2, -2, -2); },
         [&](int i) {
             return Triangle{0, next(i), next(i + 1)};
         }},
        {"cone, tip last", [&](int i) { return i ? onCircle(i) : Point(2, 2, 2); },
         [&](int i) {
             return Triangle{0, next(i), next(i + 1)};
         }},
        {"book", [&](int i) { return i > 1 ? onCircle(i) : Point(2, 2, i); },
         [](int i) {
             // All faces share the edge from 0 to 1. The first two, {0, 1, 0} and {0, 1, 1}, name
             // a vertex twice, which no result may do.
             return Triangle{0, 1, i};
         }},
        {"one face many times", onCircle,
         [](int) {
             return Triangle{0, 1000, 2000};
         }},
        {"all in one place", [](int) { return Point(); },
         [&](int i) {
             return Triangle{i, next(i), next(i + 1)};
         }},
        {"tangle", [&](int) { return Point(extremes[any(6)], any(100), extremes[any(2)]); },
         [&](int) {
             // The narrow ranges pile faces up: about 100 at each of the first 300 vertices.
             return Triangle{any(300), any(3000), any(Count)};
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<Point> points;
        std::vector<Triangle> triangles;
        for (int i = 0; i < Count; ++i) {
            points.push_back(c.point(i));
            triangles.push_back(c.triangle(i));
        }
        simplifiedTo(shapes::mesh(points, triangles), 10);
    }
}

} // namespace
} // namespace zeb::mesh
