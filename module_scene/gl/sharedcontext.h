#pragma once

#include <QObject>
#include <QPointer>

#include <map>
#include <memory>
#include <mutex>
#include <vector>

class QOffscreenSurface;
class QOpenGLContext;
class QOpenGLFunctions;
class QSurface;

namespace zeb::scene {
class SceneMutex;
}

namespace zeb::gui {

/// The OpenGL context that shares its objects with all views: what is made here can be drawn in each
/// of them. There is none until the first view is shown.
class SharedContext : public QObject
{
    Q_OBJECT
public:
    /// What glGenLists() returns when it could make none; glDeleteLists() ignores it.
    static constexpr unsigned int NoLists = -1;

    /// Holds the lock, if asked to, for a scope, and has the context current meanwhile. Afterwards
    /// the thread has the context again that it had before.
    class LockHelper
    {
    public:
        LockHelper(SharedContext* context, bool lock, bool makeCurrent);
        ~LockHelper();
        LockHelper(const LockHelper&) = delete;
        LockHelper& operator=(const LockHelper&) = delete;

        /// Null when the context has died.
        SharedContext* getContext() const { return mp_Context; }
        /// False when it was not asked for, or there is no context yet.
        bool isCurrent() const { return m_IsCurrent; }

    private:
        QPointer<SharedContext> mp_Context;
        bool m_IsLocked;
        bool m_IsCurrent;
    };

    SharedContext();
    ~SharedContext() override;

    bool hasContext() const { return mp_Context != nullptr; }
    /// Null before the first view is shown.
    QOpenGLContext* glContext() const { return mp_Context.get(); }
    /// Whether the context offers framebuffer objects.
    bool hasFBO() const { return m_HasFBO; }
    /// Makes the shared context from the one of the first view.
    void setContext(QOpenGLContext* viewContext);

    /// Application thread only. After true, call doneCurrent(), which gives back the context that was
    /// current before, so that this may happen while a view draws.
    bool makeCurrent();
    void doneCurrent();

    /// The one lock for all work with OpenGL; recursive. Views hold it while they draw.
    void lock();
    void unlock();
    bool lockAndMakeCurrent();
    void unlockAndDoneCurrent();

    /// The number of the first of `range` new display lists. Any thread.
    unsigned int glGenLists(int range);
    /// Deletes all lists that came from one call of glGenLists(). Any thread; others than the
    /// application thread don't wait for it.
    void glDeleteLists(unsigned int firstList);

private:
    struct Current
    {
        QPointer<QOpenGLContext> context;
        QSurface* surface;
    };

    std::unique_ptr<zeb::scene::SceneMutex> mp_Mutex;
    std::unique_ptr<QOpenGLContext> mp_Context;
    std::unique_ptr<QOffscreenSurface> mp_Surface;
    bool m_HasFBO = false;
    /// The number of lists by the first one.
    std::map<unsigned int, int> m_DisplayLists;
    /// What was current before each makeCurrent().
    std::vector<Current> m_Former;
};

} // namespace zeb::gui

namespace zeb::scene {

/// The viewer's shared context. It needs no window.
zeb::gui::SharedContext* _GlobalContext();
/// Null before the first view is shown.
QOpenGLFunctions* _GlobalGLFunctions();

} // namespace zeb::scene
