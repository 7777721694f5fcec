#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/gl/lockableglwidget.h"
#include "module_scene/view/camera.h"
#include "module_scene/view/elementmover.h"
#include "module_scene/view/gesturewatch.h"
#include "module_scene/view/scenedrawer.h"

#include <QDeadlineTimer>
#include <QTimer>

#include <atomic>
#include <mutex>
#include <optional>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::gui {

/// A view of a scene. The mouse turns, pans and zooms it, moves the focused element while Shift is
/// held, and selects by click.
///
/// Application thread only.
class ScenePanel : public LockableGLWidget
{
    Q_OBJECT
public:
    using Matrix = zeb::math::Matrix4;
    using Quaternion = zeb::math::Quaternion<double>;

    using AXIS = zeb::scene::ElementMover::AXIS;
    using TRANSFORMMODE = zeb::scene::ElementMover::TRANSFORMMODE;

    /// Without a scene until setScene().
    explicit ScenePanel(QWidget* parent = nullptr);
    ScenePanel(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent);
    ~ScenePanel() override;

    zeb::util::ZPointer<zeb::scene::Scene> getScene() const { return m_Scene; }
    /// Null shows nothing.
    void setScene(const zeb::util::ZPointer<zeb::scene::Scene>& scene);

    // The camera. Only setRotation() and setCamera() draw the view again; after the others call update().

    const zeb::scene::Camera& getCamera() const { return m_Camera; }
    void setCamera(const zeb::scene::Camera& camera);
    double getAspectRatio() const { return double(std::max(width(), 1)) / std::max(height(), 1); }
    const Matrix& getTransformMatrix() const { return m_Camera.getTransform(); }
    void setTransformMatrix(const Matrix& transform) { m_Camera.setTransform(transform); }
    double getScale() const { return m_Camera.getScale(); }
    void setScale(double scale) { m_Camera.setScale(scale); }
    /// The camera with its zoom, as SceneDrawer::glDraw() takes it with a scale of 0.
    Matrix getScaledTransformMatrix() const { return m_Camera.getScaledTransform(); }
    void setRotation(const Quaternion& rotation);
    void resetTransform() { m_Camera = {}; }
    /// In pixels of the screen. Behind another tab, the size that the view had when it was last shown.
    QSize getPictureSize() const { return m_ShownSize.isEmpty() ? getPixelSize() : m_ShownSize; }
    /// The same in the larger pixels of a scaled desktop, by which lines and points are drawn.
    QSize getUnscaledSize() const { return getPictureSize() / devicePixelRatioF(); }

    /// Reads the speeds of the mouse. Any thread.
    void settingsUpdate(const zeb::main::Event* event = nullptr);

    // Moving of elements

    /// What the mouse moves while Shift is held; nothing for an element that cannot be focused and moved.
    /// Any thread.
    void setFocusElement(const zeb::util::ZPointer<zeb::scene::SceneElement>& element);
    /// Whether elements may be moved along and about the axis.
    void toggleAxis(AXIS axis);
    /// The next of the ways in which the middle button moves elements.
    void shiftElementTransformMode();
    /// A way on the screen as a translation in the frame of the focused element.
    Matrix localTranslation(double x, double y, double z) const;

    /// While others need the time for frames of their own, changes of the scene bring few here.
    void drawRarely(bool rarely);

    virtual void saveTo(QXmlStreamWriter* writer);
    virtual void loadFrom(QXmlStreamReader* reader);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    void glPaint() override;
    void glResize(int width, int height) override;

private:
    class SceneObserver;

    void elementFocused(const zeb::main::Event* event);
    void sceneRedraw(const zeb::main::Event* event);
    void structureUnlocked(const zeb::main::Event* event);
    void transformUnlocked(const zeb::main::Event* event);
    zeb::util::ZPointer<zeb::scene::SceneElement> getFocusElement() const;
    /// Draws the view again soon. Any thread, as often as it likes.
    void requestUpdate();
    QSize getPixelSize() const { return size() * devicePixelRatioF(); }
    void clear() const;
    void drawScene();
    void drawTransformMode() const;
    void updateWhileMoving();

    void followShift(Qt::KeyboardModifiers modifiers);
    void gestureEnded(GestureWatch::End end);
    void letGo();
    void endMoving();
    enum class Target { Nothing, Camera, Element };
    Target takeTarget();
    void takeHold(const QMouseEvent& drag, QPoint from);
    zeb::scene::Grip getGripForTurning() const;
    void dragCamera(QPointF way);
    void dragElement(QPointF way);
    void pick(QPoint position);

    zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    std::unique_ptr<zeb::scene::SceneDrawer> mp_Drawer;
    std::unique_ptr<SceneObserver> mp_Observer;
    std::atomic<bool> m_ReinitializeElements{false};
    std::atomic<bool> m_IsUpdateRequested{false};
    /// Whether there is a former picture that may stay on the screen.
    bool m_HasPicture = false;
    QSize m_ShownSize;
    bool m_IsSlow = false;
    /// Runs until the mouse has rested for a moment.
    QTimer m_Settling;
    /// Runs while a frame is put off.
    QTimer m_Retry;
    /// Until it ends, a calculation's changes of the scene bring no new frame.
    QDeadlineTimer m_Rest;
    bool m_DrawsRarely = false;

    zeb::scene::Camera m_Camera;
    zeb::scene::ElementMover m_Mover;
    GestureWatch m_Gesture;
    /// The user has ended the move, which goes on only because the scene is locked.
    bool m_HasLetGo = false;
    mutable std::mutex m_FocusMutex;
    zeb::util::ZPointer<zeb::scene::SceneElement> m_FocusElement;

    /// Where the mouse took hold. What a drag does depends on how far the mouse has come from there, so that a slow
    /// frame, which swallows positions on the way, changes nothing about the end.
    struct Hold
    {
        QPoint position;
        Qt::MouseButtons buttons;
        Qt::KeyboardModifiers modifiers;
        zeb::scene::Camera camera;
        /// As the drag has left it up to now.
        zeb::scene::Camera present;
        zeb::scene::Grip grip;
    };
    std::optional<Hold> m_Hold;
    QPoint m_LastPosition;
    QPoint m_PressPosition{-1, -1};
    Qt::KeyboardModifiers m_Modifiers;
    /// 1 is the normal speed.
    struct
    {
        double wheel, leftAndRight, right, middle;
    } m_Speeds;
};

} // namespace zeb::gui
