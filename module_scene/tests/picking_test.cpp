/*
 * Sends a ray straight down through small scenes and compares the select command that results. A
 * click finds the nearest hit of the wanted kind among the elements and writes it as a command
 * line, which is empty if nothing was hit. The tests hide, move and cut elements between clicks,
 * so a check depends on the changes before it.
 */
#include "module_scene/view/picking.h"

#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/tests/fixtures.h"

namespace zeb::scene {
namespace {

using namespace fixtures;

/// Two triangles one behind the other, as seen from above, and a light in front of them.
struct PickingTest : SceneTest
{
    SceneElement* far = add(new SceneVCGModel(makeTriangle(50, 50), "far"));
    SceneElement* near = add(new SceneVCGModel(makeTriangle(50, 50), "near, (new)"));
    SceneElement* light = add(new LightSource);

    void SetUp() override
    {
        far->translate(0, 0, -25);
        light->translate(20, 4, 60);
    }

    std::string click(double x, double y, Scene::SELECTIONCOMMANDTYPE wanted)
    {
        // The ray starts at z = 200, so the hit with the greatest z is the nearest.
        const Camera::Ray ray{{x, y, 200, 1}, {x, y, -200, 1}};
        return selectionCommand("select", wanted, pick(scene->getElementList(), ray, wanted)).toStdString();
    }
};

TEST_F(PickingTest, SelectsTheNearestOfTheWantedKind)
{
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([Lightsource])");
    // A name is one argument whatever it holds.
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(\"near, (new)\",0)");
    // The last number is the face, as the block below shows with its second one.
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(\"near, (new)\",[20,4,0],0)");
    EXPECT_EQ(click(20, 4, Scene::SELECT_NEAREST_VERTEX), "select(\"near, (new)\",[0,0,0],0)");

    light->setVisible(false);
    near->setVisible(false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([far])");
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(far,[20,4,-25],0)");
    for (const auto wanted : {Scene::SELECT_ELEMENT, Scene::SELECT_FACE, Scene::SELECT_POINT})
        EXPECT_EQ(click(45, 45, wanted), "");
}

TEST_F(PickingTest, SeesWhatClippingPlanesLeave)
{
    auto* const plane = new ClippingPlane;
    auto* const second = new ClippingPlane;
    add(plane);
    add(second);
    light->setVisible(false);
    using Matrix = SceneElement::Matrix;
    // A plane keeps what is above it; half a turn about x makes it keep what is below.
    const auto cut = [](ClippingPlane* by, double z, bool keepsAbove) {
        by->setTransformMatrix(Matrix::createTranslation(0, 0, z) *
                               Matrix::createRotation({1, 0, 0, 0}, keepsAbove ? 0 : M_PI));
    };
    // Top and bottom of a block, so large that the scene keeps its size; the bottom is seen from within.
    auto* const block = new SceneVCGModel(
        makeMesh({{0, 0, 80}, {48, 0, 80}, {0, 36, 80}, {0, 0, 0}, {48, 0, 0}, {0, 36, 0}}, {{0, 1, 2}, {3, 5, 4}}),
        "block");
    add(block);
    near->setVisible(false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(block,[20,4,80],0)");

    plane->addChild(block, true);
    // The top at 80 is cut away, so the ray reaches the bottom, face 1.
    cut(plane, 12, false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(block,[20,4,0],1)");
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(block,1)");
    plane->setVisible(false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_NEAREST_VERTEX), "select(block,[0,0,0],1)") << "a hidden plane cuts too";

    // Now a cap closes the cut at 12. It belongs to no face, so its point is written without a
    // face number, and a click for a face finds nothing, not even on the model behind.
    plane->setColoringEnabled(true);
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([block])");
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(block,20,4,12)") << "on the cap";
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "");
    plane->setColoringEnabled(false);

    second->addChild(plane, true);
    // Both planes cut the block, which leaves the slice from 5 to 12, where it has no faces.
    cut(second, 5, true);
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(far,[20,4,-25],0)") << "through a slice without walls";
    // Nothing is both below -1 and above 5.
    cut(plane, -1, false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([far])");

    // A plane along the line of sight leaves all of it or nothing.
    cut(plane, 90, false);
    second->setTransformMatrix(Matrix::createTranslation(30, 0, 0) * Matrix::createRotation({0, 1, 0, 0}, M_PI / 2));
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(block,0)");
    EXPECT_EQ(click(40, 4, Scene::SELECT_FACE), "select(far,0)");
    // The corner at (48,0) is about 20 away but lies beyond the cut at x = 30; (0,0) is 28 away
    // and remains.
    EXPECT_EQ(click(28, 4, Scene::SELECT_NEAREST_VERTEX), "select(block,[0,0,80],0)") << "the nearest is cut away";
}

TEST_F(PickingTest, OfEquallyNearElementsTheFirstIsTaken)
{
    light->setVisible(false);
    // This sets the position instead of adding to it, which lifts the element from -25 level with
    // the other.
    far->translate(0, 0, 0);
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(far,0)");
}

} // namespace
} // namespace zeb::scene
