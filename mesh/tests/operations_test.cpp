/*
 * Checks the operations that join, orient, link, move and combine meshes, on small meshes whose
 * results can be worked out by hand and on a few large ones. Links are compared as pairs of face
 * number and index instead of addresses. Deleted elements stay in their arrays with a flag until
 * something compacts them, so flag and live count have to change together. Adjacency holds what
 * the last update stored: after a change to the faces it must be updated again before the links
 * are walked.
 */
#include "mesh/operations.h"

#include "mesh/tests/shapes.h"

#include <gmock/gmock.h>

#include <cstring>
#include <limits>

namespace zeb::mesh {
namespace {

using scene::CFaceO;
using scene::Corner;
using scene::CVertexO;
using shapes::Point;
using shapes::Triangle;
using testing::ElementsAre;

constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

/// Where a corner or edge leads to, as {face, index}.
std::pair<int, int> target(const CMeshO& mesh, Corner corner)
{
    // A corner without a face gives -1 but still passes on its index, so tests that expect no link
    // look at the face itself.
    return {corner.face ? int(mesh.face.indexOf(corner.face)) : -1, corner.index};
}

std::vector<std::pair<int, int>> around(const CMeshO& mesh, const CVertexO& vertex)
{
    // Follows the chain from the vertex's first corner until a null face ends it. The order is
    // part of the result: later faces come first.
    std::vector<std::pair<int, int>> corners;
    for (Corner c = vertex.firstCorner(); c.face; c = c.face->nextCorner(c.index))
        corners.push_back(target(mesh, c));
    return corners;
}

/// Three faces at the edge between the vertices 0 and 1.
CMeshO fan()
{
    // The shared edge is edge 0 in all three; the middle face runs it from 1 to 0, the others from
    // 0 to 1.
    return shapes::mesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, -1, 0}}, {{0, 1, 2}, {1, 0, 3}, {0, 1, 4}});
}

void remove(CMeshO& mesh, CFaceO& face)
{
    // The face keeps its place in the array, so the indices of the others still hold.
    face.setFlags(scene::FaceFlag::Deleted);
    --mesh.fn;
}

TEST(Clean, JoinsTheCornersOfASoup)
{
    CMeshO mesh = shapes::boxSoup();
    const CleanResult result = clean(mesh);
    // Twelve triangles with three vertices each make 36; 8 distinct ones remain, so 36 - 8 = 28
    // were duplicates.
    EXPECT_EQ(result.duplicates, 28);
    EXPECT_EQ(result.unreferenced, 0);
    EXPECT_EQ(mesh.vn, 8);
    EXPECT_EQ(mesh.fn, 12);
    EXPECT_EQ(mesh.vert.size(), 8u);

    updateNormals(mesh, Normals::All);
    updateBox(mesh);
    EXPECT_EQ(mesh.bbox.min, Point(10, -4, 0));
    EXPECT_EQ(mesh.bbox.max, Point(20, 4, 2));
    EXPECT_EQ(mesh.bbox.center(), Point(15, 0, 1));

    std::vector<Point> normals;
    for (const CVertexO& vertex : mesh.vert)
        normals.push_back(vertex.N());
    transform(mesh, vcg::Matrix44<double>::translation(-mesh.bbox.center()));
    // With the centre at the origin, each corner lies at half the size of the box: (20 - 10) / 2 =
    // 5, (4 + 4) / 2 = 4 and (2 - 0) / 2 = 1.
    for (std::size_t i = 0; i < 8; ++i) {
        const Point& p = mesh.vert[i].P();
        EXPECT_EQ(Point(std::abs(p[0]), std::abs(p[1]), std::abs(p[2])), Point(5, 4, 1));
        // A pure shift must not alter a single bit of a normal. Comparing bytes also tells 0.0
        // from -0.0, which == takes as equal.
        EXPECT_EQ(std::memcmp(&normals[i], &mesh.vert[i].N(), sizeof(Point)), 0);
    }
}

TEST(Clean, KeepsTheFirstOfEqualVerticesAndRepeatedFaces)
{
    // Vertex 3 joins vertex 0, because -0.0 == 0.0. The face {3, 1, 2} becomes a second {0, 1, 2}
    // and stays, while {0, 3, 1} becomes {0, 0, 1} and goes. No face uses vertex 4.
    CMeshO mesh =
        shapes::mesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {-0.0, 0, 0}, {5, 5, 5}}, {{0, 1, 2}, {3, 1, 2}, {0, 3, 1}});
    mesh.enable(CMeshO::FaceMark | CMeshO::VertexFace);
    mesh.faceMark(1) = 7;
    updateAdjacency(mesh, CMeshO::VertexFace);
    const CleanResult result = clean(mesh);
    EXPECT_EQ(result.duplicates, 1);
    EXPECT_EQ(result.unreferenced, 1);
    EXPECT_EQ(mesh.vn, 3);
    EXPECT_THAT(shapes::triangles(mesh), ElementsAre(Triangle{0, 1, 2}, Triangle{0, 1, 2}));
    EXPECT_EQ(mesh.faceMark(1), 7);
    // Links from before the join are dropped, so adjacency has to be updated again after clean.
    EXPECT_EQ(mesh.vert[0].firstCorner().face, nullptr);
}

TEST(Clean, LeavesNothingOfVerticesWithoutFaces)
{
    CMeshO mesh = shapes::mesh({{1, 0, 0}, {2, 0, 0}, {3, 0, 0}}, {});
    const CleanResult result = clean(mesh);
    EXPECT_EQ(result.duplicates, 0);
    EXPECT_EQ(result.unreferenced, 3);
    EXPECT_TRUE(mesh.vert.empty());
    updateBox(mesh);
    // An empty mesh gets an inverted box, min above max, whose centre is still finite: (1 - 1) / 2
    // = 0.
    EXPECT_EQ(mesh.bbox.min, Point(1, 1, 1));
    EXPECT_EQ(mesh.bbox.max, Point(-1, -1, -1));
    EXPECT_EQ(mesh.bbox.center(), Point(0, 0, 0));
}

/// Long enough for several blocks, and with gaps: the order stays, and every face its corners.
TEST(Clean, KeepsTheOrderInLargeMeshes)
{
    CMeshO mesh = shapes::sheet(600);
    const CMeshO before = shapes::sheet(600);
    for (std::size_t i = 0; i < mesh.face.size(); i += 5)
        remove(mesh, mesh.face[i]);
    remove(mesh, mesh.face[1]); // with face 0, all that used vertex 0
    EXPECT_EQ(clean(mesh).unreferenced, 1);
    // Counts through the faces that were kept, while i runs over the old ones. Places are compared
    // instead of indices, because losing vertex 0 moves the other vertices down by one.
    std::size_t next = 0;
    for (std::size_t i = 2; i < before.face.size(); ++i) {
        if (i % 5 == 0)
            continue;
        ASSERT_LT(next, mesh.face.size());
        for (int corner = 0; corner < 3; ++corner)
            ASSERT_EQ(mesh.face[next].V(corner)->P(), before.face[i].V(corner)->P()) << i;
        ++next;
    }
    EXPECT_EQ(next, mesh.face.size());
}

TEST(Clean, NeverJoinsPlacesThatAreNoNumbers)
{
    CMeshO mesh = shapes::mesh({{NaN, 0, 0}, {NaN, 0, 0}, {0, 0, 0}}, {{0, 1, 2}});
    // NaN does not equal even itself, so vertices 0 and 1 stay apart. Joined, they would give the
    // face two equal corners, and it would be dropped.
    EXPECT_EQ(clean(mesh).duplicates, 0);
    EXPECT_EQ(mesh.fn, 1);
}

TEST(Normals, AreWeightedByAreaAndOfUnitLength)
{
    CMeshO mesh = shapes::mesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 3}, {2, 0, 0}}, {{0, 1, 2}, {0, 1, 3}});
    updateNormals(mesh, Normals::All);
    // The cross products of the faces are (0, 0, 1) and (0, -3, 0). Their sum (0, -3, 1), divided
    // by its length, the root of 10, is the normal at the two vertices that both faces share.
    const Point slanted(0, -0.9486832980505138, 0.31622776601683794);
    EXPECT_EQ(mesh.face[0].N(), Point(0, 0, 1));
    EXPECT_EQ(mesh.face[1].N(), Point(0, -1, 0));
    EXPECT_EQ(mesh.vert[0].N(), slanted);
    EXPECT_EQ(mesh.vert[1].N(), slanted);
    EXPECT_EQ(mesh.vert[2].N(), Point(0, 0, 1));
    EXPECT_EQ(mesh.vert[3].N(), Point(0, -1, 0));

    mesh.vert[0].N() = {};
    mesh.vert[1].N() = {1, 0, 0};
    // A zero normal counts as missing and is computed again; vertex 1 keeps the value set by hand,
    // although its faces say otherwise.
    updateNormals(mesh, Normals::Missing);
    EXPECT_EQ(mesh.vert[0].N(), slanted);
    EXPECT_EQ(mesh.vert[1].N(), Point(1, 0, 0));

    // Vertices 0, 1 and 4 lie on one line, so the face has no area. Its normal must become zero
    // and not the NaN of a division by zero, and the vertex normals must stay as they were.
    mesh.face[0].V(2) = &mesh.vert[4];
    updateNormals(mesh, Normals::FacesOnly);
    EXPECT_EQ(mesh.face[0].N(), Point(0, 0, 0));
    EXPECT_EQ(mesh.vert[0].N(), slanted);
}

/// As programs write it that shade flat.
TEST(Normals, OfFacesAtTheCornersGiveWayToThoseOfTheSurface)
{
    CMeshO expected = shapes::boxSoup(), mesh = shapes::boxSoup();
    clean(expected);
    updateNormals(expected, Normals::All);
    // Each vertex of the soup belongs to one face here and gets the normal of that face.
    updateNormals(mesh, Normals::All);
    // The faces that meet at a corner of the box disagree, so joining clears the normal there, and
    // Missing then computes it from the joined surface.
    clean(mesh);
    updateNormals(mesh, Normals::Missing);
    EXPECT_EQ(shapes::bitsOf(mesh), shapes::bitsOf(expected));
}

TEST(Normals, StayWhereJoinedVerticesAgree)
{
    const Point first(0.267, 0.535, 0.802), rounded(0.268, 0.534, 0.802), none, across(0.8, 0, -0.6);
    // Direction decides and not length, as first * 3 agrees with first. A zero normal at the
    // second vertex does not matter, but one at the first stays zero. The last pair is more than a
    // right angle apart and gives zero, which leaves it for Normals::Missing to fill.
    const std::tuple<Point, Point, Point> cases[] = {
        {first, first, first}, {first, rounded, first}, {first, first * 3.0, first},
        {first, none, first},  {none, first, none},     {first, across, none},
    };
    for (const auto& [a, b, joined] : cases) {
        CMeshO mesh = shapes::mesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}}, {{0, 1, 2}, {3, 2, 1}});
        mesh.vert[0].N() = a;
        mesh.vert[3].N() = b;
        clean(mesh);
        EXPECT_EQ(mesh.vert[0].N(), joined);
    }
}

TEST(Normals, OfASheetWithTwoSidesAreThoseOfItsFirst)
{
    CMeshO sheet = shapes::sheet(9), doubled = shapes::sheet(9);
    append(doubled, sheet);
    // Swapping two corners turns the faces of the second copy over. Summed over both copies, the
    // normals would cancel to zero, so those of the second side must not count.
    for (std::size_t i = sheet.face.size(); i < doubled.face.size(); ++i)
        std::swap(doubled.face[i].V(1), doubled.face[i].V(2));
    clean(doubled);
    for (CMeshO* const mesh : {&sheet, &doubled})
        updateNormals(*mesh, Normals::All);
    for (std::size_t i = 0; i < sheet.vert.size(); ++i)
        ASSERT_LT(length(doubled.vert[i].N() - sheet.vert[i].N()), 1e-9);
}

TEST(Adjacency, WalksRoundVerticesAndEdges)
{
    CMeshO mesh = fan();
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    // At a shared edge the neighbours form a ring in the order of the faces, 0 to 1 to 2 and back
    // to 0. An edge with a single face leads to itself.
    EXPECT_EQ(target(mesh, mesh.face[0].neighbour(0)), std::pair(1, 0));
    EXPECT_EQ(target(mesh, mesh.face[1].neighbour(0)), std::pair(2, 0));
    EXPECT_EQ(target(mesh, mesh.face[2].neighbour(0)), std::pair(0, 0));
    for (int face = 0; face < 3; ++face) {
        for (int edge = 1; edge < 3; ++edge)
            EXPECT_EQ(target(mesh, mesh.face[face].neighbour(edge)), std::pair(face, edge));
    }
    EXPECT_THAT(around(mesh, mesh.vert[0]), ElementsAre(std::pair(2, 0), std::pair(1, 1), std::pair(0, 0)));

    updateBorderFlags(mesh);
    // Edges 1 and 2 of each face have no other face and edge 0 has, so the same two bits are set
    // in all three. Every vertex lies on at least one such open edge.
    for (const CFaceO& face : mesh.face)
        EXPECT_EQ(face.flags(), 0x180u);
    for (const CVertexO& vertex : mesh.vert)
        EXPECT_EQ(vertex.flags(), 0x100u);

    // Without these arrays the accessors answer with empty corners, so a walk ends at once and
    // does not follow old links.
    mesh.disable(CMeshO::VertexFace | CMeshO::FaceFace);
    EXPECT_THAT(around(mesh, mesh.vert[0]), ElementsAre());
    EXPECT_EQ(mesh.face[0].nextCorner(0).face, nullptr);
    EXPECT_EQ(mesh.face[0].neighbour(0).face, nullptr);
}

TEST(Adjacency, PassesOverDeletedFaces)
{
    CMeshO mesh = fan();
    mesh.enable(CMeshO::FaceColor | CMeshO::FaceMark);
    mesh.faceColor(2) = {1, 2, 3, 4};
    mesh.faceMark(2) = 9;
    // This first update stores links through face 1, which the second one has to clear.
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    remove(mesh, mesh.face[1]);
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    EXPECT_EQ(target(mesh, mesh.face[0].neighbour(0)), std::pair(2, 0));
    EXPECT_EQ(target(mesh, mesh.face[2].neighbour(0)), std::pair(0, 0));
    EXPECT_EQ(mesh.face[1].neighbour(0).face, nullptr);
    EXPECT_THAT(around(mesh, mesh.vert[0]), ElementsAre(std::pair(2, 0), std::pair(0, 0)));
    // Only the deleted face used vertex 3, so the start of its chain must be reset too.
    EXPECT_THAT(around(mesh, mesh.vert[3]), ElementsAre());

    // Face 2 moves into the gap at 1 and takes its colour and mark along. The vertices are left
    // alone, so vn stays 5 although vertex 3 has lost its face.
    compactFaces(mesh);
    EXPECT_EQ(mesh.fn, 2);
    EXPECT_EQ(mesh.face.size(), 2u);
    EXPECT_EQ(mesh.vn, 5);
    EXPECT_EQ(mesh.faceColor(0), vcg::Color4b());
    EXPECT_EQ(mesh.faceColor(1), (vcg::Color4b{1, 2, 3, 4}));
    EXPECT_EQ(mesh.faceMark(1), 9);
}

/// The links against a search through all faces, at a vertex that very many faces share and at doubled corners.
TEST(Adjacency, HoldsForCrowdedAndDegenerateFaces)
{
    std::vector<Point> points = {{0, 0, 0}};
    // The first has an edge from 0 to 0 and the edge between 0 and 1 twice; the second has all its
    // edges at vertex 2. A face can so be its own neighbour by another edge.
    std::vector<Triangle> triangles = {{0, 0, 1}, {2, 2, 2}};
    // The first kind closes the circle, as i % 500 + 1 is 1 for i = 500. The second brings more
    // than seventy faces to each edge from vertex 0 to the vertices 1 to 7, the values that i % 7
    // + 1 takes.
    for (int i = 1; i <= 500; ++i) {
        points.push_back({double(i), 1, 0});
        triangles.push_back({i, i % 500 + 1, 0});
        triangles.push_back({0, i % 7 + 1, i});
    }
    CMeshO mesh = shapes::mesh(points, triangles);
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    std::map<std::pair<int, int>, std::vector<std::pair<int, int>>> edges;
    std::map<int, std::vector<std::pair<int, int>>> corners;
    for (int face = 0; face < int(triangles.size()); ++face) {
        for (int i = 0; i < 3; ++i) {
            edges[std::minmax({triangles[face][i], triangles[face][(i + 1) % 3]})].push_back({face, i});
            // Goes in at the front, because the chain of a vertex starts with its latest face and,
            // within a face, its latest corner.
            corners[triangles[face][i]].insert(corners[triangles[face][i]].begin(), {face, i});
        }
    }
    for (const auto& [ends, ring] : edges) {
        for (std::size_t i = 0; i < ring.size(); ++i) {
            const Corner next = mesh.face[ring[i].first].neighbour(ring[i].second);
            EXPECT_EQ(target(mesh, next), ring[(i + 1) % ring.size()]);
        }
    }
    for (const auto& [vertex, expected] : corners)
        EXPECT_EQ(around(mesh, mesh.vert[vertex]), expected);
}

TEST(Transform, MovesPointsAndTurnsNormals)
{
    CMeshO mesh = shapes::mesh({{1, 0, 0}}, {});
    vcg::Matrix44<double> matrix;
    // A quarter turn about z with scale 2, then a shift by (1, 2, 3): the point goes to (0, 2, 0)
    // and on to (1, 4, 3). The normal takes neither shift nor scale and becomes (0, 1, 0).
    const double rows[4][4] = {{0, -2, 0, 1}, {2, 0, 0, 2}, {0, 0, 2, 3}, {0, 0, 0, 1}};
    std::memcpy(matrix.m, rows, sizeof rows);
    mesh.vert[0].N() = Point(1, 0, 0);
    transform(mesh, matrix);
    EXPECT_EQ(mesh.vert[0].P(), Point(1, 4, 3));
    EXPECT_EQ(mesh.vert[0].N(), Point(0, 1, 0));

    mesh.vert[0].P() = Point(1, 0, 0);
    // The last row now gives 2, and the point is divided by it: (1, 4, 3) / 2 = (0.5, 2, 1.5).
    matrix.m[3][3] = 2;
    transform(mesh, matrix);
    EXPECT_EQ(mesh.vert[0].P(), Point(0.5, 2, 1.5));
}

TEST(Append, AddsLiveElementsWithoutTheirOwner)
{
    CMeshO source = shapes::mesh({{0, 0, 0}, {9, 9, 9}, {1, 0, 0}, {0, 1, 0}}, {{0, 2, 3}});
    source.vert[1].setFlags(scene::VertexFlag::Deleted);
    --source.vn;
    source.vert[0].owner = reinterpret_cast<scene::SceneVCGModel*>(&source);
    source.face[0].assignFlags(0x40020);
    updateAdjacency(source, CMeshO::VertexFace);

    CMeshO sum;
    sum.enable(CMeshO::FaceColor | CMeshO::VertexFace);
    append(sum, source);
    append(sum, source);
    EXPECT_EQ(sum.vn, 6);
    // The deleted vertex leaves no gap: {0, 2, 3} becomes {0, 1, 2}, and the second copy starts at
    // 3. Of the flags 0x40020 only 0x40000 comes along, and the links do not.
    EXPECT_THAT(shapes::triangles(sum), ElementsAre(Triangle{0, 1, 2}, Triangle{3, 4, 5}));
    EXPECT_EQ(sum.face[1].flags(), 0x40000u);
    EXPECT_EQ(sum.vert[0].owner, nullptr);
    EXPECT_EQ(sum.vert[3].firstCorner().face, nullptr);
    EXPECT_EQ(sum.faceColor(1), vcg::Color4b());

    // The source grows while it is read, so its size has to be fixed first. Face 1, {3, 4, 5}, is
    // copied to face 3 with 6 added to each corner.
    append(sum, sum);
    EXPECT_EQ(sum.vn, 12);
    EXPECT_EQ(shapes::cornersOf(sum, sum.face[3]), (Triangle{9, 10, 11}));
}

/// Faces without vertices, or with those of another mesh, take no part in anything.
TEST(Operations, PassOverFacesWithForeignCorners)
{
    CMeshO other = shapes::boxSoup();
    CMeshO mesh = fan();
    // The new face has null corners and face 1 gets one of another mesh, so only faces 0 and 2
    // take part, and the ring at the shared edge joins these two.
    mesh.addFaces(1);
    mesh.face[1].V(2) = &other.vert[5];
    updateNormals(mesh, Normals::All);
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    updateBorderFlags(mesh);
    EXPECT_EQ(target(mesh, mesh.face[0].neighbour(0)), std::pair(2, 0));
    CMeshO sum;
    append(sum, mesh);
    EXPECT_EQ(sum.fn, 2);
    clean(mesh);
    EXPECT_EQ(mesh.fn, 2);
}

TEST(Mesh, KeepsReferencesWhenItGrowsAndAddressesWhenItMoves)
{
    CMeshO mesh = shapes::mesh(shapes::BoxPoints, shapes::boxTriangles());
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    // Taken as indices, so that the comparison does not depend on where the arrays lie after
    // growing.
    const auto triangles = shapes::triangles(mesh);
    const auto corners = around(mesh, mesh.vert[0]);
    const CVertexO* const newVertex = mesh.addVertices(1000000);
    const CFaceO* const newFace = mesh.addFaces(1000000);
    EXPECT_EQ(newVertex, &mesh.vert[8]);
    EXPECT_EQ(newFace, &mesh.face[12]);
    EXPECT_EQ(mesh.vn, 1000008);
    EXPECT_EQ(mesh.vert[1000007].C(), vcg::Color4b());
    EXPECT_EQ(mesh.face[1000011].V(0), nullptr);
    for (int i = 0; i < 12; ++i)
        EXPECT_EQ(shapes::cornersOf(mesh, mesh.face[i]), triangles[i]);
    EXPECT_EQ(around(mesh, mesh.vert[0]), corners);

    const CVertexO* const vertex = &mesh.vert[5];
    // The move hands over the arrays themselves, so addresses hold in the new mesh, while the old
    // one has counts of zero and no longer knows the vertex.
    CMeshO moved = std::move(mesh);
    EXPECT_EQ(&moved.vert[5], vertex);
    EXPECT_EQ(moved.vert.indexOf(vertex), 5);
    EXPECT_EQ(mesh.vn, 0);
    EXPECT_TRUE(mesh.face.empty());
    EXPECT_EQ(mesh.vert.indexOf(vertex), -1);
}

} // namespace
} // namespace zeb::mesh
