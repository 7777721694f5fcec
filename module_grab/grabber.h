#pragma once

#include "module_grab/chunkwriter.h"
#include "module_grab/rendering/offscreenview.h"

#include <QPointer>
#include <QThread>

namespace zeb::gui {
class ScenePanel;
}

namespace zeb::grab {

/// The thread of a recording. It has the application thread draw each frame with the camera of a view, holds no lock
/// while it waits for that, and passes the frames on to an encoder.
class Grabber : public QThread
{
    Q_OBJECT
public:
    Grabber(const QPointer<zeb::gui::ScenePanel>& panel, QSize size, video::Encoder& encoder,
            const VideoSettings& settings);

    /// Ends the recording after the frame in hand. Any thread.
    void stop();
    /// The same for a recording that is thrown away.
    void abort();
    /// Any other thread.
    void waitForEnd();
    /// After the end: whether there are frames, and none is missing. If not, a warning has said why.
    bool isWorthKeeping() const;

signals:
    void progressChanged(int percent);
    /// The last chunk is handed over, and the framebuffer is freed.
    void grabbingFinished();

protected:
    /// Takes frames for as long as isRecording(), or until there are no more.
    virtual void record() = 0;

    /// False after a stop, after a failure, and when the view has gone.
    bool isRecording() const { return !m_IsStopped && !m_HasFailed; }
    bool hasFailed() const { return m_HasFailed; }
    void fail(const QString& warning);
    /// Ends early with a stop.
    void pause(int milliseconds) const;

    /// Has the application thread call prepare() and draw a frame, and appends that. False, after a moment, when
    /// prepare() says no or a command has locked the scene: to wait for it there would freeze the window.
    bool grabPicture(const std::function<bool()>& prepare = {});
    /// Appends the last frame that was drawn.
    void appendFrame();
    qint64 getFrameCount() const { return m_Chunks.getFrameCount(); }
    /// A view that showed every step would more than double the time of a synced recording.
    void letViewDrawRarely(bool rarely);

    const int m_Fps;

private:
    void run() final;
    bool drawFrame();

    /// Application thread only.
    const QPointer<zeb::gui::ScenePanel> mp_Panel;
    std::unique_ptr<OffscreenView> mp_View;
    QImage m_Frame;
    ChunkWriter m_Chunks;
    std::atomic<bool> m_HasFailed{false};
    std::atomic<bool> m_IsStopped{false};
    std::atomic<bool> m_HasEnded{false};
};

/// Takes frame k at k / fps seconds. When drawing is too slow for that, the last frame is repeated: the video lasts as
/// long as the recording did.
class FreeGrabber : public Grabber
{
public:
    static constexpr Priority ThreadPriority = HighestPriority;
    using Grabber::Grabber;

    /// For the frames that are missing at the stop. At a rate that the machine cannot even copy, they could take hours.
    int m_LongestCatchingUpMs = 15000;

private:
    void record() override;
    /// False when goOn() said no before the video had this length.
    bool repeatFrameUntil(double seconds, const std::function<bool()>& goOn);
};

/// Takes a frame of each step of the current path, from the one at which it stands. The path is left at the last.
class SyncedGrabber : public Grabber
{
public:
    static constexpr Priority ThreadPriority = InheritPriority;
    using Grabber::Grabber;

private:
    void record() override;
};

} // namespace zeb::grab
