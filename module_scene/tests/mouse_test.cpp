// The scene follows the hand.

#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/scenepanel.h"

#include <QLineEdit>
#include <QtTest>

namespace zeb::gui {
namespace {

using namespace zeb::scene;
using namespace zeb::scene::fixtures;
using zeb::math::Vector4;

// One view on a cube with edges of 20 that has the focus, so gestures meant for an element have
// something to move.
struct MouseTest : ProgramTest
{
    static constexpr double HalfSize = 10;
    SceneVCGModel* const cube = addBlock(*scene, "cube", 2 * HalfSize, 2 * HalfSize, 2 * HalfSize);
    ScenePanel panel{scene, nullptr};

    MouseTest() { scene->setFocus(cube); }

    // Works out by itself where the view should show a point, as a measure for the gestures:
    // transform of the view, distance from the eye, projection. The result runs from -1 to 1 with
    // y upwards, so it is stretched to the panel and y is turned over; y = 1 gives pixel row 0.
    QPointF getPixel(const Vector4& point) const
    {
        const double aspect = double(panel.width()) / panel.height();
        Vector4 seen = Camera::getProjection(aspect) * (Matrix4::createTranslation(0, 0, SceneDrawer::ZOBJECTCENTER) *
                                                        (panel.getScaledTransformMatrix() * point));
        seen.homogenize();
        return {(1 + seen[0]) / 2 * panel.width(), (1 - seen[1]) / 2 * panel.height()};
    }
    /// Where a point of the cube is seen, in pixels.
    QPointF getPixelOfCube(const Vector4& point) const { return getPixel(cube->getCompleteTransformMatrix() * point); }
    void drag(Qt::MouseButtons buttons, QPoint way, int steps, Qt::KeyboardModifiers modifiers = {})
    {
        fixtures::drag(panel, buttons, way, modifiers, steps);
        // A move with Shift goes on after the mouse button is up and ends only with the key, so
        // each drag is closed here before the next begins.
        QTest::keyRelease(&panel, Qt::Key_Shift);
    }
};

void sendTo(QObject& object, QEvent::Type type)
{
    QEvent event(type);
    QCoreApplication::sendEvent(&object, &event);
}

void expectNear(QPointF way, QPointF expected, double tolerance)
{
    EXPECT_NEAR(way.x(), expected.x(), tolerance);
    EXPECT_NEAR(way.y(), expected.y(), tolerance);
}

TEST_F(MouseTest, WhatIsTakenHoldOfStaysUnderTheMouse)
{
    const QPoint way(20, -12);
    for (const QSize size : {QSize(1229, 357), QSize(1920, 900), QSize(300, 700)})
        for (const double zoom : {0.05, 1.0, 3.0, 4000.0})
            for (const int steps : {1, 20}) {
                SCOPED_TRACE(testing::Message() << size.width() << " pixels, zoom " << zoom << ", steps " << steps);
                panel.resize(size);
                panel.resetTransform();
                panel.setScale(zoom);
                // Divided by the zoom, so that the cube stands at the same place of the view each
                // time: at zoom 0.05 it is moved by 80, which is seen as 4.
                cube->setTransformMatrix(Matrix4::createTranslation(4 / zoom, -3 / zoom, 30 / zoom));

                const Vector4 middle(0, 0, 0, 1), inTheScene(2 / zoom, 1 / zoom, 0, 1);
                QPointF before = getPixel(inTheScene);
                // Without Shift the view itself moves, so a fixed point of the scene has to follow
                // the mouse.
                drag(Qt::MiddleButton, way, steps);
                expectNear(getPixel(inTheScene) - before, way, 1e-6);

                before = getPixelOfCube(middle);
                // With Shift only the cube moves. Its middle must go the same 20 and -12 pixels,
                // in one event or in twenty.
                drag(Qt::MiddleButton, way, steps, Qt::ShiftModifier);
                expectNear(getPixelOfCube(middle) - before, way, 1e-6);
            }
}

TEST_F(MouseTest, TheFrontOfWhatIsTurnedKeepsPace)
{
    const QPoint way(6, -4);
    // The middle of the cube's front side, the part that the hand seems to hold when the cube
    // turns.
    const Vector4 front(0, 0, HalfSize, 1);
    for (const QSize size : {QSize(1229, 357), QSize(1920, 900), QSize(300, 700)})
        for (const double zoom : {0.3, 1.0})
            for (const double place : {0., 7000.})
                for (const auto modifiers : {Qt::NoModifier, Qt::ShiftModifier}) {
                    SCOPED_TRACE(testing::Message() << size.width() << " pixels, zoom " << zoom << ", at " << place);
                    panel.resize(size);
                    panel.setScale(zoom);
                    // Cancels the place of the cube, so it is seen in the middle even 7000 units
                    // from the origin. A turn around the origin instead of the cube would throw it
                    // far out of the view. It also takes back the turn of the round before.
                    panel.setTransformMatrix(Matrix4::createTranslation(-place * zoom, 0, place * zoom));
                    cube->setTransformMatrix(Matrix4::createTranslation(place, 0, -place));
                    const QPointF before = getPixelOfCube(front);
                    drag(Qt::RightButton, way, 1, modifiers);
                    // A looser bound than for moving, since the front runs along an arc and the
                    // mouse along a straight line.
                    expectNear(getPixelOfCube(front) - before, way, 0.3);
                }
}

TEST_F(MouseTest, AWayEndsAlikeHoweverManyEventsItCameIn)
{
    panel.resize(900, 400);
    for (const Qt::MouseButtons buttons :
         {Qt::MouseButtons(Qt::RightButton), Qt::MouseButtons(Qt::MiddleButton), Qt::LeftButton | Qt::RightButton})
        for (const auto modifiers : {Qt::KeyboardModifiers(), Qt::KeyboardModifiers(Qt::ControlModifier),
                                     Qt::KeyboardModifiers(Qt::ShiftModifier)}) {
            SCOPED_TRACE(testing::Message() << "buttons " << buttons << ", modifiers " << modifiers);
            std::vector<double> ends[2];
            for (const int steps : {1, 60}) {
                // View and cube both start afresh, so the two runs differ only in the number of
                // events.
                panel.resetTransform();
                cube->setTransformMatrix(Matrix4::createIdentity());
                drag(buttons, {60, 30}, steps, modifiers);
                // The single event fills ends[0], the sixty fill ends[1].
                std::vector<double>& end = ends[steps > 1];
                // The numbers of the view come first, then those of the cube, so one comparison
                // covers whichever of them the gesture moved.
                end = numbersOf(panel.getScaledTransformMatrix());
                for (const double number : numbersOf(cube->getTransformMatrix()))
                    end.push_back(number);
            }
            EXPECT_THAT(ends[1], areNear(ends[0]));
            // At rest the two leading diagonal entries are 1 and the other three 0, which makes 2.
            // Without this check two runs that did nothing would pass as equal.
            EXPECT_NE(ends[0][0] + ends[0][12] + ends[0][16] + ends[0][28] + ends[0][30], 2) << "nothing has moved";
        }
}

TEST_F(MouseTest, InAndOutCancel)
{
    const auto getDepth = [this] { return cube->getCenter()[2]; };
    panel.resize(900, 400);
    turnWheel(panel, 120);
    EXPECT_DOUBLE_EQ(panel.getScale(), 1.072);
    turnWheel(panel, 500 * 120);
    // Far more notches than anyone turns; the scale must not sink to 0, from where no factor could
    // bring it back.
    turnWheel(panel, -1000 * 120);
    EXPECT_GT(panel.getScale(), 0);
    panel.resetTransform();
    // The notches add up to 0, so the factors have to cancel to a scale of 1.
    for (const int notches : {1, 3, 100, -104})
        turnWheel(panel, notches * 120);
    EXPECT_NEAR(panel.getScale(), 1, 1e-12);

    // About 0.414 units, which makes ten pixels about 4.14.
    const double pixel = 400 * std::tan(M_PI / 8) / 400;
    turnWheel(panel, 120, Qt::ShiftModifier);
    EXPECT_NEAR(getDepth(), -10 * pixel, 0.2 * pixel) << "as far as ten pixels go to the side";
    // Ten pixels upwards with both buttons undo one notch, so wheel and drag go by the same
    // measure.
    drag(Qt::LeftButton | Qt::RightButton, {0, -10}, 1, Qt::ShiftModifier);
    EXPECT_NEAR(getDepth(), 0, 1e-9);
    turnWheel(panel, -200 * 120, Qt::ShiftModifier);
    EXPECT_LT(getDepth(), 200) << "it never passes the eye";
    turnWheel(panel, 200 * 120, Qt::ShiftModifier);
    // The full way back leads to the start, so no notch may be swallowed while the cube comes
    // close to the eye.
    EXPECT_NEAR(getDepth(), 0, 1e-6);
}

/// What the user does while Shift stays down after a drag.
TEST_F(MouseTest, AMoveEndsWithWhateverTakesTheHandFromTheView)
{
    QLineEdit other;
    ScenePanel secondView{scene, nullptr};
    // Each case is one way to turn from the view while a move is still open; they run later, one
    // by one, in the loop.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"lets go elsewhere", [&] { QTest::keyRelease(&other, Qt::Key_Shift); }},
        {"another key", [&] { QTest::keyPress(&other, Qt::Key_S, Qt::ShiftModifier | Qt::ControlModifier); }},
        {"another widget", [&] { QTest::mousePress(&other, Qt::LeftButton, Qt::ShiftModifier); }},
        {"a second view", [&] { turnWheel(secondView, 120); }},
        {"another window", [&] { sendTo(panel, QEvent::WindowDeactivate); }},
        {"a question", [&] { sendTo(panel, QEvent::WindowBlocked); }},
        {"another tab", [&] { sendTo(panel, QEvent::Hide); }}};
    for (const auto& [name, turnAway] : cases) {
        SCOPED_TRACE(name);
        EventRecorder ends{events::SCENE_ELEMENT_TRANSFORM_FINISHED};
        fixtures::drag(panel, Qt::MiddleButton, {10, 0}, Qt::ShiftModifier);
        // A further modifier key alone does not end the move.
        QTest::keyPress(&other, Qt::Key_Control, Qt::ShiftModifier);
        EXPECT_THAT(ends.take(), testing::IsEmpty());
        // The view must not grab the keyboard to learn that Shift was released elsewhere.
        EXPECT_FALSE(QWidget::keyboardGrabber());
        turnAway();
        EXPECT_THAT(ends.take(), testing::SizeIs(1));
        // The late release must not report the end a second time; it also leaves the keys in order
        // for the next case.
        QTest::keyRelease(&panel, Qt::Key_Shift);
        EXPECT_THAT(ends.take(), testing::IsEmpty());
    }
}

TEST_F(MouseTest, AMoveThatEndsUnderALockWaitsForItsEnd)
{
    EventRecorder ends{events::SCENE_ELEMENT_TRANSFORM_FINISHED};
    fixtures::drag(panel, Qt::MiddleButton, {10, 0}, Qt::ShiftModifier);
    // Taken while the move is still open, so its end falls into the time of the lock.
    scene->transformLock();
    QTest::keyRelease(&panel, Qt::Key_Shift);
    // Gives an end that was merely queued the chance to show itself; none may come while the lock
    // holds.
    QCoreApplication::processEvents();
    EXPECT_THAT(ends.take(), testing::IsEmpty());
    scene->transformUnlock();
    // The end that was held back is delivered once the lock is gone and events are handled, and
    // exactly once.
    QCoreApplication::processEvents();
    EXPECT_THAT(ends.take(), testing::SizeIs(1));
}

} // namespace
} // namespace zeb::gui
