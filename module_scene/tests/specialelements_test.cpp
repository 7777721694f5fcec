/*
 * Checks the scene elements that act on other elements or are shaped through handles: sphere,
 * planes, box, group, lines and light. Models are placed by translation so that their corners fall
 * just inside, on or just outside a limit, and the expected numbers follow from those positions.
 * Elements with properties of their own are also written to XML and read into a fresh object,
 * which shows that the values come from the text. Some elements are added to the scene, while
 * others are held only by a ZPointer in the test.
 */
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/tests/fixtures.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <cmath>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::ElementsAre;
using testing::Pair;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::util::ZPointer;

/// The element as a project keeps it.
QString save(SceneElement& element)
{
    QString text;
    QXmlStreamWriter writer(&text);
    // The enclosing element gives load() one root to enter before it walks through the children.
    writer.writeStartElement("element");
    element.saveTo(&writer, nullptr, false);
    writer.writeEndElement();
    return text;
}

void load(SceneElement& element, const QString& text, Scene* scene)
{
    QXmlStreamReader reader(text);
    std::atomic<bool> abort{false};
    reader.readNextStartElement();
    while (reader.readNextStartElement()) {
        element.loadFrom(&reader, nullptr, scene, abort);
        // loadFrom may or may not read its child to the end. Skipping after it has done so would
        // swallow the rest of the parent, and with it the remaining properties.
        if (!reader.isEndElement())
            reader.skipCurrentElement();
    }
    // A read error also ends the loop above, so it would pass unnoticed without this check.
    EXPECT_FALSE(reader.hasError()) << reader.errorString().toStdString();
}

struct SpecialElementsTest : SceneTest
{
    /// From (x, 0) to (x + 60, 80), the size at which the scene scales nothing.
    SceneVCGModel* addTriangle(const QString& name, double x)
    {
        auto* const model = new SceneVCGModel(makeTriangle(60, 80), name);
        add(model);
        model->setTransformMatrix(Matrix4::createTranslation(x, 0, 0));
        return model;
    }
};

TEST_F(SpecialElementsTest, ASphereFindsFacesWithACornerInside)
{
    // The nearest corner lies at (x, 0, 0) and the sphere starts at the origin with radius 50. So
    // 49 is inside, 50 lies on the surface and still counts, and 50.001 is outside.
    SceneVCGModel* const near = addTriangle("near", 49);
    SceneVCGModel* const touched = addTriangle("touched", 50);
    SceneVCGModel* const far = addTriangle("far", 50.001);
    // Its geometry lies far from its own origin, beside the sphere's.
    auto* const shifted =
        new SceneVCGModel(makeMesh({{1000, 0, 0}, {1060, 0, 0}, {1000, 80, 0}}, {{0, 1, 2}}), "shifted");
    add(shifted);
    shifted->setTransformMatrix(Matrix4::createTranslation(-1000, 0, 0));

    auto* const sphere = new SceneSphere;
    add(sphere);
    const auto find = [sphere] {
        // The map sorts by name, which gives the matchers below a fixed order whatever order the
        // sphere reports.
        std::map<QString, std::vector<unsigned>> found;
        for (const auto& [model, faces] : sphere->getFacesInside())
            found[model->getName()] = faces;
        return found;
    };
    EXPECT_THAT(find(), ElementsAre(Pair("near", ElementsAre(0u)), Pair("shifted", ElementsAre(0u)),
                                    Pair("touched", ElementsAre(0u))));
    EXPECT_TRUE(sphere->isInside(near, &near->getMeshModel()->m_Mesh.face[0]));
    EXPECT_TRUE(sphere->isInside(touched, &touched->getMeshModel()->m_Mesh.face[0]));
    EXPECT_FALSE(sphere->isInside(far, &far->getMeshModel()->m_Mesh.face[0]));
    // What the user cannot see is not found.
    auto* const cut = new ClippingPlane;
    add(cut);
    // The triangle lies at z = 0, so a plane at z = 1 cuts it away completely once it is a child
    // of that plane.
    cut->setTransformMatrix(Matrix4::createTranslation(0, 0, 1));
    cut->addChild(near, true);
    shifted->setVisible(false);
    EXPECT_THAT(find(), ElementsAre(Pair("touched", ElementsAre(0u))));

    *sphere += Matrix4::createTranslation(10, 0, 0);
    EXPECT_EQ(sphere->getRadius(), 50);
    // The first child is the handle that sets the radius: with the centre at x = 10, a handle at
    // 90 gives 80. Moving the sphere itself, by either way of setting its transform, takes the
    // handle along and keeps the radius.
    sphere->getChilds().front()->setTransformMatrix(Matrix4::createTranslation(90, 0, 0));
    EXPECT_EQ(sphere->getRadius(), 80);
    sphere->setTransformMatrix(Matrix4::createTranslation(0, 7, 0));
    EXPECT_EQ(sphere->getRadius(), 80);
}

TEST_F(SpecialElementsTest, APlanePartsTheModelsUnderItsParent)
{
    addTriangle("left", -100);
    addTriangle("right", 10);
    auto* const plane = new SceneSelectionPlane("plane");
    add(plane);
    const auto above = [plane] {
        QStringList names;
        for (const auto& [model, faces] : plane->getFacesAbove())
            names << model->getName();
        // Sorted because the order in which the plane reports the models is not part of what is
        // tested.
        names.sort();
        return names;
    };
    // Both triangles lie in the plane z = 0, and touching it is enough to count as above.
    EXPECT_EQ(above(), QStringList({"left", "right"}));
    plane->setPlaneNormal({1, 0, 0, 0});
    EXPECT_NEAR(plane->getPlaneNormal()[0], 1, 1e-7);
    EXPECT_EQ(above(), QStringList("right"));
    // The right triangle reaches from x = 10 to 70. One corner on the plane is enough to include
    // it, and at 70.1 none is left.
    plane->setPlaneBase({70, 0, 0, 1});
    EXPECT_EQ(above(), QStringList("right")) << "a corner on the plane is above";
    plane->setPlaneBase({70.1, 0, 0, 1});
    EXPECT_EQ(above(), QStringList());
    EXPECT_NEAR(plane->getPlane().constant, 70.1, 1e-4);
    EXPECT_EQ(plane->getPastTransformMatrix(), Matrix4::createIdentity());
    plane->setPlaneNormal({0, 0, -1, 0});
    EXPECT_EQ(plane->getPlane().normal, Vector4(0, 0, 1, 0));
}

TEST_F(SpecialElementsTest, ABoxFollowsTheHandleOfItsCorner)
{
    const ZPointer<SceneBoundingBox> box = new SceneBoundingBox;
    const ElementHandle handle = box->getChilds().front();
    // The handle takes relative moves, so the target is turned into an offset from where the
    // handle is now.
    const auto dragTo = [&](double x, double y, double z) {
        const Vector4 from = handle->getCenter();
        *handle += Matrix4::createTranslation(x - from[0], y - from[1], z - from[2]);
    };
    // The box starts as a cube from -25 to 25. Dragging the corner to 40 leaves the opposite one,
    // vertex 4, at -25, so the size is 40 + 25 = 65 and the centre (40 - 25) / 2 = 7.5.
    dragTo(40, 40, 40);
    EXPECT_EQ(box->getBox().getCenter(), Vector4(7.5, 7.5, 7.5, 1));
    EXPECT_EQ(box->getBox().getSize(), Vector4(65, 65, 65, 0));
    EXPECT_EQ(box->getBox().getVertex(4), Vector4(-25, -25, -25, 1));

    *box += Matrix4::createTranslation(100, 0, 0);
    // Moving the whole box drops its dragged shape: the centre goes to 100, not 107.5, and the
    // handle returns to 25 from it along each axis.
    EXPECT_EQ(box->getBox().getCenter(), Vector4(100, 0, 0, 1)) << "a cube again";
    EXPECT_EQ(handle->getCenter(), Vector4(125, 25, 25, 1));
    dragTo(145, 25, 25);
    EXPECT_EQ(box->getBox().getVertex(0), Vector4(145, 25, 25, 1));
    EXPECT_EQ(box->getBox().getVertex(4), Vector4(75, -25, -25, 1));
    // Past the opposite corner, in two steps.
    dragTo(65, 25, 25);
    // The first step already passes vertex 4 at x = 75; the second goes on from that inverted box.
    // The vertices keep their numbers, so vertex 0 may have the smaller coordinate.
    dragTo(55, 25, 25);
    EXPECT_EQ(box->getBox().getVertex(0), Vector4(55, 25, 25, 1));
    EXPECT_EQ(box->getBox().getVertex(4), Vector4(75, -25, -25, 1));

    // The move that follows would reset the box to a cube, so restoring has to bring back the
    // shape as well as the place.
    const std::unique_ptr<zeb::main::Memento> undo(box->getMemento());
    *box += Matrix4::createTranslation(0, 100, 0);
    undo->setState();
    EXPECT_EQ(box->getBox().getVertex(0), Vector4(55, 25, 25, 1));
    EXPECT_EQ(box->getBox().getVertex(4), Vector4(75, -25, -25, 1));
    box->clearChilds();
}

TEST_F(SpecialElementsTest, AGroupMovesItsMembersAboutItsCentre)
{
    SceneVCGModel* const a = addTriangle("a", 0);
    SceneVCGModel* const b = addTriangle("b", 100);
    // Selecting several elements puts a group in focus; the cast throws if the focused node is
    // something else.
    select({a, b});
    auto& group = dynamic_cast<MultipleElementsSelection&>(*scene->getFocusedNode());
    // Together the triangles cover x from 0 to 160 and y from 0 to 80. The centre is the middle of
    // that area and the radius half its diagonal.
    EXPECT_EQ(group.getCenter(), Vector4(80, 40, 0, 1));
    EXPECT_DOUBLE_EQ(group.getRadius(), std::hypot(80, 40));

    EventRecorder events{SCENE_ELEMENT_MULTIPLE_TRANSFORM_START, SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH};
    group.transformStart(false);
    group += Matrix4::createTranslation(1, 2, 3);
    group.transformFinish(nullptr);
    EXPECT_THAT(events.take(),
                ElementsAre(EventRecorder::Entry(SCENE_ELEMENT_MULTIPLE_TRANSFORM_START, &group, &group),
                            EventRecorder::Entry(SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH, nullptr, &group)));
    // The tolerance is needed because a rotation by M_PI leaves small rounding errors.
    const auto isNear = [](const SceneElement& element, const Vector4& position) {
        return (element.getCenter() - position).length() < 1e-9;
    };
    EXPECT_TRUE(isNear(*a, {1, 2, 3, 1}));
    EXPECT_TRUE(isNear(*b, {101, 2, 3, 1}));
    // The group's centre has moved to (81, 42, 3). Half a turn about it takes (1, 2) to (162 - 1,
    // 84 - 2) = (161, 82).
    group += Matrix4::createRotation({0, 0, 1, 0}, M_PI);
    EXPECT_TRUE(isNear(*a, {161, 82, 3, 1}));
    EXPECT_TRUE(isNear(*b, {61, 82, 3, 1}));
}

TEST_F(SpecialElementsTest, LinesFollowTheirPoints)
{
    SceneElement* const moving = add("moving");
    const Scene::PointList points{new SelectedPoint(add("fixed"), {0, 0, 0}, 0),
                                  new SelectedPoint(moving, {3, 4, 0}, 0), new SelectedPoint(moving, {3, 4, 12}, 0)};
    auto* const lines = new LinesSceneElement;
    add(lines);
    EventRecorder events{LINESSCENEELEMENT_DATACHANGED, LINESSCENEELEMENT_COLORCHANGED};
    lines->setPoints(points);
    lines->setColor(Qt::red);
    lines->setColor(Qt::red);
    lines->setColor(QColor());
    // One event for the points and one for the first red. Setting the same colour again or an
    // invalid one changes nothing and stays silent.
    EXPECT_EQ(events.take().size(), 2u);
    // The segments measure 5 and 12. Moving the element shifts the last two points by (3, 4, 0),
    // so the first segment grows to 10 and the second stays 12, which makes 22.
    EXPECT_EQ(lines->getLength(), 17);
    moving->setTransformMatrix(Matrix4::createTranslation(3, 4, 0));
    EXPECT_EQ(lines->getLength(), 22);

    const ZPointer<LinesSceneElement> copy = new LinesSceneElement;
    load(*copy, save(*lines), scene.get());
    EXPECT_EQ(copy->getLength(), 22);
    EXPECT_EQ(copy->getColor(), QColor(Qt::red));
    // The line keeps the last known position of its points when their element goes.
    scene->removeElement(moving);
    EXPECT_EQ(lines->getLength(), 22);
}

TEST_F(SpecialElementsTest, PropertiesOutliveAProject)
{
    const ZPointer<LightSource> light = new LightSource;
    EXPECT_TRUE(
        save(*light).endsWith("<diffuse r=\"1\" g=\"1\" b=\"1\" a=\"1\"/><spreadangle>90</spreadangle></element>"));
    // The getters give access to the light's own values, so writing through them changes the
    // element. 0.25 has an exact float form, which allows the exact comparison below.
    light->getDiffuseColor()[1] = 0.25;
    *light->getSpreadAngle() = 45;
    const ZPointer<LightSource> otherLight = new LightSource;
    load(*otherLight, save(*light), scene.get());
    EXPECT_EQ(otherLight->getDiffuseColor()[1], 0.25f);
    EXPECT_EQ(*otherLight->getSpreadAngle(), 45);

    const ZPointer<ClippingPlane> plane = new ClippingPlane;
    // This only proves something while a new plane starts with colouring switched off.
    plane->setColoringEnabled(true);
    const ZPointer<ClippingPlane> otherPlane = new ClippingPlane;
    load(*otherPlane, save(*plane), scene.get());
    EXPECT_TRUE(otherPlane->isColoringEnabled());
}

} // namespace
} // namespace zeb::scene
