/*
 * Checks how mouse movements become movements of an element. A test begins with an element, takes
 * hold of it for a camera and a view size, and then passes shifts, turns or pushes that are
 * measured from that hold, not from the previous step. Ending the movement completes it for
 * listeners and for undo. The expected places follow from the turned camera: right on the screen
 * is +y in the scene, and up is -x.
 */
#include "module_scene/view/elementmover.h"

#include "kernel/main/command/undoredomanager.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tests/fixtures.h"

#include <cmath>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::SizeIs;
using Vector = SceneElement::Vector;
using zeb::math::Matrix4;

auto isNear(double x, double y, double z)
{
    return ElementsAre(DoubleNear(x, 1e-9), DoubleNear(y, 1e-9), DoubleNear(z, 1e-9));
}

std::vector<double> xyz(const Vector& v)
{
    return {v[0], v[1], v[2]};
}

/// In the middle of this view, a pixel is as long as a unit.
const double Height = 400 * std::tan(M_PI / 8);
const QSizeF View(2 * Height, Height);

struct SmallElement : PlainElement
{
    SmallElement() { m_BoundingSphereDiameter = 1; }
};

/// The pivot of a selection is the middle of such boxes.
struct BoxedElement : SmallElement
{
    BoxedElement() { m_BoundingBox = zeb::math::Box4({0, 0, 0, 1}, {0.5, 0.5, 0.5, 0}); }
};

struct ElementMoverTest : testing::Test
{
    ElementHandle element = new SmallElement;
    ElementMover mover;
    Camera camera;

    void SetUp() override
    {
        // The scene's x axis points down on the screen.
        camera.turn({0, 0, -std::sqrt(0.5), std::sqrt(0.5)});
        mover.begin(element);
        mover.takeHold(camera, View);
    }
    // Takes hold anew, so that calls add up. The mouse counts y downwards, hence the sign:
    // shift(30, 20) is right and up and moves the element by (-20, 30, 0).
    void shift(double x, double y, bool pivotOnly = false)
    {
        mover.takeHold(camera, View);
        mover.shift({x, -y}, pivotOnly);
    }
    std::vector<double> place() const { return xyz(element->getCenter()); }
    std::vector<double> geometry(const Vector& local) const
    {
        return xyz(element->getCompleteTransformMatrix() * local);
    }
};

TEST_F(ElementMoverTest, FollowsTheMouseOnTheScreen)
{
    mover.shift({30, 0}, false);
    EXPECT_THAT(place(), isNear(0, 30, 0));
    mover.takeHold(camera, View);
    mover.push(10, false);
    // Pushing follows the perspective and need not hit 10 exactly.
    EXPECT_NEAR(place()[2], -10, 0.3);
    // Zero means back to where the hold began, not one more step of no length.
    mover.push(0, false);
    EXPECT_THAT(place(), isNear(0, 30, 0));

    // About its own place, and as the camera would turn the whole scene.
    mover.takeHold(camera, View);
    mover.turn({20, 70}, false);
    // Replaces the turn of the line above rather than adding to it, so the comparison below uses
    // {3, -4} alone.
    mover.turn({3, -4}, false);
    EXPECT_THAT(place(), isNear(0, 30, 0));
    Camera turned = camera;
    turned.turn(Camera::rotationBy(Grip({0, 0, 0, 1}, 1, View).getTurn({3, -4}, false)));
    // A fourth component of 0 makes this a direction, so just the turning is compared and not the
    // place.
    const Vector seen = turned.getTransform() * Vector(1, 2, 3, 0);
    EXPECT_THAT(xyz(camera.getTransform() * (element->getTransformMatrix() * Vector(1, 2, 3, 0))),
                isNear(seen[0], seen[1], seen[2]));
}

TEST_F(ElementMoverTest, UsesFreeAxesOnly)
{
    // Takes the axis out of the movement. In the initial mode it is the horizontal of the screen,
    // so the 30 to the right are lost and the 20 upwards remain as x = -20.
    mover.toggleAxis(ElementMover::X);
    shift(30, 20);
    EXPECT_THAT(place(), isNear(-20, 0, 0));

    mover.setMode(ElementMover::GLOBAL);
    shift(30, 20);
    EXPECT_THAT(place(), isNear(-20, 20, 0));

    // The element's own x axis is the scene's y axis, and that points to the right.
    element->rotate(0, 0, 1, -M_PI / 2);
    mover.setMode(ElementMover::LOCAL);
    shift(30, 20);
    EXPECT_THAT(place(), isNear(-40, 20, 0));
    mover.toggleAxis(ElementMover::X);
    shift(30, 20);
    EXPECT_THAT(place(), isNear(-60, 50, 0));

    mover.toggleAxis(ElementMover::X);
    mover.takeHold(camera, View);
    const auto before = element->getTransformMatrix();
    // Moving the mouse vertically turns about the horizontal of the screen, which is the element's
    // own x axis here. That one is locked, so the matrix must stay exactly the same.
    mover.turn({0, 1}, false);
    EXPECT_EQ(element->getTransformMatrix(), before);
}

TEST_F(ElementMoverTest, MovesThePivotAloneWithoutWhatIsSeen)
{
    // The element is set up anew in both rounds. A scale other than 1 shows whether the pivot's
    // path is converted properly when the origin makes up for it.
    for (const double scale : {1, 3}) {
        element->setTransformMatrix(Matrix4::createScaling(scale));
        element->setOrigin(Matrix4::createRotation({0, 1, 0, 0}, 0.7));
        element->rotate(1, 2, 3, 0.5);
        const auto seen = geometry({1, 2, 3, 1});
        shift(30, 0, true);
        EXPECT_THAT(place(), isNear(0, 30, 0));
        mover.takeHold(camera, View);
        mover.push(10, true);
        EXPECT_LT(place()[2], -9);
        EXPECT_THAT(geometry({1, 2, 3, 1}), isNear(seen[0], seen[1], seen[2])) << scale;
    }
}

TEST_F(ElementMoverTest, KeepsTheShapeOfWhatIsTurnedQuickly)
{
    Matrix4 mirrored = Matrix4::createScaling(3);
    // Mirroring and shear cannot be expressed as a turn with one scale. Rebuilding the matrix from
    // a rotation would lose them.
    mirrored(0, 0) = -3;
    mirrored(1, 2) = 0.5;
    element = new BoxedElement;
    zeb::util::ZPointer<MultipleElementsSelection> group = new MultipleElementsSelection;
    for (const ElementHandle& moved : {element, ElementHandle(group)})
        for (const Matrix4& start : {Matrix4::createTranslation(100.3, 98.7, 0), mirrored}) {
            // The movement has to end before the matrix is replaced from outside. In the first
            // round this also lets go of the element from SetUp.
            mover.end();
            element->setTransformMatrix(start);
            group->setMembers({element});
            mover.begin(moved);
            // Twenty drags with wild turns, every second one for the pivot alone, give rounding
            // errors room to pile up. Each drag ends with a turn of zero, so the element should be
            // back at its start.
            for (int drag = 0; drag < 20; ++drag) {
                mover.takeHold(camera, View);
                for (int step = 1; step <= 10; ++step)
                    mover.turn(QPointF(step % 2 ? 170 : -140, step % 3 * 90), drag % 2);
                mover.turn({0, 0}, drag % 2);
            }
            shift(30, 20);
            const Matrix4 expected = Matrix4::createTranslation(-20, 30, 0) * start;
            for (unsigned i = 0; i < 16; ++i)
                EXPECT_NEAR(element->getTransformMatrix()[i], expected[i], 1e-9) << i;
            // The last row is compared exactly: even a tiny deviation from 0, 0, 0, 1 would no
            // longer be a plain movement.
            for (unsigned column = 0; column < 4; ++column)
                EXPECT_EQ(element->getTransformMatrix()(3, column), column == 3);
            shift(-30, -20);
        }
}

TEST_F(ElementMoverTest, BracketsAllStepsOnce)
{
    // Ends what SetUp began, so that the recorder sees a whole movement from its start.
    mover.end();
    EventRecorder events{SCENE_ELEMENT_TRANSFORM_START, SCENE_ELEMENT_TRANSFORM_FINISHED};
    mover.begin(element);
    shift(1, 0);
    shift(1, 0);
    EXPECT_THAT(events.take(), SizeIs(1));
    mover.end();
    EXPECT_THAT(events.take(), SizeIs(1));
    EXPECT_FALSE(mover.getElement());
}

TEST_F(ElementMoverTest, GoesAsFarAsItMayHoweverLongTheSteps)
{
    // A wall to the right.
    const zeb::test::Listener wall(SCENE_ELEMENT_TRANSFORM_STARTING, [this](const zeb::main::Event* event) {
        // The future matrix holds the place that is asked for, while the current one still has the
        // old place. The wall refuses y between 40.5 and 52.5.
        const double y = element->getFutureTransformMatrix()(1, 3);
        if (y > 40.5 && y < 52.5)
            *static_cast<bool*>(event->getData()) = false;
    });
    // In a single step the mouse goes 100 to the right, far beyond a wall 12 units thick. The end
    // of the path alone would be allowed, so the way there has to be tested too, and the element
    // stops near 40. Along x it still goes the full 50.
    for (const int steps : {1, 7, 100}) {
        element->setTransformMatrix(Matrix4::createTranslation(0, 0, 0));
        mover.takeHold(camera, View);
        for (int i = 1; i <= steps; ++i)
            mover.shift(QPointF(100, 50) * i / steps, false);
        EXPECT_NEAR(place()[1], 40, 1) << steps;
        EXPECT_NEAR(place()[0], 50, 1e-9) << "along the wall, " << steps;
        mover.shift({20, 0}, false);
        EXPECT_THAT(place(), isNear(0, 20, 0)) << "back under the mouse, " << steps;

        // Starting inside the wall, the first small steps are refused as well. The element must
        // still get out once the mouse has gone far enough: 45 + 20 = 65.
        element->setTransformMatrix(Matrix4::createTranslation(0, 45, 0));
        mover.takeHold(camera, View);
        for (int i = 1; i <= steps; ++i)
            mover.shift(QPointF(20, 0) * i / steps, false);
        EXPECT_THAT(place(), isNear(0, 65, 0)) << "out of the wall, " << steps;
    }
}

TEST_F(ElementMoverTest, LeavesAnUndoStepOnlyWhenSomethingHasMoved)
{
    using zeb::main::UndoRedoManager;
    UndoRedoManager::clear();
    shift(5, 0);
    EXPECT_TRUE(UndoRedoManager::canUndo()) << "from the first change on";
    mover.end();
    UndoRedoManager::undo();
    EXPECT_THAT(place(), isNear(0, 0, 0));

    // Neither a movement without a step nor one that was refused throughout may leave an undo
    // step. They must not discard the undone step either, which the redo below proves.
    mover.begin(element);
    mover.end();
    {
        const zeb::test::Listener refusal(SCENE_ELEMENT_TRANSFORM_STARTING, [](const zeb::main::Event* event) {
            *static_cast<bool*>(event->getData()) = false;
        });
        mover.begin(element);
        shift(5, 0);
        mover.end();
    }
    EXPECT_FALSE(UndoRedoManager::canUndo());
    UndoRedoManager::redo();
    EXPECT_THAT(place(), isNear(0, 5, 0));
    UndoRedoManager::clear();
}

TEST_F(ElementMoverTest, NoUndoGoesBackBeyondAnotherScale)
{
    using zeb::main::UndoRedoManager;
    UndoRedoManager::clear();
    // The scale changes while the movement is under way, so the state recorded at its beginning no
    // longer fits. The element can still be moved, but no undo step is left.
    _GlobalScene()->forceScaleFactor(3);
    EXPECT_FALSE(mover.isWhole());
    shift(5, 0);
    mover.end();
    EXPECT_FALSE(UndoRedoManager::canUndo());
    // The scene is shared by the whole program, so its scale has to be put back for later tests.
    _GlobalScene()->forceScaleFactor(1);
}

} // namespace
} // namespace zeb::scene
