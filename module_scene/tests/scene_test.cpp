/*
 * Puts elements into a scene and checks how it names, finds, scales, locks and announces them, and
 * how selected points follow their elements. Most tests change the fixture's scene and compare its
 * answers with what an EventRecorder has caught. take() hands over the events and starts afresh,
 * so it is also called just to drop those of the preparation. The last two tests need no scene and
 * ask the coordinate system and the element factory directly.
 */
#include "kernel/main/event/zobserver.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <limits>
#include <thread>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::main::Event;
using zeb::math::Vector4;
using zeb::util::ZPointer;

using Entry = EventRecorder::Entry;

TEST_F(SceneTest, GivesEveryElementANameOfItsOwn)
{
    // The second and third Model become Model_1 and Model_2, so the Model_1 that follows has to
    // become Model_1_1. Once the real Model_1 is gone its name is free again, and the next Model
    // takes it rather than Model_3.
    for (const char* name : {"Model", "Model", "Model", "Model_1"})
        add(name);
    scene->removeElement(scene->getSceneElement("Model_1").get());
    add("Model");
    EXPECT_THAT(namesOf(scene->getSceneElementsOfType("Plain")),
                ElementsAre("Model", "Model_2", "Model_1_1", "Model_1"));
}

TEST_F(SceneTest, FindsElementsByTheirPresentName)
{
    const ElementHandle first = add("a"), second = add("a"), third = add("a");
    second->setName("b");
    EXPECT_EQ(scene->getSceneElement("b"), second);
    EXPECT_TRUE(scene->isNameAvailable("a_1"));
    EXPECT_EQ(add("a")->getName(), "a_1");

    // Among namesakes the first in the list is found.
    first->setName("b");
    EXPECT_EQ(scene->getSceneElement("b"), first);
    scene->removeElement(first.get());
    // An element outside the scene can still be renamed, but its name must not be found there: b
    // leads to second again and c to nothing.
    first->setName("c");
    EXPECT_EQ(scene->getSceneElement("b"), second);
    EXPECT_FALSE(scene->getSceneElement("c"));
}

TEST_F(SceneTest, AddsAndRemovesChildrenWithTheirParent)
{
    const ElementHandle parent = new PlainElement("parent");
    const ElementHandle child = new PlainElement("child");
    parent->addChild(child, true);

    EventRecorder events{SCENE_ELEMENT_ADDED, SCENE_ELEMENT_REMOVED, SCENE_ELEMENT_FOCUSED};
    scene->addElement(parent.get());
    scene->addElement(parent.get());
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_ELEMENT_ADDED, parent.get(), scene.get()),
                                           Entry(SCENE_ELEMENT_ADDED, child.get(), scene.get())));

    scene->setFocus(child.get());
    events.take();
    // The focus is given up before anything is removed, and the child is reported before its
    // parent.
    scene->removeElement(parent.get());
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_ELEMENT_FOCUSED, nullptr, scene.get()),
                                           Entry(SCENE_ELEMENT_REMOVED, child.get(), scene.get()),
                                           Entry(SCENE_ELEMENT_REMOVED, parent.get(), scene.get())));
    EXPECT_TRUE(scene->isClean());
    EXPECT_THAT(scene->getSelectedElements(), IsEmpty());
}

TEST_F(SceneTest, TellsItsObserversOnceWhenAllElementsGo)
{
    struct Observer : zeb::util::ZObserver
    {
        void update(void* infos, void*) override
        {
            // changes counts updates about the structure, elements those that name an element. A
            // bulk removal has to give 1 and 0, although each of the 20 elements, ten parents with
            // one child each, still gets its own event.
            changes += scene->getChangeCause() == Scene::CHANGED_STRUCTURE;
            elements += infos != nullptr;
        }
        const Scene* scene = nullptr;
        int changes = 0, elements = 0;
    } observer;
    observer.scene = scene.get();
    Scene::List parents;
    for (int i = 0; i < 10; ++i) {
        parents.emplace_back(new PlainElement);
        parents.back()->addChild(new PlainElement("child"), true);
        scene->addElement(parents.back().get());
    }
    select(parents);
    EventRecorder events{SCENE_ELEMENT_REMOVED};
    scene->attachObserver(&observer);
    scene->cleanScene();
    scene->detachObserver(&observer);
    EXPECT_EQ(observer.changes, 1);
    EXPECT_EQ(observer.elements, 0);
    EXPECT_EQ(events.take().size(), 20u);
    EXPECT_TRUE(scene->isClean());
    EXPECT_THAT(scene->getSelectedElements(), IsEmpty());
}

TEST_F(SceneTest, BringsModelsToOneSize)
{
    const auto addModel = [this](double width, double height) {
        return add(new SceneVCGModel(makeTriangle(width, height), "model"));
    };
    // The factor brings a diameter to 100. The other triangles measure 50 (30 by 40) and 200 (120
    // by 160), so the largest gives 100 / 200 = 0.5 and the smallest 100 / 50 = 2. This one has no
    // extent and must not count in either mode.
    addModel(0, 0);
    EXPECT_EQ(scene->getGlobalScalingFactor(), 1);
    addModel(30, 40);
    SceneElement* const large = addModel(120, 160);
    EXPECT_EQ(scene->getGlobalScalingFactor(), 0.5);
    EXPECT_EQ(large->getBoundingSphereDiameter(), 100);
    scene->setScaleMode(Scene::SCALE_SMALLEST);
    EXPECT_EQ(scene->getGlobalScalingFactor(), 2);
    // Elements that are no models share the factor, also when it changes later: model_1 is the
    // triangle of 30 by 40, and without it only the large one counts.
    EXPECT_EQ(add("without a size")->getScalingFactor(), 2);
    scene->removeElement(scene->getSceneElement("model_1").get());
    EXPECT_EQ(scene->getSceneElement("without a size")->getScalingFactor(), 0.5);
}

TEST_F(SceneTest, RefusesMeasuresThatAreNone)
{
    scene->setMeasuring(2.5);
    for (const double measure : {0.0, -1.0, std::numeric_limits<double>::infinity(), std::nan("")})
        scene->setMeasuring(measure);
    EXPECT_EQ(scene->getMeasuring(), 2.5);
}

TEST_F(SceneTest, FollowsTheOrderOfReorderedChildren)
{
    add("a");
    const ElementHandle b = add("b");
    // Only b is named, so it moves to the front; a is left out of the list and follows behind.
    scene->getRootNode()->reorderChilds({b});
    EXPECT_THAT(namesOf(scene->getSceneElementsOfType("Plain")), ElementsAre("b", "a"));
}

TEST_F(SceneTest, CallsTheFunctionForANameOnce)
{
    int calls = 0;
    scene->registerInitFunctionForElementName(
        "a", [&](SceneElement*, void*) { ++calls; }, nullptr);
    // The first a uses the function up, so a later element of that name does not call it again.
    scene->removeElement(add("a"));
    add("a");
    EXPECT_EQ(calls, 1);
}

TEST_F(SceneTest, AnnouncesTheFirstLockAndTheLastUnlock)
{
    EventRecorder recorder{SCENE_TRANSFORM_LOCKED, SCENE_TRANSFORM_UNLOCKED, SCENE_STRUCTURE_LOCKED,
                           SCENE_STRUCTURE_UNLOCKED};
    {
        const SceneLocker all(scene.get(), SceneLocker::LOCK_ALL);
        const SceneLocker inner(scene.get(), SceneLocker::LOCK_TRANSFORM);
        EXPECT_TRUE(scene->isTransformLocked());
    }
    // One unlock too many is ignored. If it were counted, the lock after it would only bring the
    // count back to zero, and the last SCENE_TRANSFORM_LOCKED would be missing.
    scene->transformUnlock();
    scene->transformLock();
    std::vector<unsigned long> events;
    for (const Entry& entry : recorder.take())
        events.push_back(std::get<0>(entry));
    EXPECT_THAT(events, ElementsAre(SCENE_TRANSFORM_LOCKED, SCENE_STRUCTURE_LOCKED, SCENE_STRUCTURE_UNLOCKED,
                                    SCENE_TRANSFORM_UNLOCKED, SCENE_TRANSFORM_LOCKED));
}

TEST_F(SceneTest, SelectionModesAreKnownByTheirNumber)
{
    const unsigned mode = scene->registerSelectionMode("selectface", Scene::SELECT_FACE);
    scene->switchSelectionMode(mode);
    scene->switchSelectionMode(mode + 1);
    EXPECT_EQ(scene->getCurrentSelectionCommand(), "selectface");
    EXPECT_EQ(scene->getCurrentSelectionType(), Scene::SELECT_FACE);
    scene->switchSelectionMode(0);
    EXPECT_EQ(scene->getCurrentSelectionType(), Scene::SELECT_NOTHING);
}

TEST_F(SceneTest, PointsFollowTheirElementAndOutliveIt)
{
    ElementHandle element = add("a");
    element->translate(1, 0, 0);
    // The point is kept relative to its element: 3 - 1 = 2. translate() sets the position instead
    // of adding to it, so after the second call the point lies at 11 + 2 = 13, not at 14.
    scene->addSelectedPoint(Vector4(3, 0, 0, 1), element.get());
    const ZPointer<SelectedPoint> point = scene->getSelectedPoints().front();
    element->translate(11, 0, 0);
    element->setName("b");
    EXPECT_EQ(point->getPoint(), zeb::math::Vector3(13, 0, 0));

    scene->removeElement(element.get());
    // With its last handle the element dies. The point keeps its last place in the scene, 13,
    // while its saved form holds the place within the element, 2, and the latest name.
    element = {};
    EXPECT_TRUE(point->isElementDeleted());
    EXPECT_EQ(point->getPoint(), zeb::math::Vector3(13, 0, 0));

    QString text;
    QXmlStreamWriter writer(&text);
    SelectedPoint::saveTo(point.get(), &writer, false);
    EXPECT_EQ(text, "<point x=\"2\" y=\"0\" z=\"0\" referencename=\"b\" hidden=\"0\"/>");

    // One that is read may wait for its element, or die before that comes.
    QXmlStreamReader reader(text);
    reader.readNextStartElement();
    const ZPointer<SelectedPoint> loaded = SelectedPoint::loadFrom(&reader, scene.get());
    // This second point dies while it still waits for b, so adding b must reach only the first.
    // The new b is not moved, which leaves the point at 2.
    delete SelectedPoint::loadFrom(&reader, scene.get());
    EXPECT_TRUE(loaded->isElementDeleted());
    add("b");
    EXPECT_FALSE(loaded->isElementDeleted());
    EXPECT_EQ(loaded->getPoint(), zeb::math::Vector3(2, 0, 0));
}

TEST_F(SceneTest, ChangesOfPointsAreTold)
{
    EventRecorder events{POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED};
    scene->addSelectedPoint(Vector4(1, 0, 0, 1), nullptr);
    scene->addSelectedPoint(Vector4(2, 0, 0, 1), nullptr);
    const Scene::PointList points = scene->getSelectedPoints();
    scene->removeSelectedPoint(0u);
    // There is no point 7, so neither the list changes nor an event comes. Replacing tells of a
    // deselection without naming a point, then of the replacement.
    scene->removeSelectedPoint(7u);
    EXPECT_EQ(scene->getSelectedPoints().size(), 1u);
    scene->replaceSelectedPoints(points);
    EXPECT_EQ(scene->getSelectedPoints(), points);
    EXPECT_THAT(events.take(), ElementsAre(Entry(POINTS_SELECTED, points.front().get(), scene.get()),
                                           Entry(POINTS_SELECTED, points.back().get(), scene.get()),
                                           Entry(POINTS_DESELECTED, points.front().get(), scene.get()),
                                           Entry(POINTS_DESELECTED, nullptr, scene.get()),
                                           Entry(POINTS_REPLACED, nullptr, scene.get())));
}

// The thread that adds holds the scene's lock while its listener waits for the application thread,
// which wants that lock too.
TEST_F(SceneTest, ThreadsAndListenersOnTheApplicationThreadDoNotBlockEachOther)
{
    constexpr int Rounds = 300;
    int heard = 0;
    const auto hear = [&](const Event*) {
        zeb::util::runOnApplicationThread([&] {
            ++heard;
            const SceneLocker locker(scene.get(), SceneLocker::LOCK_SCENE);
        });
    };
    const zeb::test::Listener added(SCENE_ELEMENT_ADDED, hear), removed(SCENE_ELEMENT_REMOVED, hear);

    std::atomic<int> running{2};
    const auto work = [&](const QString& name) {
        for (int i = 0; i < Rounds; ++i) {
            const ElementHandle element = new PlainElement(name);
            scene->addElement(element.get());
            select({element});
            scene->removeElement(element.get());
        }
        --running;
    };
    std::thread first(work, "first"), second(work, "second");
    // The listeners of the workers wait for calls that run on this thread, so it has to process
    // events until both are through. Joining them here at once would wait forever.
    while (running > 0) {
        QCoreApplication::processEvents();
        scene->removeElement(add("mine"));
    }
    first.join();
    second.join();
    // Two workers with 300 rounds of one adding and one removal each give 1200; the elements
    // called mine come on top.
    EXPECT_GE(heard, 4 * Rounds);
    EXPECT_TRUE(scene->isClean());
}

TEST(CoordinateSystem, KeepsItsLinesApart)
{
    // The label step is the grid step divided by the unit: 10 / 100 = 0.1 and 1 / 0.001 = 1000.
    // Zero, negative, huge or undefined units give the steps of unit 1. The tolerance is relative
    // because the steps reach from 0.1 to 1000.
    struct
    {
        double unit;
        float grid, label;
    } const cases[] = {
        {1, 10, 10},  {100, 10, 0.1f}, {0.001, 1, 1000},       {0, 10, 10},
        {-1, 10, 10}, {1e300, 10, 10}, {std::nan(""), 10, 10},
    };
    for (const auto& c : cases) {
        const auto steps = SceneCoordinateSystem::stepsFor(c.unit);
        EXPECT_NEAR(steps.grid, c.grid, 1e-5 * c.grid) << c.unit;
        EXPECT_NEAR(steps.label, c.label, 1e-5 * c.label) << c.unit;
    }
}

TEST(ElementFactory, KeepsTheFirstFunctionOfAType)
{
    auto* const factory = SceneElementFactory::getInstance();
    const QString type = "FactoryTest";
    {
        // The type is known only until this block ends, which keeps the shared factory as it was
        // for later tests. Meanwhile the first function stays in force, and the type is found only
        // in its exact case.
        const SceneElementFactory::Register registration(type, SceneVCGModel::createElement);
        EXPECT_FALSE(factory->registerElement(type, SceneCoordinateSystem::createElement));
        const ElementHandle element = factory->createElement(type);
        EXPECT_EQ(element->getTypeName(), SceneVCGModel::TypeName);
        EXPECT_EQ(factory->createElement("factorytest"), nullptr);
    }
    EXPECT_FALSE(factory->isRegistered(type));
}

} // namespace
} // namespace zeb::scene
