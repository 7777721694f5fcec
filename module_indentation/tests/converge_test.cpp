/*
 * Runs the converge command on a small model hovering over a plate and checks where it ends, what
 * it records and what it says. The fixture puts the cube into a trajectory group, and the tests
 * move it or give it another stepping or radius before they run the command by name. Results are
 * read back from the scene, from the time steps of the collision handler and from the console.
 * These outlast a single command, so several tests clear them or note their state first.
 */
#include "kernel/main/command/commandprogress.h"
#include "module_collision/collisionevents.h"
#include "module_indentation/tests/fixtures.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <future>

namespace zeb::indentation {
namespace {

using namespace fixtures;
using namespace testing;
using zeb::scene::trajectory::SceneTrajectoryGroup;

/// Centred, with the edge 1 and 5 × 5 vertices on each side.
Shape makeSmallCube()
{
    Shape cube;
    for (int axis = 0; axis < 3; ++axis)
        for (const double side : {-0.5, 0.5})
            cube.addGrid(4, 4, [&](int i, int j) {
                Point point;
                point[axis] = side;
                // Running i with the sign of the side mirrors opposite faces: from 0 to 4 it gives
                // -0.5 to 0.5 at the side 0.5, but 0.5 to -0.5 at the other. Their triangles thus
                // wind in opposite senses, as those of a closed body must.
                point[(axis + 1) % 3] = side * (i / 2.0 - 1);
                point[(axis + 2) % 3] = j / 4.0 - 0.5;
                return point;
            });
    return cube;
}

/// "cube" and the distant "other" are a group above "plate".
struct ConvergeTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        m_Contacts.setCollisionActivation(true);
        m_Contacts.setRealtimeActivation(false);
        add("plate", makePlate());
        add("cube", makeSmallCube());
        place(add("other", makeSmallCube()), {3, 3, 9});
        run("selectsceneelements([cube,other])");
        run("addtrajectorygroup");
        // The lower face is then 0.12 above the plate, within the collision distance of 0.3.
        placeCube({0, 0, 0.62});
    }

    void placeCube(const Point& at, const Matrix4& turn = Matrix4::createIdentity())
    {
        place(find("cube"), at);
        // Multiplied on the right, the turn acts first, about the cube's own origin, and so leaves
        // its place alone.
        find("cube")->setTransformMatrix(find("cube")->getTransformMatrix() * turn);
        group().updateBoundingBox();
    }
    SceneTrajectoryGroup& group() const { return dynamic_cast<SceneTrajectoryGroup&>(*find("TrajectoryGroup")); }
    /// Where its middle is, wherever the pivot is.
    std::vector<double> getPlace(const QString& name = "cube") const
    {
        const Matrix4 matrix = find(name)->getCompleteTransformMatrix();
        return {matrix(0, 3) / scale(), matrix(1, 3) / scale(), matrix(2, 3) / scale()};
    }
    static auto isNear(double x, double y, double z)
    {
        return ElementsAre(DoubleNear(x, 1e-6), DoubleNear(y, 1e-6), DoubleNear(z, 1e-6));
    }
    unsigned long countSteps() const { return m_Contacts.getNumberOfTimeSteps(); }
};

TEST_F(ConvergeTest, StopsBeforeTheNextStepWouldHit)
{
    const unsigned long steps = countSteps();
    // Two steps of 0.05 lead to 0.52, with the lower face at 0.02. A third would take that face to
    // -0.03, through the plate.
    EXPECT_TRUE(run("converge(cube)"));
    EXPECT_THAT(getPlace(), isNear(0, 0, 0.52));
    EXPECT_THAT(getPlace("other"), isNear(3, 3, 9));
    EXPECT_EQ(countSteps(), steps + 1);
    EXPECT_THAT(takeConsole(), "");
    // Fitting the box anew must change nothing: the command has already fitted it to the moved
    // cube.
    const Matrix4 box = group().getTransformMatrix();
    group().updateBoundingBox();
    EXPECT_EQ(group().getTransformMatrix(), box);

    // Nothing more to do, and so no further time step.
    m_Contacts.deleteAllTimesteps();
    run("converge(cube)");
    EXPECT_THAT(getPlace(), isNear(0, 0, 0.52));
    EXPECT_EQ(countSteps(), 0u);
    // One undo leads back past both steps, so a run is undone as a whole, and the run that moved
    // nothing has left nothing to undo.
    run("undo");
    EXPECT_THAT(getPlace(), isNear(0, 0, 0.62));
}

TEST_F(ConvergeTest, StaysWithinItsRadiusWhereverThePivotIs)
{
    // The fourth step of 0.05 just fits into the radius of 0.2.
    for (const auto& [radius, end] : {std::pair{0.18, 1.85}, {0.2f, 1.8}}) {
        // With 0.18 the third step ends at 2 - 0.15 = 1.85, and a fourth would leave the radius.
        // As a double, 0.2f is slightly more than 0.2, which gives the fourth its room.
        for (const bool hasPivot : {false, true}) {
            placeCube({0, 0, 2});
            if (hasPivot)
                find("cube")->setOriginPosition(9, 9, 9);
            EXPECT_THAT(getPlace(), isNear(0, 0, 2));
            group().setRadius(*find("cube"), radius);
            run("converge(cube)");
            EXPECT_THAT(getPlace(), isNear(0, 0, end));
            // The next radius begins without a pivot, on the same cube.
            find("cube")->resetOriginPosition();
            m_Contacts.deleteAllTimesteps();
        }
    }
}

TEST_F(ConvergeTest, ATurnedModelFollowsItsContacts)
{
    // The plate's middle lies to the side.
    placeCube({3, 0, 0.62}, Matrix4::createRotation({1, 0, 0, 0}, M_PI_2));
    // A tiny move makes a time step whose contacts converge can follow; they have to be there
    // before it begins.
    run("translate(TrajectoryGroup,0,0,0.001,0)");
    m_Contacts.waitForDetections();
    ASSERT_GT(countSteps(), 0u);
    run("converge(cube)");
    const std::vector<double> end = getPlace();
    // The height is compared with itself, so this only tells that the cube has not slid sideways.
    // The next two lines bound the height.
    EXPECT_THAT(end, isNear(3, 0, end[2]));
    EXPECT_LT(end[2], 0.61);
    EXPECT_GT(end[2], 0.5);
}

TEST_F(ConvergeTest, StaysWhenItsContactNormalsCancelEachOther)
{
    // The same square twice, once mirrored in x, so that its triangles wind the other way and each
    // normal meets its opposite.
    const auto side = [](double sign) {
        return [sign](int i, int j) { return Point(sign * (i / 4.0 - 0.5), j / 4.0 - 0.5, 0); };
    };
    place(add("sheet", Shape().addGrid(4, 4, side(1)).addGrid(4, 4, side(-1))), {2, 2, 0.62});
    run("selectsceneelements([sheet])");
    run("addtrajectorygroup");
    // The group is reached through its child, since the fixture's group already goes by the name
    // TrajectoryGroup. The move ends at 0.12, near enough for contacts.
    run("translate(" + find("sheet")->getParentSceneElement()->getName() + ",0,0,-0.5,0)");
    m_Contacts.waitForDetections();
    takeConsole();
    run("converge(sheet)");
    EXPECT_THAT(takeConsole(), HasSubstr("contact normals cancel each other"));
    EXPECT_THAT(getPlace("sheet"), isNear(2, 2, 0.12));
}

TEST_F(ConvergeTest, KeepsItsWayWhenItIsStopped)
{
    placeCube({0, 0, 3});
    // Some 25 million such steps lie between the cube and the plate, so the command is still
    // running when it is stopped.
    group().setStepping(*find("cube"), 1e-7);
    group().setRadius(*find("cube"), 9);
    std::future<bool> running = std::async(std::launch::async, [] { return run("converge(cube)"); });
    EXPECT_TRUE(waitFor([&] { return getPlace()[2] < 3; }));
    zeb::main::ModuleManager::getCommand("converge")->getProgress()->abort();
    EXPECT_TRUE(waitFor([&] { return running.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    EXPECT_THAT(getPlace()[2], AllOf(Lt(3), Gt(0.6)));
    EXPECT_EQ(countSteps(), 1u);
    EXPECT_FALSE(zeb::main::ModuleManager::getCommand("activatecollision")->isCommandDisabled());
}

TEST_F(ConvergeTest, SaysWhyItCannotBeginAndLeavesNothingLocked)
{
    // Goes up with each lock and down with each unlock, so 0 after a command means that they were
    // balanced.
    int locks = 0;
    const Listener locked(zeb::events::LOCK_COLLISIONTOOLS, [&](const auto*) { ++locks; });
    const Listener unlocked(zeb::events::UNLOCK_COLLISIONTOOLS, [&](const auto*) { --locks; });
    // The cases run in this order on one scene and keep what the earlier ones have set. The last
    // one takes the plate away, which the first one needs.
    const struct
    {
        const char* command;
        const char* message;
        std::function<void()> prepare;
    } Cases[] = {
        {"converge(plate)", "selected element is not part of a group", [] {}},
        {"converge(nobody)", "No selected element", [] {}},
        {"converge(TrajectoryGroup)", "Element 'TrajectoryGroup' is not a scenevcgmodel", [] {}},
        {"converge(cube)", "a step would not move the model", [&] { group().setStepping(*find("cube"), 1e-300); }},
        {"converge(cube)", "stepping is <= 0", [&] { group().setStepping(*find("cube"), 0); }},
        {"converge(cube)", "could not find opposite element",
         [&] {
             group().setStepping(*find("cube"), 0.05);
             run("removesceneelement(plate)");
         }},
    };
    for (const auto& [command, message, prepare] : Cases) {
        prepare();
        takeConsole();
        run(command);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_THAT(getPlace(), isNear(0, 0, 0.62));
        EXPECT_EQ(locks, 0);
        EXPECT_FALSE(zeb::main::ModuleManager::getCommand("activatecollision")->isCommandDisabled());
        EXPECT_TRUE(m_Contacts.getCollisionActivation());
    }
}

} // namespace
} // namespace zeb::indentation
