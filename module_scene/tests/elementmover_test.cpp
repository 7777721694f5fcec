#include "module_scene/view/elementmover.h"

#include "module_scene/tests/fixtures.h"

#include <cmath>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Vector = SceneElement::Vector;

auto isNear(double x, double y, double z)
{
    return ElementsAre(DoubleNear(x, 1e-9), DoubleNear(y, 1e-9), DoubleNear(z, 1e-9));
}

std::vector<double> xyz(const Vector& v)
{
    return {v[0], v[1], v[2]};
}

struct ElementMoverTest : testing::Test
{
    ElementHandle element = new PlainElement;
    ElementMover mover;
    Camera camera;

    void SetUp() override
    {
        // The scene's x axis points down on the screen.
        camera.turn({0, 0, -std::sqrt(0.5), std::sqrt(0.5)});
        mover.begin(element);
    }
    std::vector<double> place() const { return xyz(element->getCenter()); }
    std::vector<double> geometry(const Vector& local) const
    {
        return xyz(element->getCompleteTransformMatrix() * local);
    }
};

TEST_F(ElementMoverTest, FollowsTheMouseOnTheScreen)
{
    mover.shift(camera, 30, 0, false);
    EXPECT_THAT(place(), isNear(0, 30, 0));
    mover.push(camera, 24, false);
    EXPECT_THAT(place(), isNear(0, 30, -24));

    // About its own place, and as the camera would turn the whole scene.
    const auto rotation = Camera::rotationOf({1, 0}, false, 1);
    mover.turn(camera, rotation);
    EXPECT_THAT(place(), isNear(0, 30, -24));
    Camera turned = camera;
    turned.turn(rotation);
    const Vector seen = turned.getTransform() * Vector(1, 2, 3, 0);
    EXPECT_THAT(xyz(camera.getTransform() * (element->getTransformMatrix() * Vector(1, 2, 3, 0))),
                isNear(seen[0], seen[1], seen[2]));
}

TEST_F(ElementMoverTest, UsesFreeAxesOnly)
{
    mover.toggleAxis(ElementMover::X);
    mover.shift(camera, 30, 20, false);
    EXPECT_THAT(place(), isNear(-20, 0, 0));

    mover.setMode(ElementMover::GLOBAL);
    mover.shift(camera, 30, 20, false);
    EXPECT_THAT(place(), isNear(-20, 20, 0));

    // The element's own x axis is the scene's y axis, and that points to the right.
    element->rotate(0, 0, 1, -M_PI / 2);
    mover.setMode(ElementMover::LOCAL);
    mover.shift(camera, 30, 20, false);
    EXPECT_THAT(place(), isNear(-40, 20, 0));
    mover.toggleAxis(ElementMover::X);
    mover.shift(camera, 30, 20, false);
    EXPECT_THAT(place(), isNear(-60, 50, 0));

    mover.toggleAxis(ElementMover::X);
    const auto before = element->getTransformMatrix();
    mover.turn(camera, Camera::rotationOf({0, 1}, false, 1));
    EXPECT_EQ(element->getTransformMatrix(), before);
}

TEST_F(ElementMoverTest, MovesThePivotAloneWithoutWhatIsSeen)
{
    element->rotate(1, 2, 3, 0.5);
    const auto seen = geometry({1, 2, 3, 1});
    mover.shift(camera, 30, 0, true);
    mover.push(camera, 10, true);
    EXPECT_THAT(place(), isNear(0, 30, -10));
    EXPECT_THAT(geometry({1, 2, 3, 1}), isNear(seen[0], seen[1], seen[2]));
}

TEST_F(ElementMoverTest, BracketsAllStepsOnce)
{
    mover.end();
    EventRecorder events{SCENE_ELEMENT_TRANSFORM_START, SCENE_ELEMENT_TRANSFORM_FINISHED};
    mover.begin(element);
    mover.shift(camera, 1, 0, false);
    mover.shift(camera, 1, 0, false);
    EXPECT_THAT(events.take(), SizeIs(1));
    mover.end();
    EXPECT_THAT(events.take(), SizeIs(1));
    EXPECT_FALSE(mover.getElement());
}

} // namespace
} // namespace zeb::scene
