/*
 * Checks that the ways of finding contacts agree with each other and with numbers worked out by
 * hand. Most tests place flat plates, pick an algorithm through the project setting and either let
 * the fixture append a time step or hand over a request made of a mover, the binding maps and a
 * snapshot of matrices. Results are read from the groups of the models, and steps pile up in the
 * shared handler, so tests that expect step 0 delete the earlier ones or count on. Others run a
 * search, a command or the registry directly, some of them on several threads.
 */
#include "kernel/main/running/commandprocessor.h"
#include "module_collision/commands/detectcollision.h"
#include "module_collision/detection/bruteforcehandler.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/detection/realtimecollision.h"
#include "module_collision/io/modelentry.h"
#include "module_collision/octrees/unregisteredhandlers.h"
#include "module_collision/octrees/vertexcontacts.h"
#include "module_collision/tests/fixtures.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/scenelocker.h"

#include <gmock/gmock.h>
#include <tbb/global_control.h>

#include <thread>

namespace zeb::collision::fixtures {
namespace {

using testing::HasSubstr;
using zeb::commands::collision::DetectCollision;
using zeb::math::Matrix4;

// The order matters: it is the one in which the registry lists them, and the tests single out
// brute force by comparing with the pointer in entry 0.
const char* const Algorithms[] = {"bruteforce", "kdtree threaded pool list global", CollisionTypes::DefaultHandlerName};

class Detection : public ContactTest
{
protected:
    /// Every model a unit of its own, where it stands.
    void readScene()
    {
        // The matrices are a snapshot. Tests may edit or erase entries without moving a model, and
        // have to call this again to get the real placement back.
        m_Handler->getGroupBindingMaps(m_ByModel, m_ByUnit);
        for (const ElementHandle& model : m_Handler->getSceneElements())
            m_Matrices[model] = model->getCompleteTransformMatrix();
    }
    DetectionRequest request(const ElementHandle& mover) const { return {mover, m_ByModel, m_ByUnit, m_Matrices}; }
    static CollisionHandler& choose(const char* name)
    {
        // The registry reads the project setting, so it has to be written first. An unknown name
        // ends at the default handler.
        setProjectSetting("settings/collisionhandler", name);
        return *CollisionTypes::getInstance()->getChoosenHandler();
    }
    // Counts the regions of plate A. A result of 0 means that a step was written without contacts;
    // if there were no step at all, stepOf would throw.
    std::size_t regionsAfter(const char* algorithm, const ElementHandle& mover)
    {
        m_Handler->deleteAllTimesteps();
        choose(algorithm).detect(request(mover), m_Handler->getCollisionGroups());
        return stepOf(m_A, 0).size();
    }
    /// Turns B about the line x = 7.5 of plate A.
    void tiltB(double angle)
    {
        // Read from right to left: B is shifted so that the axis lies at x = 0, turned, and
        // shifted back into A's place. The -0.1 lowers B from 0.125 to 0.025 above A. At an angle
        // of 0.1 its edge, 2.5 from the axis, moves by about 0.25, so B cuts through A; at 0 the
        // plates stay apart.
        m_Matrices[m_B] = m_A->getCompleteTransformMatrix() * Matrix4::createTranslation(7.5, 0, 0) *
                          Matrix4::createRotation({0, 1, 0, 0}, angle) * Matrix4::createTranslation(-7.5, 0, -0.1);
    }

    GroupBindingMap m_ByModel, m_ByUnit;
    ElementMatrixMap m_Matrices;
};

TEST_F(Detection, EveryAlgorithmFindsTheOverlapOfThePlates)
{
    addPlates();
    for (const char* algorithm : Algorithms) {
        choose(algorithm);
        m_Handler->deleteAllTimesteps();
        ASSERT_TRUE(detect());
        for (const ModelHandle& plate : {m_A, m_B}) {
            ASSERT_EQ(namesOf(stepOf(plate, 0)), std::vector<std::string>{"0"}) << algorithm;
            const CollisionGroup& group = *stepOf(plate, 0)[0];
            // The plates share the strip from x = 5 to 10, but cells that touch it with one edge
            // count too. That makes 6 columns of 10 cells: 120 faces, an area of 60 and a
            // perimeter of 2 * (6 + 10).
            EXPECT_EQ(group.getNumberOfFaces(), 120);
            EXPECT_NEAR(group.getArea(), 60, 1e-9);
            EXPECT_NEAR(group.getPerimeter(), 32, 1e-9);
            // Brute force records no distances. The others give one to each vertex in the common
            // strip, 6 columns of 11; the seventh column of the region's vertices lies outside and
            // has none.
            EXPECT_EQ(group.getDistanceField().size(), algorithm == Algorithms[0] ? 0u : 66u);
            for (const auto& [vertex, distance] : group.getDistanceField())
                EXPECT_NEAR(distance, 0.883883, 1e-6);
            // Hues are drawn from one sequence, whose start only the first step of the program sees.
            if (algorithm == Algorithms[0]) {
                EXPECT_EQ(group.getColor().hue(), plate == m_A ? 293 : 326);
                EXPECT_EQ(groupsOf(plate).getOverlayColorTimeT(0).hue(), plate == m_A ? 48 : 300);
            }
        }
    }
}

TEST_F(Detection, ExactlyTheDistanceIsNoContact)
{
    for (const double z : {0.0, 0.25})
        m_Scene->addElement(new SceneVCGModel(
            zeb::scene::fixtures::makeMesh({{0, 0, z}, {30, 0, z}, {30, 40, z}, {0, 40, z}}, {{0, 1, 2}, {0, 2, 3}}),
            z == 0 ? "A" : "B"));
    findPlates();
    // Each pass appends a step, so step 0 belongs to the exact distance and step 1 to the slightly
    // larger one. Only the second may hold the two faces: a gap equal to the limit is not a
    // contact.
    for (const double distance : {0.25, 0.2500001}) {
        setProjectSetting("collisiondistance", distance);
        ASSERT_TRUE(detect());
    }
    EXPECT_EQ(groupsOf(m_A).getCollidingFacesForTimestep(0), 0u);
    EXPECT_EQ(groupsOf(m_A).getCollidingFacesForTimestep(1), 2u);
}

TEST_F(Detection, TheMoverAndTheUnitsDecideWhatIsTested)
{
    addPlates();
    const ModelHandle distant = addPlate("C", {100, 0, 0});
    const zeb::util::ZPointer selection(new zeb::scene::MultipleElementsSelection);
    for (const char* algorithm : Algorithms) {
        SCOPED_TRACE(algorithm);
        // Brute force also reports contacts between models that do not move against each other, so
        // A and B still count when only C moves or both move together. The other algorithms report
        // none there.
        const std::size_t ofResting = algorithm == Algorithms[0];
        readScene();
        EXPECT_EQ(regionsAfter(algorithm, m_B), 1u);
        EXPECT_EQ(regionsAfter(algorithm, m_A), 1u);
        EXPECT_EQ(regionsAfter(algorithm, distant), ofResting);
        selection->setMembers({m_B, distant});
        EXPECT_EQ(regionsAfter(algorithm, selection), 1u);
        selection->setMembers({m_A, m_B});
        EXPECT_EQ(regionsAfter(algorithm, selection), ofResting);

        m_ByUnit.erase(m_B);
        // Puts A and B into one unit. Parts of a unit are not tested against each other, by brute
        // force either.
        m_ByUnit[m_A] = std::make_shared<ElementSet>(ElementSet{m_A, m_B});
        EXPECT_EQ(regionsAfter(algorithm, m_A), 0u);
    }
    // Relies on the last pass of the loop, which left B without an entry among the units. The
    // search then reports this and finds nothing.
    EXPECT_EQ(regionsAfter(Algorithms[1], m_B), 0u);
    EXPECT_THAT(takeConsole(), HasSubstr("There is no part set for a sceneElement?"));

    // Restores the units first, so that the missing matrix is the only thing wrong.
    readScene();
    m_Matrices.erase(m_A);
    EXPECT_EQ(regionsAfter(Algorithms[0], m_B), 0u);
    EXPECT_THAT(takeConsole(), HasSubstr("scene element not found in matrixmap"));
}

TEST_F(Detection, ASingleModelGetsAStepOnlyFromBruteForce)
{
    m_B = addPlate("B");
    for (const char* algorithm : Algorithms) {
        choose(algorithm);
        detect();
        // The steps are not deleted in between: brute force comes first and writes one, and the
        // count has to stay at 1 after the other two.
        EXPECT_EQ(groupsOf(m_B).getCollisionTimes(), 1u);
    }
}

TEST_F(Detection, TheRealTimeTestRefusesAMoveThatEndsTooNear)
{
    m_A = addPlate("A");
    m_B = addPlate("B", {5, 0, 1});
    // B starts 1 above A. Moving by -0.9 would leave 0.1 and is refused, so B is still at 1; -0.5
    // then leaves 0.5. With the test switched off, -0.4 may bring it down to the same 0.1.
    for (const auto& [isOn, z, moves] : {std::tuple(true, -0.9, false), {true, -0.5, true}, {false, -0.4, true}}) {
        m_Handler->setRealtimeActivation(isOn);
        const Matrix4 before = m_B->getTransformMatrix();
        move(QString("translate(B,0,0,%1,0)").arg(z));
        EXPECT_EQ(m_B->getTransformMatrix() != before, moves) << z;
    }
}

TEST_F(Detection, AModelThatIsArrivingTouchesNothingBeforeItHasItsPlace)
{
    m_B = addPlate("B");
    addPlate("distant", {100, 0, 0});
    m_B->transformStart(true);
    m_B->setTransformMatrix(Matrix4::createTranslation(1, 0, 0));
    std::thread moving;
    {
        // While the scene is locked, the new plate lies 0.125 above B and is then taken 50 higher.
        // The pause gives the other thread time to finish its move and start detecting. If that
        // used the placement before the lock is free, it would find contacts that never really
        // existed.
        const zeb::scene::SceneLocker lock(m_Scene.get(), zeb::scene::SceneLocker::LOCK_SCENE);
        const ModelHandle arriving = addPlate("arriving", {0, 0, 0.125});
        moving = std::thread([this] { m_B->transformFinish(nullptr); });
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        arriving->setTransformMatrix(Matrix4::createTranslation(0, 0, 50));
    }
    EXPECT_TRUE(waitFor([this] { return m_Handler->getNumberOfTimeSteps() > 0; }));
    moving.join();
    EXPECT_EQ(groupsOf(m_B).getCollidingFacesForTimestep(0), 0u);
}

TEST_F(Detection, ANewPercentageHoldsAtOnce)
{
    m_A = addPlate("A");
    m_B = addPlate("B", {10, 10, 0.125}); // only its first vertex touches
    readScene();
    handler::RealTimeCollision test;
    // One object serves all passes and returns to 10 after 150, so points chosen for an earlier
    // percentage would show up as a wrong answer. Just one of B's 121 vertices is in reach, which
    // makes the result depend on the points tried.
    for (const int percent : {10, 150, 10, 1}) {
        test.setPercentOfPoints(percent);
        EXPECT_EQ(test.checkCollision(m_B, m_ByModel, m_ByUnit, m_Matrices), percent != 10) << percent;
    }
}

TEST_F(Detection, ACommandKeepsItsMomentAndCanGiveFacesOnly)
{
    addPlates();
    readScene();
    for (const char* algorithm : Algorithms) {
        choose(algorithm);
        const auto copy = CollisionTypes::getInstance()->copyChoosenHandler(true);
        copy->setMethod(CollisionHandler::MODEL_FACE_MAP);
        setProjectSetting("collisiondistance", 0.2);
        auto* const command = new DetectCollision(m_B, m_ByModel, m_ByUnit, {}, m_Matrices);
        command->setHandler(copy.get());
        // The plates are 0.125 apart: within 0.2, out of reach of 0.01. Finding 120 faces proves
        // that the command kept the distance from before this change.
        setProjectSetting("collisiondistance", 0.01);
        zeb::main::Overseer::getCommandProcessor()->processCommand(command, zeb::main::Command::Inline);
        EXPECT_EQ(copy->getModelFaceMap().at(m_A.get()).size(), 120u);
        // With this method the faces go into the handler's map only, and no time step is written.
        EXPECT_EQ(groupsOf(m_A).getCollisionTimes(), 0u);
    }
}

TEST_F(Detection, VerdictAndFaceQueriesEqualADoubleLoop)
{
    addPlates();
    addPlate("C", {0, 5, -0.125});
    setProjectSetting("collisiondistance", 0.6);
    detect();
    readScene();
    // Both refer to groups of step 0, so no step may be deleted while the loop runs.
    const CollisionGroup &a = *stepOf(m_A, 0)[0], &b = *stepOf(m_B, 0)[0];
    // The 0 after 0.1 shows that nothing of the previous placement is carried over.
    for (const double angle : {0.0, 0.1, 0.0, -0.2}) {
        tiltB(angle);
        const Matrix4 &placeA = m_Matrices[m_A], &placeB = m_Matrices[m_B];
        ModelFaceMap expected, found;
        for (const auto* faceA : a.getFaces())
            for (const auto* faceB : b.getFaces())
                if (CollisionGroup::faceCollides(faceA, faceB, placeA, placeB)) {
                    expected[m_A.get()].insert(faceA);
                    expected[m_B.get()].insert(faceB);
                }
        EXPECT_EQ(expected.empty(), angle == 0);
        EXPECT_EQ(a.hasFaceCollision(&b, placeA, placeB), angle != 0);
        groupsOf(m_A).calculateCollidingFacesPerModel(0, &groupsOf(m_B), placeA, placeB, found);
        EXPECT_TRUE(found == expected);
        FaceSet targets;
        a.calculateTargetCollidingFaces(&b, placeA, placeB, targets);
        // At angle 0 this access adds an empty entry for B to the expected map, so the comparison
        // of the whole maps has to come before it.
        EXPECT_TRUE(targets == expected[m_B.get()]);
        for (const char* algorithm : Algorithms)
            EXPECT_EQ(choose(algorithm).createSearch(request(m_B)).penetrates(), angle != 0) << algorithm;
    }
    EXPECT_THROW(groupsOf(m_A).hasFaceCollision(1, &groupsOf(m_B), {}, {}), zeb::Exception);
}

TEST_F(Detection, CopiesOfASearchOnManyThreadsFindWhatOneThreadFinds)
{
    addPlates();
    readScene();
    const ContactSearch search(request(m_B));
    const auto walk = [&] {
        // Each walk places B in its own copy, and the shared search is only read. B slides by -x,
        // so its overlap with A changes from step to step.
        ContactSearch copy = search;
        std::vector<std::pair<FaceSet, DistanceField>> seen;
        for (int x = 0; x < 10; ++x) {
            copy.place(m_B.get(), m_B->getCompleteTransformMatrix() * Matrix4::createTranslation(-x, 0.1, 0));
            const ModelRegionsMap contacts = copy.findContacts();
            for (const Region& region : contacts.at(m_A.get()))
                seen.emplace_back(region.faces, region.distances);
        }
        return seen;
    };
    // Sized before the threads start: each writes to an element of its own, and the vector never
    // moves them.
    std::vector<decltype(walk())> results(4);
    std::vector<std::thread> threads;
    for (auto& result : results)
        threads.emplace_back([&walk, &result] { result = walk(); });
    for (std::thread& thread : threads)
        thread.join();
    for (const auto& result : results)
        EXPECT_TRUE(result == walk());
}

TEST_F(Detection, OneThreadAndAllWriteTheSameEntry)
{
    constexpr int Side = 150;
    for (const double height : {0.0, 0.3}) {
        std::vector<vcg::Point3<double>> points;
        std::vector<std::array<int, 3>> faces;
        for (int i = 0; i < Side * Side; ++i) {
            // A is flat at 0, while B waves between 0 and 0.6 and comes down to A in many separate
            // spots. That yields the more than ten regions required below.
            points.emplace_back(i % Side, i / Side, height * (1 + std::sin(i % Side / 4.0) * std::sin(i / Side / 5.0)));
            // Joins a point to its neighbours to the left and in the row before, so the first row
            // and the first column start no faces.
            if (i > Side && i % Side > 0)
                faces.insert(faces.end(), {{i, i - 1, i - Side}, {i - 1, i - Side - 1, i - Side}});
        }
        m_Scene->addElement(new SceneVCGModel(zeb::scene::fixtures::makeMesh(points, faces), height ? "B" : "A"));
    }
    findPlates();
    std::vector<QByteArray> entries;
    for (const int threads : {1, 16}) {
        const tbb::global_control limit(tbb::global_control::max_allowed_parallelism, threads);
        m_Handler->deleteAllTimesteps();
        ASSERT_TRUE(detect());
        ASSERT_GT(stepOf(m_A, 0).size(), 10u);
        // The second run would go on in the sequence of hues.
        for (CollisionGroup* group : stepOf(m_A, 0)) {
            const std::unique_lock lock(groupsOf(m_A).getLock());
            group->setColor(Qt::red);
        }
        // The stream writes into the last element of the vector. It is gone before the next pass
        // appends another, which may move the elements.
        QDataStream stream(&entries.emplace_back(), QIODevice::WriteOnly);
        writeModelEntry(stream, groupsOf(m_A), true);
    }
    EXPECT_GT(entries[0].size(), 10000);
    // Equal bytes mean that the regions and their faces also come in the same order, whatever the
    // number of threads.
    EXPECT_TRUE(entries[0] == entries[1]);
}

TEST_F(Detection, TheUnregisteredAlgorithmsFindTheSame)
{
    addPlates();
    readScene();
    const CollisionGroupsMap groups = m_Handler->getCollisionGroups();
    handler::bruteforce::BruteForceHandlerTh().calculate(m_B, {m_A, m_B}, groups, m_Matrices);
    handler::octree::OctreeHandler boxes;
    boxes.sceneElementAdded(m_B, nullptr);
    boxes.calculate(m_B, {m_A, m_B}, groups, m_Matrices);
    EXPECT_TRUE(boxes.getOctree(m_B));
    boxes.deInit();
    EXPECT_FALSE(boxes.getOctree(m_B));

    QueueGrouping queue(groups);
    queue.startNewQueueWorker(m_A);
    // Picks the vertices with x from 5 to 10, those below B. The faces around them fill the cell
    // columns 4 to 9, which are the same 120 faces the two handlers find.
    for (int i = 0; i < 121; ++i)
        if (i % 11 >= 5)
            queue.addToGroup(&meshOf(*m_A).vert[i], m_A);
    queue.endQueueWorker(m_A);
    // One step for each of the three ways: the threaded brute force, the octree and the queue.
    for (unsigned long t = 0; t < 3; ++t)
        EXPECT_EQ(groupsOf(m_A).getCollidingFacesForTimestep(t), 120u);
}

// Reports a failed start, which lets the registry test see a switch being refused.
struct Failing : handler::bruteforce::BruteForceHandler
{
    void init(bool* success) override { *success = false; }
};

TEST_F(Detection, TheRegistryFollowsTheProjectAndFallsBack)
{
    CollisionTypes& types = *CollisionTypes::getInstance();
    EXPECT_EQ(types.getRegisteredHandlers(), QStringList(std::begin(Algorithms), std::end(Algorithms)));
    CollisionHandler* const standard = types.getChoosenHandler();
    EXPECT_NE(&choose("bruteforce"), standard);
    EXPECT_EQ(&choose("none such"), standard);
    EXPECT_THAT(takeConsole(), HasSubstr("Unknown collision handler, falling back to default"));
    // The fallback also writes the default name into the project, so the unknown one does not come
    // up again.
    EXPECT_EQ(zeb::project::ProjectSettings::getInstance()->getValue("settings/collisionhandler", {}),
              CollisionTypes::DefaultHandlerName);

    static CollisionTypes own;
    const auto createFailing = [] { return std::make_unique<Failing>(); };
    own.registerCollisionHandler("a", [] { return std::make_unique<handler::bruteforce::BruteForceHandler>(); });
    EXPECT_TRUE(own.registerCollisionHandler("b", createFailing));
    // A name can be registered once; the second attempt is refused.
    EXPECT_FALSE(own.registerCollisionHandler("a", createFailing));
    CollisionHandler* const first = own.getChoosenHandler();
    // The start of "b" fails, so the handler chosen before has to stay in use.
    EXPECT_FALSE(own.chooseHandler("b"));
    EXPECT_EQ(own.getChoosenHandler(), first);
    EXPECT_THAT(takeConsole(), HasSubstr("Switching back!"));
}

} // namespace
} // namespace zeb::collision::fixtures
