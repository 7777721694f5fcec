/*
 * Wraps Qt's three OpenGL callbacks so that derived widgets set up, resize and draw under the
 * shared lock. The first widget to be initialized also gives the shared context its model.
 */
#include "module_scene/gl/lockableglwidget.h"

#include <cmath>

namespace zeb::gui {

LockableGLWidget::LockHelper::LockHelper(LockableGLWidget* widget, bool lock, bool makeCurrent)
    : mp_Widget(widget)
    , m_Lock(widget->mp_SharedContext, lock, makeCurrent)
{
}

LockableGLWidget::LockableGLWidget(SharedContext* context, QWidget* parent)
    : QOpenGLWidget(parent)
    , mp_SharedContext(context)
{
}

void LockableGLWidget::initializeGL()
{
    // Locks without a change of context, because Qt has already made the widget's own current.
    const SharedContext::LockHelper lock(mp_SharedContext, true, false);
    if (!mp_SharedContext->hasContext())
        mp_SharedContext->setContext(context());
    glInit();
}

void LockableGLWidget::resizeGL(int width, int height)
{
    const SharedContext::LockHelper lock(mp_SharedContext, true, false);
    // Qt gives sizes in device-independent pixels: 400 at a ratio of 1.5 becomes 600.
    glResize(std::lround(width * devicePixelRatioF()), std::lround(height * devicePixelRatioF()));
}

void LockableGLWidget::paintGL()
{
    const SharedContext::LockHelper lock(mp_SharedContext, true, false);
    glPaint();
}

} // namespace zeb::gui
