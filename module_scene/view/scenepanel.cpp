#include "module_scene/view/scenepanel.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_scene/commands/move/transform.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/scenesettings.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/picking.h"
#include "module_scene/view/viewer.h"

#include <QElapsedTimer>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMouseEvent>

#include <array>
#include <cmath>
#include <utility>

using zeb::log::Logger;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::main::Overseer;
using zeb::scene::Camera;
using zeb::scene::ElementMover;
using zeb::scene::Grip;
using zeb::scene::Scene;
using zeb::scene::SceneDrawer;
using zeb::scene::SceneElement;
using zeb::util::ZPointer;

namespace zeb::gui {

namespace {

/// From which time for a frame on, in milliseconds, moving pictures no longer look smooth.
constexpr int SlowFrame = 40;
/// Drawing takes processor time from a calculation, so it then rests for so many times a frame's duration.
constexpr qint64 RestFactor = 9;
constexpr qint64 LongestRest = 5000;
constexpr int RetryInterval = 50;

/// By how much a notch of the wheel, or a pixel with both buttons, brings the scene nearer.
constexpr double ZoomOfNotch = 1.072;
constexpr double ZoomOfPixel = 1.005;
/// How many pixels with both buttons push an element as far as a notch does.
constexpr double PixelsOfNotch = 10;

/// Smooth edges, and a stencil for the caps of cut models.
QSurfaceFormat viewFormat()
{
    QSurfaceFormat format = QSurfaceFormat::defaultFormat();
    format.setSamples(4);
    format.setDepthBufferSize(24);
    format.setStencilBufferSize(8);
    return format;
}

/// Events of a scene after which it looks different although none of its elements has changed.
std::array<unsigned long, 4> redrawEvents()
{
    return {events::SCENE_REDRAW, events::SCENE_MEASURING_CHANGED, events::SCENE_TRANSFORM_LOCKED,
            events::SCENE_TRANSFORM_UNLOCKED};
}

/// What was blended is not meant to let through the widgets below.
void makeOpaque()
{
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

/// Whether a resize sends the view behind another tab, where its size means nothing: hidden, and no longer maximized.
bool goesBehindTab(const QWidget& view)
{
    const auto* const window = qobject_cast<QMdiSubWindow*>(view.parentWidget());
    return window && window->mdiArea() && window->mdiArea()->viewMode() == QMdiArea::TabbedView &&
           !window->isMaximized() && !view.isVisible();
}

/// An exception that leaves an event handler would end the program.
template <class Work>
void logFailureOf(const Work& work, zeb::log::Place place = zeb::log::Place())
{
    try {
        work();
    } catch (const zeb::Exception&) {
        // It has logged itself.
    } catch (const std::exception& exception) {
        zeb::log::logError(exception.what(), place);
    }
}

} // namespace

class ScenePanel::SceneObserver : public zeb::util::ZObserver
{
public:
    explicit SceneObserver(ScenePanel& panel)
        : m_Panel(panel)
    {
    }

    void update(void*, void* scene) override
    {
        if (static_cast<Scene*>(scene)->getChangeCause() & Scene::CHANGED_STRUCTURE)
            m_Panel.m_ReinitializeElements = true;
        m_Panel.requestUpdate();
    }

private:
    ScenePanel& m_Panel;
};

ScenePanel::ScenePanel(QWidget* parent)
    : LockableGLWidget(Viewer::getInstance()->getGLContext(), parent)
    , mp_Observer(new SceneObserver(*this))
    , m_Gesture(*this, [this](GestureWatch::End end) { gestureEnded(end); })
{
    setFormat(viewFormat());
    // The last picture stays while a command keeps the scene locked.
    setUpdateBehavior(QOpenGLWidget::PartialUpdate);
    setFocusPolicy(Qt::ClickFocus);
    for (QTimer* timer : {&m_Settling, &m_Retry}) {
        timer->setSingleShot(true);
        connect(timer, &QTimer::timeout, this, QOverload<>::of(&QWidget::update));
    }

    settingsUpdate();
    zeb::main::listen(this, events::SETTINGS_CHANGED, &ScenePanel::settingsUpdate);
    zeb::main::listen(this, events::SCENE_STRUCTURE_UNLOCKED, &ScenePanel::structureUnlocked);
    zeb::main::listen(this, events::SCENE_TRANSFORM_UNLOCKED, &ScenePanel::transformUnlocked);
    zeb::main::listen(this, events::SCENE_ELEMENT_FOCUSED, &ScenePanel::elementFocused);
}

ScenePanel::ScenePanel(const ZPointer<Scene>& scene, QWidget* parent)
    : ScenePanel(parent)
{
    setScene(scene);
}

ScenePanel::~ScenePanel()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    setScene({});
}

void ScenePanel::setScene(const ZPointer<Scene>& scene)
{
    if (m_Scene) {
        m_Scene->detachObserver(mp_Observer.get());
        for (const unsigned long id : redrawEvents())
            EventManager::unregisterEventFunction(id, this, m_Scene.get());
    }
    endMoving();
    setFocusElement({});
    m_HasPicture = false;
    mp_Drawer.reset();
    m_Scene = scene;
    if (!m_Scene)
        return;

    mp_Drawer = std::make_unique<SceneDrawer>(m_Scene);
    m_Scene->attachObserver(mp_Observer.get());
    m_ReinitializeElements = true;
    setFocusElement(m_Scene->getFocusedNode());
    for (const unsigned long id : redrawEvents())
        zeb::main::listen(this, id, &ScenePanel::sceneRedraw, m_Scene.get());
}

void ScenePanel::settingsUpdate(const Event*)
{
    QMetaObject::invokeMethod(this, [this] {
        const auto& [wheel, leftAndRight, right, middle] = zeb::scene::settings::MouseSpeeds;
        m_Speeds = {wheel.read() / 100.0, leftAndRight.read() / 100.0, right.read() / 100.0, middle.read() / 100.0};
        update();
    });
}

void ScenePanel::elementFocused(const Event* event)
{
    setFocusElement(static_cast<SceneElement*>(event->getData()));
}

void ScenePanel::sceneRedraw(const Event*)
{
    requestUpdate();
}

/// A frame that was put off comes soon, but not at once: a calculation may have to add its result to the scene first.
void ScenePanel::structureUnlocked(const Event*)
{
    const auto endRest = [this] {
        if (m_Retry.remainingTime() > RetryInterval)
            m_Retry.start(RetryInterval);
    };
    QMetaObject::invokeMethod(this, endRest, Qt::QueuedConnection);
    requestUpdate();
}

void ScenePanel::transformUnlocked(const Event*)
{
    const auto goOn = [this] {
        if (m_HasLetGo)
            letGo();
    };
    QMetaObject::invokeMethod(this, goOn, Qt::QueuedConnection);
}

void ScenePanel::setFocusElement(const ZPointer<SceneElement>& element)
{
    const bool canBeMoved = element && element->isFocusable() && element->isTransformable();
    // The former one may die with this handle: not under the lock.
    ZPointer<SceneElement> former;
    {
        const std::lock_guard guard(m_FocusMutex);
        former = std::exchange(m_FocusElement, canBeMoved ? element : ZPointer<SceneElement>());
    }
    requestUpdate();
}

ZPointer<SceneElement> ScenePanel::getFocusElement() const
{
    const std::lock_guard guard(m_FocusMutex);
    return m_FocusElement;
}

void ScenePanel::requestUpdate()
{
    if (m_IsUpdateRequested.exchange(true))
        return;
    const auto draw = [this] {
        m_IsUpdateRequested = false;
        if (m_Retry.isActive())
            return;
        const bool isCalculating = m_Scene && m_Scene->isStructureLocked();
        if ((isCalculating || m_DrawsRarely) && !m_Rest.hasExpired())
            m_Retry.start(int(m_Rest.remainingTime()));
        else
            update();
    };
    QMetaObject::invokeMethod(this, draw, Qt::QueuedConnection);
}

void ScenePanel::drawRarely(bool rarely)
{
    m_DrawsRarely = rarely;
    update();
}

void ScenePanel::setCamera(const Camera& camera)
{
    m_Camera = camera;
    update();
}

void ScenePanel::setRotation(const Quaternion& rotation)
{
    m_Camera.setRotation(rotation, m_Camera.getPivot(getAspectRatio()));
    update();
}

void ScenePanel::toggleAxis(AXIS axis)
{
    m_Mover.toggleAxis(axis);
    update();
}

void ScenePanel::shiftElementTransformMode()
{
    static constexpr struct
    {
        TRANSFORMMODE next;
        const char* name;
    } Next[] = {{ElementMover::GLOBAL, "GLOBAL"}, {ElementMover::LOCAL, "LOCAL"}, {ElementMover::SCREEN, "SCREEN"}};

    const auto& [next, name] = Next[m_Mover.getMode()];
    m_Mover.setMode(next);
    Logger::log(4000, "Transformmode: %s", name);
    update();
}

ScenePanel::Matrix ScenePanel::localTranslation(double x, double y, double z) const
{
    const auto element = getFocusElement();
    return element ? ElementMover::toLocal(*element, m_Camera, x, y, z) : Matrix::createIdentity();
}

void ScenePanel::saveTo(QXmlStreamWriter* writer)
{
    m_Camera.saveTo(writer);
}

void ScenePanel::loadFrom(QXmlStreamReader* reader)
{
    m_Camera.loadFrom(reader);
    update();
}

// Drawing

void ScenePanel::glResize(int width, int height)
{
    m_HasPicture = false;
    if (!goesBehindTab(*this))
        m_ShownSize = {width, height};
}

void ScenePanel::glPaint()
{
    if (!m_Scene || !m_Scene->tryLock()) {
        // A command may keep the scene locked for long: then the former picture stays, and the next try comes soon.
        if (!m_HasPicture) {
            clear();
            makeOpaque();
        }
        if (m_Scene)
            m_Retry.start(RetryInterval);
        return;
    }
    const std::lock_guard<Scene> lock(*m_Scene, std::adopt_lock);
    const bool isCoarse = m_IsSlow && m_Settling.isActive();
    isCoarse ? glDisable(GL_MULTISAMPLE) : glEnable(GL_MULTISAMPLE);
    QElapsedTimer time;
    time.start();
    logFailureOf([this] { drawScene(); });
    makeOpaque();
    glFinish();
    m_HasPicture = true;
    m_Rest.setRemainingTime(std::min(RestFactor * time.elapsed(), LongestRest));
    if (!isCoarse)
        m_IsSlow = time.elapsed() > SlowFrame;
}

void ScenePanel::clear() const
{
    const QColor background = mp_Drawer ? mp_Drawer->getBackgroundColor() : QColor(Qt::black);
    glClearColor(background.redF(), background.greenF(), background.blueF(), 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void ScenePanel::drawScene()
{
    const zeb::scene::StackScope stacks;
    const zeb::scene::EnlargementScope enlargement(devicePixelRatioF());
    // For every frame: the scene may be newer than the context.
    mp_Drawer->initialize();
    clear();
    const QSize pixels = getPixelSize();
    mp_Drawer->resize(pixels.width(), pixels.height());
    glMatrixMode(GL_PROJECTION);
    glLoadMatrixd(Camera::getProjection(mp_Drawer->aspectRatio()).data());
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    glEnable(GL_LIGHT0);

    if (!m_Scene->getRootNode())
        return;
    if (m_ReinitializeElements.exchange(false))
        for (const auto& element : m_Scene->getElementList())
            element->initialize();
    mp_Drawer->glDraw(m_Scene->getRootNode().get(), getFocusElement().get(), m_Camera.getTransform(),
                      m_Camera.getScale(), SceneDrawer::PASS_ALL, m_Mover.getFreeAxes());
    drawTransformMode();
}

void ScenePanel::drawTransformMode() const
{
    static constexpr GLfloat Colors[][3] = {{0, 1, 1}, {1, 1, 0}, {1, 0, 1}};
    const zeb::scene::OverlayScope overlay;
    glColor3fv(Colors[m_Mover.getMode()]);
    overlay.drawSquare(5, 5);
}

// The mouse

/// As long as the mouse moves things, a slow machine does without smooth edges.
void ScenePanel::updateWhileMoving()
{
    m_Settling.start(200);
    update();
}

/// An element is moved for as long as Shift is held.
void ScenePanel::followShift(Qt::KeyboardModifiers modifiers)
{
    m_Hold.reset();
    m_Modifiers = modifiers;
    if (modifiers & Qt::ShiftModifier)
        takeTarget();
    else
        letGo();
}

void ScenePanel::gestureEnded(GestureWatch::End end)
{
    if (end == GestureWatch::End::ShiftUp)
        followShift(m_Modifiers & ~Qt::ShiftModifier);
    else
        letGo();
}

/// What the mouse moves now: nothing while the scene must not be moved.
ScenePanel::Target ScenePanel::takeTarget()
{
    const auto element = getFocusElement();
    if (!m_Scene || !element || !(m_Modifiers & Qt::ShiftModifier))
        return Target::Camera;
    if (m_HasLetGo || m_Mover.getElement() != element || !m_Mover.isWhole())
        letGo();
    // Also by the search for the contacts of a move that has just ended.
    if (m_Scene->isTransformLocked())
        return Target::Nothing;
    if (!m_Mover.getElement()) {
        logFailureOf([&] { m_Mover.begin(element); });
        m_Gesture.start();
    }
    return m_Mover.getElement() ? Target::Element : Target::Nothing;
}

/// The move ends at once, or as soon as the scene is free.
void ScenePanel::letGo()
{
    m_HasLetGo = m_Mover.getElement() && m_Scene && m_Scene->isTransformLocked();
    if (!m_HasLetGo)
        endMoving();
}

void ScenePanel::endMoving()
{
    m_Gesture.stop();
    m_HasLetGo = false;
    if (!m_Mover.getElement())
        return;
    const ZPointer<SceneElement> element = m_Mover.getElement();
    logFailureOf([&] {
        // Before the end, at which an Enclosure leaves its turn to its members.
        std::unique_ptr<zeb::main::Command> command(
            zeb::commands::scene::Transform::getTransformCommand(element.get(), m_Mover.hasMovedPivot()));
        m_Mover.end();
        const auto mode = command->getExecutionMode();
        Overseer::getCommandProcessor()->processCommand(command.release(), mode, true);
    });
}

void ScenePanel::mousePressEvent(QMouseEvent* event)
{
    Viewer::getInstance()->setActivePanel(this);
    m_LastPosition = event->pos();
    if (event->button() == Qt::LeftButton)
        m_PressPosition = event->pos();
    followShift(event->modifiers());
}

void ScenePanel::mouseMoveEvent(QMouseEvent* event)
{
    event->ignore();
    if ((event->modifiers() ^ m_Modifiers) & Qt::ShiftModifier)
        return;
    const QPoint from = std::exchange(m_LastPosition, event->pos());
    const bool isDrag = event->buttons() == Qt::RightButton || event->buttons() == Qt::MiddleButton ||
                        event->buttons() == (Qt::LeftButton | Qt::RightButton);
    if (!isDrag)
        return;
    event->accept();
    logFailureOf([&] {
        const Target target = takeTarget();
        if (target == Target::Nothing)
            return m_Hold.reset();
        const bool goesOn = m_Hold && m_Hold->buttons == event->buttons() && m_Hold->modifiers == event->modifiers() &&
                            m_Hold->present == m_Camera && (target == Target::Camera || m_Mover.isHolding());
        if (!goesOn)
            takeHold(*event, from);
        const QPointF way = event->pos() - m_Hold->position;
        target == Target::Camera ? dragCamera(way) : dragElement(way);
        m_Hold->present = m_Camera;
    });
    updateWhileMoving();
}

void ScenePanel::takeHold(const QMouseEvent& drag, QPoint from)
{
    const Grip grip = drag.buttons() == Qt::RightButton ? getGripForTurning() : Grip({0, 0, 0, 1}, 0, size());
    m_Hold = Hold{from, drag.buttons(), drag.modifiers(), m_Camera, m_Camera, grip};
    if (m_Mover.getElement())
        m_Mover.takeHold(m_Camera, size());
}

/// On a ball about the point that the camera turns about.
Grip ScenePanel::getGripForTurning() const
{
    const auto pivot = m_Camera.getPivot(getAspectRatio());
    double reach = 0;
    if (m_Scene)
        for (const auto& model : m_Scene->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName))
            if (model->isVisible())
                reach = std::max(reach, zeb::scene::getReach(*model, pivot));
    return {m_Camera.getScaledTransform() * pivot, m_Camera.getScale() * reach, size()};
}

void ScenePanel::dragCamera(QPointF way)
{
    m_Camera = m_Hold->camera;
    if (m_Hold->buttons == Qt::RightButton) {
        const bool aboutViewingAxis = m_Hold->modifiers & Qt::ControlModifier;
        const auto angles = m_Hold->grip.getTurn(way * m_Speeds.right, aboutViewingAxis);
        m_Camera.turn(Camera::rotationBy(angles), m_Camera.getPivot(getAspectRatio()));
    } else if (m_Hold->buttons == Qt::MiddleButton) {
        const auto shift = m_Hold->grip.getShift(way * m_Speeds.middle);
        m_Camera.pan(shift[0], shift[1]);
    } else {
        m_Camera.zoom(std::pow(ZoomOfPixel, -way.y() * m_Speeds.leftAndRight));
    }
}

void ScenePanel::dragElement(QPointF way)
{
    const bool pivotOnly = m_Hold->modifiers & Qt::AltModifier;
    if (m_Hold->buttons == Qt::MiddleButton)
        m_Mover.shift(way * m_Speeds.middle, pivotOnly);
    else if (m_Hold->buttons != Qt::RightButton)
        m_Mover.push(way.y() * m_Speeds.leftAndRight, pivotOnly);
    else if (!pivotOnly)
        m_Mover.turn(way * m_Speeds.right, m_Hold->modifiers & Qt::ControlModifier);
}

void ScenePanel::wheelEvent(QWheelEvent* event)
{
    followShift(event->modifiers());
    // With Alt held, some systems report a turn of the wheel as one to the side.
    const QPoint turns = event->angleDelta();
    const double notches = m_Speeds.wheel * (turns.y() != 0 ? turns.y() : turns.x()) / 120;
    logFailureOf([&] {
        const Target target = takeTarget();
        if (target == Target::Camera)
            m_Camera.zoom(std::pow(ZoomOfNotch, notches));
        if (target != Target::Element)
            return;
        m_Mover.takeHold(m_Camera, size());
        m_Mover.push(PixelsOfNotch * notches, event->modifiers() & Qt::AltModifier);
    });
    event->accept();
    updateWhileMoving();
}

void ScenePanel::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && event->pos() == m_PressPosition)
        pick(event->pos());
}

void ScenePanel::pick(QPoint position)
{
    if (!m_Scene)
        return;
    const QString command = m_Scene->getCurrentSelectionCommand();
    const auto wanted = m_Scene->getCurrentSelectionType();
    if (command.isEmpty() || wanted == Scene::SELECT_NOTHING || !m_Scene->tryLock())
        return;

    QString selection;
    {
        const std::lock_guard<Scene> lock(*m_Scene, std::adopt_lock);
        QApplication::setOverrideCursor(Qt::WaitCursor);
        logFailureOf([&] {
            const auto met = zeb::scene::pick(m_Scene->getElementList(), m_Camera.getRay(position, size()), wanted);
            selection = selectionCommand(command, wanted, met);
        });
        QApplication::restoreOverrideCursor();
    }
    if (!selection.isEmpty()) {
        // The selection may go to another element.
        letGo();
        Overseer::executeCommand(selection, 0, true);
    }
    update();
}

} // namespace zeb::gui
