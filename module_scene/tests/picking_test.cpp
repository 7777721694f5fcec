#include "module_scene/view/picking.h"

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
        const Camera::Ray ray{{x, y, 200, 1}, {x, y, -200, 1}};
        return selectionCommand("select", wanted, pick(scene->getElementList(), ray, wanted)).toStdString();
    }
};

TEST_F(PickingTest, SelectsTheNearestOfTheWantedKind)
{
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([Lightsource])");
    // A name is one argument whatever it holds.
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(\"near, (new)\",0)");
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(\"near, (new)\",[20,4,0],0)");
    EXPECT_EQ(click(20, 4, Scene::SELECT_NEAREST_VERTEX), "select(\"near, (new)\",[0,0,0],0)");

    light->setVisible(false);
    near->setVisible(false);
    EXPECT_EQ(click(20, 4, Scene::SELECT_ELEMENT), "select([far])");
    EXPECT_EQ(click(20, 4, Scene::SELECT_POINT), "select(far,[20,4,-25],0)");
    for (const auto wanted : {Scene::SELECT_ELEMENT, Scene::SELECT_FACE, Scene::SELECT_POINT})
        EXPECT_EQ(click(45, 45, wanted), "");
}

TEST_F(PickingTest, OfEquallyNearElementsTheFirstIsTaken)
{
    light->setVisible(false);
    far->translate(0, 0, 0);
    EXPECT_EQ(click(20, 4, Scene::SELECT_FACE), "select(far,0)");
}

} // namespace
} // namespace zeb::scene
