// Threads use the scene side by side without taking any lock. The sanitizers see most of what goes wrong.

#include "kernel/main/event/zobserver.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tree/scenelocker.h"

#include <QCoreApplication>

#include <future>

namespace zeb::scene {
namespace {

using namespace fixtures;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::util::ZPointer;

using Job = std::function<void(int round)>;

/// Each job on a thread of its own, while the application thread serves them.
void runSideBySide(int rounds, const std::vector<Job>& jobs)
{
    std::vector<std::future<void>> threads;
    for (const Job& job : jobs)
        threads.push_back(std::async(std::launch::async, [&job, rounds] {
            for (int round = 0; round < rounds; ++round)
                job(round);
        }));
    // Jobs may need the application thread to go on, so the wait is cut into slices of 1 ms with
    // event processing in between. A plain get() here would leave such a job and this loop waiting
    // for each other.
    for (auto& thread : threads) {
        while (thread.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
            QCoreApplication::processEvents();
        // Rethrows here what a job threw, so an exception on a thread fails the test.
        thread.get();
    }
}

// Hands the data of a notification to a function, from construction to destruction. The scene has
// to outlive it.
class Observer : public zeb::util::ZObserver
{
public:
    Observer(Scene& scene, std::function<void(void*)> update)
        : m_Scene(scene)
        , m_Update(std::move(update))
    {
        // Done in the body, after m_Update is set, because another thread may change the scene and
        // cause a call at once.
        m_Scene.attachObserver(this);
    }
    ~Observer() override { m_Scene.detachObserver(this); }
    void update(void* data, void*) override { m_Update(data); }

private:
    Scene& m_Scene;
    const std::function<void(void*)> m_Update;
};

// Six threads work on one scene for 300 rounds. The checks in between ask for consistency, not for
// a certain state, as the order of the threads is open.
TEST_F(SceneTest, StaysWholeWhileThreadsChangeAndReadEverything)
{
    const ZPointer<Scene> other = new Scene; // hears the same events
    const auto forEachModel = [this](const std::function<void(SceneVCGModel&)>& action) {
        for (const auto& model : scene->getSceneElementsOfType(SceneVCGModel::TypeName))
            action(static_cast<SceneVCGModel&>(*model));
    };
    const Job addAndRemove = [&](int round) {
        // Rounds 0, 4, 8 and so on add a clipping plane, the others a model. The cast gives both
        // branches one pointer type.
        const ElementHandle element =
            round % 4 ? static_cast<SceneElement*>(new SceneVCGModel(makeTriangle(round), "M")) : new ClippingPlane;
        scene->addElement(element.get());
        // This job runs on two threads, so both may find the same element and remove it twice, or
        // find none. The handle keeps the element alive until the call is over.
        if (const auto other = scene->getSceneElement(round % 2 ? "M_2" : "ClippingPlane_1"))
            scene->removeElement(other.get());
    };
    const Job replaceTree = [&](int round) {
        // With 300 rounds the root is replaced 15 times, in rounds 0, 20 up to 280, while other
        // threads may still hold the old one.
        if (round % 20 == 0)
            scene->setRootNode(new SceneCoordinateSystem);
        scene->setMeasuring(1 + round);
        scene->setScaleMode(Scene::SCALEMODE(round % 2));
    };
    const Job selectAndMove = [&](int) {
        select(scene->getSceneElementsOfType(SceneVCGModel::TypeName));
        if (const auto focus = scene->getFocusedNode()) {
            // Taken before the move and set back after it. By then another thread may have removed
            // the element, which setState has to bear.
            const std::unique_ptr<zeb::main::Memento> before(focus->getMemento());
            *focus += Matrix4::createTranslation(1, 0, 0);
            focus->transformFinish(nullptr);
            before->setState();
        }
    };
    const Job edit = [&](int round) {
        forEachModel([&](SceneVCGModel& model) {
            model.setModelColor(QColor(round % 256, 0, 0));
            model.setVisible(round % 2);
            model.toggleFaceSelection(std::vector<unsigned>{0});
            model.getMeshModel()->updateDataMask(MeshModel::DATA_FACE_FACE);
            scene->addSelectedPoint(Vector4(1, 2, 3, 1), &model);
        });
        if (round % 3 == 0)
            scene->clearSelectedPoints();
    };
    const Job read = [&](int) {
        // Read without a lock on purpose: points may vanish from the scene meanwhile, but those in
        // the returned list must stay complete.
        for (const auto& point : scene->getSelectedPoints())
            EXPECT_FALSE(std::isnan(point->getPoint()[0]) || point->getElementName().isEmpty());
        forEachModel([](SceneVCGModel& model) {
            EXPECT_TRUE(model.getModelColor().isValid());
            // The edit job toggles face 0 alone, so there is one selected face or none.
            EXPECT_LE(model.copySelectedFaces().size(), 1u);
            EXPECT_FALSE(model.getBoundingBox(true).isEmpty());
        });
        // The comparisons below take several calls, and without the lock an element could come or
        // go between two of them.
        const SceneLocker locker(scene.get(), SceneLocker::LOCK_SCENE);
        for (const auto& element : scene->getSelectedElements())
            EXPECT_TRUE(scene->isExisting(element.get()));
        Scene::List tree = scene->getRootNode()->getChilds();
        // The element list contains the root too, hence the one more.
        EXPECT_EQ(tree.size() + 1, scene->getElementList().size());
        for (const auto& element : tree)
            EXPECT_EQ(scene->getSceneElement(element->getName()), element);
    };
    runSideBySide(300, {addAndRemove, addAndRemove, replaceTree, selectAndMove, edit, read});
    scene->cleanScene();
    EXPECT_EQ(scene->getElementList().size(), 2u);
    EXPECT_FALSE(scene->getFocusedNode());
}

// Both writers use the same number on the three axes, such as (7, 7, 7) in round 7. A read that
// mixes two writes would show different numbers.
TEST_F(SceneTest, NobodySeesHalfOfAMatrix)
{
    const ElementHandle element = add("a");
    const Job write = [&](int round) { element->setTransformMatrix(Matrix4::createTranslation(round, round, round)); };
    const Job read = [&](int) {
        const Matrix4 seen = element->getCompleteTransformMatrix();
        ASSERT_EQ(seen, Matrix4::createTranslation(seen[12], seen[12], seen[12]));
    };
    runSideBySide(20000, {write, write, read});
}

// In odd rounds one thread puts b below a while the other puts a below b. If both succeeded, the
// two would hang on each other and be cut off from the root, and the search from there would miss
// them. The last round, 4999, is odd, so one may still be below the other at the end.
TEST_F(SceneTest, ThreadsThatMoveElementsIntoEachOtherMakeNoCycle)
{
    const ElementHandle root = scene->getRootNode(), a = add("a"), b = add("b");
    const auto moveBelow = [&root](const ElementHandle& parent, const ElementHandle& child) -> Job {
        return [=](int round) { (round % 2 ? parent : root)->addChild(child, true); };
    };
    runSideBySide(5000, {moveBelow(a, b), moveBelow(b, a)});
    EXPECT_EQ(root->findAllChildsOfType("Plain", true).size(), 2u);
}

TEST_F(SceneTest, ObserversLearnTheCauseOfTheirOwnChangeAndMayLockTheScene)
{
    // Both kinds of change run at the same time, so a cause kept for the scene as a whole could be
    // that of the other thread. The function also takes the scene lock, which would block for good
    // if a notifying thread held something the lock needs.
    const Observer observer(*scene, [this](void* added) {
        const SceneLocker locker(scene.get(), SceneLocker::LOCK_SCENE);
        EXPECT_EQ(scene->getChangeCause(), added ? Scene::CHANGED_STRUCTURE : Scene::CHANGED_ELEMENT);
    });
    const ElementHandle element = new PlainElement;
    const Job comeAndGo = [&](int) {
        scene->addElement(element.get());
        scene->removeElement(element.get());
    };
    runSideBySide(2000, {comeAndGo, [&](int round) { element->translate(round, 0, 0); }});
}

// In round i three threads drop element i, drop its point and set back its memento. They meet in
// any order, so the point and the memento must cope with an element that is already gone. The
// threads share no vector, so the vectors need no lock.
TEST_F(SceneTest, PointsAndUndoStepsMayEndTogetherWithTheirElement)
{
    constexpr int Count = 2000;
    std::vector<ElementHandle> elements;
    std::vector<ZPointer<SelectedPoint>> points;
    std::vector<std::unique_ptr<zeb::main::Memento>> steps;
    for (int i = 0; i < Count; ++i) {
        elements.emplace_back(new PlainElement);
        points.emplace_back(new SelectedPoint(elements[i].get(), {1, 2, 3}, SelectedPoint::NoFace));
        steps.emplace_back(elements[i]->getMemento());
    }
    const SceneElement::WeakHandle last = elements.back()->getWeakHandle();
    EXPECT_EQ(last.lock(), elements.back());
    runSideBySide(Count, {[&](int i) { elements[i] = {}; }, [&](int i) { points[i] = {}; },
                          [&](int i) { steps[i]->setState(); }});
    // The mementos still exist here, so this also shows that they do not keep their element alive.
    EXPECT_FALSE(last.lock());
}

} // namespace
} // namespace zeb::scene
