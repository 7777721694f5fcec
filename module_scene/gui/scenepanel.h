#pragma once

#include "kernel/main/event.h"
#include "module_scene/camera.h"
#include "module_scene/gui/lockableglwidget.h"
#include "module_scene/scenedrawer.h"

#include <atomic>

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

    enum AXIS { X = 1, Y = 2, Z = 4 };
    /// Along which axes the middle button moves elements.
    enum TRANSFORMMODE { SCREEN = 0, GLOBAL = 1, LOCAL = 2 };

    /// Without a scene until setScene().
    explicit ScenePanel(QWidget* parent = nullptr);
    ScenePanel(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent);
    ~ScenePanel() override;

    zeb::util::ZPointer<zeb::scene::Scene> getScene() const { return m_Scene; }
    /// Null shows nothing.
    void setScene(const zeb::util::ZPointer<zeb::scene::Scene>& scene);

    // The camera. Only setRotation() draws the view again; after the others call update().

    const Matrix& getTransformMatrix() const { return m_Camera.getTransform(); }
    void setTransformMatrix(const Matrix& transform) { m_Camera.setTransform(transform); }
    double getScale() const { return m_Camera.getScale(); }
    void setScale(double scale) { m_Camera.setScale(scale); }
    /// The camera with its zoom, as SceneDrawer::glDraw() takes it with a scale of 0.
    Matrix getScaledTransformMatrix() const { return m_Camera.getScaledTransform(); }
    void setRotation(const Quaternion& rotation);
    void setTranslation(double x, double y, double z) { m_Camera.setTranslation(x, y, z); }
    void resetTransform() { m_Camera = {}; }

    // Moving of elements

    /// The axes along and about which elements may be moved.
    void toggleAxis(AXIS axis);
    /// To the next mode.
    void shiftElementTransformMode();
    /// A way on the screen as a translation in the frame of the focused element.
    Matrix localTranslation(double x, double y, double z) const;

    virtual void saveTo(QXmlStreamWriter* writer);
    virtual void loadFrom(QXmlStreamReader* reader);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

    void glInit() override;
    void glPaint() override;

private:
    class SceneObserver;

    zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    std::unique_ptr<zeb::scene::SceneDrawer> mp_Drawer;
    std::unique_ptr<SceneObserver> mp_Observer;
    zeb::scene::Camera m_Camera;
};

} // namespace zeb::gui
