/*
 * Moves overlapping plates through the scene and checks which time steps the collision handler
 * makes of it. A move runs from transformStart to transformFinish; its end can queue a run on a
 * thread pool, and each run that finds something to record appends one step to the groups of all
 * models. Tests therefore have to wait for the runs before they read steps. Further tests cover
 * units of bound models, the real-time test that refuses a move, dropped runs, comments,
 * distances, scale and the table export.
 */
#include "kernel/exception.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/tests/fixtures.h"
#include "module_scene/tree/userlengths.h"

using namespace zeb::collision;
using namespace zeb::collision::fixtures;
using namespace zeb::events;
using namespace testing;
using zeb::scene::fixtures::EventRecorder;

namespace {

// Each test can use two plates, A and B, that overlap by half and are close enough to count as
// touching.
class Contacts : public PlatesTest
{
protected:
    void TearDown() override
    {
        // Bindings registered by the tests capture this fixture and local variables by reference,
        // so the handler must let go of them before these are gone.
        m_Handler->registerAdvancedCollisionGroupBinding({});
        PlatesTest::TearDown();
    }

    // Exports to a file and returns its text with each line end turned into "|", so that a whole
    // table can be compared as one string.
    std::string exported(int step = Handler::AllTimeSteps, const QString& model = {}, bool rfcCompliant = true)
    {
        EXPECT_TRUE(m_Handler->exportTimesteps(step, rfcCompliant, path("table.csv"), model));
        return readFile(path("table.csv")).replace("\r\n", "|").toStdString();
    }

    /// Keeps the pool busy, so that runs stand in line until it is destroyed.
    auto holdRuns()
    {
        // Held by both the waiting task and the guard, so the semaphore outlives whichever of them
        // ends first.
        const auto gate = std::make_shared<QSemaphore>();
        // The semaphore starts at zero, so the task blocks its thread until the guard releases it.
        zeb::main::Overseer::getCommandProcessor()->getInstalledThreadPool("DetectCollision")->start([gate] {
            gate->acquire();
        });
        return qScopeGuard([gate] { gate->release(); });
    }

    /// Shifts them as a command does that places several.
    void shift(const std::vector<std::pair<ModelHandle, double>>& heights)
    {
        // The three loops must stay apart. All models start before one of them moves and finish
        // after all have moved, so the moves overlap and count as one.
        for (const auto& [model, height] : heights)
            model->transformStart(false);
        // Heights are given as lengths of the user and added to the present place, so 0 is a move
        // that changes nothing.
        for (const auto& [model, height] : heights)
            *model += zeb::math::Matrix4::createTranslation(0, 0, zeb::scene::toSceneLength(*m_Scene, height));
        for (const auto& [model, height] : heights)
            model->transformFinish(nullptr);
    }
    // The counts come in the order of the handler's map, which the tests read as A, B, C, D.
    std::vector<int> countFaces(unsigned long t)
    {
        std::vector<int> counts;
        for (const auto& [model, groups] : m_Handler->getCollisionGroups())
            counts.push_back(int(groups->getCollidingFacesForTimestep(t)));
        return counts;
    }

    const std::string m_Header = "Timestep,Model,Name,Triangles,Area,Comment|";
};

} // namespace

TEST_F(Contacts, ARegionThatStaysKeepsNameAndColour)
{
    detect();
    move("translate(B,0,0,0.0625,0)");
    for (const ModelHandle& plate : {m_A, m_B}) {
        ASSERT_THAT(namesOf(stepOf(plate, 1)), ElementsAre("0"));
        const CollisionGroup& group = *stepOf(plate, 1)[0];
        EXPECT_EQ(group.getColor(), stepOf(plate, 0)[0]->getColor());
        EXPECT_THAT(group.getPreCursors(), ElementsAre(stepOf(plate, 0)[0]));
        // The plates overlap by half: 6 of 11 rows of vertices, 66 in all. They are parallel, so
        // each vertex has the same distance.
        EXPECT_THAT(group.getDistanceField(), AllOf(SizeIs(66), Each(Pair(_, DoubleNear(1.32583, 1e-5)))));
    }
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 1u);
    m_Handler->deleteTimestep(0);
    // The former second step is now the first and has nothing before it.
    EXPECT_THAT(stepOf(m_A, 0)[0]->getPreCursors(), IsEmpty());
    EXPECT_TRUE(save("p.zebproject"));
}

TEST_F(Contacts, ARunLocksAndUnlocksInOrder)
{
    EventRecorder events{SETTINGS_LOCKED, SCENE_TRANSFORM_LOCKED, COLLISION_TIMET_CHANGED, SCENE_TRANSFORM_UNLOCKED,
                         SETTINGS_UNLOCKED};
    shift({{m_B, 0.0625}});
    m_Handler->waitForDetections();
    // Locks are released in the reverse order, and the new step is announced while both still
    // hold.
    EXPECT_THAT(events.take(),
                ElementsAre(FieldsAre(SETTINGS_LOCKED, _, _), FieldsAre(SCENE_TRANSFORM_LOCKED, _, _),
                            FieldsAre(COLLISION_TIMET_CHANGED, _, _), FieldsAre(SCENE_TRANSFORM_UNLOCKED, _, _),
                            FieldsAre(SETTINGS_UNLOCKED, _, _)));

    m_Handler->setCollisionActivation(false);
    shift({{m_B, 0.0625}});
    // Without activation no run starts, so not even the locks are touched.
    EXPECT_THAT(events.take(), IsEmpty());
}

TEST_F(Contacts, OverlappingMovesGiveOneStepWithAllContacts)
{
    // C and D touch each other far above the other two, also overlapping by half.
    const ModelHandle c = addPlate("C", {0, 0, 50}), d = addPlate("D", {-5, 0, 50.125});
    shift({{m_A, 1}, {m_B, 1}});
    // C comes down to 1.125 and so lies 0.125 above A, which was lifted to 1. The first run may
    // still be going on, so it must use the places that held when it was queued.
    shift({{c, -48.875}, {m_A, 0}});
    m_Handler->waitForDetections();
    ASSERT_EQ(m_Handler->getNumberOfTimeSteps(), 2u);
    // C and D still touch in this step, although C may have left before the search was done.
    EXPECT_THAT(countFaces(0), ElementsAre(120, 120, 120, 120));
    // All of A lies below C, and half of B.
    EXPECT_THAT(countFaces(1), ElementsAre(200, 120, 200, 0));
    // C lies over A completely, so each of its 121 vertices has a distance.
    EXPECT_THAT(stepOf(c, 1)[0]->getDistanceField(), SizeIs(121));

    // D is removed while its move is open. That move will never finish and must not keep the next
    // one waiting.
    d->transformStart(false);
    m_Scene->removeElement(d.get());
    shift({{m_B, 1}});
    m_Handler->waitForDetections();
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);
    EXPECT_EQ(takeConsole(), "");
    // The move of B has ended already. A second finish is reported and changes nothing, whichever
    // argument it gets.
    m_B->transformFinish(nullptr);
    EXPECT_THAT(takeConsole(), HasSubstr("Called without start on (B)!"));
    m_B->transformFinish(m_A.get());
    EXPECT_THAT(takeConsole(), HasSubstr("Called without start on (B)!"));
}

TEST_F(Contacts, RestoredPlacesGiveOneStepWithAllContacts)
{
    addPlate("C", {0, 0, -0.125});
    run("addclippingplane");
    run("addchild(ClippingPlane,[B])");
    run("createsavepoint(S,[positions])");
    move("translate(B,0,0,9,0)");
    move("translate(ClippingPlane,0,0,1,0)");
    // Drops the steps of the two moves above, so that the count below shows only what the
    // restoring adds.
    m_Handler->deleteAllTimesteps();
    EXPECT_TRUE(move("restoresavepoint(S,[positions])"));
    // Restoring moves the plane and its child B, but they go back together and must give one step,
    // not one each.
    ASSERT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);
    EXPECT_THAT(countFaces(0), ElementsAre(200, 120, 200));
    EXPECT_EQ(takeConsole(), "");
}

TEST_F(Contacts, WhatStandsToEachOtherAsBeforeGetsNoStep)
{
    detect();
    // From here to the last shift before the count, nothing changes between models that are tested
    // against each other: moves by zero, a new origin, a refused nudge, a common move and moves
    // within a unit.
    run("translate(B,0,0,0,0)");
    shift({{m_A, 0}, {m_B, 0}});
    run("selectsceneelements([B])");
    m_B->transformStart(false);
    m_B->setOriginPosition(1.1, 2.3, 1e5);
    m_B->transformFinish(nullptr);
    setSetting("settings/realtimecollision", true);
    run("translate(B,0,0,-0.1,0)");
    EXPECT_THAT(takeConsole(), HasSubstr("'B' stays where it is"));
    run("selectsceneelements([A,B])");
    run("translate(3,2,1,0)");

    m_Handler->registerAdvancedCollisionGroupBinding([&](GroupBindingMap& byModel, GroupBindingMap& byUnit) {
        // One shared set serves as the unit of A and B. It is entered once by unit, under A, and
        // for each of its models.
        byUnit[m_A] = byModel[m_A] = byModel[m_B] = std::make_shared<ElementSet>(ElementSet{m_A, m_B});
    });
    shift({{m_A, 1}, {m_B, 1}});
    // B does move against A here, but the two are one unit and are not tested against each other.
    shift({{m_B, 1}});
    m_Handler->waitForDetections();
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);

    m_Handler->registerAdvancedCollisionGroupBinding({});
    addPlate("C", {0, 0, 50});
    // The new plate dropped all steps, so even a move by zero has no earlier state to match and
    // gives the first step. The selection, A and B, then moves against C and gives the second.
    run("translate(0,0,0,0)");
    move("translate(0,0,1,0)");
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 2u);
}

TEST_F(Contacts, TheFirstNudgeGivesTheContactsOfModelsThatTouchAsTheyCame)
{
    addPlate("C", {0, 0, -0.125});
    setSetting("settings/realtimecollision", true);
    for (int i = 0; i < 5; ++i)
        run("translate(B,0,0,-0.1,0)");
    m_Handler->waitForDetections();
    // Five refused nudges leave the models where they are, so only the first adds a step.
    ASSERT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);
    EXPECT_THAT(countFaces(0), ElementsAre(200, 120, 200));
    // The gap of 0.125 between A and C is now more than the distance that counts as contact.
    // Nothing has moved, but the last step no longer holds, so a new one is needed.
    setProjectSetting("collisiondistance", 0.1);
    move("translate(B,0,0,0,0)");
    ASSERT_EQ(m_Handler->getNumberOfTimeSteps(), 2u) << "of another distance";
    EXPECT_THAT(countFaces(1), ElementsAre(0, 0, 0));
}

TEST_F(Contacts, APartOfAUnitThatMovesWithAnotherModelLeavesItsPlaceToTheRest)
{
    const ModelHandle c = addPlate("C", {0, 0, 5});
    m_Handler->registerAdvancedCollisionGroupBinding([&](GroupBindingMap& byModel, GroupBindingMap& byUnit) {
        byUnit = {{m_A, std::make_shared<ElementSet>(ElementSet{m_A, m_B})},
                  {c, std::make_shared<ElementSet>(ElementSet{c})}};
        // Each model points to the set of its unit, so A and B share one.
        byModel = {{m_A, byUnit[m_A]}, {m_B, byUnit[m_A]}, {c, byUnit[c]}};
    });
    run("selectsceneelements([B,C])");
    move("translate(0,0,-4.875,0)");
    ASSERT_EQ(m_Handler->getNumberOfTimeSteps(), 1u);
    // C comes down from 5 to 0.125 and lies over all of A. B leaves with it, but A stays, so C
    // must still be tested against the rest of B's unit.
    EXPECT_THAT(countFaces(0), ElementsAre(200, 0, 200));
}

TEST_F(Contacts, AModelThatMovesWithinItsUnitIsTestedWithIt)
{
    const ModelHandle c = addPlate("C", {5, 0, 0.25});
    m_Handler->registerAdvancedCollisionGroupBinding([&](GroupBindingMap& byModel, GroupBindingMap& byUnit) {
        byUnit = {{m_A, std::make_shared<ElementSet>(ElementSet{m_A, m_B})},
                  {c, std::make_shared<ElementSet>(ElementSet{c})}};
        byModel = {{m_A, byUnit[m_A]}, {m_B, byUnit[m_A]}, {c, byUnit[c]}};
    });
    detect();
    // C lies right above B and touches it. A gets no group: B belongs to its own unit, and C is
    // 0.25 above it, too far away.
    EXPECT_THAT((std::vector{stepOf(m_A, 0).size(), stepOf(m_B, 0).size(), stepOf(c, 0).size()}), ElementsAre(0, 1, 1));
    EXPECT_EQ(takeConsole(), "");
}

TEST_F(Contacts, TheRealTimeTestDoesNotSeeARefusedStepOfAnother)
{
    move("translate(B,0,0,0.875,0)");
    setSetting("settings/realtimecollision", true);
    const auto before = m_B->getTransformMatrix();
    // Would end 0.025 below the height at which B started, and is refused.
    move("translate(B,0,0,-0.9,0)");
    EXPECT_EQ(m_B->getTransformMatrix(), before);
    const auto ofA = m_A->getTransformMatrix();
    // A may rise only if B is taken where it really stands. Tested against the refused place, A
    // would be held back too.
    move("translate(A,0,0,0.1,0)");
    EXPECT_NE(m_A->getTransformMatrix(), ofA);
}

TEST_F(Contacts, TheRealTimeTestHoldsSeveralSelectedModelsBackAsIfTheyWereOne)
{
    const ModelHandle other = addPlate("C", {50, 0, 3});
    setSetting("settings/realtimecollision", true);
    run("selectsceneelements([A,B])");
    // The start is captured when the lambda is made, so the way is measured from there for the
    // whole test.
    const auto way = [this, start = m_A->getCenter()] { return (m_A->getCenter() - start).length(); };
    move("translate(0,0,1,0)");
    const double free = way();
    EXPECT_GT(free, 0) << "they may touch each other";
    takeConsole();
    move("translate(50,0,2,0)");
    // The move would bring A to the place and height of C. One hindered model holds the whole
    // selection back, so A keeps its way of one step.
    EXPECT_EQ(way(), free);
    EXPECT_THAT(takeConsole(), HasSubstr("The selected elements stay where they are"));
    run("selectsceneelements([A,B,C])");
    move("translate(50,0,2,0)");
    // With C selected as well, nothing is left to run into. The way is now a little over 50
    // lengths, as the first one was 1 upwards.
    EXPECT_GT(way(), 50 * free);
}

TEST_F(Contacts, AModelThatComesOrGoesDropsAllSteps)
{
    detect();
    m_Handler->setComment(0, "first");
    m_Scene->addElement(new zeb::scene::fixtures::PlainElement);
    // An element that is no model leaves the steps alone. Despite its name, this call gives the
    // index of the last step: 0 for one step, NoTimeStep for none.
    EXPECT_EQ(m_Handler->getTimeStepCount(), 0u);
    const CollisionGroupsMap before = m_Handler->getCollisionGroups();
    const ModelHandle c = addPlate("C");
    EXPECT_EQ(m_Handler->getTimeStepCount(), NoTimeStep);
    EXPECT_EQ(m_Handler->getComment(0), "");
    // The map was taken before C came and has no groups for it, so it no longer fits the scene and
    // is refused.
    EXPECT_FALSE(m_Handler->appendTimeStep(before, {}));
    EXPECT_EQ(c->findAllChildsOfType("Collision", false).size(), 1u);
    EXPECT_TRUE(m_Scene->getSceneElement("Collision information for C"));

    detect();
    FaceSet subordinated = facesOf(c, {0, 199});
    subordinated.merge(facesOf(m_A, {5}));
    m_Handler->setSubordinatedFaces(subordinated);
    // Kept as a plain address, because the groups are gone when the event is compared.
    const void* const groups = &groupsOf(c);
    EventRecorder events{COLLISIONGROUPS_REMOVED};
    m_Scene->removeElement(c.get());
    EXPECT_THAT(events.take(), ElementsAre(FieldsAre(_, nullptr, groups)));
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 0u);
    // Faces of a removed model must leave the set, or it would keep pointers into a mesh that no
    // longer exists.
    EXPECT_EQ(m_Handler->getSubordinatedFaces(), facesOf(m_A, {5}));
    EXPECT_THROW(m_Handler->getCollisionGroup(QString("C")), zeb::Exception);
}

TEST_F(Contacts, AWaitingRunIsDroppedWhenAModelCameAndWent)
{
    {
        const auto held = holdRuns();
        run("translate(B,0,0,1,0)");
        // Afterwards the scene holds the same plates as when the run was queued. The run must
        // still notice the change, and comparing the models would not show it.
        m_Scene->removeElement(addPlate("C").get());
    }
    // The guard has to be gone by now, or this would wait without end.
    m_Handler->waitForDetections();
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 0u);
    EXPECT_FALSE(m_Scene->isTransformLocked());
}

TEST_F(Contacts, LoadingLetsTheRunsEndBeforeItEmptiesTheScene)
{
    for (int i = 0; i < 50; ++i)
        shift({{m_B, 1}});
    fire(PROJECT_NEW);
    // The event arrives while runs are still in line. It returns only after all 50 have added
    // their step.
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 50u);
}

TEST_F(Contacts, ARunningSearchIsDroppedWhenAModelCameAndWent)
{
    const auto algorithm = CollisionTypes::getInstance()->copyChoosenHandler(false);
    // Connected without a context object, so the lambda runs directly inside the search and
    // changes the scene in its midst.
    QObject::connect(algorithm.get(), &CollisionHandler::textUpdate,
                     [this] { m_Scene->removeElement(addPlate("C").get()); });
    GroupBindingMap byModel, byUnit;
    m_Handler->getGroupBindingMaps(byModel, byUnit);
    algorithm->calculateCollision(m_B, byModel, byUnit, m_Handler->getCollisionGroups(),
                                  {{m_A, m_A->getCompleteTransformMatrix()}, {m_B, m_B->getCompleteTransformMatrix()}});
    // The search itself finds the contact, but its result belongs to an older scene and adds no
    // step.
    EXPECT_TRUE(algorithm->isCollision());
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 0u);
}

TEST_F(Contacts, DeletingAStepMovesCommentsAndLinksAnew)
{
    for (unsigned long t = 0; t < 5; ++t) {
        detect();
        // An empty comment is not stored, so step 0 has no entry in the map below.
        m_Handler->setComment(t, t ? QString::number(t) : "");
    }
    EventRecorder events{TIMESTEP_DELETED};
    m_Handler->deleteTimestep(5);
    EXPECT_THAT(takeConsole(), HasSubstr("timestep to delete does not exist"));
    m_Handler->deleteTimestep(2);
    EXPECT_THAT(events.take(), ElementsAre(FieldsAre(_, _, m_Handler)));
    // Steps behind the deleted one move up by one and take their comments along: "3" goes from 3
    // to 2, "4" from 4 to 3.
    EXPECT_EQ(m_Handler->getComments(), (Handler::Comments{{1, "1"}, {2, "3"}, {3, "4"}}));
    // The predecessor was in the deleted step, so the link is made anew to the step before that.
    EXPECT_THAT(stepOf(m_B, 2)[0]->getPreCursors(), ElementsAre(stepOf(m_B, 1)[0]));
    EXPECT_EQ(m_Handler->findSceneElement(stepOf(m_B, 3)[0]).get(), m_B.get());
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 3u);
}

TEST_F(Contacts, SwitchesComeBackInOrder)
{
    m_Handler->pushStateAndDisableCollision();
    m_Handler->setRealtimeActivation(true);
    m_Handler->pushStateAndDisableCollision();
    const auto pop = [&] {
        m_Handler->popState();
        return std::pair(m_Handler->getCollisionActivation(), m_Handler->getRealTimeActivation());
    };
    // States come back last in, first out: first the one set between the two pushes, then the one
    // from the start.
    EXPECT_EQ(pop(), std::pair(false, true));
    EXPECT_EQ(pop(), std::pair(true, false));
    // With nothing left to restore, the switches stay as they are.
    EXPECT_EQ(pop(), std::pair(true, false));
    EXPECT_THAT(takeConsole(), HasSubstr("Status-Stack is empty!"));
}

TEST_F(Contacts, WhatTheUserSwitchesDuringACalculationHoldsAfterwards)
{
    m_Handler->pushStateAndDisableCollision();
    m_Handler->pushStateAndDisableCollision();
    m_Handler->chooseCollisionActivation(false);
    m_Handler->chooseRealtimeActivation(true);
    // Checks before each of the two pops and after the last. A choice made while states are
    // stacked must wait until the stack is empty, not be overwritten by a pop.
    for (const bool isOver : {false, false, true}) {
        EXPECT_FALSE(m_Handler->getCollisionActivation());
        EXPECT_EQ(m_Handler->getRealTimeActivation(), isOver);
        if (!isOver)
            m_Handler->popState();
    }
}

TEST_F(Contacts, DistancesGoOnlyWhenTheirSettingChanges)
{
    detect();
    fire(SETTINGS_CHANGED);
    EXPECT_THAT(stepOf(m_A, 0)[0]->getDistanceField(), SizeIs(66));
    setProjectSetting("collisiondistance", 0.3);
    // Distances measured under the old limit are no longer complete, so they are dropped, while
    // the groups stay.
    EXPECT_THAT(stepOf(m_A, 0)[0]->getDistanceField(), IsEmpty());

    clear();
    addPlates();
    detect();
    fire(SETTINGS_CHANGED);
    EXPECT_THAT(stepOf(m_A, 0)[0]->getDistanceField(), SizeIs(66));
}

TEST_F(Contacts, DistancesTakeAnotherScaleWithTheScene)
{
    detect();
    const double before = stepOf(m_A, 0)[0]->getDistanceField().begin()->second;
    // A power of two, so the product is exact and can be compared without a tolerance.
    const double factor = 0.25;
    fire(RESCALE_DATA, &factor, m_Scene.get());
    EXPECT_EQ(stepOf(m_A, 0)[0]->getDistanceField().begin()->second, before * factor);
}

TEST_F(Contacts, TheDistanceFollowsTheMeasuring)
{
    const auto touches = [&] {
        // Loading a project replaces the models, so the handles must be looked up again.
        findPlates();
        detect();
        return !stepOf(m_A, m_Handler->getTimeStepCount()).empty();
    };
    EXPECT_TRUE(touches());
    setSetting("settings/metricsystem", false);
    // The area of 60 square millimetres is 60 / 645.16 = 0.0930002 square inches.
    EXPECT_THAT(exported(), HasSubstr("|0,A,0,120,0.0930002,|"));
    setSetting("settings/metricsystem", true);
    run("measure(2)");
    // Twice the length is four times the area: 60 becomes 240, also for a step found earlier.
    EXPECT_THAT(exported(), HasSubstr("|0,A,0,120,240,|"));

    // The gap has doubled with the model, but the contact distance has not, so the plates no
    // longer touch.
    EXPECT_FALSE(touches());
    fire(SETTINGS_CHANGED);
    EXPECT_FALSE(touches());
    ASSERT_TRUE(save("p.zebproject") && load("p.zebproject"));
    EXPECT_FALSE(touches());
    setProjectSetting("collisiondistance", 0.3);
    for (int i = 0; i < 3; ++i) {
        run("measure(2)");
        EXPECT_TRUE(touches());
    }
}

TEST_F(Contacts, ExportsTheChosenStepsAndModels)
{
    EXPECT_EQ(exported(Handler::CurrentTimeStep), m_Header);
    // The export waits for these.
    run("translate(B,0,0,-0.0625,0)");
    run("translate(B,1,0,0,0)");
    // Rows are sorted by model, then by step. The shift by 1 takes one strip of 20 faces, area 10,
    // out of the overlap.
    EXPECT_EQ(exported(), m_Header + "0,A,0,120,60,|1,A,0,100,50,|0,B,0,120,60,|1,B,0,100,50,|");
    EXPECT_EQ(exported(Handler::CurrentTimeStep, "B"), m_Header + "1,B,0,100,50,|");
    // A step that does not exist gives a table without rows, not a failure.
    EXPECT_EQ(exported(2), m_Header);
    EXPECT_EQ(exported(0, "nobody"), m_Header);
    EXPECT_THAT(takeConsole(), HasSubstr("Element 'nobody' does not exists."));

    stepOf(m_A, 0)[0]->removeFace(*stepOf(m_A, 0)[0]->getFaces().begin(), true);
    setSetting("settings/setdecimaldelimiter", ",");
    // One face less leaves 119 times 0.5, that is 59.5. With a decimal comma, the fields are
    // parted by semicolons.
    EXPECT_THAT(exported(0, "A", false), EndsWith("|0;A;0;119;59,5;|"));

    m_Handler->registerAdvancedCollisionGroupBinding([&](GroupBindingMap&, GroupBindingMap& byUnit) {
        byUnit[m_B] = std::make_shared<ElementSet>(ElementSet{m_A, m_B});
    });
    // Only B has a unit entry, so asking for B gives the rows of both models and asking for A just
    // its own.
    EXPECT_EQ(exported(1, "B"), m_Header + "1,A,0,100,50,|1,B,0,100,50,|");
    EXPECT_EQ(exported(1, "A"), m_Header + "1,A,0,100,50,|");

    EXPECT_FALSE(m_Handler->exportTimesteps(0, true, path("missing/table.csv"), {}));
    EXPECT_THAT(takeConsole(), HasSubstr("could not be written"));
}
