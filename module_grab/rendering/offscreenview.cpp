/*
 * Draws the scene into a framebuffer and copies the pixels into an area of an image. draw() makes
 * the shared context current, binds a framebuffer that is large enough, draws with the camera and
 * frustum of the shot, and reads the result back. The framebuffer and the pixel buffer are kept
 * between calls, so a row of frames or tiles does not allocate them again. The functions that may
 * be called from any thread pass their OpenGL work to the application thread.
 */
#include "module_grab/rendering/offscreenview.h"

#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/sharedcontext.h"

#include <QOpenGLFramebufferObject>
#include <QScopeGuard>

#include <algorithm>

using namespace zeb::scene;
using zeb::gui::SharedContext;
using zeb::util::runOnApplicationThread;

namespace zeb::grab {

int OffscreenView::getMaxTextureSize()
{
    // Stays 0 when no context can be made current, which callers take as failure.
    GLint size = 0;
    runOnApplicationThread([&] {
        const SharedContext::LockHelper context(_GlobalContext(), true, true);
        if (context.isCurrent())
            glGetIntegerv(GL_MAX_TEXTURE_SIZE, &size);
    });
    return size;
}

OffscreenView::OffscreenView()
    : m_Scene(_GlobalScene())
    , m_Drawer(m_Scene)
{
}

OffscreenView::~OffscreenView()
{
    runOnApplicationThread([this] {
        const SharedContext::LockHelper context(_GlobalContext(), true, true);
        // Freed here while the context is current, and not later with the other members, when it
        // no longer is.
        mp_Framebuffer.reset();
    });
}

QRgb OffscreenView::getEmptyPixel() const
{
    // rgb() gives an opaque colour, and the mask clears its alpha: white becomes 0x00ffffff.
    return m_Drawer.getBackgroundColor().rgb() & RGB_MASK;
}

OffscreenView::Outcome OffscreenView::draw(const Shot& shot, QImage& target, const QRect& area)
{
    const SharedContext::LockHelper context(_GlobalContext(), true, true);
    if (!context.isCurrent())
        return NoContext;
    // Views do it when they are painted, which may not have happened yet.
    for (const auto& element : m_Scene->getElementList())
        element->initialize();

    if (!bindFramebuffer(area.size()))
        return NoFramebuffer;
    // Declared after the context, so it runs before the context is given up, even if drawing
    // throws.
    const auto release = qScopeGuard([this] { mp_Framebuffer->release(); });
    drawScene(shot, area.size());
    readPixels(target, area);
    return Drawn;
}

bool OffscreenView::bindFramebuffer(QSize size)
{
    // Replaced when either edge is too short: after 1000 x 200, a request for 200 x 1000 makes a
    // new one, while 500 x 100 uses the old one.
    if (!mp_Framebuffer || mp_Framebuffer->width() < size.width() || mp_Framebuffer->height() < size.height())
        mp_Framebuffer = std::make_unique<QOpenGLFramebufferObject>(
            size, QOpenGLFramebufferObject::CombinedDepthStencil, GL_TEXTURE_2D, GL_RGBA8);
    return mp_Framebuffer->bind();
}

void OffscreenView::drawScene(const Shot& shot, QSize size)
{
    // These scopes come before all changes of the OpenGL state, since the views share the context.
    const AttributeScope state;
    const StackScope stacks;
    const EnlargementScope enlargement(shot.enlargement);
    m_Drawer.initialize();
    m_Drawer.resize(size.width(), size.height());
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);

    const Frustum& frustum = shot.frustum;
    glMatrixMode(GL_PROJECTION);
    // glFrustum() multiplies the current matrix, so it has to start from the identity.
    glLoadIdentity();
    glFrustum(frustum.left, frustum.right, frustum.bottom, frustum.top, SceneDrawer::ZNEAR, SceneDrawer::ZFAR);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    glEnable(GL_LIGHT0);
    // A scene without a root leaves just the cleared background.
    if (const auto root = m_Scene->getRootNode())
        m_Drawer.glDraw(root.get(), nullptr, shot.camera, 0, shot.passes, SceneDrawer::AXIS_ALL);
}

/// Byte for byte: Qt would take the pixels for premultiplied ones, and lose the colour of the background.
void OffscreenView::readPixels(QImage& target, const QRect& area)
{
    const std::size_t width = area.width();
    // Only grows, so that smaller areas reuse the memory.
    m_Pixels.resize(std::max(m_Pixels.size(), width * area.height()));
    // This format and type give 32-bit words of the form 0xAARRGGBB, which is the layout of QRgb.
    glReadPixels(0, 0, area.width(), area.height(), GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, m_Pixels.data());
    for (int row = 0; row < area.height(); ++row)
        std::copy_n(&m_Pixels[row * width], width,
                    reinterpret_cast<QRgb*>(target.scanLine(area.bottom() - row)) + area.left());
}

} // namespace zeb::grab
