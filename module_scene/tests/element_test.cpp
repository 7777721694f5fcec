/*
 * Checks scene elements without a running program: how they form a tree, move, restore an earlier
 * state, and survive being written to XML and read back. The tests act on a few bare elements and
 * then compare matrices, child lists or the recorded sequence of events. Listeners take part as
 * well, since one can veto a move by writing into the event's data. The expected matrices rest on
 * one convention: the transform holds place and orientation in the scene, and the origin makes up
 * for a moved pivot.
 */
#include "kernel/exception.h"
#include "kernel/main/command/memento.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tree/sceneevents.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <cmath>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::main::Event;
using zeb::math::Matrix4;
using zeb::math::Vector4;

Matrix4 shift(double x, double y, double z)
{
    return Matrix4::createTranslation(x, y, z);
}

void expectNear(const Vector4& actual, const Vector4& expected)
{
    // Compares the whole difference, including the fourth component, and prints the place that was
    // found when it is too far off.
    EXPECT_LT((actual - expected).length(), 1e-12) << actual[0] << ' ' << actual[1] << ' ' << actual[2];
}

struct ElementTest : testing::Test
{
    ElementHandle parent = new PlainElement("parent");
    ElementHandle other = new PlainElement("other");
    ElementHandle child = new PlainElement("child");

    // Takes the links between the elements apart before the handles are released, whatever tree a
    // test has built or failed to build.
    ~ElementTest() override
    {
        parent->clearChilds();
        other->clearChilds();
        child->clearChilds();
    }
};

TEST_F(ElementTest, TellsWhichParentAChildLeavesAndFinds)
{
    EventRecorder events{SCENE_ELEMENT_CHILD_ADDED, SCENE_ELEMENT_CHILD_REMOVED, SCENE_ELEMENTS_REPARENTED};
    const auto entry = [&](unsigned long event, const ElementHandle& sender) {
        return EventRecorder::Entry(event, child.get(), sender.get());
    };

    other->addChild(child, true);
    EXPECT_THAT(events.take(), ElementsAre(entry(SCENE_ELEMENT_CHILD_ADDED, other)));
    // Adding a child where it already is must stay silent.
    other->addChild(child, true);
    EXPECT_THAT(events.take(), IsEmpty());
    parent->addChild(child, true);
    EXPECT_THAT(events.take(),
                ElementsAre(entry(SCENE_ELEMENT_CHILD_REMOVED, other), entry(SCENE_ELEMENT_CHILD_ADDED, parent),
                            entry(SCENE_ELEMENTS_REPARENTED, parent)));
    // With false the child is listed below the other element too, but its parent stays the same.
    // So nothing is removed or reparented, and just the addition is told.
    other->addChild(child, false);
    EXPECT_THAT(events.take(), ElementsAre(entry(SCENE_ELEMENT_CHILD_ADDED, other)));
    EXPECT_EQ(child->getParentSceneElement(), parent);
}

TEST_F(ElementTest, RefusesCycles)
{
    parent->addChild(child, true);
    child->addChild(other, true);
    // This would close the ring parent, child, other, parent. It is refused without an exception,
    // as is an element below itself in the next line.
    other->addChild(parent, true);
    other->addChild(other, true);
    EXPECT_FALSE(parent->getParentSceneElement());
    EXPECT_THAT(other->getChilds(), IsEmpty());
}

TEST_F(ElementTest, ReordersOnlyItsOwnChildren)
{
    const ElementHandle first = new PlainElement("first");
    parent->addChild(first, true);
    parent->addChild(other, true);
    parent->addChild(child, true);
    // The parent is not its own child and is skipped, and the repeated child counts once. Children
    // that are not named follow in their former order.
    parent->reorderChilds({child, parent, child});
    EXPECT_THAT(namesOf(parent->getChilds()), ElementsAre("child", "first", "other"));
}

TEST_F(ElementTest, MovesInTheAxesOfTheScene)
{
    // After a quarter turn the element's own x axis points along the scene's y axis. The shift
    // still ends at (1, 0, 0) and not at (0, 1, 0), so it is applied in scene axes.
    child->rotate(0, 0, 1, M_PI / 2);
    *child += shift(1, 0, 0);
    expectNear(child->getCenter(), {1, 0, 0, 1});

    // Both calls set absolute values: the place ends at 5, not at 1 + 5 + 5, and the angle at 0.3,
    // not at 0.6 or on top of the quarter turn.
    child->translate(5, 0, 0);
    child->translate(5, 0, 0);
    child->rotate(0, 0, 1, 0.3);
    child->rotate(0, 0, 1, 0.3);
    expectNear(child->getCenter(), {5, 0, 0, 1});
    const Matrix4 expected = Matrix4::createRotation({0, 0, 1, 0}, 0.3);
    // The matrix is stored by columns, so the first twelve values are the three axes and the place
    // is left out.
    for (unsigned i = 0; i < 12; ++i)
        EXPECT_NEAR(child->getTransformMatrix()[i], expected[i], 1e-12) << i;
}

TEST_F(ElementTest, AListenerMayRefuseAMove)
{
    // The data of this event point to a bool that the sender reads after the listeners have run;
    // false calls the move off.
    const auto refuse = [](const Event* event) { *static_cast<bool*>(event->getData()) = false; };
    child->translate(1, 2, 3);
    const Matrix4 transform = child->getTransformMatrix();
    const Matrix4 origin = child->getOrigin();

    const zeb::test::Listener refuser(SCENE_ELEMENT_TRANSFORM_STARTING, refuse, child.get());
    child->translate(7, 7, 7);
    // Moving the pivot changes the transform too, so it asks the same listeners, and a refusal
    // must leave the origin as it was.
    child->setOriginPosition(9, 9, 9);

    EXPECT_EQ(child->getTransformMatrix(), transform);
    EXPECT_EQ(child->getOrigin(), origin);
}

TEST_F(ElementTest, ThePivotMovesWithoutTheGeometry)
{
    child->translate(1, 2, 3);
    child->rotate(0, 1, 0, 0.5);
    const Vector4 point(4, 5, 6, 1);
    // The complete matrix takes a point of the geometry to the scene. It must give the same place
    // afterwards, although the centre has moved.
    const Vector4 before = child->getCompleteTransformMatrix() * point;
    child->setOriginPosition(-3, 8, 2);
    expectNear(child->getCenter(), {-3, 8, 2, 1});
    expectNear(child->getCompleteTransformMatrix() * point, before);
}

TEST_F(ElementTest, FinishesAMoveFromTheChildrenUp)
{
    parent->addChild(child, true);
    EventRecorder events{SCENE_ELEMENT_TRANSFORM_FINISH, SCENE_ELEMENT_TRANSFORM_FINISHED};
    using Entry = EventRecorder::Entry;
    // The child finishes completely before its parent starts. The first event of a pair carries
    // the element that passed the call on, null at the top; the second names the top element in
    // both cases.
    parent->transformFinish(nullptr);
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_ELEMENT_TRANSFORM_FINISH, parent.get(), child.get()),
                                           Entry(SCENE_ELEMENT_TRANSFORM_FINISHED, parent.get(), child.get()),
                                           Entry(SCENE_ELEMENT_TRANSFORM_FINISH, nullptr, parent.get()),
                                           Entry(SCENE_ELEMENT_TRANSFORM_FINISHED, parent.get(), parent.get())));
}

TEST_F(ElementTest, AMementoBringsTheWholeTreeBack)
{
    parent->addChild(child, true);
    child->translate(1, 1, 1);
    const std::unique_ptr<zeb::main::Memento> before(parent->getMemento());
    parent->translate(2, 2, 2);
    child->setOriginPosition(3, 3, 3);
    // Cloning records the state of the same elements at this moment, not a copy of the old values.
    // That is what makes it usable as the counterpart for redo.
    const std::unique_ptr<zeb::main::Memento> after(before->clone());

    before->setState();
    expectNear(parent->getCenter(), {0, 0, 0, 1});
    expectNear(child->getCenter(), {1, 1, 1, 1});
    EXPECT_EQ(child->getOrigin(), Matrix4::createIdentity());
    after->setState();
    expectNear(parent->getCenter(), {2, 2, 2, 1});
    expectNear(child->getCenter(), {3, 3, 3, 1});
}

TEST_F(ElementTest, IsTheSameAfterSavingAndLoading)
{
    std::atomic<bool> abort{false};
    child->setName("a <name>");
    // The values are compared exactly later on, so numbers such as 1.0 / 3 and 0.1 have to be
    // written with enough digits, and the name needs escaping.
    child->setOpacity(0.25);
    child->setVisible(false);
    child->translate(12.5, 1.0 / 3, 0);
    child->setOriginPosition(12.5, 0.1, 7);

    QString text;
    QXmlStreamWriter writer(&text);
    writer.writeStartElement("element");
    child->saveTo(&writer, nullptr, abort);
    writer.writeEndElement();
    EXPECT_TRUE(text.contains("<entry col=\"3\" row=\"0\">12.5</entry>"));

    // Row 4 lies outside a matrix of four rows. Reading has to pass over such an entry without
    // harm to the others.
    text.replace("</transform>", "<entry col=\"0\" row=\"4\">5</entry></transform>");
    QXmlStreamReader reader(text);
    reader.readNextStartElement();
    while (reader.readNextStartElement())
        other->loadFrom(&reader, nullptr, nullptr, abort);
    EXPECT_FALSE(reader.hasError());
    EXPECT_EQ(other->getName(), "a <name>");
    EXPECT_EQ(other->getOpacity(), 0.25);
    EXPECT_FALSE(other->isVisible());
    EXPECT_EQ(other->getTransformMatrix(), child->getTransformMatrix());
    // The future matrix has to follow the loaded one, or the next move would start from the old
    // place.
    EXPECT_EQ(other->getFutureTransformMatrix(), child->getTransformMatrix());
    EXPECT_EQ(other->getOrigin(), child->getOrigin());
}

TEST(Element, AnnouncesItsEndWhileItsDataAreThere)
{
    bool hadMesh = false;
    const auto look = [&](const Event* event) {
        // The cast holds just as long as the object is still a whole model, which is why the event
        // must come before its destruction begins.
        hadMesh = static_cast<SceneVCGModel*>(event->getSender())->getMeshModel() != nullptr;
    };
    EventRecorder events{SCENE_ELEMENT_BEFORE_DELETED, SCENE_ELEMENT_DELETED};
    ElementHandle model = new SceneVCGModel(makeTriangle(), "model");
    const zeb::test::Listener looker(SCENE_ELEMENT_BEFORE_DELETED, look, model.get());
    // This was the last handle, so the model is deleted here and both events are fired before the
    // next line.
    model = nullptr;
    EXPECT_TRUE(hadMesh);
    EXPECT_EQ(events.take().size(), 2u);
}

} // namespace
} // namespace zeb::scene
