#pragma once

#include <QObject>
#include <QPointer>

#include <memory>

namespace zeb::gui {
class ScenePanel;
}

namespace zeb::grab {

namespace video {
class Encoder;
}
class Grabber;

/// One recording of a view into a video file: a grabber takes the frames, and an encoder writes them meanwhile.
///
/// One thread, whichever, starts it once and then finishes or aborts it. Deleting it aborts it.
class VideoHandler : public QObject
{
    Q_OBJECT
public:
    using Panel = QPointer<zeb::gui::ScenePanel>;

    VideoHandler();
    ~VideoHandler() override;

    /// Records in real time until it is ended. A width or a height of 0 takes both from the panel, and odd ones are
    /// rounded up. False after a warning.
    bool startGrabbing(const QString& file, int width, int height, const Panel& panel);
    /// The same with one frame for each step of the current path, from the step at which it stands to its last.
    bool startSyncedGrabbing(const QString& file, int width, int height, const Panel& panel);
    bool isGrabbing() const { return mp_Grabber != nullptr; }

    /// Ends the recording and waits for the video of what was recorded. False, after a warning, when there is none.
    bool finishGrabbing();
    /// Ends the recording, and leaves no file.
    void abortGrabbing();

signals:
    /// From the threads of the grabber and of the encoder; -1 when it is not known.
    void progressChanged(int percent);
    /// From the grabber's thread, whatever has ended it.
    void grabbingFinished();

private:
    template <class Kind>
    bool start(const QString& file, QSize size, const Panel& panel);
    void reset();

    std::unique_ptr<video::Encoder> mp_Encoder;
    std::unique_ptr<Grabber> mp_Grabber;
};

} // namespace zeb::grab
