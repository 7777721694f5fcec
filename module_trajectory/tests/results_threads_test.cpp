/*
 * Checks what path results do once they have their steps, and how they keep in line with the
 * contacts, the scene and undo. Tests of EitherResult run once for each mode with the same
 * expectations; the others treat a single kind of result, the step list or the elements of the
 * scene. A typical test delivers made-up steps, changes positions, time steps or elements, and
 * compares the outcome with the events that a Journal has caught. As deliver puts the cube at x =
 * t, xOf tells which step the scene shows.
 */
#include "kernel/main/command/undoredomanager.h"
#include "module_collision/collisionevents.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/tests/resultfixture.h"

#include <gmock/gmock.h>

#include <random>
#include <thread>

using namespace testing;
using namespace zeb::events;
using namespace zeb::trajectory;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::project::fixtures::Listener;
using zeb::scene::SceneElement;

namespace {

constexpr auto Simple = TrajectoryHandler::SIMPLE;
constexpr auto Advanced = TrajectoryHandler::ADVANCED;

/// The events of these kinds, in the order in which they came.
class Journal
{
public:
    Journal(std::initializer_list<unsigned long> ids)
    {
        for (const unsigned long id : ids)
            m_Listeners.emplace_back(id, [this](const Event* event) { m_Seen.push_back(event->getID()); });
    }
    // Empties the record as well, so the next call returns just what came in between.
    std::vector<unsigned long> take() { return std::exchange(m_Seen, {}); }

private:
    std::vector<unsigned long> m_Seen;
    // Declared after m_Seen and therefore destroyed before it, so no listener can write to a
    // vector that is gone. A list builds its listeners in place and does not move them later.
    std::list<Listener> m_Listeners;
};

// Acts as a choice made on the side of the contacts. The event carries the address of the
// parameter, which is valid until fireEvent returns.
void chooseTimeStep(unsigned long t)
{
    EventManager::fireEvent(Event(COLLISION_TIMET_CHANGED, &t, nullptr));
}

using Results = fixtures::ResultTest;

class EitherResult : public Results, public WithParamInterface<TrajectoryHandler::MODE>
{
protected:
    // Initialized from m_Handler, which exists by then because the base class is constructed
    // first.
    TrajectoryResult& m_Result = *m_Handler.getResult(GetParam());
    const char* const m_Drawing = GetParam() == Simple ? "SceneTrajectoryPath" : "SceneTriangleTrajectoryPath";
};

INSTANTIATE_TEST_SUITE_P(Modes, EitherResult, Values(Simple, Advanced));

// Removes 200 elements one by one from a StepList and from a deque and compares the two after each
// removal. The copy taken before a removal must still equal the old content, so lists that may
// share storage do not see each other's changes.
TEST(StepList, ShortensLikeADequeAndLeavesItsCopiesAlone)
{
    std::deque<int> expected(200);
    std::iota(expected.begin(), expected.end(), 0);
    StepList<int> list = expected;
    std::minstd_rand random;
    for (std::size_t index = 50; !expected.empty();) {
        // The next index is the same one again, the one below it, or a random one, so both runs of
        // neighbours and jumps occur. At index 0 the subtraction wraps to the largest value, and
        // the modulo below brings it back into range.
        const std::size_t choices[] = {index, index - 1, random()};
        index = choices[random() % 3] % expected.size();
        const StepList<int> before = list;
        // The second call asks for an index past the end and must change nothing. With 200
        // elements, index 200 is asked of a list that has 199 left.
        list = list.without(index).without(expected.size());
        ASSERT_THAT(before, ElementsAreArray(expected));
        expected.erase(expected.begin() + index);
        ASSERT_THAT(list, ElementsAreArray(expected));
    }
}

TEST_P(EitherResult, ArrivesDrawnAndWhereItsContactsAre)
{
    EventManager::fireEvent(Event(PATH_CALCULATION_STARTED, nullptr, nullptr));
    EXPECT_TRUE(m_Handler.isTrajectoryCalculationInProgress());
    // Starts from the other mode, so that the first delivery has to switch. The second finds its
    // mode already set, which leaves one MODE_CHANGED for both.
    m_Handler.switchMode(GetParam() == Simple ? Advanced : Simple);
    Journal journal{MODE_CHANGED};
    deliver(GetParam(), 3);
    deliver(GetParam(), 3);
    EXPECT_THAT(journal.take(), SizeIs(1));
    EXPECT_FALSE(m_Handler.isTrajectoryCalculationInProgress());
    EXPECT_EQ(m_Handler.getCurrentResult(), &m_Result);
    // A new result stands at its last step, here 2 of 0 to 2, though it moves no element to get
    // there.
    EXPECT_EQ(m_Result.getPosition(), 2u);
    EXPECT_EQ(xOf("cube"), 0) << "nothing was moved";
    EXPECT_FALSE(m_Result.areDeltasZero());
    EXPECT_THAT(m_Scene->getSceneElementsOfType(m_Drawing), SizeIs(1));
}

TEST_P(EitherResult, AndTheContactsFollowEachOtherWhileInSync)
{
    deliver(GetParam(), 5);
    m_Handler.enableSyncWithCollision(true);
    Journal journal{COLLISION_TIMET_CHANGED};
    // One event comes of three calls: the repeated 2 changes nothing, and 5 lies beyond the last
    // step, which is 4.
    for (const unsigned long position : {2, 2, 5})
        m_Result.setPosition(position);
    EXPECT_THAT(journal.take(), SizeIs(1));
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 2u);
    EXPECT_EQ(xOf("cube"), 2);
    chooseTimeStep(4);
    EXPECT_EQ(xOf("cube"), 4);

    // Without the coupling neither side moves the other: the result stays at 4 while the contacts
    // go to 1, and the contacts stay at 1 while the result goes to 3.
    m_Handler.enableSyncWithCollision(false);
    chooseTimeStep(1);
    EXPECT_EQ(m_Result.getPosition(), 4u);
    m_Result.setPosition(3);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 1u);
}

TEST_P(EitherResult, ShowsItsFirstStepWhenTheContactsGoThereAfterARun)
{
    chooseTimeStep(2);
    deliver(GetParam(), 3);
    // Puts the cube where the last step has it, as a real run leaves it. deliver itself moves
    // nothing.
    find("cube")->setTransformMatrix(Matrix4::createTranslation(2, 0, 5));
    chooseTimeStep(0);
    EXPECT_EQ(xOf("cube"), 0);

    // Step 0 is already the current one, yet choosing it must bring back a model that was moved
    // away in the meantime.
    find("cube")->setTransformMatrix(Matrix4::createTranslation(9, 0, 5));
    chooseTimeStep(0);
    EXPECT_EQ(xOf("cube"), 0) << "the same step, chosen anew";
}

TEST_P(EitherResult, LeavesAPlacementByHandToUndoAndFillsNoHistory)
{
    deliver(GetParam(), 4);
    find("cube")->translate(9, 0, 5);
    find("cube")->setOrigin(Matrix4::createTranslation(0, 0, 1));
    const auto byHand = getPose(*find("cube"));
    // From here on the history is empty, so whatever undo finds was put there by the calls of
    // setPosition below.
    zeb::main::UndoRedoManager::clear();
    for (const unsigned long position : {1, 2, 3})
        m_Result.setPosition(position);
    EXPECT_EQ(find("cube")->getOrigin(), Matrix4::createIdentity());
    // Three positions make one entry in the history: a single undo skips steps 2 and 1 and returns
    // to the placement by hand, including its origin.
    zeb::main::UndoRedoManager::undo();
    EXPECT_EQ(getPose(*find("cube")), byHand);
    zeb::main::UndoRedoManager::redo();
    EXPECT_EQ(xOf("cube"), 3);
    // A further position after the redo adds no second entry, so after one undo nothing is left to
    // undo.
    m_Result.setPosition(1);
    zeb::main::UndoRedoManager::undo();
    EXPECT_EQ(getPose(*find("cube")), byHand);
    EXPECT_FALSE(zeb::main::UndoRedoManager::canUndo());
}

TEST_P(EitherResult, LosesTheStepsThatTheContactsLose)
{
    deliver(GetParam(), 4);
    m_Result.setPosition(1);
    const auto before = m_Result.getMatrixMapList();
    Journal journal{POSITION_CHANGED, ADVANCEDPOSITION_CHANGED};
    ASSERT_TRUE(run("deletetimesteps(1,1)"));
    EXPECT_THAT(m_Result.getMatrixMapList(), ElementsAre(before[0], before[2], before[3]));
    // deliver sets the flags to false, true, false, true; without index 1 they are false, false,
    // true.
    EXPECT_THAT(m_Result.getIsProperMotion(), ElementsAre(false, false, true));
    EXPECT_THAT(journal.take(), ElementsAre(m_Result.getPositionEvent())) << "the empty result would hide the contacts";
    EXPECT_EQ(xOf("cube"), 2) << "as in the step that is shown now";
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 1u);

    // Position 2 is the former step 3. When 1 and 2 are deleted just one step is left, so the
    // position falls back to 0, and with the last step it becomes NoPosition.
    m_Result.setPosition(2);
    run("deletetimesteps(1,2)");
    EXPECT_EQ(m_Result.getPosition(), 0u);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 0u);
    EXPECT_EQ(xOf("cube"), 0);
    run("deletetimesteps(0,0)");
    EXPECT_EQ(m_Result.getPosition(), NoPosition);
}

TEST_P(EitherResult, GoesWithAModelButNotWithOtherElements)
{
    deliver(GetParam(), 2);
    // A path point is an element of the scene but no model of the result, so the steps must
    // survive its arrival.
    run("addscenepathpoint(0,0,5)");
    EXPECT_EQ(m_Result.getNumberOfSteps(), 2u);
    // A weak handle, so that the test does not keep the cube alive. The wait at the end shows that
    // nobody else holds on to it either.
    const auto cube = find("cube")->getWeakHandle();
    m_Scene->removeElement(find("cube").get());
    EXPECT_EQ(m_Result.getNumberOfSteps(), 0u);
    EXPECT_FALSE(m_Scene->getFirstSceneElementByType(m_Drawing));
    EXPECT_TRUE(zeb::project::fixtures::waitFor([&] { return !cube.lock(); }));
}

TEST_P(EitherResult, GoesWithAGroupWhichTakesTheContactsAlong)
{
    ASSERT_TRUE(run("selectsceneelements([cube])") && run("addtrajectorygroup"));
    deliver(GetParam(), 2);
    // Asks beforehand what the removal of such a group would cost; the path must be named among
    // the losses, since the removal below does empty it.
    const auto losses = zeb::scene::findLosses(
        {zeb::scene::SceneChange::Removed, {zeb::scene::trajectory::SceneTrajectoryGroup::TypeName}});
    EXPECT_THAT(losses, Contains("the path"));
    ASSERT_TRUE(run("removesceneelement(TrajectoryGroup)"));
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 0u);
    EXPECT_EQ(m_Result.getNumberOfSteps(), 0u);
}

TEST_P(EitherResult, TakesAnotherScale)
{
    deliver(GetParam(), 2);
    const double factor = 2;
    EventManager::fireEvent(Event(RESCALE_DATA, &factor, m_Scene.get()));
    const Matrix4 placed = m_Result.getMatrixMapList()[1].at(find("cube")).transform;
    // Scaling by 2 takes the translation of step 1 from (1, 0, 5) to (2, 0, 10) and leaves the
    // rotation alone. In the vectors below, w stays 1 while the other parts double.
    EXPECT_EQ(placed, Matrix4::createTranslation(2, 0, 10) * Matrix4::createRotation(Vector4(0, 0, 1, 0), 1 / 3.0));
    EXPECT_EQ(m_Result.getDeltaMap().at(find("sheet")), Vector4(0.2, 0, 2 / 3.0, 1));
    if (GetParam() == Simple)
        EXPECT_EQ(m_Simple.getPoints()[1], Vector4(2, 0.2, 0, 1));
    else
        EXPECT_THAT(std::vector(m_Advanced.getTriangles()[1].data(), m_Advanced.getTriangles()[1].data() + 4),
                    ElementsAre(2, DoubleEq(2 + 2 / 7.0), DoubleEq(2 + 4 / 7.0), 1));
}

TEST_F(Results, ListsOfUnequalLength)
{
    deliver(Simple, 3);
    // One triangle against three matrices. Deleting time step 2 shortens the matrices to two,
    // while the triangles have no such index and keep their one.
    m_Advanced.setTrianglesAndMatrices({ResultTriangle()}, {{}, {}, {}}, {}, {});
    m_Contacts.deleteTimestep(2);
    EXPECT_EQ(m_Advanced.getNumberOfSteps(), 2u);
    EXPECT_THAT(m_Advanced.getTriangles(), SizeIs(1));

    // Three points with two matrices are refused as a whole: the result ends up empty and does not
    // keep its former steps.
    m_Simple.setPointsAndMatricies({{}, {}, {}}, {{}, {}}, {}, {false, false, false});
    EXPECT_THAT(takeConsole(), HasSubstr("size of points (3) and deque (2) differs"));
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 0u);
}

TEST_F(Results, PointsAloneMoveTheElementIfThereIsOne)
{
    // Without matrices there is just the one element to move along the points. As long as it is
    // missing, a position has nothing to act on and sends no event.
    m_Simple.setPoints({{0, 0, 0, 1}, {7, 0, 0, 1}, {8, 0, 0, 1}});
    m_Simple.setSceneElement(nullptr);
    Journal journal{POSITION_CHANGED};
    m_Simple.setPosition(1);
    EXPECT_THAT(journal.take(), IsEmpty());
    m_Simple.setSceneElement(find("cube").get());
    m_Simple.setPosition(2);
    EXPECT_EQ(xOf("cube"), 8);
    run("clearpoints");
    EXPECT_EQ(m_Simple.getPosition(), NoPosition);
}

TEST_F(Results, APathOfAModelThatHasLeftIsDropped)
{
    // This handle keeps the removed cube alive, so the pointer in the event stays valid although
    // the model has left the scene.
    const ElementHandle cube = find("cube");
    const std::deque<Vector4> points(1);
    const std::deque<ElementMatrixMap> matrices{{{cube, Matrix4::createIdentity()}}};
    const std::deque<bool> flags(1);
    const DeltaMap deltas;
    m_Scene->removeElement(cube.get());
    EventManager::fireEvent(trajectory::NewPathEvent(&points, &deltas, &matrices, cube.get(), &flags));
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 0u);
}

TEST_F(Results, GroupsAreUnitsAndFollowTheirMembers)
{
    const ElementHandle group = new zeb::scene::trajectory::SceneTrajectoryGroup;
    m_Scene->addElement(group.get());
    group->addChild(find("cube"), true);
    const ElementHandle below = addModel("below", find("cube").get());
    // The group stands for the cube in the list of units, but a model below the cube remains a
    // unit of its own. Both maps lead from the cube and from its group to the same list of models.
    EXPECT_THAT(TrajectoryHandler::getGroupedSceneElements(), ElementsAre(group, find("sheet"), below));
    GroupBindingMap byModel, byUnit;
    m_Contacts.getGroupBindingMaps(byModel, byUnit);
    EXPECT_THAT(*byUnit.at(group), ElementsAre(find("cube")));
    EXPECT_EQ(byModel.at(find("cube")), byUnit.at(group));
    EXPECT_THAT(*byModel.at(below), ElementsAre(below));

    // The group is given 50 and its member 3; the group ends at 3, since it follows its member and
    // not the pose of its own.
    zeb::scene::takePoses(
        {{group, {Matrix4::createTranslation(50, 0, 0)}}, {find("cube"), {Matrix4::createTranslation(3, 0, 0)}}});
    EXPECT_EQ(xOf("cube"), 3);
    EXPECT_EQ(xOf(group->getName()), 3);
    // The step of a path that is older than the group.
    zeb::scene::takePoses({{find("cube"), {Matrix4::createTranslation(4, 0, 0)}}});
    EXPECT_EQ(xOf(group->getName()), 4);
}

TEST_F(Results, ATrianglePathGoesOnceWithItsLastTriangle)
{
    int removals = 0;
    const Listener listener(SCENE_ELEMENT_REMOVED, [&](const Event* event) {
        // Adds 1 for a removed triangle path and 0 for other elements.
        removals += static_cast<SceneElement*>(event->getData())->getTypeName() == "SceneTrianglePath";
    });
    const auto removeFirst = [this](const char* type) {
        m_Scene->removeElement(m_Scene->getFirstSceneElementByType(type).get());
    };
    // Both triangles land in one path, which is why the first removal leaves the path and the
    // second takes it along.
    for (int i = 0; i < 2; ++i)
        run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    removeFirst("SceneTriangle");
    EXPECT_EQ(removals, 0);
    removeFirst("SceneTriangle");
    EXPECT_EQ(removals, 1);
    // The other direction: a path that is removed while it still has a triangle must also be
    // reported just once.
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    removeFirst("SceneTrianglePath");
    EXPECT_EQ(removals, 2);
}

TEST_F(Results, AreReadAndPlayedWhileStepsAreDeleted)
{
    deliver(Simple, 300);
    std::atomic<bool> isDone{false};
    std::thread reader([&] {
        for (unsigned long t = 0; !isDone; ++t) {
            // These positions stay valid throughout, as the list shrinks from 300 steps to no
            // fewer than 100.
            m_Simple.setPosition(t % 100);
            const auto result = m_Simple.getSnapshot();
            ASSERT_EQ(result.steps.size(), result.matrices.size());
            // Deletions touch the indices 0 to 6, so the last point, with x = 299, stays in each
            // snapshot. A failed assertion ends just this thread's function; the join below still
            // works.
            ASSERT_EQ(result.steps.back()[0], 299);
        }
    });
    for (unsigned long t = 0; t < 200; ++t)
        m_Contacts.deleteTimestep(t % 7);
    isDone = true;
    reader.join();
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 100u);
}

} // namespace
