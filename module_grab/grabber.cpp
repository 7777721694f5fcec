/*
 * Records the scene on a thread of its own. run() calls record() of the subclass, which has
 * grabPicture() draw on the application thread and then appends the frame on the recording thread,
 * so that storing does not hold up the window. FreeGrabber follows a clock and SyncedGrabber the
 * steps of a path. Atomic flags carry stop, failure and end between the threads, and the end is
 * announced only after the chunks are finished and the view is freed.
 */
#include "module_grab/grabber.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/view/scenepanel.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QScopeGuard>
#include <QtMath>

using namespace zeb::scene;
using zeb::log::warn;
using zeb::main::WaitPoint;
using zeb::util::runOnApplicationThread;

namespace zeb::grab {

namespace {

/// Until the next look at a scene that is in use.
constexpr int RetryMs = 10;

} // namespace

Grabber::Grabber(const QPointer<zeb::gui::ScenePanel>& panel, QSize size, video::Encoder& encoder,
                 const VideoSettings& settings)
    : m_Fps(settings.fps)
    , mp_Panel(panel)
    , mp_View(std::make_unique<OffscreenView>())
    , m_Frame(size, QImage::Format_ARGB32)
    , m_Chunks(encoder, settings)
{
    setObjectName("Grabber");
}

void Grabber::stop()
{
    // pause() waits for this flag, so it is changed through WaitPoint.
    WaitPoint::change([this] { m_IsStopped = true; });
}

void Grabber::abort()
{
    // Set before the stop: a FreeGrabber that sees the stop would otherwise begin to repeat frames
    // for a video nobody wants.
    m_HasFailed = true;
    stop();
}

void Grabber::waitForEnd()
{
    // The application thread goes on drawing while it waits in this way.
    WaitPoint::waitFor([this] { return m_HasEnded.load(); });
    // The flag is set inside run(), so the thread may still be on its way out.
    wait();
}

bool Grabber::isWorthKeeping() const
{
    // After a failure this warning would be misleading, so it is kept for a recording that was
    // merely too short.
    if (!m_HasFailed && getFrameCount() == 0)
        warn(tr("The recording ended before its first frame"));
    return !m_HasFailed && getFrameCount() > 0;
}

void Grabber::run()
{
    try {
        // QImage is null when the size is empty or its memory could not be had.
        if (m_Frame.isNull())
            fail(tr("Picture couldn't be grabbed by FBO"));
        else
            record();
    } catch (...) {
        fail(zeb::Exception::describeCurrent());
    }
    // Reached after a failure or an exception too.
    m_Chunks.finish();
    // Its destructor needs the application thread, which is why waitForEnd() must not simply block
    // there.
    mp_View.reset();
    emit grabbingFinished();
    WaitPoint::change([this] { m_HasEnded = true; });
}

void Grabber::fail(const QString& warning)
{
    warn(warning);
    m_HasFailed = true;
}

void Grabber::pause(int milliseconds) const
{
    // FreeGrabber passes zero or less when it is late, and then goes on at once.
    if (milliseconds > 0)
        WaitPoint::waitFor([this] { return m_IsStopped.load(); }, milliseconds);
}

bool Grabber::grabPicture(const std::function<bool()>& prepare)
{
    // Written on the application thread and read here after the call, which waits for the drawing.
    bool isDrawn = false;
    runOnApplicationThread([&] { isDrawn = (!prepare || prepare()) && drawFrame(); });
    if (isDrawn)
        appendFrame();
    else
        pause(RetryMs);
    return isDrawn;
}

bool Grabber::drawFrame()
{
    // The view was closed. This is a stop and no failure, so the frames taken so far can be kept.
    if (!mp_Panel) {
        m_IsStopped = true;
        return false;
    }
    const auto scene = _GlobalScene();
    if (!scene->tryLock())
        return false;
    // Takes over the lock that tryLock() got, and gives it back on every way out.
    const std::lock_guard<Scene> lock(*scene, std::adopt_lock);

    // Half the height of the near plane: with a field of view of 90 degrees the tangent is 1, and
    // top equals ZNEAR.
    const double top = SceneDrawer::ZNEAR * std::tan(qDegreesToRadians(Camera::FieldOfView / 2));
    const OffscreenView::Shot shot{mp_Panel->getScaledTransformMatrix(), Frustum::centered(top, m_Frame.size()),
                                   SceneDrawer::PASS_ALL,
                                   OffscreenView::getEnlargement(m_Frame.size(), mp_Panel->getUnscaledSize())};
    const OffscreenView::Outcome outcome = mp_View->draw(shot, m_Frame, m_Frame.rect());
    if (outcome != OffscreenView::Drawn)
        fail(outcome == OffscreenView::NoContext ? "Could not make OpenGL context current!"
                                                 : tr("Couldn't bind FBO to OpenGL context"));
    return outcome == OffscreenView::Drawn;
}

void Grabber::appendFrame()
{
    if (!m_Chunks.append(m_Frame))
        m_HasFailed = true;
}

void Grabber::letViewDrawRarely(bool rarely)
{
    // The panel is checked on the application thread, right before its use, because it may have
    // gone since the call.
    runOnApplicationThread([&] {
        if (mp_Panel)
            mp_Panel->drawRarely(rarely);
    });
}

void FreeGrabber::record()
{
    QElapsedTimer clock;
    clock.start();
    const auto getSeconds = [&] { return clock.nsecsElapsed() * 1e-9; };
    while (isRecording()) {
        grabPicture();
        // At 25 fps, 10 frames are due to last 0.4 s. If the clock shows 0.35 s, this waits 50 ms;
        // at 0.5 s it does not wait, and the next line repeats the last frame twice to reach 12.
        pause(qCeil(1000 * (double(getFrameCount()) / m_Fps - getSeconds())));
        repeatFrameUntil(getSeconds(), [this] { return isRecording(); });
    }
    // The loop above gives up repeating as soon as the recording is stopped, so the rest is made
    // up here, within a limit.
    const QDeadlineTimer patience(m_LongestCatchingUpMs);
    if (!repeatFrameUntil(getSeconds(), [&] { return !patience.hasExpired(); }))
        warn(tr("The video is shorter than its recording: frames of this size cannot be stored at this rate"));
}

bool FreeGrabber::repeatFrameUntil(double seconds, const std::function<bool()>& goOn)
{
    // Without a first frame there is nothing to repeat.
    const qint64 count = getFrameCount() > 0 ? qint64(seconds * m_Fps) : 0;
    while (getFrameCount() < count && !hasFailed()) {
        if (!goOn())
            return false;
        appendFrame();
    }
    return true;
}

void SyncedGrabber::record()
{
    zeb::trajectory::TrajectoryResult* const path =
        zeb::trajectory::TrajectoryHandler::getInstance()->getCurrentResult();
    unsigned long step = path ? path->getPosition() : 0;
    // The position is checked against the number of steps before it is used, and an empty path
    // ends here as well.
    if (!path || step >= path->getNumberOfSteps())
        return fail(tr("There are no steps to record: calculate a path first, or record without \"sync\""));
    // A calculation leaves the path at its end, where nothing would be left to record.
    if (step + 1 == path->getNumberOfSteps())
        step = 0;

    letViewDrawRarely(true);
    // Also runs when a frame throws, so the view does not stay slow.
    const auto drawAgain = qScopeGuard([this] { letViewDrawRarely(false); });
    const auto showStep = [&] {
        // A refusal makes grabPicture() return false, and the same step is tried again after a
        // moment.
        if (_GlobalScene()->isTransformLocked())
            return false;
        path->showPosition(step);
        return true;
    };
    // The length is read anew in each round, as the path may change while it is recorded.
    for (std::size_t count; isRecording() && step < (count = path->getNumberOfSteps());) {
        // Sent before the frame is taken: 200 steps give 0 to 99, not 100.
        emit progressChanged(int(100 * step / count));
        if (grabPicture(showStep))
            ++step;
    }
}

} // namespace zeb::grab
