/*
 * Runs the commands that align and fit the view and compares the resulting camera with calculated
 * numbers. The commands find their target through the viewer, so the fixture makes its own panel
 * the active one. That panel isn't shown: mouse, wheel and key events are sent to it directly. The
 * last test records commands and mouse gestures as a macro and replays them on a fresh scene with
 * models of the same names.
 */
#include "kernel/main/running/macrorecorder.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tests/program.h"
#include "module_scene/view/viewer.h"

#include <QtTest>

#include <future>

namespace zeb::scene {
namespace {

using namespace fixtures;
using zeb::gui::ScenePanel;
using zeb::gui::Viewer;
using zeb::main::ModuleManager;
using zeb::main::Overseer;

/// The active view is twice as wide as high. The largest model has the size 100, so nothing is scaled.
struct ViewCommandsTest : ProgramTest
{
    SceneVCGModel* const tall = addBlock(*scene, "tall", 10, 20, 30);
    // Its diagonal is the root of 96² + 28², which is 100.
    SceneVCGModel* const wide = addBlock(*scene, "wide", 96, 28, 0);
    // Held by a pointer so that a test can end the view early.
    std::unique_ptr<ScenePanel> panel = std::make_unique<ScenePanel>(scene, nullptr);

    ViewCommandsTest()
    {
        panel->resize(800, 400);
        Viewer::getInstance()->setActivePanel(panel.get());
    }

    /// What the view has in its middle, when it looks along z.
    std::vector<double> getMiddle() const
    {
        const Matrix4& camera = panel->getTransformMatrix();
        const double scale = panel->getScale();
        // The calculation below holds only without a rotation, so that is checked first.
        EXPECT_THAT(numbersOf(camera),
                    areNear(numbersOf(Matrix4::createTranslation(camera(0, 3), camera(1, 3), camera(2, 3)))));
        // The translation is the negative middle times the scale: at scale 2, a translation of
        // (-20, 12, 0) means the middle (10, -6, 0).
        return {-camera(0, 3) / scale, -camera(1, 3) / scale, -camera(2, 3) / scale};
    }
    void turnWheel(Qt::KeyboardModifiers modifiers) const
    {
        // 120 is one notch of a common mouse wheel.
        QWheelEvent turn({50, 50}, {50, 50}, {}, {0, 120}, Qt::NoButton, modifiers, Qt::NoScrollPhase, false);
        QApplication::sendEvent(panel.get(), &turn);
    }
    void dragWithRightButton(Qt::KeyboardModifiers modifiers) const
    {
        // Moves by 30 pixels to the right and 20 down. No release of the button follows; the tests
        // end the gesture with releaseShift.
        QMouseEvent press(QEvent::MouseButtonPress, QPoint(50, 50), Qt::RightButton, Qt::RightButton, modifiers);
        QMouseEvent move(QEvent::MouseMove, QPoint(80, 70), Qt::NoButton, Qt::RightButton, modifiers);
        QApplication::sendEvent(panel.get(), &press);
        QApplication::sendEvent(panel.get(), &move);
    }
    void releaseShift() const
    {
        QKeyEvent release(QEvent::KeyRelease, Qt::Key_Shift, Qt::NoModifier);
        QApplication::sendEvent(panel.get(), &release);
    }
};

// The cases run one after the other without a reset, so each also shows that the former rotation
// is replaced and not added to. The numbers go column by column, with the translation (4.5, 6, 0)
// in the last one. After alignxz, the z axis of the scene points up in the view.
TEST_F(ViewCommandsTest, AligningReplacesOnlyTheRotation)
{
    panel->setScale(1.5);
    panel->setTransformMatrix(Matrix4::createTranslation(4.5, 6, 0));
    const std::pair<const char*, std::vector<double>> cases[] = {
        {"alignxz", {1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, 4.5, 6, 0, 1}},
        {"alignyz", {0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 4.5, 6, 0, 1}},
        {"alignxy", {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 4.5, 6, 0, 1}}};
    for (const auto& [command, camera] : cases) {
        run(command);
        EXPECT_THAT(numbersOf(panel->getTransformMatrix()), areNear(camera)) << command;
        EXPECT_EQ(panel->getScale(), 1.5);
    }
}

TEST_F(ViewCommandsTest, TheViewIsTouchedOnTheApplicationThreadOnly)
{
    const Matrix4 before = panel->getTransformMatrix();
    const std::future<void> other = std::async(std::launch::async, [] { run("alignxz"); });
    const auto hasEnded = [&] { return other.wait_for(std::chrono::milliseconds(20)) == std::future_status::ready; };
    // Nobody serves the queue of the application thread yet, so the command must still be waiting
    // and the camera untouched.
    EXPECT_FALSE(hasEnded());
    EXPECT_EQ(panel->getTransformMatrix(), before);
    while (!hasEnded())
        zeb::main::WorkerQueue::serve(10);
    EXPECT_NE(panel->getTransformMatrix(), before);
}

TEST_F(ViewCommandsTest, WithoutAViewTheyAreDisabledAndDoNothing)
{
    const char* const commands[] = {"alignxy", "alignxz", "alignyz", "fittoview"};
    for (const char* command : commands)
        EXPECT_FALSE(ModuleManager::getCommand(command)->isCommandDisabled()) << command;
    // Between the end of the panel and the event below, the commands may still count as enabled,
    // so running them has to be harmless by itself.
    panel.reset();
    for (const char* command : commands)
        run(command);
    EXPECT_THAT(takeWarnings(), testing::IsEmpty());
    zeb::main::EventManager::fireEvent(zeb::main::Event(zeb::events::SCENEPANEL_CHANGED, nullptr, nullptr));
    for (const char* command : commands)
        EXPECT_TRUE(ModuleManager::getCommand(command)->isCommandDisabled()) << command;
}

// The view was turned by alignxz before, and getMiddle expects no rotation, so fitting also has to
// look along z again.
TEST_F(ViewCommandsTest, FittingShowsTheSelectionOrElseEverything)
{
    run("alignxz");
    scene->setFocus(tall);
    run("fittoview");
    EXPECT_THAT(getMiddle(), areNear({0, 0, 0}));
    // At half an opening angle of 22.5°, half the height, 10, needs a distance of 10 / tan(22.5°)
    // = 24.142. The front side is 15 nearer, which makes 39.142, and the camera stands 200 away.
    EXPECT_NEAR(panel->getScale(), 200 / 39.14213562373095, 1e-9);

    wide->translate(10, -6, 2000);
    scene->setFocus(wide);
    run("fittoview");
    EXPECT_THAT(getMiddle(), areNear({10, -6, 2000}));

    // The mean of the centres, not the centre of all.
    scene->setFocus(scene->getRootNode().get());
    run("fittoview");
    // Here the centres are (0, 0, 0) and (10, -6, 2000).
    EXPECT_THAT(getMiddle(), areNear({5, -3, 1000}));

    scene->cleanScene();
    run("alignxz");
    const Matrix4 before = panel->getTransformMatrix();
    run("fittoview");
    // With no model left there is nothing to fit, so the camera stays.
    EXPECT_EQ(panel->getTransformMatrix(), before);
}

TEST_F(ViewCommandsTest, AMacroOfCommandsAndMouseMovesReplaysToTheSameScene)
{
    const auto runRecorded = [](const char* text) { Overseer::executeCommand(text, zeb::main::Command::Inline, true); };
    zeb::main::MacroRecorder* const recorder = Overseer::getCommandProcessor()->getMacroRecorder();
    recorder->start();
    runRecorded("measure(3)");
    runRecorded("translate(wide,30,0,-9,0)");
    runRecorded("rotate(tall,1,2,3,40,1,0)");
    runRecorded("selectsceneelements([tall])");
    dragWithRightButton(Qt::ShiftModifier);
    releaseShift();
    // Alt moves the origin of the element without the element itself.
    turnWheel(Qt::ShiftModifier | Qt::AltModifier); // the pivot alone
    releaseShift();
    runRecorded("selectsceneelements([tall,wide])");
    dragWithRightButton(Qt::ShiftModifier);
    turnWheel(Qt::ShiftModifier);
    releaseShift();
    const QStringList macro = recorder->getLines();
    recorder->stop();
    // Otherwise comparing the origins at the end would prove nothing.
    ASSERT_NE(tall->getOrigin(), Matrix4::createIdentity());
    // Copied by value, because the elements leave the scene next.
    const Matrix4 expected[] = {tall->getTransformMatrix(), tall->getOrigin(), wide->getTransformMatrix()};

    scene->cleanScene();
    // Undoes measure(3), so the macro has to set it again.
    scene->setMeasuring(1);
    // The recorded lines address the models by name, so the new ones need the same names and
    // sizes.
    const SceneElement* const newTall = addBlock(*scene, "tall", 10, 20, 30);
    const SceneElement* const newWide = addBlock(*scene, "wide", 96, 28, 0);
    for (const QString& line : macro)
        run(line);
    SCOPED_TRACE(macro.join('\n').toStdString());
    EXPECT_THAT(numbersOf(newTall->getTransformMatrix()), areNear(numbersOf(expected[0])));
    EXPECT_THAT(numbersOf(newTall->getOrigin()), areNear(numbersOf(expected[1])));
    EXPECT_THAT(numbersOf(newWide->getTransformMatrix()), areNear(numbersOf(expected[2])));
}

} // namespace
} // namespace zeb::scene
