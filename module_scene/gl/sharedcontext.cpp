/*
 * Owns one OpenGL context that shares its objects with the views, together with the lock for work
 * on it. The context stays on the thread that made it, so display lists asked for elsewhere are
 * made and deleted by work passed to the application thread. Each makeCurrent() remembers what was
 * current, and doneCurrent() goes back to it, so the calls must nest.
 */
#include "module_scene/gl/sharedcontext.h"

#include "kernel/log/warn.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/tree/scenemutex.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QThread>

#include <GL/gl.h>

using zeb::log::logError;

namespace zeb::gui {

SharedContext::LockHelper::LockHelper(SharedContext* context, bool lock, bool makeCurrent)
    : mp_Context(context)
    , m_IsLocked(lock)
{
    if (lock)
        context->lock();
    // Comes after locking, because makeCurrent() changes m_Former, which has no lock of its own.
    m_IsCurrent = makeCurrent && context->makeCurrent();
}

SharedContext::LockHelper::~LockHelper()
{
    if (!mp_Context)
        return;
    if (m_IsCurrent)
        mp_Context->doneCurrent();
    // The lock goes last, so that no other holder comes in before the former context is back.
    if (m_IsLocked)
        mp_Context->unlock();
}

SharedContext::SharedContext()
    : mp_Mutex(new zeb::scene::SceneMutex)
{
}

SharedContext::~SharedContext() = default;

void SharedContext::setContext(QOpenGLContext* viewContext)
{
    const QSurfaceFormat format = viewContext->format();
    if (!mp_Context) {
        mp_Context = std::make_unique<QOpenGLContext>();
        mp_Context->setFormat(format);
        mp_Context->setShareContext(viewContext);
        mp_Context->setScreen(viewContext->screen());
        if (!mp_Context->create())
            logError("Could not create OpenGL context!");
        m_HasFBO = viewContext->functions()->hasOpenGLFeature(QOpenGLFunctions::Framebuffers);
    }
    if (!mp_Surface || mp_Surface->requestedFormat() != format) {
        mp_Surface = std::make_unique<QOffscreenSurface>(viewContext->screen());
        mp_Surface->setFormat(format);
        mp_Surface->create();
    }
}

bool SharedContext::makeCurrent()
{
    // Qt ends the program when another thread tries.
    if (!mp_Context || !mp_Surface || mp_Context->thread() != QThread::currentThread())
        return false;
    // While a view draws, this is the view's context with its surface. In a nested call it is the
    // shared context itself.
    QOpenGLContext* former = QOpenGLContext::currentContext();
    QSurface* surface = former ? former->surface() : nullptr;
    if (!mp_Context->makeCurrent(mp_Surface.get()))
        return false;
    m_Former.push_back({former, surface});
    return true;
}

void SharedContext::doneCurrent()
{
    if (m_Former.empty() || mp_Context->thread() != QThread::currentThread())
        return;
    const Current former = m_Former.back();
    m_Former.pop_back();
    // Null when nothing was current before or when that context has died meanwhile; then the
    // thread is left without one.
    if (former.context)
        former.context->makeCurrent(former.surface);
    else
        mp_Context->doneCurrent();
}

void SharedContext::lock()
{
    mp_Mutex->lock();
}

void SharedContext::unlock()
{
    mp_Mutex->unlock();
}

// The lock is held even when this returns false. Then unlock() alone must follow, since
// doneCurrent() could take the entry of an outer makeCurrent().
bool SharedContext::lockAndMakeCurrent()
{
    lock();
    return makeCurrent();
}

void SharedContext::unlockAndDoneCurrent()
{
    doneCurrent();
    unlock();
}

unsigned int SharedContext::glGenLists(int range)
{
    unsigned int first = NoLists;
    zeb::util::runOnApplicationThread([&] {
        const LockHelper helper(this, true, true);
        if (!helper.isCurrent())
            return;
        const unsigned int created = ::glGenLists(range);
        // OpenGL reports failure as 0, so `first` stays NoLists and nothing is recorded.
        if (created == 0)
            return;
        first = created;
        m_DisplayLists[first] = range;
    });
    return first;
}

void SharedContext::glDeleteLists(unsigned int firstList)
{
    if (firstList == NoLists)
        return;
    zeb::util::postToApplicationThread([this, firstList] {
        const LockHelper helper(this, true, true);
        const auto found = m_DisplayLists.find(firstList);
        if (found == m_DisplayLists.end())
            return logError(QString("Display list %1 is not known!").arg(firstList));
        // The recorded count lets one number stand for the whole block: if 5 lists were made from
        // 7 on, 7 to 11 are deleted.
        if (helper.isCurrent() && glIsList(firstList))
            ::glDeleteLists(firstList, found->second);
        m_DisplayLists.erase(found);
    });
}

} // namespace zeb::gui
