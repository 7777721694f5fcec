/*
 * Moves a mover along paths of points or triangles past small shapes and compares the steps,
 * matrices, contacts and logged messages with values worked out by hand. A test sets up models and
 * settings, and the fixture then turns the path into vertices relative to its first point,
 * collects the collision data, builds a walk and runs it. After an ordinary walk, shared checks
 * test each stored time step again for intersections and contacts, so even a test with a single
 * expectation covers the whole path. The request, its settings and the last log live in the
 * fixture and carry over from one walk to the next within a test, as do the places where models
 * were left. A few tests skip the walk and question the probe or the deflection search directly.
 */
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/tests/fixtures.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/deflection.h"
#include "module_trajectory/tests/shapes.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QScopeGuard>

#include <tbb/global_control.h>

#include <random>
#include <thread>

using namespace zeb::trajectory;
using namespace zeb::trajectory::fixtures;
using zeb::collision::CollisionTypes;
using zeb::collision::FaceSet;
using zeb::project::fixtures::setProjectSetting;
using zeb::scene::trajectory::isSamePlace;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace {

using Points = std::vector<Point>;

// This text and the next are counted literally in the log, so their spelling has to match what the
// walk writes.
constexpr char NoDeflection[] = "deflection not possible - stop";
constexpr char Skipping[] = "skipping vertice...";

// The fourth component is 1, which makes this a position that a matrix also translates; a
// direction needs 0 there.
Vector4 toVector(const Point& p)
{
    return {p[0], p[1], p[2], 1};
}

// Sends the local origin through the matrix, which leaves just the translation, whatever the
// rotation.
Vector4 positionOf(const Matrix4& matrix)
{
    return matrix * Vector4(0, 0, 0, 1);
}

// Compares by distance, so expected values need about six decimals. On failure it prints the place
// that was found, which a plain boolean could not.
testing::AssertionResult isAt(const Vector4& v, const Point& expected)
{
    if (length(Point(v[0], v[1], v[2]) - expected) < 2e-6)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at " << v[0] << ", " << v[1] << ", " << v[2];
}

/// Level triangles, with the first joint at each of the points, about which all but the first are turned.
Points trianglesAt(const Points& points, double angle = 0)
{
    Points corners;
    for (const Point& p : points) {
        // The list is empty only for the first point, so that triangle stays unturned. With angle
        // 0 a point p gives p, p + (2, 0, 0) and p + (1, 2, 0); other angles turn both offsets
        // about p in the xy plane.
        const double sine = corners.empty() ? 0 : std::sin(angle), cosine = corners.empty() ? 1 : std::cos(angle);
        corners.insert(corners.end(),
                       {p, p + Point(2 * cosine, 2 * sine, 0), p + Point(cosine - 2 * sine, sine + 2 * cosine, 0)});
    }
    return corners;
}

// One character per step, x where the step was made with proper motion: a walk of four steps that
// gives way in the third reads "..x.".
std::string flagsOf(const WalkRecord& record)
{
    std::string flags;
    for (const bool flag : record.properMotion)
        flags += flag ? 'x' : '.';
    return flags;
}

class WalkTest : public zeb::collision::fixtures::ContactTest
{
protected:
    // The base class has to be set up first, as the handler is used right after it. The grid added
    // last measures 60 by 80, a diagonal of exactly 100, so the scaling leaves the small shapes at
    // their own size; at z = -500 it is out of reach of the paths.
    void SetUp() override
    {
        ContactTest::SetUp();
        m_Handler->setCollisionActivation(false);
        setProjectSetting("collisiondistance", 0.8);
        // The scene scales its largest model to a diagonal of 100.
        add(Shape().addGrid(1, 1, [](int i, int j) { return Point(60 * i, 80 * j, 0); }), {0, 0, -500});
    }

    ElementHandle add(const Shape& shape, const Point& position = {})
    {
        const ElementHandle model = shape.makeModel("model").get();
        m_Scene->addElement(model.get());
        moveTo(model, position);
        return model;
    }
    // Places both models at the origin, one inside the other. A point walk then moves the mover to
    // its first point, but before a triangle walk a test has to place the mover itself.
    void addScene(const Shape& obstacle = makeSheet(), const Shape& mover = makeCube())
    {
        m_Obstacle = add(obstacle);
        m_Request.mover = m_Mover = add(mover);
    }
    // The position is absolute, not an offset, so moving a model to {0, 0, 0} brings it home after
    // it gave way. A rotation is not undone by this.
    static void moveTo(const ElementHandle& element, const Point& position)
    {
        element->setTransformMatrix(getNextStep(element->getTransformMatrix(), toVector(position)));
    }

    /// Switches proper motion on.
    SceneTrajectoryGroup* group(const std::vector<ElementHandle>& models, double radius, double stepping)
    {
        auto* const made = new SceneTrajectoryGroup;
        m_Scene->addElement(made);
        for (const ElementHandle& model : models) {
            made->addChild(model.get(), true);
            made->setRadius(*model, radius);
            made->setStepping(*model, stepping);
        }
        // This outlasts the call; tests that compare walks with and without giving way overwrite
        // the setting after grouping.
        m_Settings.allowProperMotion = true;
        return made;
    }

    // Clears the time steps of the last walk, so that step numbers start at 0 again, and collects
    // the models anew, because tests add, group and remove them between walks. The request is
    // returned as a copy: whatever a test changes in the settings or callbacks has to be set
    // before this call.
    WalkRequest prepare(double lambda)
    {
        m_Handler->deleteAllTimesteps();
        m_Request.byModel = m_Request.byUnit = {};
        TrajectoryHandler::getPreCollisionInformation(m_Request.byModel, m_Request.byUnit);
        m_Request.algorithm = CollisionTypes::getInstance()->getChoosenHandler();
        m_Request.lambda = lambda;
        return m_Request;
    }
    /// Counted from the first of them.
    std::vector<Vector4> toVertices(const Points& points)
    {
        // The list must not be empty. A path from x = 5412345.1 to 5412346.1 becomes vertices at
        // about 0 and 1, with the large part kept apart in the origin, so that the step arithmetic
        // works on small numbers.
        const Point& first = points.front();
        m_Request.origin = {first[0], first[1], first[2], 0};
        std::vector<Vector4> vertices;
        for (const Point& point : points)
            vertices.push_back(toVector(point - first));
        return vertices;
    }
    std::unique_ptr<PointWalk> plan(double lambda, const Points& points)
    {
        // This must come before prepare, since it writes the origin into the request that prepare
        // then copies. Within a single call expression the order of the two would be open.
        const std::vector<Vector4> vertices = toVertices(points);
        return createPointWalk(prepare(lambda), vertices);
    }
    // The path gives the absolute place of the mover here. In a triangle walk the mover instead
    // follows the motion of the triangles from wherever it stands, keeping its offset from them.
    WalkResult<Vector4> walk(double lambda, const Points& points) { return finish(*plan(lambda, points)); }
    WalkResult<TrianglePointer> walkTriangles(double lambda, const Points& corners, const TriangleLimits& limits = {})
    {
        const std::vector<Vector4> vertices = toVertices(corners);
        return finish(*createTriangleWalk(prepare(lambda), vertices, limits, {}));
    }

    template <class Step>
    WalkResult<Step> runLogged(Walk<Step>& walk)
    {
        testing::internal::CaptureStderr();
        // The guard ends the capture even if the walk throws; otherwise the next capture would
        // abort the test program. It replaces the log, so later counts refer to this walk alone.
        const auto keepLog = qScopeGuard([this] { m_Log = testing::internal::GetCapturedStderr().c_str(); });
        walk.run();
        return walk.takeResult();
    }
    /// Checks what holds after every walk from a free start.
    template <class Step>
    WalkResult<Step> finish(Walk<Step>& walk)
    {
        WalkResult<Step> result = runLogged(walk);
        // Steps, matrices and flags run in parallel and are indexed by the same time step, also in
        // the handler's groups. A refused start breaks this, as it leaves a time step without a
        // result step, so such tests use runLogged instead.
        EXPECT_EQ(result.matrices.size(), result.steps.size());
        EXPECT_EQ(result.properMotion.size(), result.steps.size());
        const CollisionGroupsMap groups = m_Handler->getCollisionGroups();
        for (const auto& [model, ofModel] : groups)
            EXPECT_EQ(ofModel->getCollisionTimes(), result.steps.size());
        for (std::size_t t = 0; t < result.matrices.size(); ++t) {
            // Tests the recorded matrices, not the live scene, so a step that was altered after it
            // had been stored is caught too.
            EXPECT_TRUE(canDoMove(groups, m_Request.mover, m_Request.byUnit, result.matrices[t], t)) << "step " << t;
            EXPECT_TRUE(hasContactsOf(result.matrices[t], t)) << "step " << t;
        }
        // The scene has to end up as the last step shows it, given-way models included. The test
        // for an empty result comes first because back() is undefined on an empty list.
        for (const auto& [model, ofModel] : groups)
            EXPECT_TRUE(result.steps.empty() || isSamePlace(ofModel->getSceneElement()->getCompleteTransformMatrix(),
                                                            result.matrices.back().at(ofModel->getSceneElement())));
        return result;
    }

    /// Whether a new search finds the contacts of the time step where these matrices place the models.
    bool hasContactsOf(const ElementMatrixMap& matrices, std::size_t t) const
    {
        const zeb::collision::DetectionRequest placed(m_Request.mover, m_Request.byModel, m_Request.byUnit, matrices);
        zeb::collision::ModelFaceMap stored;
        // A model gets an entry only once a group of it exists at this time, so models without
        // contact are missing from the map. The comparison below is exact and relies on the search
        // leaving them out as well.
        for (const auto& [model, groups] : m_Handler->getCollisionGroups())
            for (const zeb::collision::CollisionGroup* group : *groups->getCollisionGroupTimeT(t))
                stored[model].insert(group->getFaces().begin(), group->getFaces().end());
        return m_Request.algorithm->createSearch(placed).findContactFaces() == stored;
    }

    // Counts in the log of the most recent walk only.
    int countLogged(const char* text) const { return int(m_Log.count(text)); }
    // Element 14 is the z translation, as matrices are stored column by column. A step number out
    // of range throws, which fails the test instead of reading past the end.
    static double heightOf(const ElementHandle& model, const WalkRecord& record, std::size_t step)
    {
        return record.matrices.at(step).at(model)[14];
    }

    WalkRequest m_Request;
    // Refers into the request, so a change here reaches the next walk that is prepared.
    TrajectorySettings& m_Settings = m_Request.settings;
    ElementHandle m_Obstacle, m_Mover;
    QString m_Log;
};

TEST_F(WalkTest, freePathsGiveTheirWayPoints)
{
    addScene();
    EXPECT_EQ(walk(0.1, {{0, 0, 5}, {1, 0, 5}}).steps.size(), 12u);
    EXPECT_TRUE(isAt(positionOf(m_Mover->getTransformMatrix()), {1, 0, 5}));
    EXPECT_EQ(walk(0.1, {{5412345.1, 0, 5}, {5412346.1, 0, 5}}).steps.size(), 12u);
    // Four step lengths of path give the start and four more steps at each scale. Rounding must
    // not add a tiny sixth step or lose the last one.
    for (double scale = 0.1; scale < 3; scale += 0.1)
        EXPECT_EQ(walk(scale, {{-2.2 * scale, 0, 5}, {1.8 * scale, 0, 5}}).steps.size(), 5u) << scale;

    // The legs measure 2, 0, 2, 2 and 2, so with the start there are 9 steps. The repeated point
    // is reported as an empty leg but neither adds a step nor counts as skipped.
    const auto repeated = walk(1, {{0, 0, 5}, {2, 0, 5}, {2, 0, 5}, {4, 0, 5}, {4, 2, 5}, {4, 4, 5}});
    EXPECT_EQ(repeated.steps.size(), 9u);
    EXPECT_EQ(countLogged("Length of (sub-)path is zero"), 1);
    EXPECT_EQ(countLogged(Skipping), 0);
    EXPECT_EQ(walk(1, {{0, 0, 5}, {0, 0, 5}, {2, 0, 5}, {2, 2, 5}}).steps.size(), 5u);
    EXPECT_EQ(countLogged(Skipping), 0);

    // A path that consists of one repeated point has no direction at all and gives no step, not
    // even the start.
    EXPECT_EQ(walk(1, {{0, 0, 5}, {0, 0, 5}}).steps.size(), 0u);
    EXPECT_EQ(countLogged("Path is to short - aborting!"), 1);
}

TEST_F(WalkTest, onlyStepsNearTheObstacleHaveContacts)
{
    addScene();
    // The time steps lie at z = 3.5, 2.5 and 1.5. The cube reaches 1 below its centre, so the gaps
    // to the sheet are 2.5, 1.5 and 0.5, and only the last is below the contact distance of 0.8.
    walk(1, {{0, 0, 3.5}, {0, 0, 1.5}});
    const auto groups = m_Handler->getCollisionGroup(m_Obstacle.get());
    EXPECT_EQ(groups->getCollidingFacesForTimestep(1), 0u);
    EXPECT_GT(groups->getCollidingFacesForTimestep(2), 0u);
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 2u);
}

TEST_F(WalkTest, slidesOffAnEdgeHoweverTheSceneIsTurned)
{
    addScene();
    // A quarter turn maps the cube onto itself, so turning the sheet and the path is enough to get
    // the same situation in another orientation, with different rounding.
    for (const double angle : {0.0, M_PI_2}) {
        const Matrix4 turn = Matrix4::createRotation({1, 0, 0, 0}, angle);
        const auto turned = [&](const Point& p) {
            const Vector4 v = turn * toVector(p);
            return Point(v[0], v[1], v[2]);
        };
        m_Obstacle->setTransformMatrix(turn);
        const auto steps = walk(0.5, {turned({27.05, 0, 3}), turned({36.05, 0, -6})}).steps;
        ASSERT_EQ(steps.size(), 30u);
        // After five full steps of 0.5 a shorter one of 0.3 fits: z = 3 - 2.8 / √2 = 1.0201, where
        // a sixth full step would end at 0.8787, inside the sheet. Steps 7 to 10 then go level by
        // 0.5 each, and step 11 goes down again once the cube is past the edge.
        EXPECT_TRUE(isAt(steps[6], turned({29.029899, 0, 1.020101})));
        EXPECT_TRUE(isAt(steps[10], turned({31.029899, 0, 1.020101})));
        EXPECT_TRUE(isAt(steps[11], turned({31.100610, 0, 0.949390})));
        EXPECT_TRUE(isAt(steps[29], turned({36.05, 0, -6})));
    }
}

TEST_F(WalkTest, stopsHeadOnAndSkipsTheVertex)
{
    addScene();
    auto steps = walk(0.7, {{0, 0, 5.03}, {0, 0, -5}}).steps;
    // Another full step from 1.53 would end at 0.83, but the cube needs more than 1. The shorter
    // step of 0.5 to 1.03 is the approach that is gone when approximation is switched off below.
    const double heights[] = {5.03, 4.33, 3.63, 2.93, 2.23, 1.53, 1.03};
    ASSERT_EQ(steps.size(), std::size(heights));
    for (std::size_t i = 0; i < steps.size(); ++i)
        EXPECT_TRUE(isAt(steps[i], {0, 0, heights[i]}));
    EXPECT_EQ(countLogged(NoDeflection), 1);

    const Points path{{0, 0, 5.03}, {0, 0, -5}, {5, 0, 5}};
    steps = walk(0.7, path).steps;
    // Seven steps lead down as before. From z = 1.03 it is 6.38 to the next vertex, which takes
    // ten steps of at most 0.7, and the first of them ends at x = 0.7 * 5 / 6.38 = 0.548.
    ASSERT_EQ(steps.size(), 17u);
    EXPECT_TRUE(isAt(steps[7], {0.548209, 0, 1.465278}));
    EXPECT_EQ(countLogged(Skipping), 1);

    // The settings add up: first the walk ends where it is blocked, with 7 steps, and then the
    // shortened approach is missing as well, which leaves 6.
    m_Settings.allowSkipping = false;
    EXPECT_EQ(walk(0.7, path).steps.size(), 7u);
    m_Settings.approximation = false;
    EXPECT_EQ(walk(0.7, path).steps.size(), 6u);
}

TEST_F(WalkTest, everyWayThatWasBegunSkipsOneVertex)
{
    addScene();
    // Three vertices lie below the sheet, and each leg towards one of them is blocked and costs
    // just that vertex. The last vertex is above and is reached.
    walk(0.7, {{0, 0, 5.03}, {0, 0, -5}, {0, 0, -6}, {0, 0, -7}, {0, 0, 5}});
    EXPECT_EQ(countLogged(Skipping), 3);
    EXPECT_TRUE(isAt(positionOf(m_Mover->getTransformMatrix()), {0, 0, 5}));
}

TEST_F(WalkTest, givesUpAVertexInsideAnObstacle)
{
    addScene();
    // The vertex lies in the sheet itself. The cube slides along until it is above x = 6, where
    // sliding on would only lead away again. The bound of 20 steps, for a path 6.7 long, catches a
    // walk that slides back and forth.
    const auto stuck = walk(0.5, {{0, 0, 3.03}, {6, 0, 0}}).steps;
    EXPECT_LT(stuck.size(), 20u);
    EXPECT_NEAR(stuck.back()[0], 6, 0.05);
    EXPECT_EQ(countLogged("The next path point cannot be reached - stop"), 1);

    // Under a ridge, and with a vertex to skip to.
    m_Scene->removeElement(m_Obstacle.get());
    add(makeTerrain(20, 8, [](double x, double) { return -std::abs(x) / 2; }));
    const auto steps = walk(0.5, {{-1, 0, 3.03}, {0.2, 0, -1}, {0, 0, 6}}).steps;
    EXPECT_TRUE(isAt(steps.back(), {0, 0, 6}));
}

TEST_F(WalkTest, noSettingHangsInACornerOrAHollow)
{
    // A groove, a pit with four sloping sides and a round bowl: places where one deflection leads
    // straight into the next.
    const std::function<double(double, double)> terrains[] = {
        [](double x, double) { return std::abs(x); }, [](double x, double y) { return std::abs(x) + std::abs(y); },
        [](double x, double y) { return (x * x + y * y) / 40; }};
    m_Request.mover = add(makeBall());
    for (const auto& height : terrains) {
        const ElementHandle terrain = add(makeTerrain(12, 12, height));
        // Zero, negative and huge values are included since a count by such a step may not get to
        // its end. The lower bound of five steps only shows that the walk came down at all; ending
        // is the real test.
        for (const auto& [passes, degrees] : {std::pair{5, 5}, {0, 0}, {-3, -1}, {1000, 1000}}) {
            m_Settings.approximationValue = passes;
            m_Settings.degreeSteps = degrees;
            m_Settings.degreeMax = std::numeric_limits<int>::max();
            const Points path{{1.3, 0.4, 6}, {-0.5, 0.1, -4}};
            EXPECT_GT(walk(0.4, path).steps.size(), 5u);
            // The point walk has left the model in the hollow, and triangles move it from where it
            // stands, so it has to be put back first.
            moveTo(m_Request.mover, path.front());
            EXPECT_GT(walkTriangles(0.4, trianglesAt(path)).steps.size(), 5u);
        }
        m_Scene->removeElement(terrain.get());
    }
}

TEST_F(WalkTest, aStepWhoseLengthOverflowsEndsTheWalk)
{
    addScene();
    // This stop is only a safety net that keeps a failing test from running on. Squaring 1e200
    // exceeds the range of a double and gives infinity, and the walk has to end by itself before
    // 100 time steps.
    m_Request.isStopped = [this] { return m_Handler->getNumberOfTimeSteps() >= 100; };
    EXPECT_LT(walk(1e200, {{0, 0, 5}, {0, 0, 3}, {1, 0, 0.5}, {5, 0, 5}, {6, 0, 5}}).steps.size(), 100u);
    EXPECT_GT(countLogged("The next path point cannot be reached - stop"), 0);
}

TEST_F(WalkTest, aStartInContactLeavesOneTimeStep)
{
    addScene();
    // Runs the walk without the common checks: the result is empty, yet the handler keeps the one
    // time step that shows the contact.
    const auto expectRefusal = [this](const Point& start) {
        EXPECT_TRUE(runLogged(*plan(1, {start, {0, 0, 5}})).steps.empty());
        EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);
        EXPECT_EQ(countLogged("start position is in collision"), 1);
    };
    expectRefusal({0, 0, 0.5});
    // From here on the mover belongs to a group while the request still names the member. The
    // start is refused although z = 9 is well clear of the sheet.
    group({m_Mover}, 1, 1);
    expectRefusal({0, 0, 9});
}

TEST_F(WalkTest, aStartNumberCountsOffWayPoints)
{
    addScene();
    const Points path{{0, 0, 5}, {2, 0, 5}, {2, 2, 5}};
    const auto counted = plan(1, path);
    // The way points are numbered from 1: (0, 0, 5), (1, 0, 5), (2, 0, 5), (2, 1, 5), (2, 2, 5).
    // Number 3 is therefore the corner, and the walk after it returns just the two points that
    // follow. Number 0 is accepted too, while 6 and -1 do not exist.
    ASSERT_TRUE(counted->placeAtStartNumber(3));
    EXPECT_TRUE(isAt(positionOf(m_Mover->getTransformMatrix()), {2, 0, 5}));
    EXPECT_EQ(finish(*counted).steps, (std::deque{toVector({2, 1, 5}), toVector({2, 2, 5})}));

    // A new plan for each number, so that an earlier placing cannot influence the answer.
    for (const auto& [number, exists] : {std::pair{0, true}, {5, true}, {6, false}, {-1, false}})
        EXPECT_EQ(plan(1, path)->placeAtStartNumber(number), exists) << number;
}

TEST_F(WalkTest, stopsWhereverItIsAsked)
{
    addScene(makeTerrain(12, 8, [](double x, double) { return std::abs(x); }));
    const Points path{{1.3, 0, 5}, {0, 0, -4}, {0, 0, 6}};
    group({m_Obstacle}, 0.3, 0.05);
    for (const bool givesWay : {false, true}) {
        m_Settings.allowProperMotion = givesWay;
        m_Request.isStopped = [] { return false; };
        // The walk without a stop serves as the reference; a stopped walk has to return an exact
        // beginning of it.
        const auto whole = walk(0.5, path).steps;
        std::size_t count = 0;
        // The number of questions answered with no grows as 0, 1, 2, 3, 4, 6, 8, 11 and so on,
        // closely spaced at first and then wider, to keep the number of walks small. The loop ends
        // once a walk gets through to its full length.
        for (int questions = 0; count < whole.size(); questions += 1 + questions / 4) {
            moveTo(m_Obstacle, {0, 0, 0});
            // The counter is shared because copies of the callback must count together, and atomic
            // so that it may be asked from several threads. With 0 the very first question already
            // stops the walk.
            m_Request.isStopped = [left = std::make_shared<std::atomic<int>>(questions)] { return --*left < 0; };
            const auto steps = walk(0.5, path).steps;
            EXPECT_TRUE(std::equal(steps.begin(), steps.end(), whole.begin()));
            // A later stop must not give fewer steps. The exchange keeps the new length for the
            // next round and for the loop condition.
            EXPECT_GE(steps.size(), std::exchange(count, steps.size()));
        }
    }
}

TEST_F(WalkTest, aNewModelEndsTheWalk)
{
    addScene();
    // The path has 8 way points, so half of it is done after 4 steps. The cube is added from
    // within the running walk, which has to notice it before the fifth step.
    m_Request.updateProcessed = [this](int percent) {
        if (percent >= 50)
            add(makeCube(), {20, 0, 9});
    };
    EXPECT_EQ(runLogged(*plan(1, {{0, 0, 5}, {7, 0, 5}})).steps.size(), 4u);
    EXPECT_EQ(countLogged("A model was added or removed - stop"), 1);
}

TEST_F(WalkTest, doesNotWaitForTheCollisionWindow)
{
    addScene();
    m_Handler->getCollisionGui()->show();
    const auto planned = plan(1, {{0, 0, 1.5}, {4, 0, 1.5}});
    m_Handler->lock();
    // The walk runs on a second thread while this one holds the lock. If it waited for that lock,
    // join would not return and the test would hang.
    std::thread([&planned] { planned->run(); }).join();
    m_Handler->unLock();
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 4u);
}

TEST_F(WalkTest, oneThreadGivesTheSameBitsAsAll)
{
    addScene(makeTerrain(40, 40, [](double x, double y) { return std::sin(x) * std::cos(y) / 3; }), makeBall(160));
    const auto walkOnce = [this] {
        const auto result = walk(0.5, {{17, 0.3, 2}, {24, 1, -3}});
        // The areas are compared besides steps and matrices, because a sum over faces changes in
        // its last bits when the order of adding does.
        std::vector<double> areas;
        for (std::size_t t = 0; t < result.steps.size(); ++t)
            areas.push_back(m_Handler->getCollisionGroup(m_Mover.get())->getCollisonAreaForTimeT(t));
        return std::tuple(result.steps, result.matrices, areas);
    };
    const auto withAll = walkOnce();
    // Limits TBB to one thread for as long as this object lives, so the parallel walk has to be
    // done before it is created. The comparison is exact, without tolerance.
    const tbb::global_control oneThread(tbb::global_control::max_allowed_parallelism, 1);
    EXPECT_TRUE(walkOnce() == withAll);
}

TEST_F(WalkTest, theVerdictIsThatOfAStoredStep)
{
    addScene();
    const WalkRequest request = prepare(1);
    const CollisionGroupsMap groups = m_Handler->getCollisionGroups();
    ContactProbe probe(request);
    for (const double z : {5.0, 1.6, 1.3, 0.2}) {
        // The rotation is applied first. Turned by 0.7, a cube of half edge 1 reaches cos 0.7 +
        // sin 0.7 = 1.409 below its centre, so heights 5 and 1.6 are free while 1.3 and 0.2 cross
        // the sheet.
        probe.place(Matrix4::createTranslation(9, -7, z) * Matrix4::createRotation({1, 0, 0, 0}, 0.7));
        const ElementMatrixMap& matrices = probe.getMatrices();
        const bool isFree = z > 1.41;
        // The placement becomes time step 0, which the following functions refer to. It is deleted
        // at the end of the round so that the next height is step 0 again.
        ASSERT_TRUE(probe.appendTimeStep());
        EXPECT_EQ(probe.isFree(), isFree);
        EXPECT_EQ(canDoMove(groups, m_Mover, request.byUnit, matrices, 0), isFree);
        EXPECT_EQ(canMoveByOctree(groups, m_Mover, request.byUnit, matrices, 0), isFree);
        // This function answers the opposite question, whether there is a collision, and so has to
        // differ from the others.
        EXPECT_NE(checkCollisionOccured(groups, m_Mover, request.byUnit, matrices, 0), isFree);
        zeb::collision::ModelFaceMap crossing;
        groups.at(m_Mover.get())
            ->calculateCollidingFacesPerModel(0, groups.at(m_Obstacle.get()).get(), matrices.at(m_Mover),
                                              matrices.at(m_Obstacle), crossing);
        EXPECT_EQ(probe.findCrossingFaces(), crossing);
        deleteLastTimeStep(groups);
    }
    EXPECT_TRUE(equalMatrixMap(probe.getMatrices(), probe.getMatrices()));
    EXPECT_FALSE(equalMatrixMap(probe.getMatrices(), createMatrixMapForCollision(m_Mover, {}, request.byUnit)));
}

TEST_F(WalkTest, breakingFreeTurnsAsFarAsTheSettingsSay)
{
    // Down a slope and into a pit that no step forward leaves.
    addScene(makeTerrain(12, 12, [](double x, double y) { return std::abs(x) + std::abs(y); }), makeBall());
    QStringList turns;
    // The turn is the fourth word of the message, since sections are counted from 0.
    m_Request.updateText = [&turns](const QString& text) {
        if (text.startsWith("break free with"))
            turns << text.section(' ', 3, 3);
    };
    m_Settings.degreeMax = 20;
    for (const bool isOn : {false, true}) {
        m_Settings.breakFree = isOn;
        walk(0.4, {{1.3, 0.4, 6}, {-0.5, 0.1, -4}});
        EXPECT_EQ(countLogged("break free failed - stop"), 1);
        // The last ten characters are just the final attempt, "5 10 15 20"; earlier attempts on
        // the way down may precede it. The list is not cleared between the rounds, so the round
        // without breaking free has to come first. The failure is logged in both.
        EXPECT_EQ(turns.join(' ').right(10), isOn ? "5 10 15 20" : "");
    }
}

TEST(DeflectionTest, theSettingsChooseAmongTheNormals)
{
    const Vector4 down(0, 0, -1, 0), flat(0.6, 0, 0.8, 0), steep(0, 0.96, 0.28, 0), wall(-1, 0, 0, 0);
    const auto angleFor = [&](const std::vector<Vector4>& normals, bool limited, bool smallestPossible) {
        TrajectorySettings settings;
        settings.deflectAngleLimitation = limited;
        settings.smallestPossible = smallestPossible;
        const auto deflection = findDeflection(normals, down, settings);
        // Half the angle is the one between the used normal and the reversed step; -1 stands for
        // no deflection.
        return deflection ? deflection->angle / 2 : -1;
    };
    // With the limitation the wall, at a right angle to the step, is left out and the flat normal
    // alone gives acos 0.8, about 36.9 degrees. Without it the result matches the sum of both
    // normals, (-0.4, 0, 0.8), which leans by atan(0.4 / 0.8), about 26.6 degrees.
    EXPECT_NEAR(angleFor({wall, flat}, true, true), std::acos(0.8), 1e-12);
    EXPECT_NEAR(angleFor({wall, flat}, false, true), std::atan(0.5), 1e-12);
    EXPECT_NEAR(angleFor({wall, steep}, true, true), std::acos(0.28), 1e-12);
    EXPECT_EQ(angleFor({wall, steep}, true, false), -1);
    // Opposite normals add up to zero and leave no direction to go.
    EXPECT_EQ(angleFor({wall, -wall}, false, true), -1);
}

TEST(DeflectionTest, headOnStaysHeadOnHoweverTheSceneIsTurned)
{
    for (double angle = 0; angle < 6; angle += 0.1) {
        const Matrix4 turn = Matrix4::createRotation({0.6, 0.48, 0.64, 0}, angle);
        // The step is the difference of two turned points, as in a real walk, and so carries their
        // rounding errors. These must not pass for a slant and start a slide.
        const Vector4 step = turn * Vector4(0, 0, 0.93, 1) - turn * Vector4(0, 0, 1.03, 1);
        EXPECT_FALSE(findDeflection({turn * Vector4(0, 0, 1, 0)}, step, {})) << angle;
    }
    // The tolerance must not be too wide either: a normal that leans by a millionth still gives a
    // direction.
    EXPECT_TRUE(findDeflection({{1e-6, 0, 1, 0}}, {0, 0, -1, 0}, {}));
}

TEST_F(WalkTest, subordinatedFacesDeflectOnlyWhenThereAreNoOthers)
{
    addScene();
    const WalkRequest request = prepare(1);
    ContactProbe probe(request);
    probe.place(Matrix4::createTranslation(0.1, 0.1, 0.9));
    const FaceSet all = probe.findCrossingFaces().at(m_Obstacle.get());
    // The second argument names the subordinated faces. One of them among others is left out, but
    // when it names them all, their normals are used after all, as otherwise nothing would block
    // the step.
    EXPECT_EQ(findBlockingNormals(probe, {*all.begin()}).size(), all.size() - 1);
    EXPECT_EQ(findBlockingNormals(probe, all).size(), all.size());
}

// The triangle path

TEST_F(WalkTest, turnsWithTheTrianglesWithinTheirLimits)
{
    addScene();
    moveTo(m_Obstacle, {0, 0, -50});
    // Two triangles that share the base from (-1, 0, 0) to (1, 0, 0), while the apex goes from (0,
    // 2, 0) to (0, 0, 2). That is a quarter turn about the base, made in three steps of 30
    // degrees.
    const Points path{{-1, 0, 0}, {1, 0, 0}, {0, 2, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 2}};
    const auto result = walkTriangles(1, path);
    const Points apexes{{0, 2, 0}, {0, 1.732051, 1}, {0, 1, 1.732051}, {0, 0, 2}};
    ASSERT_EQ(result.steps.size(), apexes.size());
    for (std::size_t i = 0; i < apexes.size(); ++i) {
        EXPECT_TRUE(isAt(result.steps[i]->getApex(), apexes[i]));
        // The model has to turn rigidly with the triangle, so its matrix takes the first apex to
        // the apex of the step.
        EXPECT_TRUE(isAt(result.matrices[i].at(m_Mover) * toVector(apexes[0]), apexes[i]));
    }

    // The fourth limit of 0.6 lets the first turn of 30 degrees, 0.524 in radians, pass and stops
    // before 60 degrees, 1.047. A limit of 0 is off: the last call sets only the third one and
    // gets all four steps.
    EXPECT_EQ(walkTriangles(1, path, {0, 0, 0, 0.6}).steps.size(), 2u);
    EXPECT_EQ(countLogged("constraint failed"), 1);
    EXPECT_EQ(walkTriangles(1, path, {0, 0, 0.6, 0}).steps.size(), 4u);
}

TEST_F(WalkTest, aRepeatedTriangleAddsNoStep)
{
    addScene();
    moveTo(m_Mover, {0, 0, 5});
    const auto result = walkTriangles(1, trianglesAt({{0, 0, 5}, {2, 0, 5}, {2, 0, 5}, {4, 0, 5}, {4, 2, 5}}));
    EXPECT_EQ(result.steps.size(), 7u);
    EXPECT_EQ(countLogged(Skipping), 0);
    EXPECT_TRUE(isAt(positionOf(m_Mover->getTransformMatrix()), {4, 2, 5}));
}

TEST_F(WalkTest, trianglesApproachInEveryPass)
{
    addScene();
    moveTo(m_Mover, {0, 0, 5.033});
    const auto result = walkTriangles(0.7, trianglesAt({{0, 0, 5}, {0, 0, -4}}));
    ASSERT_EQ(result.steps.size(), 7u);
    // The final approach brings the model closer but stays at the same triangle, so the last two
    // steps share it. The model starts 0.033 above the path and ends between 1 and 1.00001, almost
    // touching the sheet.
    EXPECT_EQ(result.steps[5]->getApex(), result.steps[6]->getApex());
    EXPECT_NEAR(heightOf(m_Mover, result, 6), 1.000005, 0.000005);
    EXPECT_EQ(countLogged(NoDeflection), 1);
}

TEST_F(WalkTest, trianglesSlideOffAnEdgeUnlessALimitForbidsIt)
{
    addScene();
    const Points path{{27.05, 0, 3}, {36.05, 0, -6}};
    moveTo(m_Mover, path[0]);
    const auto result = walkTriangles(0.5, trianglesAt(path));
    EXPECT_TRUE(isAt(positionOf(m_Mover->getTransformMatrix()), path[1]));
    EXPECT_FALSE(result.brokeLimit);

    // The blocked step keeps the radius, the deflected one does not.
    moveTo(m_Mover, {0, 0, 1.25});
    // The single step of 0.5 would lower the cube from 1.25 to 0.85, into the sheet, so it has to
    // be deflected, and the first limit of 0.8 forbids the result.
    const auto limited = walkTriangles(1, trianglesAt({{0, 0, 0}, {0.3, 0, -0.4}}), {0.8, 0, 0, 0});
    EXPECT_TRUE(limited.brokeLimit);
    EXPECT_EQ(countLogged("constraint failed"), 1);
}

// Proper motion

const Points Dip{{0, 0, 3.033}, {0, 0, 0.627}, {0, 0, 2.5}};

TEST_F(WalkTest, aGroupGivesWayAndComesBackWhereverItsPivotIs)
{
    addScene();
    group({m_Obstacle}, 0.5, 0.06);
    const auto expectDip = [this] {
        const auto result = walk(0.5, Dip);
        ASSERT_EQ(flagsOf(result), "......xxxxxxxxxxxxxx....");
        // The recorded path point stays at 1.003 while the cube is already at 0.993, in the room
        // made by the first displacement of 0.06.
        EXPECT_TRUE(isAt(result.steps[6], {0, 0, 1.003}));
        EXPECT_NEAR(heightOf(m_Mover, result, 6), 0.993, 1e-9);
        // The lowest point, 0.627, needs the sheet below -0.373: six displacements of 0.06 reach
        // only -0.36, so it takes seven, which is -0.42. On the way up the sheet returns home, and
        // no displacement is left in the result.
        for (const auto& [step, height] : {std::pair{5, 0.0}, {6, -0.06}, {19, -0.42}, {20, 0.0}})
            EXPECT_TRUE(isAt(positionOf(result.matrices[step].at(m_Obstacle)), {0, 0, height})) << step;
        EXPECT_TRUE(result.deltas.empty());
    };
    expectDip();
    m_Obstacle->setOriginPosition({3, 4, 5, 1});
    expectDip();

    ASSERT_TRUE(save("dip.zebproject") && load("dip.zebproject"));
    // After loading, the models are looked up again by name, since the handles still refer to
    // those from before.
    m_Obstacle = m_Scene->getSceneElement(m_Obstacle->getName());
    m_Request.mover = m_Mover = m_Scene->getSceneElement(m_Mover->getName());
    expectDip();
}

TEST_F(WalkTest, theRadiusLimitsTheDisplacement)
{
    addScene();
    SceneTrajectoryGroup* const soft = group({m_Obstacle}, 0.15, 0.05);
    for (const bool isStacking : {false, true}) {
        m_Settings.useStackingForProperMotion = isStacking;
        m_Settings.allowMoveBack = !isStacking;
        // The round before has left the sheet displaced.
        moveTo(m_Obstacle, {0, 0, 0});
        const auto result = walk(0.5, {{0, 0, 3.033}, {0, 0, -3}});
        // Three displacements of 0.05 use up the radius. With stacking the 0.15 is kept in the
        // group and the result lists no displacement; without it, it is the other way round.
        EXPECT_TRUE(isAt(positionOf(m_Obstacle->getTransformMatrix()), {0, 0, -0.15}));
        EXPECT_TRUE(result.properMotion.back());
        EXPECT_EQ(result.deltas.size(), isStacking ? 0u : 1u);
        EXPECT_NEAR(soft->findProperMotion(*m_Obstacle)->stacking, isStacking ? 0.15 : 0, 1e-12);
    }

    // Otherwise the 0.15 from the stacking round would still count against the radius, and the
    // missing x below would prove nothing about the stepping.
    soft->resetStacking();
    for (const double stepping : {0.0, -0.05}) {
        soft->setStepping(*m_Obstacle, stepping);
        EXPECT_EQ(flagsOf(walk(0.5, {{0, 0, 2.033}, {0, 0, -3}})).find('x'), std::string::npos);
    }
}

TEST_F(WalkTest, aBlockedStepGetsAtMostTenThousandAttempts)
{
    addScene(makeTerrain(2, 2, [](double, double) { return 0; }), makeBall(16));
    group({m_Obstacle}, 1, 1e-6);
    m_Settings.approximation = false;
    // A radius of 1 would allow a million displacements of 1e-6, but 10000 attempts end at 0.01.
    // Multiplied by 100 this is compared 100 times more closely than the tolerance of isAt would
    // otherwise do.
    EXPECT_TRUE(isAt(walk(0.2, {{0, 0, 1.3}, {0, 0, -3}}).deltas.at(m_Obstacle) * 100, {0, 0, -1}));
}

TEST_F(WalkTest, attemptsThatFreeNothingShowOnlyInTheModelsThatGaveWay)
{
    addScene();
    group({m_Obstacle}, 0.2, 0.06);
    m_Settings.approximation = false;
    // The next step would go from 1.1 to 0.6 and needs the sheet below -0.4. Three displacements
    // of 0.06 fit into the radius of 0.2, a fourth does not, so the cube stays and the last step
    // shows the sheet at -0.18.
    const auto result = walk(0.5, {{0, 0, 2.1}, {0, 0, -3}});
    ASSERT_EQ(result.steps.size(), 3u);
    EXPECT_NEAR(heightOf(m_Mover, result, 2), 1.1, 1e-9);
    EXPECT_NEAR(heightOf(m_Obstacle, result, 2), -0.18, 1e-9);
}

TEST_F(WalkTest, theFirstStepShowsAllModelsAtHome)
{
    addScene();
    group({m_Obstacle}, 0.2, 0.06);
    m_Settings.approximation = false;
    // The very next step, to 0.9, already makes the sheet give way. That must not be written back
    // into the start.
    EXPECT_EQ(heightOf(m_Obstacle, walk(0.2, {{0, 0, 1.1}, {0, 0, -3}}), 0), 0);
}

TEST_F(WalkTest, givingWayInAGrooveMakesNoEarlierStepIntersect)
{
    addScene(makeTerrain(12, 8, [](double x, double) { return 4 * std::abs(x); }), makeBall());
    group({m_Obstacle}, 0.9, 0.1);
    m_Settings.approximation = false;
    // The intersections are tested by the common checks after the walk; this line only makes sure
    // that something did give way.
    EXPECT_NE(flagsOf(walk(0.6, {{0, 0, 5}, {3, 0, 5}})).find('x'), std::string::npos);
}

TEST_F(WalkTest, otherUnitsBlockADisplacementOnlyWhenAsked)
{
    addScene();
    group({m_Obstacle}, 0.5, 0.06);
    add(makeCube(), {10, 0, -1.1});
    // The top of the second cube is at -0.1. If it counts, the sheet stops at -0.06, since -0.12
    // would cross it; if not, the radius of 0.5 allows eight displacements, -0.48.
    for (const auto& [onlyOwnGroup, depth] : {std::pair{false, -0.06}, {true, -0.48}}) {
        m_Settings.checkOnlyAgainstOwnGroup = onlyOwnGroup;
        moveTo(m_Obstacle, {0, 0, 0});
        EXPECT_TRUE(isAt(walk(0.5, {{0, 0, 3.033}, {0, 0, -3}}).deltas.at(m_Obstacle), {0, 0, depth}));
    }
}

TEST_F(WalkTest, aMemberOfTheMovingGroupEndsWhereItWasInIt)
{
    addScene(makeSheet(), makeBall());
    moveTo(m_Mover, {0, 0, 3});
    m_Mover->setOriginPosition({1, 2, 3, 1});
    const ElementHandle other = add(makeCube(), {5, 0, 5});
    m_Request.mover = group({m_Mover, other}, 0.6, 0.06);
    // Measures the ball relative to the other member, which stays well above the sheet. The motion
    // and turning of the group as a whole cancel out, and only a displacement within it remains.
    const auto getPlaceInGroup = [&] {
        return positionOf(other->getTransformMatrix().getInverse() * m_Mover->getCompleteTransformMatrix());
    };
    const auto expectGoneAndBack = [&](const WalkRecord& record) {
        // At least two displaced steps followed by one at home show that the member really left
        // its place and came back during the walk.
        EXPECT_NE(flagsOf(record).find("xx."), std::string::npos) << flagsOf(record);
        EXPECT_TRUE(isAt(getPlaceInGroup(), {-5, 0, -2}));
        EXPECT_TRUE(record.deltas.empty());
    };

    // The point midway between the two members. Going down by 2.3 takes the ball from 3 to 0.7,
    // too low for it unless it is displaced upwards in the group.
    const Point start(2.5, 0, 4);
    expectGoneAndBack(walk(0.3, {start, start - Point(0, 0, 2.3), start}));

    // The group turns about z while the member is displaced, and tilts on its way up.
    Points path = trianglesAt({{0, 0, 0}, {0, 0, -2.3}});
    path.insert(path.end(), {{0, 0, -2.3}, {0, 2, -2.3}, {-2, 1, -2.3}, {0, 0, 3}, {0, 2, 3}, {0, 1, 5}});
    expectGoneAndBack(walkTriangles(0.3, path));
}

TEST_F(WalkTest, facesAlongTheStepPushNoMemberAsideHoweverTheSceneIsTurned)
{
    addScene();
    SceneTrajectoryGroup* const moving = group({m_Mover}, 0.2, 0.05);
    m_Request.mover = moving;
    for (const double angle : {0.0, 0.4, 1.1, 2.3, 2.9}) {
        const Matrix4 turn = Matrix4::createRotation({0.6, 0.48, 0.64, 0}, angle);
        // The third column is the direction the z axis is turned to, and so the normal of the
        // turned sheet. The path runs along it, which leaves the sides of the cube parallel to the
        // step except for rounding.
        const Point up(turn[8], turn[9], turn[10]);
        m_Obstacle->setTransformMatrix(turn);
        m_Mover->setTransformMatrix(turn);
        moving->updateBoundingBox();
        const auto result = walk(0.7, {up * 2.93, up * -5.0});
        EXPECT_EQ(result.steps.size(), 4u) << angle;
        EXPECT_TRUE(result.deltas.empty()) << angle;
    }
}

TEST_F(WalkTest, aTriangleThatWasGivenWayToIsReallyReached)
{
    addScene();
    group({m_Obstacle}, 0.5, 0.06);
    moveTo(m_Mover, {0, 0, 2.033});
    const auto result = walkTriangles(0.4, trianglesAt({{0, 0, 2.033}, {0, 0, -1.967}}));
    // The steps go to 1.633, 1.233 and 0.833. The last needs the sheet below -0.167, which three
    // displacements of 0.06 give; the next, 0.433, would need -0.567, beyond the radius of 0.5.
    EXPECT_NEAR(result.steps.back()->getApex()[2], 0.833, 1e-9);
    const std::size_t first = flagsOf(result).find('x');
    // Where the sheet gave way, the model has to stand at the height of the recorded triangle, not
    // just somewhere near it.
    EXPECT_NEAR(heightOf(m_Mover, result, first), result.steps.at(first)->getApex()[2], 1e-9);
}

TEST_F(WalkTest, theMoverDoesNotKeepAModelFromGivingWayToATriangleInSeveralSteps)
{
    addScene();
    group({m_Obstacle}, 0.2, 0.05);
    // The middle point needs the sheet below -0.18, so all four displacements of 0.05 that the
    // radius allows are used at this one step.
    const Points path{{-3, 0, 1.63}, {0, 0, 0.82}, {3, 0, 1.63}};
    for (const bool onlyOwnGroup : {true, false}) {
        m_Settings.checkOnlyAgainstOwnGroup = onlyOwnGroup;
        moveTo(m_Mover, path.front());
        const auto result = walkTriangles(1.1, trianglesAt(path));
        ASSERT_EQ(flagsOf(result), "....x...");
        EXPECT_NEAR(heightOf(m_Mover, result, 4), 0.82, 1e-9);
        EXPECT_NEAR(heightOf(m_Obstacle, result, 4), -0.2, 1e-9);
    }
}

// Far away

/// Whether these models stand as in the other steps, but for this shift.
testing::AssertionResult areMoved(const std::vector<ElementHandle>& models, const WalkRecord& record, const Point& by,
                                  const WalkRecord& original)
{
    // Has to come first, as the loop uses the same index for both records.
    if (record.matrices.size() != original.matrices.size())
        return testing::AssertionFailure() << record.matrices.size() << " steps, not " << original.matrices.size();
    for (std::size_t step = 0; step < record.matrices.size(); ++step)
        for (const ElementHandle& model : models) {
            const Matrix4 expected = shifted(original.matrices[step].at(model), {by[0], by[1], by[2], 0});
            // Written as a negated comparison so that a value that is not a number also counts as
            // a difference.
            for (unsigned i = 0; i < 16; ++i)
                if (const double off = record.matrices[step].at(model)[i] - expected[i]; !(std::abs(off) < 1e-4))
                    return testing::AssertionFailure() << "step " << step << " is off by " << off;
        }
    return testing::AssertionSuccess();
}

TEST_F(WalkTest, aMovedSceneGivesTheMovedSteps)
{
    m_Request.mover = m_Mover = add(makeBall());
    std::mt19937 random(1);
    // A fixed seed and plain scaling give the same scenes on each platform, which the standard
    // distributions do not promise. The product is a double before the division, so nothing is cut
    // off.
    const auto any = [&random](double from, double to) { return from + (to - from) * random() / random.max(); };
    for (int scene = 0; scene < 12; ++scene) {
        const double a = any(0.5, 1.5), b = any(0.5, 1.5), phase = any(0, 6), steepness = any(0.2, 0.7);
        m_Obstacle = add(makeTerrain(
            14, 10, [&](double x, double y) { return steepness * std::sin(a * x + phase) * std::cos(b * y); }));
        SceneTrajectoryGroup* const soft = group({m_Obstacle}, 0.3, 0.05);
        const Points path{{-4, any(-1, 1), 2.3}, {4, any(-1, 1), any(0.4, 1.2)}, {5, 0, 2.5}};
        // A path of points, and triangles that slide and that turn.
        const std::optional<double> turns[] = {{}, 0, any(-1, 1)};

        for (const bool givesWay : {false, true})
            for (const std::optional<double>& turn : turns) {
                m_Settings.allowProperMotion = givesWay;
                const auto walkAt = [&](const Point& place) -> WalkRecord {
                    Points points = path;
                    for (Point& point : points)
                        point += place;
                    // The walk before may have left the terrain displaced or at another place.
                    moveTo(m_Obstacle, place);
                    m_Mover->setTransformMatrix(Matrix4::createIdentity()); // the last walk has turned it
                    moveTo(m_Mover, points.front());
                    if (!turn)
                        return walk(0.4, points);
                    // A slide is the same wherever on the model the triangle is drawn.
                    if (*turn == 0 && place != Point())
                        for (Point& point : points)
                            point += Point(3, 1, -2);
                    return walkTriangles(0.4, trianglesAt(points, *turn));
                };
                const WalkRecord original = walkAt({});
                EXPECT_GT(original.matrices.size(), 10u);
                // The far place is in the millions, where single precision has a spacing of half a
                // unit. The tolerance of 1e-4 can be met there only if double precision is kept
                // throughout.
                for (const Point& place : {Point(300, -40, 7), Point(456789, 5412345, 812)})
                    EXPECT_TRUE(areMoved({m_Mover, m_Obstacle}, walkAt(place), place, original))
                        << "scene " << scene << (turn ? ", triangles that turn by " : ", points ") << turn.value_or(0)
                        << (givesWay ? ", giving way" : "") << ", at " << place[0];
            }
        // Terrain and group are both removed, so that each scene starts with just the ball and the
        // far grid.
        m_Scene->removeElement(m_Obstacle.get());
        m_Scene->removeElement(soft);
    }
}

} // namespace
