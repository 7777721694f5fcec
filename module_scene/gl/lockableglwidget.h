#pragma once

#include "module_scene/gl/sharedcontext.h"

#include <QOpenGLWidget>

namespace zeb::gui {

/// An OpenGL widget that holds the lock of the shared context while it works.
class LockableGLWidget : public QOpenGLWidget
{
    Q_OBJECT
public:
    /// As SharedContext::LockHelper.
    class LockHelper
    {
    public:
        LockHelper(LockableGLWidget* widget, bool lock, bool makeCurrent);

        /// Null when the widget has died.
        LockableGLWidget* getWidget() const { return mp_Widget; }

    private:
        QPointer<LockableGLWidget> mp_Widget;
        SharedContext::LockHelper m_Lock;
    };

    LockableGLWidget(SharedContext* context, QWidget* parent);

    // These act on the shared context; Qt makes the widget's own current around the functions below.
    void lock() { mp_SharedContext->lock(); }
    void unlock() { mp_SharedContext->unlock(); }
    bool lockAndMakeCurrent() { return mp_SharedContext->lockAndMakeCurrent(); }
    void unlockAndDoneCurrent() { mp_SharedContext->unlockAndDoneCurrent(); }
    unsigned int glGenLists(int range) { return mp_SharedContext->glGenLists(range); }
    void glDeleteLists(unsigned int firstList) { mp_SharedContext->glDeleteLists(firstList); }

protected:
    void initializeGL() final;
    void resizeGL(int width, int height) final;
    void paintGL() final;

    virtual void glInit() {}
    virtual void glPaint() {}
    /// The size in pixels of the screen.
    virtual void glResize(int /*width*/, int /*height*/) {}

private:
    SharedContext* mp_SharedContext;
};

} // namespace zeb::gui
