/*
 * Drives a real OpenGL view with mouse, wheel, keys and commands and compares the camera, the
 * pixels, the scene and the fired events with what is expected. ViewTest gives its tests a shown
 * panel and a scene with one triangle; grabbing the framebuffer draws a frame, which the pixel
 * checks and the probes rely on. The tests of the viewer and of the shared context set up their
 * own windows instead. Settings, viewer and log listener outlive a test, so whoever changes them
 * has to put them back.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/window/commandinput.h"
#include "mesh/operations.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tests/program.h"
#include "module_scene/view/viewer.h"

#include <QOpenGLContext>
#include <QtTest>

#include <future>
#include <thread>

namespace zeb::gui {
namespace {

using namespace zeb::scene;
using namespace zeb::scene::fixtures;
using namespace zeb::events;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::main::Overseer;
using Entry = EventRecorder::Entry;

const QColor Background(76, 76, 76);
/// What a pixel covers in the middle of the view.
const double Pixel = 2 * std::tan(M_PI / 8);

/// A view of 200 × 200 pixels on a scene with one green triangle, which reaches from the middle to the upper right.
struct ViewTest : ProgramTest
{
    ElementHandle triangle = new SceneVCGModel(makeTriangle(60, 80), "triangle");
    ScenePanel panel{scene, nullptr};

    void SetUp() override
    {
        // Stored settings, such as the mouse speed, would change the distances the tests
        // calculate.
        Overseer::getQSettings()->clear();
        auto& model = static_cast<SceneVCGModel&>(*triangle);
        model.setModelColor(Qt::green);
        zeb::mesh::updateNormals(model.getMeshModel()->m_Mesh, zeb::mesh::Normals::All);
        scene->addElement(triangle.get());
        panel.resize(200, 200);
        panel.show();
        // A fatal failure here skips the test body, which could read no pixels without an exposed
        // window.
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&panel));
    }

    QColor colorAt(int x, int y) { return panel.grabFramebuffer().pixelColor(x, y); }
    bool showsTriangleAt(int x, int y)
    {
        // The background has 76 in each channel, so green above 100 and red below 20 rule it out.
        const QColor color = colorAt(x, y);
        return color.green() > 100 && color.red() < 20;
    }

    SceneElement* add(SceneElement* element)
    {
        scene->addElement(element);
        return element;
    }
    void drag(Qt::MouseButtons buttons, QPoint way, Qt::KeyboardModifiers modifiers = {})
    {
        fixtures::drag(panel, buttons, way, modifiers);
    }
    void turnWheel(int angle, Qt::KeyboardModifiers modifiers = {}) { fixtures::turnWheel(panel, angle, modifiers); }
    // The translation is in the fourth column of the matrix. The scale is kept apart from it and
    // comes last.
    std::vector<double> cameraPlace() const
    {
        const auto& matrix = panel.getTransformMatrix();
        return {matrix(0, 3), matrix(1, 3), matrix(2, 3), panel.getScale()};
    }
};

TEST_F(ViewTest, TheMouseMovesTheCamera)
{
    // The left button alone leaves the camera as it is.
    drag(Qt::LeftButton, {10, 10});
    EXPECT_THAT(cameraPlace(), ElementsAre(0, 0, 0, 1));
    drag(Qt::MiddleButton, {10, 20});
    // A pixel is about 0.828 units, so 10 pixels to the right are 8.28. Pixels count downwards and
    // the y axis upwards, hence the minus for 20 pixels down.
    EXPECT_THAT(cameraPlace(), areNear({10 * Pixel, -20 * Pixel, 0, 1}));
    drag(Qt::LeftButton | Qt::RightButton, {0, -100});
    // Each pixel upwards multiplies the scale by 1.005, which makes about 1.647 for 100 pixels.
    EXPECT_NEAR(panel.getScale(), std::pow(1.005, 100), 1e-9);

    panel.resetTransform();
    EXPECT_TRUE(showsTriangleAt(110, 80));
    // Together the two drags turn the picture by about half a turn around its middle (100, 100),
    // so what was at (110, 80) is then at (90, 120).
    drag(Qt::RightButton, {140, 0}, Qt::ControlModifier);
    drag(Qt::RightButton, {150, 0}, Qt::ControlModifier);
    EXPECT_FALSE(showsTriangleAt(110, 80));
    EXPECT_TRUE(showsTriangleAt(90, 120));

    Overseer::getQSettings()->setValue("settings/midspeed", 50);
    // The panel takes over the new speed on this event. With 50, a drag of 10 pixels counts as 5.
    zeb::main::EventManager::fireEvent(zeb::main::Event(SETTINGS_CHANGED, nullptr, nullptr));
    panel.resetTransform();
    drag(Qt::MiddleButton, {10, 0});
    EXPECT_THAT(cameraPlace(), areNear({5 * Pixel, 0, 0, 1}));
    Overseer::getQSettings()->clear();
}

// A rotation with NAN, a default matrix and a scale of 0 must be turned down one by one. Any of
// them taken over would make the triangle vanish from its place.
TEST_F(ViewTest, KeepsItsCameraWhenGivenOneThatIsOfNoUse)
{
    panel.setRotation({NAN, 0, 0, 1});
    panel.setTransformMatrix({});
    panel.setScale(0);
    EXPECT_TRUE(showsTriangleAt(110, 80));
}

TEST_F(ViewTest, IsDrawnAgainWhenTheTransformLockEnds)
{
    scene->transformLock();
    // Frames that are still due are drawn before the spy exists, so the frame it waits for comes
    // from the unlocking.
    QCoreApplication::processEvents();
    panel.repaint();
    QSignalSpy frames(&panel, &QOpenGLWidget::frameSwapped);
    scene->transformUnlock();
    EXPECT_TRUE(frames.wait(60000));
}

// A gesture begins with the first move under shift and ends when the key is released. Drag and
// wheel within it share one start event, one finish event and one undo step.
TEST_F(ViewTest, WithShiftTheMouseMovesTheFocusedElement)
{
    const auto place = [this] {
        const auto center = triangle->getCenter();
        return std::vector<double>{center[0], center[1], center[2]};
    };
    EventRecorder events{SCENE_ELEMENT_TRANSFORM_START, SCENE_ELEMENT_TRANSFORM_FINISHED};
    scene->setFocus(triangle.get());

    drag(Qt::MiddleButton, {10, 0}, Qt::ShiftModifier);
    turnWheel(120, Qt::ShiftModifier);
    const std::vector<double> there = place();
    EXPECT_GT(there[0], 0);
    EXPECT_LT(there[2], 0);
    // While the transform lock is held, neither the drag nor the release of the key has an effect:
    // the place stays and no finish event comes. The gesture is still open afterwards, so the next
    // release ends it.
    scene->transformLock();
    drag(Qt::MiddleButton, {10, 0}, Qt::ShiftModifier);
    QTest::keyRelease(&panel, Qt::Key_Shift);
    scene->transformUnlock();
    EXPECT_EQ(place(), there);
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_ELEMENT_TRANSFORM_START, triangle.get(), triangle.get())));

    QTest::keyRelease(&panel, Qt::Key_Shift);
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_ELEMENT_TRANSFORM_FINISHED, triangle.get(), triangle.get())));
    // The moves under shift went to the element alone. Once the key is up, the same drag moves the
    // camera again.
    EXPECT_THAT(cameraPlace(), ElementsAre(0, 0, 0, 1));
    drag(Qt::MiddleButton, {10, 0});
    EXPECT_THAT(cameraPlace(), areNear({10 * Pixel, 0, 0, 1}));
    EXPECT_THAT(events.take(), IsEmpty());

    // The whole gesture is one step back.
    run("undo");
    EXPECT_THAT(place(), ElementsAre(0, 0, 0));
}

// The mode is set by a command before each click. Mode 1 focuses the element, 2 toggles the face,
// 3 sets a point on the surface and 4 one at the element's centre.
TEST_F(ViewTest, AClickSelectsWhatItMeets)
{
    const auto click = [this](int mode, QPoint position) {
        run(QString("setselectionmode(%1)").arg(mode));
        QTest::mouseClick(&panel, Qt::LeftButton, {}, position);
    };
    const auto& model = static_cast<SceneVCGModel&>(*triangle);
    const QPoint inside(110, 80), beside(65, 55);
    // Comma, parentheses and percent sign have a meaning in command texts and format strings, so
    // the name would break a click that pastes it in unprotected.
    triangle->setName("odd, (name) %2");

    click(0, inside);
    click(1, beside);
    drag(Qt::LeftButton, inside - QPoint(50, 150));
    // Nothing has been selected so far: mode 0 selects nothing, the second click misses the
    // triangle, and a press that moves before its release is no click.
    EXPECT_FALSE(triangle->isFocused());
    click(1, inside);
    EXPECT_TRUE(triangle->isFocused());
    click(2, inside);
    EXPECT_TRUE(model.isFaceSelected());
    click(2, inside);
    EXPECT_FALSE(model.isFaceSelected());

    // With a camera that has not drawn a frame yet. A pixel is 0.828 units, and half of that now.
    panel.setScale(2);
    click(3, inside);
    click(4, inside);
    ASSERT_EQ(scene->getSelectedPoints().size(), 2u);
    // The click is 10 pixels to the right of the middle and 20 above it. At 0.414 units per pixel
    // that makes 4.142 and 8.284.
    EXPECT_NEAR(scene->getSelectedPoints().front()->getPoint()[0], 4.142, 1e-3);
    EXPECT_NEAR(scene->getSelectedPoints().front()->getPoint()[1], 8.284, 1e-3);
    EXPECT_EQ(scene->getSelectedPoints().back()->getPoint().length(), 0);
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

// A thread hides the triangle and keeps the scene locked until the view has been looked at. If
// painting or clicking waited for the lock, the test would hang, as isSeen is set only after both.
TEST_F(ViewTest, ALockedSceneKeepsItsLastPicture)
{
    EXPECT_TRUE(showsTriangleAt(110, 80));
    run("setselectionmode(1)");
    std::promise<void> isLocked, isSeen;
    std::thread command([&] {
        const std::lock_guard<Scene> lock(*scene);
        triangle->setVisible(false);
        // Told after the triangle is hidden, so the green pixel below must come from an earlier
        // frame.
        isLocked.set_value();
        isSeen.get_future().wait();
    });
    isLocked.get_future().wait();
    EXPECT_TRUE(showsTriangleAt(110, 80));
    QTest::mouseClick(&panel, Qt::LeftButton, {}, {110, 80}); // does not wait either
    isSeen.set_value();
    command.join();
    EXPECT_EQ(colorAt(110, 80), Background);
}

/// Calls a function when it is drawn.
class Probe : public PlainElement
{
public:
    explicit Probe(const std::function<void()>& function, bool isModifier = false)
        : m_Function(function)
    {
        // A member of the base class, so it can't stand in the initialiser list.
        m_Modifier = isModifier;
    }
    void drawGL() override { m_Function(); }

private:
    std::function<void()> m_Function;
};

// Opaque elements keep their order, which gives b and d. An opacity of 0.999 already counts as
// transparent. Of those elements c lies furthest back, though its parent b is the highest, and a
// and e share the height 10 and keep the order in which they were added.
TEST_F(ViewTest, DrawsTransparentElementsLastAndFromBackToFront)
{
    std::string order;
    const auto addProbe = [&](char name, double opacity, double height) {
        SceneElement* const probe = add(new Probe([&order, name] { order += name; }));
        probe->setOpacity(opacity);
        probe->translate(0, 0, height);
        return probe;
    };
    addProbe('a', 0.999, 10);
    SceneElement* const group = addProbe('b', 1, 50);
    group->addChild(addProbe('c', 0.5, -20), true);
    addProbe('d', 1, 0);
    addProbe('e', 0.5, 10);
    // Frames drawn while the probes were added would have left letters.
    order.clear();
    panel.grabFramebuffer();
    EXPECT_EQ(order, "bdcae");
}

// Each modifier hangs below the one before and switches the same clip plane on. The probe below
// the last one must see it on, the one outside must see it off, which gives "10".
TEST_F(ViewTest, StateOfModifiersReachesOnlyWhatIsBelowThem)
{
    // More levels than OpenGL has for its own stack of attributes.
    constexpr int Levels = 20;
    SceneElement* parent = scene->getRootNode().get();
    for (int i = 0; i < Levels; ++i) {
        SceneElement* const modifier = add(new Probe([] { glEnable(GL_CLIP_PLANE3); }, true));
        parent->addChild(modifier, true);
        parent = modifier;
    }
    std::string seen;
    const auto look = [&seen] {
        seen += glIsEnabled(GL_CLIP_PLANE3) ? '1' : '0';
        // An overflow of a stack in OpenGL shows up as an error here, not as a wrong state.
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    };
    parent->addChild(add(new Probe(look)), true);
    add(new Probe(look));
    seen.clear();
    panel.grabFramebuffer();
    EXPECT_EQ(seen, "10");
}

// The probe leaves a pushed matrix behind and throws, so the view has to restore the stack itself
// and go on with the other elements. OpenGL guarantees 32 levels for the modelview stack, so one
// forgotten matrix per frame may overflow it within 40 frames.
TEST_F(ViewTest, BearsWhatElementsDoWhileTheyAreDrawn)
{
    bool keepsContext = false;
    SceneElement* const troublesome = add(new Probe([&] {
        const QOpenGLContext* const context = QOpenGLContext::currentContext();
        _GlobalContext()->glDeleteLists(_GlobalContext()->glGenLists(3));
        // Work on the shared context must give back the context that was current, or the rest of
        // the frame would be drawn elsewhere.
        keepsContext = context == QOpenGLContext::currentContext();
        glPushMatrix();
        throw zeb::Exception("not drawn");
    }));
    for (int i = 0; i < 40; ++i)
        panel.grabFramebuffer();
    EXPECT_TRUE(keepsContext);
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    scene->removeElement(troublesome);
    EXPECT_TRUE(showsTriangleAt(110, 80));
}

TEST(Viewer, KeepsTrackOfItsWindows)
{
    Viewer& viewer = *Viewer::getInstance();
    EventRecorder events{SCENEPANEL_CHANGED};
    SceneWindow* first = nullptr;
    SceneWindow* second = nullptr;
    std::atomic<bool> isDone{false};
    std::thread command([&] {
        first = viewer.createSceneWindow();
        second = viewer.createSceneWindow();
        isDone = true;
    });
    // The windows are asked for on another thread but made on this one, so it has to process
    // events before it may join.
    EXPECT_TRUE(QTest::qWaitFor([&] { return isDone.load(); }, 60000));
    command.join();
    const auto changedTo = [](const ScenePanel* panel) { return Entry(SCENEPANEL_CHANGED, panel, nullptr); };
    EXPECT_EQ(viewer.getNumberOfSceneWindows(), 2u);
    EXPECT_EQ(viewer.getActivePanel(), second->getPanel());
    EXPECT_EQ(second->getPanel()->getScene(), _GlobalScene());
    EXPECT_EQ(events.take().back(), changedTo(second->getPanel()));

    viewer.setActivePanel(first->getPanel());
    viewer.setActivePanel(first->getPanel());
    // Activating the panel that is already active fires nothing, so two calls give one event.
    EXPECT_THAT(events.take(), ElementsAre(changedTo(first->getPanel())));
    viewer.cleanUpWindows();
    EXPECT_EQ(viewer.getNumberOfSceneWindows(), 0u) << "or a model that is loaded next gets no window";
    const QPointer<SceneWindow> windows[] = {first, second};
    // The windows are no longer counted at once, but they are deleted later by the event loop,
    // which turns the pointers null.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !windows[0] && !windows[1]; }, 60000));
    EXPECT_EQ(events.take().back(), changedTo(nullptr));
}

// The document lies in front when the view is closed, so the next window in the workspace is no
// view. The viewer has to find the remaining panel by itself.
TEST(Viewer, AnotherViewIsActiveOnceTheActiveOneIsClosedBehindADocument)
{
    Viewer& viewer = *Viewer::getInstance();
    SceneWindow* const left = viewer.createSceneWindow();
    const QPointer<SceneWindow> closed = viewer.createSceneWindow();
    QMdiSubWindow* const document = Overseer::getWorkspaceWindow("Document", new QWidget);
    document->show();
    ASSERT_EQ(viewer.getActivePanel(), closed->getPanel());
    closed->close();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !closed; }));
    EXPECT_EQ(viewer.getActivePanel(), left->getPanel());
    document->close();
    viewer.cleanUpWindows();
}

TEST(Viewer, ANewWindowTakesNoKeyFromWhatIsTyped)
{
    Overseer::getMainWindow()->show();
    Overseer::getMainWindow()->activateWindow();
    auto* const input = Overseer::getMainWindow()->findChild<zeb::main::CommandInput*>();
    input->setFocus();
    // A widget gets the focus only in an active window, so the test can't go on before that.
    ASSERT_TRUE(QTest::qWaitFor([&] { return input->hasFocus(); }));
    Viewer::getInstance()->createSceneWindow();
    QCoreApplication::processEvents();
    EXPECT_TRUE(input->hasFocus());
    Viewer::getInstance()->cleanUpWindows();
}

// A block of lists is known by the number glGenLists returned. Deleting by another number, or a
// second time, logs an error, while NoLists is accepted silently.
TEST(SharedContext, KnowsItsListsByTheFirstOne)
{
    ScenePanel panel;
    panel.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&panel));
    SharedContext& context = *_GlobalContext();
    int errors = 0;
    zeb::log::Logger::setListener([&](int, const char*, const QString&) { ++errors; });

    const unsigned int first = context.glGenLists(3);
    context.glDeleteLists(first + 1);
    EXPECT_EQ(errors, 1);
    context.glDeleteLists(first);
    context.glDeleteLists(SharedContext::NoLists);
    EXPECT_EQ(errors, 1);
    context.glDeleteLists(first);
    EXPECT_EQ(errors, 2);
    // The listener refers to the local counter, so it has to go before the test ends.
    zeb::log::Logger::setListener({});
}

} // namespace
} // namespace zeb::gui
