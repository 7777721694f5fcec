#pragma once

#include "module_grab/rendering/frustum.h"
#include "module_scene/view/scenedrawer.h"

#include <QImage>

#include <algorithm>
#include <memory>
#include <vector>

class QOpenGLFramebufferObject;

namespace zeb::grab {

/// Draws the global scene into a framebuffer object of the shared context, and from there into images.
///
/// It is made and deleted on any thread, but draws on the application thread only.
class OffscreenView
{
public:
    struct Shot
    {
        /// With its zoom.
        zeb::math::Matrix4 camera;
        Frustum frustum;
        /// A set of SceneDrawer::PASS.
        int passes;
        /// By which lines and points are wider than in a view.
        double enlargement = 1;
    };

    enum Outcome { Drawn, NoContext, NoFramebuffer };

    /// So that lines and points of a larger picture look as in the view; in a smaller one they stay visible.
    static double getEnlargement(QSize picture, QSize view)
    {
        return view.isEmpty() ? 1 : std::max(1.0, double(picture.height()) / view.height());
    }
    /// The longest edge of what can be drawn at once; 0 without an OpenGL context. Any thread.
    static int getMaxTextureSize();

    OffscreenView();
    ~OffscreenView();

    /// What a pixel holds where nothing is drawn: the background colour with alpha 0.
    QRgb getEmptyPixel() const;

    /// Fills an area of an image of 32 bits a pixel; colours are not multiplied by their alpha. The scene is locked,
    /// by the caller or by the thread that waits for it.
    Outcome draw(const Shot& shot, QImage& target, const QRect& area);

private:
    bool bindFramebuffer(QSize size);
    void drawScene(const Shot& shot, QSize size);
    void readPixels(QImage& target, const QRect& area);

    zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    zeb::scene::SceneDrawer m_Drawer;
    /// Smaller pictures use its lower left corner.
    std::unique_ptr<QOpenGLFramebufferObject> mp_Framebuffer;
    /// As OpenGL gives them, the bottom row first.
    std::vector<QRgb> m_Pixels;
};

} // namespace zeb::grab
