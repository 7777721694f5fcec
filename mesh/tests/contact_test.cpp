/*
 * Holds the search for contacts between placed meshes to the answers of plain loops over the same
 * placements, and to some answers known beforehand. Meshes come from formulas and seeded noise,
 * are wrapped as models, placed by matrices and joined into arrangements. Comparison asks both
 * sides for regions, penetration and the verdict of a sample, and counts the outcomes so that a
 * test can demand that its scenes reached them. Bodies point into the model they came from, so a
 * model must outlive its arrangements. The last tests take single parts: grouping into regions,
 * the share of a sample, and intersecting triangles.
 */
#include "mesh/parallel.h"
#include "mesh/tests/contactcheck.h"
#include "mesh/tests/placements.h"

#include <gtest/gtest.h>
#include <tbb/global_control.h>

namespace zeb::mesh::contact {
namespace {

using scene::CMeshO;

using shapes::inCube;
using shapes::Random;
using shapes::randomTurn;
using shapes::Surface;

// Tests that need random numbers start their own generator from this, so their scenes do not
// depend on which other tests ran before.
constexpr unsigned Seed = 7;

double between(double low, double high, Random& random)
{
    return std::uniform_real_distribution(low, high)(random);
}

// The right factor acts on a point first. The placements below rely on it: `motion *
// undoing(turned)` first takes back the stored turn and then moves.
Matrix operator*(const Matrix& a, const Matrix& b)
{
    return shapes::product(a, b);
}

/// With a shift of at most this much along each axis.
Matrix randomMotion(double farthest, Random& random)
{
    // Drawn in a statement of its own, so that the turn takes its random numbers before the shift
    // does; the order in which arguments are evaluated is not fixed.
    const Matrix turn = randomTurn(random);
    return shapes::shifted(turn, inCube(farthest, random));
}

Matrix shift(double x, double y, double z)
{
    return Matrix::translation({x, y, z});
}

// Entries that are not set keep their identity values. A factor of 0 flattens the mesh along that
// axis, a negative one mirrors it.
Matrix stretch(double x, double y, double z)
{
    Matrix matrix;
    matrix.m[0][0] = x;
    matrix.m[1][1] = y;
    matrix.m[2][2] = z;
    return matrix;
}

// Transposes the upper 3x3 part, which inverts a pure rotation. A matrix that also stretches or
// shifts is not undone by this.
Matrix undoing(Matrix turn)
{
    // Swaps the entries (0,1), (1,2) and (2,0) with their mirror images, so each pair off the
    // diagonal is exchanged exactly once.
    for (int i = 0; i < 3; ++i)
        std::swap(turn.m[i][(i + 1) % 3], turn.m[(i + 1) % 3][i]);
    return turn;
}

/// In the order of the rows, or with `random` in any.
template <class PointAt>
CMeshO grid(int size, const PointAt& pointAt, Random* random = nullptr)
{
    Surface surface = Surface::grid(size, pointAt);
    if (random)
        surface.shuffle(*random);
    return shapes::mesh(surface.points, surface.triangles);
}

// `size` counts vertices along a side, not cells: plate(11) is 10 wide, with 121 vertices and 200
// faces, two for each unit cell.
CMeshO plate(int size, const Matrix& stored = {})
{
    return grid(size, [&](int x, int y) { return place(stored, Point(x, y, 0)); });
}

/// Shuffled hills, 20 wide round the origin, that are meshed much finer on one side.
CMeshO hills(int size, Random& random, const Matrix& stored = {})
{
    const auto pointAt = [&](int i, int j) {
        // The power 1.5 crowds the columns near x = -10. With size 17 the first step is 20 *
        // (1/16)^1.5 = 0.31 wide, the last about 1.85.
        const double x = 20 * std::pow(i / (size - 1.0), 1.5) - 10, y = 20 * j / (size - 1.0) - 10;
        return place(stored, Point(x, y, 2 * std::sin(x / 2) * std::cos(y / 3)) + inCube(2.0 / size, random));
    };
    return grid(size, pointAt, &random);
}

/// Deletes every so many vertices with their faces, and as many other faces.
CMeshO holed(CMeshO mesh, std::size_t step)
{
    // Vertices go first because the loop over the faces reads their flags to find the faces that
    // lose a corner.
    for (std::size_t i = 0; i < mesh.vert.size(); i += step, --mesh.vn)
        mesh.vert[i].setFlags(scene::VertexFlag::Deleted);
    for (std::size_t i = 0; i < mesh.face.size(); ++i) {
        scene::CFaceO& face = mesh.face[i];
        if (i % step == 0 || face.V(0)->isDeleted() || face.V(1)->isDeleted() || face.V(2)->isDeleted()) {
            face.setFlags(scene::FaceFlag::Deleted);
            --mesh.fn;
        }
    }
    return mesh;
}

// Keeps a mesh together with the shape made from it. The mesh must be declared first, since
// members are initialised in the order of declaration and the shape is built from it. Bodies made
// by `at` hold a pointer to the shape, and many may share one model.
struct Model
{
    explicit Model(CMeshO made)
        : mesh(std::move(made))
    {
    }

    Body at(const Matrix& matrix = {}) const { return {&shape, matrix}; }

    const CMeshO mesh;
    const Shape shape{mesh};
};

// The mover becomes body 0 and the obstacle body 1, so the first entry of a result per body
// belongs to the mover.
Arrangement pairOf(const Body& mover, const Body& obstacle, double distance)
{
    return {{mover, obstacle}, {{0, 1}}, distance};
}

/// Counts the outcomes, so that a test can see that its placements reach them.
struct Comparison
{
    void operator()(const Arrangement& arrangement)
    {
        // Worked out once, as both adjacencies and the verdict on penetration start from the same
        // near vertices.
        const std::vector<plain::Distances> near = plain::nearVertices(arrangement);
        compareRegions(arrangement, near, Adjacency::Vertex);
        compareRegions(arrangement, near, Adjacency::Edge);
        const bool isRefused = plain::penetrates(arrangement, near);
        EXPECT_EQ(penetrates(arrangement), isRefused);
        const bool isSampled = plain::sampleTouches(arrangement, 5);
        EXPECT_EQ(sampleTouches(arrangement, 5), isSampled);
        // A refused placement counts as refused only, even though its vertices are near as well.
        // The other two outcomes are told apart by the near vertices of the first body alone.
        ++(isRefused ? refused : near[0].empty() ? apart : touching);
        // Counts contacts that the 5 percent sample does not see. They are legitimate: the search
        // has to miss exactly those that the plain sample misses.
        missedBySample += !near[0].empty() && !isSampled;
    }

    static void compareRegions(const Arrangement& arrangement, const std::vector<plain::Distances>& near, Adjacency by)
    {
        const std::vector<Regions> regions = findRegions(arrangement, by);
        for (std::size_t i = 0; i < near.size(); ++i) {
            const CMeshO& mesh = arrangement.bodies[i].shape->mesh();
            // Compared with ==, so faces, vertices, distances and areas must agree to the last
            // bit, and the regions must come in the same order.
            EXPECT_TRUE(regions.at(i) == plain::regionsOf(mesh, plain::facesAround(mesh, near[i]), near[i], by))
                << "regions of body " << i << " by adjacency " << int(by);
        }
    }

    int apart = 0, touching = 0, refused = 0, missedBySample = 0;
};

// Both meshes are stored away from where they are used, one turned and one shifted by thousands,
// and the placements take that back. So the search cannot get by with stored coordinates. Twelve
// scenes with eight rounds each give 96 comparisons.
TEST(ContactSearch, EqualsPlainLoopsInEveryKindOfScene)
{
    Random random{Seed};
    const Matrix turned = randomTurn(random);
    const Model mover(holed(hills(17, random, turned), 23)), obstacle(hills(23, random, shift(4000, -300, 50)));
    const struct
    {
        const char* name;
        Matrix matrix;
        // The distance is multiplied by this, so that a scaled scene has contacts of the same
        // proportions.
        double scale;
    } scenes[] = {{"plain", {}, 1},
                  {"small", Matrix::scaling(0.01), 0.01},
                  {"large", Matrix::scaling(1000), 1000},
                  {"far from the origin", shift(1e9, -3e8, 1e7), 1},
                  {"where positions are coarse", shift(1e14, 1e14, 1e14), 1},
                  {"where small coordinates become 0", Matrix::scaling(1e-12), 1e-12},
                  {"beyond the range of floats", Matrix::scaling(1e60), 1e60},
                  {"mirrored", stretch(1, -1, 1), 1},
                  {"a little stretched", stretch(1, 1.001, 0.999), 1},
                  {"stretched", stretch(0.5, 1, 2.5), 1},
                  {"much stretched", stretch(0.02, 1, 30), 1},
                  {"flattened", stretch(1, 1, 0), 1}};
    Comparison compare;
    for (const auto& [name, matrix, scale] : scenes) {
        for (int round = 0; round < 8; ++round) {
            SCOPED_TRACE(name + (", round " + std::to_string(round)));
            const Matrix scene = matrix * randomTurn(random);
            // Applied last and to both bodies alike, so it changes the coordinates in which they
            // meet. At 1e14, for example, neighbouring doubles are 1/64 apart, and distances of
            // about 0.1 become coarse.
            const Matrix motion =
                round % 2 ? randomMotion(9, random) : shift(between(-1, 1, random), 0, between(0.5, 2, random));
            // Odd rounds turn the mover freely and shift it by up to 9; even ones only lift it by
            // 0.5 to 2 over the obstacle, where near vertices without penetration are likelier.
            compare(pairOf(mover.at(scene * motion * undoing(turned)), obstacle.at(scene * shift(-4000, 300, -50)),
                           scale * between(0.1, 1.2, random)));
        }
    }
    // Agreement alone would also hold if nothing ever touched. Each outcome must therefore have
    // come up at least three times.
    EXPECT_GT(std::min({compare.apart, compare.touching, compare.refused, compare.missedBySample}), 2);
}

TEST(ContactSearch, EqualsPlainLoopsForUnlikePartners)
{
    Random random{Seed};
    std::vector<Point> rim = {{0, 0, 1}};
    std::vector<shapes::Triangle> spokes;
    // The 300 points stand on a circle of radius 9 and end at 300 / 48 = 6.25 radians, just short
    // of a full turn. `i % 300 + 1` leads the last spoke back to point 1, so all faces share the
    // tip, point 0.
    for (int i = 1; i <= 300; ++i) {
        rim.push_back({9 * std::cos(i / 48.0), 9 * std::sin(i / 48.0), 0});
        for (int copy = 0; copy < (i == 7 ? 150 : 1); ++copy) // more faces than any leaf usually has
            spokes.push_back({0, i, i % 300 + 1});
    }
    // The cloud has vertices but no faces, so it can have near vertices yet no regions. The dot is
    // one face whose corners are the same vertex, and the points of the line are all multiples of
    // (1, 2, 3).
    const Model obstacle(hills(20, random)), fan(shapes::mesh(rim, spokes)), cloud(shapes::mesh(rim, {})),
        box(shapes::boxSoup()), dot(shapes::mesh({{1, 2, 3}}, {{0, 0, 0}})), empty{CMeshO()},
        line(grid(6, [](int x, int y) { return Point(1, 2, 3) * (x + y / 6.0); }));
    // Besides odd meshes these hold odd placements: the obstacle against its own shape, shrunk or
    // blown up by many orders of magnitude, a fan pressed onto a line, and a box shrunk to a
    // point.
    const Body movers[] = {fan.at(),
                           cloud.at(),
                           box.at(shift(-15, 0, 0)),
                           dot.at(shift(-1, -2, -3)),
                           empty.at(),
                           line.at(),
                           obstacle.at(),
                           obstacle.at(Matrix::scaling(1e-4)),
                           obstacle.at(Matrix::scaling(40)),
                           obstacle.at(Matrix::scaling(1e20)),
                           fan.at(stretch(3, 0.7, 1)),
                           fan.at(stretch(1, 0, 0)),
                           box.at(Matrix::scaling(0))};
    Comparison compare;
    for (const Body& mover : movers) {
        // At an infinite distance each vertex with a finite partner is near, so no pair can be
        // dismissed for being too far away.
        for (const double distance : {0.8, double(INFINITY)}) {
            SCOPED_TRACE("mover " + std::to_string(&mover - movers) + " at " + std::to_string(distance));
            const Body turned = {mover.shape, randomTurn(random) * mover.matrix};
            // Both orders are compared, because the sample looks at the vertices of the first body
            // only.
            compare(pairOf(turned, obstacle.at(), distance));
            compare(pairOf(obstacle.at(), turned, distance));
        }
    }
    EXPECT_GT(std::min({compare.apart, compare.touching, compare.refused}), 2);
}

TEST(ContactSearch, ReachesEveryCornerOfASkewedMesh)
{
    Random random{Seed};
    const Model skewed(plate(9)), dot(shapes::mesh({{0, 0, 0}}, {}));
    // Turning by 0.7 before stretching along x leaves the mesh's own axes no longer at right
    // angles; the random turn then tilts the whole.
    const Body body = skewed.at(randomTurn(random) * stretch(3, 1, 1) * shapes::rotation({0, 0, 1}, 0.7));
    for (std::uint32_t i = 0; i < skewed.mesh.vert.size(); ++i) {
        // Computed with the same `place` as the body's own vertices, so the distance is exactly 0.
        // Neighbouring vertices stay at least 1 apart, far beyond the 0.01, so only vertex i may
        // be reported.
        const Body probe = dot.at(Matrix::translation(place(body.matrix, skewed.mesh.vert[i].P())));
        EXPECT_EQ(findRegions(pairOf(body, probe, 0.01), Adjacency::Vertex)[0].at(0).vertices, (NearVertices{{i, 0}}));
    }
}

TEST(ContactSearch, TakesTheNearestOfAllPairedBodiesAndOfNoOther)
{
    Random random{Seed};
    const Model model(hills(14, random));
    Comparison compare;
    for (int round = 0; round < 10; ++round) {
        // Bodies 0 and 1 are each paired with 2 and 3, but not with each other, and body 4 is in
        // no pair. Contacts with unpaired bodies must leave no trace in the result.
        Arrangement arrangement = {{}, {{0, 2}, {0, 3}, {1, 2}, {1, 3}}, between(0.3, 1.5, random)};
        for (int body = 0; body < 5; ++body)
            arrangement.bodies.push_back(model.at(randomMotion(3, random)));
        compare(arrangement);
    }
    EXPECT_GT(compare.refused, 2);
}

TEST(ContactSearch, DecidesTiesAsTheSceneDoesForMeshesStoredTurned)
{
    Random random{Seed};
    Comparison compare;
    for (int round = 0; round < 4; ++round) {
        const Matrix first = randomTurn(random), second = randomTurn(random);
        const Model a(plate(15, first)), b(plate(15, second));
        // The gap equals the distance, so only the rounding of the turned coordinates decides
        // whether a vertex is strictly nearer. The search has to round as the plain loops do to
        // pick the same vertices.
        const Arrangement tied = pairOf(a.at(shift(0, 0, 0.25) * undoing(first)), b.at(undoing(second)), 0.25);
        compare(tied);
        std::size_t count = 0;
        const std::vector<Regions> regions = findRegions(tied, Adjacency::Vertex);
        for (const Region& region : regions[0])
            count += region.vertices.size();
        EXPECT_GT(count, 0u);
        // All 225 vertices of the 15 by 15 plate, or none, would mean that rounding had not split
        // the ties.
        EXPECT_LT(count, 225u);
        // Each vertex that stands over a cell has that cell's four corners at the same distance,
        // sqrt(0.25 + 0.25 + 0.0625) = 0.75.
        compare(pairOf(a.at(shift(0.5, 0.5, 0.25) * undoing(first)), b.at(undoing(second)), 1)); // four nearest
    }
}

TEST(ContactSearch, NeedsStrictlyLessThanTheDistance)
{
    const Model rectangle(plate(2, stretch(30, 40, 1)));
    const auto regionsAt = [&](double height, double distance) {
        return findRegions(pairOf(rectangle.at(shift(0, 0, height)), rectangle.at(), distance), Adjacency::Vertex);
    };
    const std::vector<Regions> none(2);
    // The rectangle has two faces and an area of 30 * 40 = 1200. Both bodies must report it, as
    // each has its vertices opposite those of the other.
    const Region whole = {{0, 1}, {{0, 0.25}, {1, 0.25}, {2, 0.25}, {3, 0.25}}, 1200};
    EXPECT_EQ(regionsAt(0.25, 0.2500001), std::vector<Regions>(2, {whole}));
    EXPECT_EQ(regionsAt(0.25, 0.25), none);
    for (const double distance : {0.0, -1.0, double(NAN)})
        EXPECT_EQ(regionsAt(0, distance), none);
    // An infinite gap is not less than an infinite distance, and comparisons with NaN are false,
    // so neither makes a contact.
    for (const double height : {NAN, INFINITY})
        EXPECT_EQ(regionsAt(height, INFINITY), none);
}

/// A strip of triangles whose points all lie within `width` but for the last.
CMeshO heap(int size, double width, Random& random)
{
    std::vector<Point> points;
    std::vector<shapes::Triangle> triangles;
    for (int i = 0; i < size; ++i) {
        points.push_back(inCube(width, random));
        triangles.push_back({i, (i + 1) % size, (i + 2) % size});
    }
    points.back() = {1000, 0, 0};
    return shapes::mesh(points, triangles);
}

// With width 0, all points but the last coincide, so no split by position can part them; with 1e-9
// they differ only minutely.
TEST(ContactSearch, IsRightAndEndsWhenAskedWhereManyVerticesLieAtOnePlace)
{
    Random random{Seed};
    for (const double width : {0., 1e-9}) {
        const Model mover(heap(5000, width, random)), obstacle(heap(5000, width, random));
        const Arrangement arrangement = pairOf(mover.at(), obstacle.at(), 0.1);
        const std::vector<plain::Distances> near = plain::nearVertices(arrangement);
        const std::vector<Regions> regions = findRegions(arrangement, Adjacency::Vertex);
        for (std::size_t i = 0; i < near.size(); ++i)
            EXPECT_TRUE(regions.at(i).at(0).vertices == plain::listOf(near[i])) << width;

        const auto endsWhenAsked = [&](const auto& search) {
            // Atomic, so that the question may come from several threads at once. From the 51st on
            // the answer is to stop; `runUnlessStopped` must then return false, which requires the
            // search to keep asking while it works.
            std::atomic<int> questions{0};
            return !parallel::runUnlessStopped([&] { return ++questions > 50; }, search);
        };
        EXPECT_TRUE(endsWhenAsked([&] { findRegions(arrangement, Adjacency::Vertex); })) << width;
        EXPECT_TRUE(endsWhenAsked([&] { findCrossingFaces(arrangement, 1); })) << width;
    }
}

TEST(ContactSearch, BuildsNoTreeForBodiesThatAreFarApart)
{
    const Model a(plate(11)), b(plate(11)), far(plate(11));
    // The first two plates overlap from x = 5 to 10 with a gap of 0.125, which makes 6 * 11 = 66
    // near vertices. The third starts at y = 11, a whole unit past the first and beyond the
    // distance of 0.2.
    const Arrangement arrangement = {
        {a.at(), b.at(shift(5, 0, 0.125)), far.at(shift(0, 11, 0))}, {{0, 1}, {0, 2}}, 0.2};
    EXPECT_FALSE(penetrates(arrangement));
    EXPECT_EQ(findRegions(arrangement, Adjacency::Vertex)[0].at(0).vertices.size(), 66u);
    EXPECT_TRUE(a.shape.hasTree());
    EXPECT_FALSE(far.shape.hasTree());
}

// The blade pierces the triangle from the start, but far from any corner, so neither face is in
// contact. The dot at the origin brings only the triangle into contact, the one at (2, 2, -5) then
// the blade. Those contacts are with third bodies, yet the pair 0 and 1 is now refused.
TEST(ContactVerdict, RefusesOnlyWhereBothFacesAreInContactWithWhomever)
{
    const Model triangle(shapes::mesh({{0, 0, 0}, {10, 0, 0}, {0, 10, 0}}, {{0, 1, 2}})),
        blade(shapes::mesh({{2, 2, -5}, {3, 2, 5}, {2, 3, 5}}, {{0, 1, 2}})), dot(shapes::mesh({{0, 0, 0}}, {}));
    Arrangement arrangement = {{triangle.at(), blade.at(), dot.at(), dot.at(shift(2, 2, -5))}, {{0, 1}}, 0.5};
    EXPECT_FALSE(penetrates(arrangement));
    arrangement.pairs.push_back({0, 2});
    EXPECT_FALSE(penetrates(arrangement));
    arrangement.pairs.push_back({3, 1});
    EXPECT_TRUE(penetrates(arrangement));
}

/// Large enough that every step runs on all cores.
class LargeContact : public testing::Test
{
protected:
    static constexpr int Size = 190;

    /// The mover is a plate that rises and falls over a flat one, so each vertex has its nearest partner below it.
    static Point waveAt(int x, int y) { return Point(x, y, 0.3 + 0.25 * std::sin(x / 9.0) * std::cos(y / 7.0)); }

    // Must stay before the waves, whose initialiser draws from it.
    Random random{Seed};
    const Model waves{grid(Size, waveAt, &random)}, flat{plate(Size)};
};

TEST_F(LargeContact, IsRightAndTheSameOnOneThread)
{
    const Arrangement arrangement = pairOf(waves.at(), flat.at(), 0.27);
    // With 36100 vertices on each side a double loop would take over a billion distances. The
    // partner straight below is nearest, as heights stay under 0.6 while the next vertices are at
    // least 1 away.
    plain::Distances near;
    for (std::uint32_t i = 0; i < waves.mesh.vert.size(); ++i) {
        if (const double height = waves.mesh.vert[i].P()[2]; height < arrangement.distance)
            near[i] = length(Point(0, 0, height));
    }
    const Indices faces = plain::facesAround(waves.mesh, near);
    EXPECT_TRUE(sampleTouches(arrangement, 2));
    // The waves come no lower than about 0.05, so even a sample asked for 100 percent finds
    // nothing below that distance.
    EXPECT_FALSE(sampleTouches(pairOf(waves.at(), flat.at(), 0.05), 100));
    for (const Adjacency by : {Adjacency::Vertex, Adjacency::Edge}) {
        const std::vector<Regions> regions = findRegions(arrangement, by);
        EXPECT_GT(regions[0].size(), 10u);
        EXPECT_TRUE(regions[0] == plain::regionsOf(waves.mesh, faces, near, by));
        // Holds until the end of the loop's body, so the search above runs with all threads and
        // only the repetition with one.
        const tbb::global_control oneThread(tbb::global_control::max_allowed_parallelism, 1);
        EXPECT_TRUE(findRegions(arrangement, by) == regions);
    }
}

TEST_F(LargeContact, FindsOneThornAnywhere)
{
    const auto roughAt = [](int x, int y) { return Point(x, y, (x + y) % 2); }; // no box parts two of these
    const Model rough(grid(Size / 2, roughAt));
    for (const int thorn : {-1, 3, 47, 90}) {
        // The upper surface is the lower one lifted by 0.8, which cannot cross it; a thorn dips
        // one vertex 0.1 below its counterpart instead. The distance of 1 makes all faces contact
        // faces, so finding the thorn depends on testing them all. With -1 no vertex matches.
        const Model above(grid(Size / 2, [&](int x, int y) {
            return roughAt(x, y) + Point(0, 0, x == thorn && y == thorn ? -0.1 : 0.8);
        }));
        EXPECT_EQ(penetrates(pairOf(above.at(), rough.at(), 1)), thorn >= 0) << thorn;
    }
}

TEST_F(LargeContact, ManyPlacementsAtOnceGiveWhatTheyGiveOneByOne)
{
    std::vector<Arrangement> placements;
    for (int i = 0; i < 24; ++i)
        placements.push_back(
            pairOf(waves.at(shift(i ? between(120, 195, random) : 0, 0, between(-0.2, 0.2, random))), //
                   flat.at(), 0.5));
    const auto answer = [&](std::size_t i) {
        return std::pair(penetrates(placements[i]), findRegions(placements[i], Adjacency::Vertex));
    };
    std::vector<decltype(answer(0))> atOnce(placements.size());
    ASSERT_FALSE(flat.shape.hasTree()); // so that it is built from within the loop
    // All placements share the two shapes, so their trees are first asked for by several threads
    // at once. The answers one by one come afterwards and find the trees there.
    parallel::run(placements.size(), [&](std::size_t i) { atOnce[i] = answer(i); });
    for (std::size_t i = 0; i < placements.size(); ++i)
        EXPECT_TRUE(atOnce[i] == answer(i)) << i;
}

TEST(ContactRegions, OfAnyFaces)
{
    const CMeshO mesh = plate(11);
    const auto facesOf = [&](const Indices& faces, Adjacency by) {
        std::vector<Indices> lists;
        for (const Region& region : regionsOf(mesh, faces, by)) {
            lists.push_back(region.faces);
            EXPECT_NEAR(region.area, 0.5 * region.faces.size(), 1e-12);
        }
        return lists;
    };
    using Lists = std::vector<Indices>;
    // The input is unsorted and names face 9 twice. Faces come out ascending, without repeats, and
    // regions are ordered by their lowest face.
    EXPECT_EQ(facesOf({100, 9, 0, 8, 1, 9}, Adjacency::Vertex), (Lists{{0, 1}, {8, 9}, {100}}));
    EXPECT_EQ(facesOf({0, 1, 22}, Adjacency::Vertex), (Lists{{0, 1, 22}}));
    // Face 22 lies in the second cell of the second row and meets the first cell only at vertex
    // (1, 1), which joins them by vertex but not by edge.
    EXPECT_EQ(facesOf({0, 1, 22}, Adjacency::Edge), (Lists{{0, 1}, {22}}));
    EXPECT_EQ(facesOf({}, Adjacency::Edge), Lists());
}

TEST(ContactRegions, SliversHaveAnArea)
{
    Random random{Seed};
    for (int i = 0; i < 100; ++i) {
        const Point a = inCube(1, random), b = inCube(1, random);
        // The third point lies on the line from a to b up to rounding. A result of NaN would fail
        // here as well.
        EXPECT_NEAR(areaOf(a, b, a + (b - a) * 0.3), 0, 1e-6);
    }
}

TEST(ContactSample, HoldsItsShare)
{
    // The share held can differ widely from the percentage: 50 percent of 1000 vertices gives 667,
    // of 1001 only 250. Requests of 1 and of -5 percent hold all 1000.
    const int cases[][3] = {{1000, 100, 1000}, {1000, 75, 800}, {1000, 50, 667}, {1001, 50, 250},   {1000, 49, 250},
                            {1000, 40, 250},   {1000, 20, 142}, {1000, 10, 83},  {1000, 150, 1000}, {1000, 1, 1000},
                            {1000, -5, 1000},  {4, 10, 4},      {3, 40, 3},      {3, 50, 3}};
    for (const auto& [vertices, percent, expected] : cases) {
        const Sample sample(vertices, percent);
        int count = 0;
        for (int rank = 0; rank < vertices; ++rank)
            count += sample.contains(rank);
        EXPECT_EQ(count, expected) << percent << " percent of " << vertices;
    }
}

TEST(ContactTriangles, Intersect)
{
    // The long side runs along x + y = 4, so (2, 2) lies on it and (3, 3) beyond it. Touching at a
    // corner or an edge counts as intersecting.
    const Triangle base = {{{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}};
    const struct
    {
        const char* name;
        Triangle other;
        bool expected;
    } cases[] = {{"piercing", {{{1, 1, -1}, {1, 1, 1}, {2, 1, 1}}}, true},
                 {"overlapping in one plane", {{{1, 1, 0}, {5, 1, 0}, {1, 5, 0}}}, true},
                 {"inside", {{{1, 1, 0}, {2, 1, 0}, {1, 2, 0}}}, true},
                 {"beside it in one plane", {{{3, 3, 0}, {5, 3, 0}, {3, 5, 0}}}, false},
                 {"standing on it with a corner", {{{1, 1, 0}, {1, 1, 1}, {2, 1, 1}}}, true},
                 {"corner to corner", {{{4, 0, 0}, {5, 0, 1}, {5, 1, 1}}}, true},
                 {"edge to edge", {{{2, 2, -1}, {2, 2, 1}, {5, 5, 0}}}, true},
                 {"parallel", {{{0, 0, 0.001}, {4, 0, 0.001}, {0, 4, 0.001}}}, false},
                 {"through its plane beside it", {{{3, 3, -1}, {3, 3, 1}, {4, 3, 1}}}, false},
                 {"without area, beside it", {{{3, 3, -1}, {3, 3, 1}, {3, 3, 0.5}}}, false},
                 {"without area, through it", {{{1, 1, -1}, {1, 1, 1}, {1, 1, 0.5}}}, true},
                 {"a point above it", {{{1, 1, 1}, {1, 1, 1}, {1, 1, 1}}}, false},
                 {"not finite", {{{1, 1, -1}, {1, 1, 1}, {NAN, 1, 1}}}, false}};
    for (const auto& [name, other, expected] : cases) {
        EXPECT_EQ(intersect(base, other), expected) << name;
        // The answer may not depend on which triangle comes first.
        EXPECT_EQ(intersect(other, base), expected) << name << ", swapped";
    }
}

TEST(ContactTriangles, PlatesSideBySideInATiltedPlaneAreFree)
{
    Random random{Seed};
    const Model model(plate(8));
    for (int round = 0; round < 60; ++round) {
        const Matrix tilt = randomMotion(50, random);
        // The plate is 7 wide, so 7.01 leaves a gap of 0.01 within the common plane. After
        // tilting, rounding lifts corners slightly out of it, which must not pass for a crossing.
        const Body a = model.at(tilt), b = model.at(tilt * shift(7.01, between(-1, 1, random), 0));
        EXPECT_FALSE(penetrates(pairOf(a, b, 3))) << round;
        EXPECT_TRUE(plain::intersecting(plain::allPlaced(a), plain::allPlaced(b)).first.empty()) << round;
    }
}

TEST(ContactTriangles, ListsEqualADoubleLoop)
{
    Random random{Seed};
    const Model small(hills(12, random)), large(hills(90, random));
    int hits = 0;
    for (int round = 0; round < 12; ++round) {
        // The first two rounds use the mesh of 15842 faces, so that long lists are compared too;
        // the others have 242 on each side.
        const Triangles first = plain::allPlaced(round < 2 ? large.at() : small.at());
        const Triangles second = plain::allPlaced(small.at(randomMotion(2 * round, random)));
        const Intersecting expected = plain::intersecting(first, second), found = findIntersecting(first, second);
        EXPECT_EQ(found.first, expected.first);
        EXPECT_EQ(found.second, expected.second);
        EXPECT_EQ(anyIntersect(first, second), !expected.first.empty());
        EXPECT_FALSE(anyIntersect(first, {}));
        hits += !expected.first.empty();
    }
    EXPECT_GT(hits, 3);
    // Some rounds must hit and some must miss, or one of the two answers would go untested.
    EXPECT_LT(hits, 12);
}

} // namespace
} // namespace zeb::mesh::contact
