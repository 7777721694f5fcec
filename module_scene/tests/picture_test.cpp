// What the user sees of each kind of element.

#include "kernel/events/globalevents.h"
#include "mesh/operations.h"
#include "mesh/tests/shapes.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"
#include "module_scene/view/viewer.h"

#include <QtTest>

#include <cmath>

// GoogleTest finds this printer by argument-dependent lookup, so it has to stand in the global
// namespace, where QColor lives. Failed comparisons then show Cap as #00cc00.
void PrintTo(const QColor& color, std::ostream* stream)
{
    *stream << color.name().toStdString();
}

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::Contains;
using testing::IsEmpty;
using zeb::gui::ScenePanel;
using zeb::main::Overseer;
using zeb::math::Matrix4;

const QColor Background(76, 76, 76);
const QColor Cap(0, 204, 0);
constexpr int ViewSize = 400;

/// Where a point of the scene is seen with the first camera.
QPoint pixelOf(double x, double y, double z = 0)
{
    // The camera looks down the z axis from height 200 with a field of 45 degrees, so at z = 0 a
    // unit takes 200 / tan(22.5°) / 200 = 2.41 pixels, and at z = 28.9 it takes 2.82. x = 35 on
    // the ground lands in column 284. This holds until a test moves the camera.
    const double pixels = ViewSize / 2 / std::tan(M_PI / 8) / (200 - z);
    return {int(ViewSize / 2 + x * pixels), int(ViewSize / 2 - y * pixels)};
}

// Background passes this too, so a test that must tell a white model from an empty view has to
// compare with Background as well.
bool isGrey(const QColor& color)
{
    return color.red() == color.green() && color.red() == color.blue();
}

// Shows the scene of ProgramTest in a real panel. Tests add elements, change them and read single
// pixels; each reading draws a new frame, so a change can be checked at once.
struct PictureTest : ProgramTest
{
    ScenePanel panel{scene, nullptr};

    void SetUp() override
    {
        panel.resize(ViewSize, ViewSize);
        panel.show();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&panel));
    }
    // The stored settings outlast the test, so they return to their defaults while the panel is
    // still there to be told.
    void TearDown() override { changeSettings({}); }

    static void changeSettings(const QVariantMap& values)
    {
        // Clears the whole group first, so that a call states every setting that differs from its
        // default. Callers must repeat what they want to keep.
        Overseer::getQSettings()->remove("settings");
        for (const QString& key : values.keys())
            Overseer::getQSettings()->setValue("settings/" + key, values[key]);
        zeb::main::EventManager::fireEvent(zeb::main::Event(events::SETTINGS_CHANGED, nullptr, nullptr));
    }

    QColor colorAt(double x, double y, double z = 0) { return panel.grabFramebuffer().pixelColor(pixelOf(x, y, z)); }

    /// White, from -28.9 to 28.9 on every axis, which the scene does not scale.
    SceneVCGModel* addCube(SceneElement* parent = nullptr)
    {
        const double a = 50 / std::sqrt(3.0);
        MeshModel* const mesh = makeMesh(
            {{-a, -a, -a}, {a, -a, -a}, {a, a, -a}, {-a, a, -a}, {-a, -a, a}, {a, -a, a}, {a, a, a}, {-a, a, a}},
            zeb::mesh::shapes::boxTriangles());
        zeb::mesh::updateNormals(mesh->m_Mesh, zeb::mesh::Normals::All);
        return add(new SceneVCGModel(mesh, "cube"), parent);
    }

    /// Takes away what is nearer to the viewer than the height.
    ClippingPlane* addCut(double height, SceneElement* parent = nullptr)
    {
        ClippingPlane* const plane = add(new ClippingPlane, parent);
        // The right factor acts first: half a turn about x points the plane's z axis away from the
        // viewer, then the plane is lifted. In the other order the turn would also flip the
        // height, and 5 would become -5.
        plane->setTransformMatrix(Matrix4::createTranslation(0, 0, height) *
                                  Matrix4::createRotation({1, 0, 0, 0}, M_PI));
        plane->setColoringEnabled(true);
        return plane;
    }

    template <class Element>
    Element* add(Element* element, SceneElement* parent = nullptr)
    {
        scene->addElement(element);
        if (parent)
            parent->addChild(element, true);
        return element;
    }
};

// Two squares in the lower left corner tell the state: the outer one whether transforms are
// locked, the next one the transform mode.
TEST_F(PictureTest, AnEmptySceneShowsItsAxesAndItsState)
{
    const auto expectSquare = [this](int left, int bottom, const QColor& color) {
        const QImage picture = panel.grabFramebuffer();
        // Walks 5 by 5 pixels with one counter. Rows count from the lower edge, while QImage
        // counts from the top: in the corner square i = 7 is column 2, row 398.
        for (int i = 0; i < 25; ++i)
            EXPECT_EQ(picture.pixelColor(left + i % 5, ViewSize - 1 - bottom - i / 5), color) << i;
    };
    EXPECT_EQ(colorAt(-35, 35), Background);
    EXPECT_GT(colorAt(-35, 0).red(), colorAt(-35, 0).green() + 30);
    EXPECT_GT(colorAt(0, -35).green(), colorAt(0, -35).red() + 30);
    expectSquare(0, 0, {33, 129, 33});
    expectSquare(5, 5, Qt::cyan);

    scene->transformLock();
    expectSquare(0, 0, {129, 33, 33});
    scene->transformUnlock();
    panel.shiftElementTransformMode();
    expectSquare(5, 5, Qt::yellow);
    changeSettings({{"scenedefaultbackgroundcolor", "#102030"}});
    // This value cannot be read as a colour, and the view stays with the one from the call before.
    changeSettings({{"scenedefaultbackgroundcolor", "no colour"}});
    EXPECT_EQ(colorAt(-35, 35), QColor(0x10, 0x20, 0x30));
}

TEST_F(PictureTest, ASecondViewShowsTheSame)
{
    addCube()->rotate(1, 2, 3, 1);
    const QImage first = panel.grabFramebuffer();
    // Two empty pictures would pass the comparison at the end as well.
    EXPECT_NE(first.pixelColor(pixelOf(5, 5)), Background);

    // This one gets its scene after its first frame.
    ScenePanel second;
    second.resize(panel.size());
    second.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&second));
    second.grabFramebuffer();
    second.setScene(scene);
    EXPECT_TRUE(second.grabFramebuffer() == first);
}

// The cube is a child of the plane because a plane cuts what is below it in the tree. Moving the
// cube to the root later brings its near half back.
TEST_F(PictureTest, ACutIsClosedWithACap)
{
    ClippingPlane* const plane = addCut(0);
    SceneVCGModel* const cube = addCube(plane);
    // Without a trace of the two grids that lie in the cut.
    const QImage picture = panel.grabFramebuffer();
    for (int i = -25; i <= 25; ++i)
        ASSERT_EQ(picture.pixelColor(pixelOf(i, 10)), Cap) << i;
    EXPECT_EQ(colorAt(35, 35), Background);

    cube->setClippingColor(Qt::blue);
    plane->setVisible(false);
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::blue));
    plane->setColoringEnabled(false);
    EXPECT_TRUE(isGrey(colorAt(15, 15)));
    // This point is 77 pixels right of the middle. The uncut cube's top face reaches 81 pixels,
    // the section at z = 0 only about 70, so the pixel tells whether the near half is there.
    EXPECT_EQ(colorAt(32, 5), Background) << "a hidden plane still takes the near half away";
    scene->getRootNode()->addChild(cube, true);
    EXPECT_NE(colorAt(32, 5), Background);
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(PictureTest, CapsAreCutByTheOtherPlanes)
{
    ClippingPlane* const outer = addCut(5);
    ClippingPlane* const inner = add(new ClippingPlane, outer);
    addCube(inner);
    // A slice from z = 0 to 5, which has no faces in the middle.
    EXPECT_EQ(colorAt(15, 15, 5), Cap);

    // Keeps one side of x = 0.
    inner->setTransformMatrix(Matrix4::createRotation({0, 1, 0, 0}, M_PI / 2));
    // Exactly one side may be capped. The inequality of the two answers allows either direction of
    // the turned plane, but fails when both sides or neither show the cap.
    EXPECT_NE(colorAt(15, 15, 5) == Cap, colorAt(-15, 15, 5) == Cap);
}

TEST_F(PictureTest, SelectedFacesMakeNoCaps)
{
    SceneVCGModel* const cube = addCube(addCut(20));
    cube->rotate(1, 1, 0, 0.9);
    // Counts over the whole frame, so the test need not know where the section of the tilted cube
    // lies.
    const auto capPixels = [this] {
        const QImage picture = panel.grabFramebuffer();
        int count = 0;
        for (int i = 0; i < ViewSize * ViewSize; ++i)
            count += picture.pixel(i % ViewSize, i / ViewSize) == Cap.rgb();
        return count;
    };
    const int unselected = capPixels();
    EXPECT_GT(unselected, 100);
    for (unsigned side = 0; side < 6; ++side) {
        cube->clearFaceSelection();
        // Two triangles make a side, so side 5 selects faces 10 and 11. The clearing before keeps
        // it to one side at a time.
        cube->addFaceSelection(std::vector<unsigned>{2 * side, 2 * side + 1});
        EXPECT_NEAR(capPixels(), unselected, unselected / 10) << side;
    }
}

TEST_F(PictureTest, PlanesBeyondTheSixthCutNothing)
{
    for (int i = 0; i < 7; ++i)
        run("addclippingplane");
    // The seventh run adds nothing, since the command stops at six. addCut goes round the command
    // and so can add another.
    EXPECT_EQ(scene->getSceneElementsOfType(ClippingPlane::TypeName).size(), 6u);

    // A project may hold more.
    addCube(addCut(0));
    EXPECT_TRUE(isGrey(colorAt(15, 15)));
    EXPECT_THAT(takeWarnings(), Contains("Plane number not set!"));
    // glGetError asks the current context, which therefore has to be the panel's.
    panel.makeCurrent();
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
}

// With green and blue at zero the light is red. It reaches the cube that is its child, while the
// other cube stays grey.
TEST_F(PictureTest, ALightShinesOnWhatIsBelowIt)
{
    LightSource* const light = add(new LightSource);
    light->translate(-40, 0, 150);
    light->getDiffuseColor()[1] = light->getDiffuseColor()[2] = 0;
    SceneVCGModel* const lit = addCube(light);
    lit->translate(-40, 0, 0);
    addCube()->translate(40, 0, 0);

    const auto isRed = [](const QColor& color) { return color.red() > color.green() + 50; };
    EXPECT_TRUE(isRed(colorAt(-55, 15)));
    EXPECT_TRUE(isGrey(colorAt(55, 15)));
    lit->setOpacity(0.9);
    EXPECT_TRUE(isRed(colorAt(-55, 15)));
    *light->getSpreadAngle() = 1;
    // The pixel shows the top face near (-47, 13), about 15 units beside the light's axis and 121
    // below the light. That is some 7 degrees off, outside a spread of 1.
    EXPECT_FALSE(isRed(colorAt(-55, 15)));
    *light->getSpreadAngle() = 90;
    light->setVisible(false);
    EXPECT_TRUE(isGrey(colorAt(-55, 15)));
}

// Each eye draws its own sideways shifted picture into its own colour channels, and the others
// keep the background's 76. In mode 1 one eye has red and the other green and blue. The cap ends
// at 28.9, so only a shifted picture reaches -45 or 45, and without disparity both points are
// empty.
TEST_F(PictureTest, EachEyeHasItsOwnColours)
{
    SceneVCGModel* const cube = addCube(addCut(0));
    cube->setClippingColor(Qt::white);
    changeSettings({{"stereomode", 1}, {"stereodisparity", 40}});
    EXPECT_EQ(colorAt(5, 15), QColor(Qt::white));
    EXPECT_EQ(colorAt(-45, 15), QColor(76, 255, 255));
    EXPECT_EQ(colorAt(45, 15), QColor(255, 76, 76));
    changeSettings({{"stereomode", 2}, {"stereodisparity", "40.1"}}); // as it comes from the settings file
    EXPECT_EQ(colorAt(-45, 15), QColor(76, 76, 255));
    changeSettings({{"stereomode", 1}, {"stereodisparity", 0}});
    EXPECT_EQ(colorAt(-45, 15), Background);
}

TEST_F(PictureTest, PointsAndLinesStandWhereTheyWerePickedWhateverTheScaling)
{
    SceneElement* const model = add(new SceneVCGModel(makeTriangle(6, 8), "small"));
    const Scene::PointList points{new SelectedPoint(model, {-65, 35, 0}, 0), new SelectedPoint(model, {-5, 35, 0}, 0)};
    scene->replaceSelectedPoints(points);
    points.back()->setSelected(true);
    LinesSceneElement* const line = add(new LinesSceneElement);
    line->setPoints(points);
    line->setWidth(4);
    changeSettings({{"pointradius", 3}});

    EXPECT_EQ(colorAt(-35, 35), QColor(0, 0, 204));
    // One unit above the middle of the line the points, with a radius of 3, still show: green for
    // the plain one, red for the selected. At 42, 7 units up, nothing is left.
    EXPECT_GT(colorAt(-65, 36).green(), 100);
    EXPECT_GT(colorAt(-5, 36).red(), 100);
    EXPECT_EQ(colorAt(-65, 42), Background);
    points.front()->setHidden(true);
    EXPECT_EQ(colorAt(-65, 37), Background);
}

TEST_F(PictureTest, ColoursOfOtherThingsDoNotRunIntoAModel)
{
    SceneVCGModel* const cube = addCube();
    const QColor own = colorAt(15, 15);
    const auto expectOwnColor = [&](const char* after) {
        // The first frame leaves its drawing state behind. The colour comes from a second frame,
        // where leftovers would tint the cube.
        panel.grabFramebuffer();
        EXPECT_EQ(colorAt(15, 15), own) << after;
    };
    scene->addSelectedPoint({-50, 0, 0, 1}, cube);
    expectOwnColor("a point");
    scene->clearSelectedPoints();
    for (const char* command : {"addboundingbox", "addlightsource", "addclippingplane", "addselectionplane"}) {
        run(command);
        expectOwnColor(command);
    }
    SceneVCGModel* const other = addCube();
    // Its right side ends near x = -41, so it does not cover the pixel that is compared.
    other->translate(-70, 0, 0);
    other->setModelColor(Qt::red);
    expectOwnColor("a coloured model");
    other->enableAdvancedColoring(true);
    other->setShininess(1);
    expectOwnColor("a shiny model");
}

TEST_F(PictureTest, AdvancedColoringReachesBothSidesOfASurface)
{
    MeshModel* const mesh = makeTriangle(60, 80);
    zeb::mesh::updateNormals(mesh->m_Mesh, zeb::mesh::Normals::All);
    SceneVCGModel* const model = add(new SceneVCGModel(mesh, "sheet"));
    model->enableAdvancedColoring(true);
    model->setAmbientColor(Qt::blue);
    model->setDiffuseColor(Qt::blue);
    model->setSpecularColor(Qt::black);
    for (const int side : {1, -1}) {
        // Half a turn about y shows the back of the sheet and takes (15, 20) to (-15, 20), so the
        // sample point changes sides with it.
        model->setTransformMatrix(Matrix4::createRotation({0, 1, 0, 0}, side > 0 ? 0 : M_PI));
        const QColor color = colorAt(15 * side, 20);
        EXPECT_GT(color.blue(), color.red() + 30) << side;
    }
}

TEST_F(PictureTest, OfAHalfTransparentModelOnlyTheNearestOuterSideShows)
{
    // One face behind the other, in both orders, and the nearer one alone.
    const std::vector<std::array<int, 3>> orders[] = {{{0, 1, 2}, {3, 4, 5}}, {{3, 4, 5}, {0, 1, 2}}, {{3, 4, 5}}};
    std::vector<QColor> colors;
    for (const auto& triangles : orders) {
        MeshModel* const mesh =
            makeMesh({{0, 0, -9}, {60, 0, -9}, {0, 80, -9}, {0, 0, 9}, {60, 0, 9}, {0, 80, 9}}, triangles);
        zeb::mesh::updateNormals(mesh->m_Mesh, zeb::mesh::Normals::All);
        SceneVCGModel* const model = add(new SceneVCGModel(mesh, "scan"));
        model->setOpacity(0.5);
        colors.push_back(colorAt(15, 20));
        scene->removeElement(model);
    }
    // Without this, three pictures with nothing drawn would count as equal.
    EXPECT_NE(colors[0], Background);
    EXPECT_EQ(colors[0], colors[2]);
    EXPECT_EQ(colors[1], colors[2]);
}

// Draws one arrangement at the origin and again at survey coordinates, with the camera moved
// along. Single precision has steps of 0.5 near 5412345, so the pictures agree only if the large
// offset is taken out before precision is lost.
TEST_F(PictureTest, ASceneInSurveyCoordinatesLooksAsAtTheOrigin)
{
    scene->getRootNode()->setVisible(false);
    const SceneElement::Vector places[] = {{0, 0, 0, 1}, {456789, 5412345, 812, 1}};
    QImage pictures[2];
    for (int i = 0; i < 2; ++i) {
        const SceneElement::Vector& place = places[i];
        const Matrix4 there = Matrix4::createTranslation(place[0], place[1], place[2]);
        const auto at = [&place](double x, double y, double z) {
            return vcg::Point3<double>(place[0] + x, place[1] + y, place[2] + z);
        };
        SceneVCGModel* const cube = addCube();
        cube->setTransformMatrix(there * Matrix4::createRotation({0.6, 0.8, 0, 0}, 0.7));
        cube->setOriginPosition(0, 0, 0); // its pivot stays behind
        ClippingPlane* const plane = addCut(0);
        // Only its height tells where it cuts, and its grid is not to be seen from there.
        plane->setVisible(false);
        plane->setTransformMatrix(Matrix4::createTranslation(0, 0, place[2]) * plane->getTransformMatrix());
        SceneVCGModel* const cut = addCube(plane);
        cut->setTransformMatrix(there * Matrix4::createTranslation(-50, 20, 10));
        LinesSceneElement* const line = add(new LinesSceneElement);
        line->setPoints({new SelectedPoint(cube, at(-60, -50, 30), 0), new SelectedPoint(cube, at(60, -40, 20), 0)});
        SceneBoundingBox* const box = add(new SceneBoundingBox);
        box->setTransformMatrix(there * box->getTransformMatrix());

        zeb::scene::Camera camera;
        // The right factor acts first and carries the place back to the origin; after that both
        // pictures turn alike.
        camera.setTransform(Matrix4::createRotation({1, 1, 1, 0}, 0.4) * there.getInverse());
        panel.setCamera(camera);
        pictures[i] = panel.grabFramebuffer();
        // Empties the scene for the next round. The line goes before the cube that its points
        // belong to, and the cut cube before its plane.
        for (SceneElement* const element : std::initializer_list<SceneElement*>{line, cut, cube, plane, box})
            scene->removeElement(element);
    }
    int different = 0, drawn = 0;
    for (int i = 0; i < ViewSize * ViewSize; ++i) {
        const QColor color = pictures[0].pixelColor(i % ViewSize, i / ViewSize);
        drawn += color != Background;
        different += std::abs(color.green() - pictures[1].pixelColor(i % ViewSize, i / ViewSize).green()) > 8;
    }
    // At least an eighth of the 160000 pixels must show something, as two empty views would not
    // differ either.
    EXPECT_GT(drawn, 20000);
    EXPECT_LT(different, 50) << "but for pixels on edges, which rounding decides";
}

TEST_F(PictureTest, ShowSelectedKeepsAHighStackInSight)
{
    for (int i = 0; i < 8; ++i)
        addCube()->setTransformMatrix(Matrix4::createTranslation(0, 0, 150 * i));
    // The command takes no panel as an argument, so this event names the panel beforehand.
    zeb::main::EventManager::fireEvent(zeb::main::Event(events::SCENEPANEL_CHANGED, &panel, nullptr));
    run("fittoview");
    // Once the camera has moved, pixelOf no longer gives a place in the scene. This is simply
    // pixel (203, 196), beside the middle.
    const QColor color = colorAt(1.5, 1.5);
    EXPECT_TRUE(isGrey(color) && color != Background) << color.name().toStdString();
}

// A label's text is its position divided by the unit: 10 / 0.001 gives 10000. A unit of 200 would
// make 0.5 of the position 100, and there the labels stand 200 apart instead.
TEST(CoordinateSystem, LabelsTellLengthsOfTheModelsAndStayApart)
{
    const auto texts = [](double unit, double zoom) {
        const auto labels = SceneCoordinateSystem::labelsFor(SceneCoordinateSystem::stepsFor(unit), 0.4 / zoom);
        return QString("%1: %2 at %3").arg(labels.size()).arg(labels[1].text).arg(labels[1].position).toStdString();
    };
    EXPECT_EQ(texts(1, 1), "11: 100 at 100");
    EXPECT_EQ(texts(100, 1), "11: 1 at 100");
    EXPECT_EQ(texts(200, 1), "6: 1 at 200");
    EXPECT_EQ(texts(0.001, 10), "100: 10000 at 10");
    EXPECT_EQ(texts(0.001, 1), "20: 50000 at 50");
    // Units that are zero, negative, far too large or not finite give the same labels as a unit of
    // 1.
    for (const double unit : {0.0, -1.0, 1e300, double(INFINITY), double(NAN)})
        EXPECT_EQ(texts(unit, 1), "11: 100 at 100") << unit;
    EXPECT_EQ(SceneCoordinateSystem::labelsFor({}, 4e9).size(), 1u);
}

} // namespace
} // namespace zeb::scene
