#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/scene.h"

#include <QColor>
#include <QSize>

#include <map>
#include <mutex>

namespace zeb::scene {

/// Draws a scene into the current OpenGL context: solid elements in the order of the tree, then
/// transparent ones from back to front, then marks and the info layer.
///
/// The thread that draws holds the lock of the shared context and of the scene.
class SceneDrawer
{
public:
    using Matrix = zeb::math::Matrix4;
    /// By z in view axes: the farthest first, equally far ones in the order of the tree.
    using DepthOrder = std::multimap<double, SceneElement*>;

    /// Where the origin of the scene stands before the eye.
    static constexpr double ZOBJECTCENTER = -200;
    static constexpr double ZNEAR = 1;
    /// Far behind the middle of the view: whoever looks at a pebble from close by still sees the bone behind it. The
    /// depth buffer loses next to nothing by that.
    static constexpr double ZFAR = 1e5;

    /// What glDraw() draws, a bit set.
    enum PASS {
        PASS_SOLID = 1,
        PASS_TRANSPARENT = 2,
        PASS_INFOLAYER = 4,
        PASS_POINTS = 8,
        PASS_ORIENTATION = 16,
        PASS_ALL = 0xffff
    };
    /// Axes that are shown in colour, a bit set; the others are grey.
    enum AXIS { AXIS_X = 1, AXIS_Y = 2, AXIS_Z = 4, AXIS_ALL = 7 };
    enum STEREOMODE { STEREO_NONE = 0, STEREO_RED_CYAN = 1, STEREO_RED_BLUE = 2 };

    explicit SceneDrawer(const zeb::util::ZPointer<Scene>& scene);
    virtual ~SceneDrawer();
    SceneDrawer(const SceneDrawer&) = delete;
    SceneDrawer& operator=(const SceneDrawer&) = delete;

    /// Reads the settings. Any thread.
    void settingsUpdate(const zeb::main::Event* event = nullptr);
    QColor getBackgroundColor() const { return getSettings().backgroundColor; }

    /// In pixels of the screen.
    void resize(int width, int height);
    const QSize& getSize() const { return m_Size; }
    double aspectRatio() const { return double(m_Size.width()) / m_Size.height(); }

    /// Once for every OpenGL context.
    void initialize();
    /// One frame. The projection is set, the model-view matrix is the identity, and what was drawn
    /// before has been cleared. A scale of 0 means that the camera matrix contains it.
    void glDraw(SceneElement* root, SceneElement* focused, const Matrix& camera, double scale, int passes, int axes);

    // The steps of glDraw()

    void glDrawScene(SceneElement* element);
    void glDrawBlendedScene(SceneElement* root, const Matrix& camera);
    /// Draws nothing: adds the transparent ones of the element and all below it.
    void glDrawBlendedSceneInternal(SceneElement* element, const Matrix& camera, DepthOrder& found);
    /// Sets the state of all modifiers above the element, and of itself.
    void glDrawParentModifiers(SceneElement* element);
    void glDisableClippingPlanes();
    void glDrawSelectedPoints();
    void glDrawOrientation(double length, int axes);
    void glDrawInfoLayer(const Matrix& camera, double scale, SceneElement* focused, int axes);

    /// The camera matrix of the frame that this thread is drawing, without a separate scale; null
    /// at any other time.
    static const Matrix* getCurrentTransform();

private:
    struct Settings
    {
        double pointRadius = 1;
        QColor backgroundColor{0x4c, 0x4c, 0x4c};
        int stereoMode = STEREO_NONE;
        /// By which each eye's picture is shifted.
        double stereoDisparity = 0.3;
    };

    Settings getSettings() const;
    void drawScene(SceneElement* root, const Matrix& camera, double scale, double shift, int passes);

    zeb::util::ZPointer<Scene> m_Scene;
    QSize m_Size{0, 0};
    mutable std::mutex m_SettingsMutex;
    Settings m_Settings;
};

} // namespace zeb::scene
