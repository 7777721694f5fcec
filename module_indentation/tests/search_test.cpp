/*
 * Checks a search over a grid of placements against a slow reference that detects collisions for
 * one placement at a time. The reference works out each matrix by itself, and both sides are
 * brought into the same form and order, so that a plain comparison decides. Further tests shift
 * the whole scene, limit how many findings are kept, and stop a search halfway. The grid's places
 * come from a random generator with its default seed, so runs can be repeated.
 */
#include "module_collision/commands/detectcollision.h"
#include "module_indentation/search/gridsearch.h"
#include "module_indentation/tests/fixtures.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/movetest.h"

#include <tbb/global_control.h>

#include <numeric>
#include <random>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using namespace zeb::collision;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace {

constexpr double Degree = M_PI / 180;

/// A placement with all that a result tells about it.
struct Outcome
{
    // Indices into the grid's positions, self angles and directions, in this order. Before
    // outcomes are compared, the middle one is replaced by the angle itself in millionths.
    std::array<std::size_t, 3> attempt;
    double area;
    ElementMatrixMap matrices;
    /// Regions by the model's name.
    std::map<QString, std::vector<FaceSet>> faces;

    // The area is compared exactly, without a tolerance, so both sides have to round in the same
    // way.
    bool operator==(const Outcome& o) const
    {
        return attempt == o.attempt && area == o.area && matrices == o.matrices && faces == o.faces;
    }
    // GoogleTest finds this through the argument's type and prints it when a comparison fails;
    // without it, the bytes of the object would be shown.
    friend void PrintTo(const Outcome& outcome, std::ostream* stream)
    {
        *stream << "attempt " << outcome.attempt[0] << ' ' << outcome.attempt[1] << ' ' << outcome.attempt[2]
                << ", area " << outcome.area;
    }
};
using Outcomes = std::vector<Outcome>;

Outcome describe(const std::array<std::size_t, 3>& attempt, double area, const ElementMatrixMap& matrices,
                 const CollisionGroupsMap& contacts)
{
    Outcome outcome{attempt, area, matrices, {}};
    for (const auto& [model, groups] : contacts) {
        // The entry is made even if a model has no regions, so a model without contact is compared
        // as well. Two models of the same name would share one entry.
        std::vector<FaceSet>& regions = outcome.faces[model->getName()];
        EXPECT_EQ(groups->getCollisionTimes(), 1u);
        for (const CollisionGroup* group : *groups->getCollisionGroupTimeT(0))
            regions.push_back(group->getFaces());
    }
    return outcome;
}

/// The rotation that the workers of all versions use: points are rows here.
Matrix4 rotateRows(const Vector4& axis, double angle)
{
    const double x = axis[0] * std::sin(angle / 2), y = axis[1] * std::sin(angle / 2),
                 z = axis[2] * std::sin(angle / 2), w = std::cos(angle / 2);
    // The quaternion is made from half the angle. Dividing by its squared length through s keeps
    // the matrix a pure rotation even if the axis is not of length one; an n of zero leaves the
    // identity.
    const double n = x * x + y * y + z * z + w * w, s = n > 0 ? 2 / n : 0;
    Matrix4 m = Matrix4::createIdentity();
    // Applied to rows, this turns against the sense it has for columns: with the z axis and 10
    // degrees, the point (1, 0, 0) goes to (0.985, -0.174, 0).
    const double values[3][3] = {{1 - s * (y * y + z * z), s * (x * y - w * z), s * (x * z + w * y)},
                                 {s * (x * y + w * z), 1 - s * (x * x + z * z), s * (y * z - w * x)},
                                 {s * (x * z - w * y), s * (y * z + w * x), 1 - s * (x * x + y * y)}};
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c)
            m(r, c) = values[r][c];
    return m;
}

Matrix4 transposed(const Matrix4& matrix)
{
    Matrix4 result;
    // i / 4 is the row and i % 4 the column: i = 6 fills (1, 2) from (2, 1).
    for (int i = 0; i < 16; ++i)
        result(i / 4, i % 4) = matrix(i % 4, i / 4);
    return result;
}

// Gives the mover's matrix for one attempt. It works on rows and relative to the resting element:
// the position goes in as translation, tilt and self rotation follow, and the centre is added back
// at the end. Without taking the centre off first, the rotations would swing the mover about the
// scene's origin.
Matrix4 getTransform(const SceneElement& mover, const SceneElement& resting, const Grid& grid,
                     const std::array<std::size_t, 3>& attempt)
{
    const Vector4 &position = grid.getPositions()[attempt[0]], &direction = grid.getRotations()[attempt[2]],
                  &axis = grid.getShieldInfo().sphereDirection;
    const double selfAngle = grid.getSelfAngles()[attempt[1]];
    Matrix4 rows = transposed(mover.getOrigin()) * transposed(mover.getTransformMatrix());
    const Matrix4& center = resting.getTransformMatrix();
    // This overwrites the whole translation, so of the mover's present pose just its turn and size
    // remain. The centre has no part in the fourth component, which stays that of the position.
    for (int i = 0; i < 4; ++i)
        rows(3, i) = position[i] - (i < 3 ? center(i, 3) : 0);
    // The angle passes through single precision. Worked out in double precision it would differ in
    // its last digits, and the exact comparison with the search could fail.
    const float cosine = float(direction.dot(axis));
    const float angle = float(std::acos(cosine / (direction.length() * axis.length())));
    // Equal directions have a cross product of zero, which gives no axis to turn about. The
    // negated test also catches an angle that is not a number, which acos returns when rounding
    // takes its argument above 1.
    const Matrix4 tilt =
        direction == axis || !(angle > 0) ? Matrix4::createIdentity() : rotateRows(direction.cross(axis), angle);
    // On rows the left factor acts first, so the mover is tilted and then spun about the sphere's
    // axis.
    Matrix4 placed =
        transposed(rows * (tilt * (selfAngle == 0 ? Matrix4::createIdentity() : rotateRows(axis, selfAngle))));
    for (int i = 0; i < 3; ++i)
        placed(i, 3) += center(i, 3);
    return placed;
}

/// Each placement as a detection of its own, one after the other.
Outcomes tryOneByOne(const ElementHandle& mover, const ElementHandle& resting, const Grid& grid)
{
    GroupBindingMap byModel, byUnit;
    Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
    Outcomes outcomes;
    // The nesting sets the order of the outcomes: positions outermost, then self angles, then
    // directions. They are compared as a list, so the search has to deliver its results in this
    // order too.
    for (std::size_t p = 0; p < grid.getPositions().size(); ++p)
        for (std::size_t a = 0; a < grid.getSelfAngles().size(); ++a)
            for (std::size_t d = 0; d < grid.getRotations().size(); ++d) {
                const ElementMatrixMap matrices = zeb::trajectory::createMatrixMapForCollision(
                    mover, getTransform(*mover, *resting, grid, {p, a, d}), byUnit);
                CollisionGroupsMap contacts;
                for (const auto& [model, unit] : byModel)
                    contacts[model.get()] = new CollisionGroups(static_cast<const SceneVCGModel*>(model.get()));
                zeb::commands::collision::DetectCollision(mover, byModel, byUnit, contacts, matrices).execute();
                double area = 0;
                for (const auto& [model, groups] : contacts)
                    area += groups->getCollisonAreaForTimeT(0);
                // An attempt counts if there is an area in contact and the move test allows it.
                // The move test is skipped for placements that touch nothing.
                if (area > 0 && zeb::trajectory::canDoMove(contacts, mover, byUnit, matrices, 0))
                    outcomes.push_back(describe({p, a, d}, area, matrices, contacts));
            }
    return outcomes;
}

// The models have uneven turns, places and origins, so that a factor left out or swapped in a
// matrix shows in the results.
struct SearchTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        setDistance(0.35);
        add("hills", makeHills());
        add("ball", zeb::trajectory::fixtures::makeBall());
        // It rests on the hills, which is no contact of the one that moves.
        add("third", makeTile());
        turn("hills", {1, 2, 0, 0}, 0.4, 1.1, {0.3, -0.2, 0});
        turn("ball", {0, 1, 3, 0}, 1, 0.8, {0.5, 2, 4});
        turn("third", {1, 0, 1, 0}, 0.3, 1, {3, 1, 0.7});
    }

    void turn(const QString& name, const Vector4& axis, double angle, double size, const Point& at)
    {
        const ElementHandle model = find(name);
        const Point place = at * scale();
        // Scaling acts first, then the turn, then the shift. With the shift before the scaling,
        // the size would change the place as well.
        model->setTransformMatrix(Matrix4::createTranslation(place[0], place[1], place[2]) *
                                  Matrix4::createRotation(axis.normalized(), angle) * Matrix4::createScaling(size));
        // The origin lies off the model's place, so mixing up the two would be noticed.
        model->setOriginPosition(place[0] + 0.7 * scale(), place[1], place[2] - 0.2 * scale());
    }

    /// Around the hills, from within to beyond the reach of a contact.
    GridPointer makeGrid(int positions = 60) const
    {
        // With the default seed each call draws the same numbers; a larger count adds positions
        // after those of a smaller one.
        std::mt19937 random;
        const auto within = [&](double low, double high) {
            return std::uniform_real_distribution(low, high)(random) * scale();
        };
        Grid::Points places, directions;
        for (int i = 0; i < positions; ++i)
            places.emplace_back(within(-4, 4), within(-4, 4), within(-1, 4), 1);
        // These lie in the x-z plane, from the sphere's axis to its opposite. The first is exactly
        // (0, 0, 1) and so takes the branch without a tilt.
        for (const double polar : {0.0, 0.5, 1.2, M_PI})
            directions.emplace_back(std::sin(polar), 0, std::cos(polar), 0);
        Grid::ShieldInfo info;
        info.directionStepping = 25 * Degree;
        info.directionSteppingStart = -30 * Degree;
        info.directionSteppingEnd = 60 * Degree;
        info.sphereDirection = {0, 0, 1, 0};
        return std::make_shared<Grid>(Grid::FullSphere, places, directions, 0, true, info, QString(), 1, 1, 0);
    }

    // Runs a search to its end, without hooks. The queue must be complete afterwards, so no
    // position may be left behind unfinished.
    static GridJob::Results search(const ElementHandle& mover, const ElementHandle& resting, const GridPointer& grid,
                                   std::optional<std::size_t> limit = std::nullopt)
    {
        const GridSearch search(mover, resting);
        PositionQueue queue(grid->getPositions().size());
        Findings findings(limit);
        search.run(grid, queue, findings, {});
        EXPECT_EQ(queue.countComplete(), queue.count());
        return search.createResults(grid, findings);
    }

    static Outcomes describeAll(const GridJob::Results& results)
    {
        Outcomes outcomes;
        for (const GridJob::Result& result : results) {
            const auto& angles = result->position ? result->selfAngle : 0;
            outcomes.push_back(describe({result->positionIndex, 0, result->directionIndex}, result->area,
                                        result->elementMatrices, result->collisionGroups));
            // Results carry the angle and not its index, so both sides are compared in millionths:
            // 0.5 becomes 500000. A negative angle wraps round in the unsigned type, in the same
            // way on both sides.
            outcomes.back().attempt[1] = std::size_t(std::lround(angles * 1e6));
        }
        return outcomes;
    }

    // Runs the search twice against one reference, first with the usual number of threads and then
    // with a single one, as the results must not depend on how the work is shared out.
    void expectSameAsOneByOne(const QString& mover, const QString& resting)
    {
        const GridPointer grid = makeGrid();
        Outcomes expected = tryOneByOne(find(mover), find(resting), *grid);
        for (Outcome& outcome : expected)
            outcome.attempt[1] = std::size_t(std::lround(grid->getSelfAngles()[outcome.attempt[1]] * 1e6));
        // Without this, two empty lists would pass as equal.
        EXPECT_GT(expected.size(), 20u);
        EXPECT_EQ(describeAll(search(find(mover), find(resting), grid)), expected);
        // The limit holds as long as this object lives, which is to the end of the function.
        const tbb::global_control one(tbb::global_control::max_allowed_parallelism, 1);
        EXPECT_EQ(describeAll(search(find(mover), find(resting), grid)), expected);
    }
};

TEST_F(SearchTest, FindsWhatSingleDetectionsFind)
{
    expectSameAsOneByOne("ball", "hills");
    run("selectsceneelements([ball,third])");
    run("addtrajectorygroup");
    // The group is reached through its member, whatever name it was given. It first moves over the
    // hills and then rests while the hills move.
    const QString group = find("ball")->getParentSceneElement()->getName();
    expectSameAsOneByOne(group, "hills");
    expectSameAsOneByOne("hills", group);
}

/// With the same matrix and contacts come the same results.
std::vector<std::pair<std::uint64_t, double>> listAreas(const GridJob::Results& results)
{
    // Matrices are left out, since they differ when the scene is shifted.
    std::vector<std::pair<std::uint64_t, double>> areas;
    for (const GridJob::Result& result : results)
        areas.emplace_back(result->positionIndex, result->area);
    return areas;
}

TEST_F(SearchTest, FindsTheSameWhereverTheSceneStands)
{
    const GridPointer grid = makeGrid();
    const auto areas = listAreas(search(find("ball"), find("hills"), grid));
    EXPECT_GT(areas.size(), 20u);

    // The larger a coordinate, the fewer digits are left after its point, so this shows whether
    // the search works relative to the resting model.
    const Matrix4 shift = Matrix4::createTranslation(4096, -512, 1024);
    for (const char* const name : {"hills", "ball", "third"})
        find(name)->setTransformMatrix(shift * find(name)->getTransformMatrix());
    // Grid positions are places in the scene. If they stayed behind, the search would look beside
    // the hills.
    Grid::Points positions = grid->getPositions();
    for (Vector4& position : positions)
        position = shift * position;
    const auto moved = std::make_shared<Grid>(*grid);
    moved->setPositions(positions);
    EXPECT_EQ(listAreas(search(find("ball"), find("hills"), moved)), areas);
}

TEST_F(SearchTest, KeepsTheBestAsTheyComeFirstAmongAll)
{
    // Nothing here takes back a selection, so the round for the hills still has that of the third
    // model.
    for (const char* const selected : {"", "third", "hills"}) {
        SCOPED_TRACE(selected);
        if (*selected) {
            auto& model = static_cast<SceneVCGModel&>(*find(selected));
            std::vector<unsigned> half(meshOf(model).face.size() / 2);
            std::iota(half.begin(), half.end(), 0);
            model.addFaceSelection(half);
        }
        const GridPointer grid = makeGrid(200);
        GridJob all(find("ball"), find("hills"), grid);
        all.setResults(search(find("ball"), find("hills"), grid));
        const auto areas = listAreas(all.getResults());
        // Working out the areas anew must give what the search itself has found, with and without
        // selected faces.
        all.reCalculateArea();
        EXPECT_EQ(listAreas(all.getResults()), areas);

        GridJob best(find("ball"), find("hills"), grid);
        best.setResults(search(find("ball"), find("hills"), grid, 5));
        // One search keeps its best while it runs, the other is sorted at the end. Equal areas
        // have to be ordered alike in both, as the position's index is compared too.
        auto first = listAreas(all.getSortedResults());
        ASSERT_GT(first.size(), 50u);
        first.resize(5);
        EXPECT_EQ(listAreas(best.getSortedResults()), first);
    }
}

TEST_F(SearchTest, ReportsWhatItHasNotTriedWhenItIsStopped)
{
    Grid::ShieldInfo info;
    info.sphereDirection = {0, 0, 1, 0};
    const auto grid = std::make_shared<Grid>(Grid::FullSphere, makeGrid()->getPositions(),
                                             Grid::Points{info.sphereDirection}, 0, true, info, QString(), 1, 1, 0);
    PositionQueue queue(grid->getPositions().size());
    Findings findings;
    // The first two questions are answered with no, each later one with yes. The counter is
    // atomic, so it stays right if several threads ask.
    std::atomic<int> questions{0};
    std::size_t finished = 0, dropped = 0;
    GridSearch::Hooks hooks;
    // Before the round, and before the first position of it.
    hooks.isStopped = [&] { return ++questions > 2; };
    hooks.finished = [&](auto) { ++finished; };
    hooks.dropped = [&](auto) { ++dropped; };
    GridSearch(find("ball"), find("hills")).run(grid, queue, findings, hooks);
    EXPECT_EQ(finished, 1u);
    EXPECT_EQ(queue.countComplete(), 1u);
    EXPECT_GT(dropped, 0u);
    // What was taken from the queue is either finished or reported as dropped. Dropped positions
    // do not count as waiting again, so the caller has to rely on the report to put them back.
    EXPECT_EQ(finished + dropped, queue.count() - queue.countWaiting());
}

} // namespace
