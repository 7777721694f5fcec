/*
 * Sets up a recording, connects its two halves and takes them down in order. start() settles the
 * frame size, gets an encoder for the file and opens its output, and only then creates the
 * grabber, which passes frames to that encoder. At the end the grabber is stopped and waited for
 * first, so that no more chunks come when the encoder is told to finish or abort.
 */
#include "module_grab/videohandler.h"

#include "kernel/log/warn.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_grab/grabber.h"
#include "module_grab/video/videoencoder.h"
#include "module_scene/view/viewer.h"

#include <optional>

using zeb::log::warn;

namespace zeb::grab {

namespace {

// 641 becomes 642 and 640 stays. In 64 bits the largest int can be rounded up without overflow,
// and the size check refuses it before the cast back to int.
qint64 roundUpToEven(qint64 value)
{
    return (value + 1) & ~qint64(1);
}

/// Nothing, after a warning, when frames of that size cannot be drawn. Application thread.
std::optional<QSize> findFrameSize(QSize wanted, const VideoHandler::Panel& panel)
{
    if (!zeb::gui::Viewer::getInstance()->isFboAvailable()) {
        warn(QObject::tr("Your OpenGL implementation doesn't support framebuffer objects"));
        return std::nullopt;
    }
    // A panel that is gone gives 0 and ends in the warning below, so the later use of the panel is
    // never reached with null.
    const int largest = panel ? OffscreenView::getMaxTextureSize() : 0;
    if (largest <= 0) {
        warn(QObject::tr("Could not determine the maximum texture size"));
        return std::nullopt;
    }
    // A picture without any extent counts as 1 x 1 here and is rounded up to 2 x 2.
    const QSize size = wanted.isEmpty() ? panel->getPictureSize().expandedTo({1, 1}) : wanted;
    const qint64 width = roundUpToEven(size.width()), height = roundUpToEven(size.height());
    if (width > largest || height > largest) {
        warn(QObject::tr("You can not grab videos with size %1 x %2 because your max. texture size is %3")
                 .arg(width)
                 .arg(height)
                 .arg(largest));
        return std::nullopt;
    }
    return QSize(int(width), int(height));
}

} // namespace

VideoHandler::VideoHandler() = default;

VideoHandler::~VideoHandler()
{
    abortGrabbing();
}

template <class Kind>
bool VideoHandler::start(const QString& file, QSize wanted, const Panel& panel)
{
    std::optional<QSize> size;
    // The lambda writes to a local variable that is read on the next line, so the call has to wait
    // for it.
    zeb::util::runOnApplicationThread([&] { size = findFrameSize(wanted, panel); });
    if (!size)
        return false;
    mp_Encoder.reset(video::VideoEncoder::getInstance()->getEncoder(file));
    if (!mp_Encoder) {
        warn(tr("No encoder for file '%1' found").arg(file));
        return false;
    }
    const VideoSettings settings = VideoSettings::read();
    if (!mp_Encoder->setOutputParameters(file, size->width(), size->height(), settings.fps, settings.getBitRate()))
        return false;

    mp_Grabber = std::make_unique<Kind>(panel, *size, *mp_Encoder, settings);
    // Direct connections pass the signals on in the thread that emits them; queued ones would
    // depend on the event loop of the handler's thread. They are made before the grabber starts,
    // so that none of its signals is missed.
    connect(mp_Encoder.get(), &video::Encoder::progressChanged, this, &VideoHandler::progressChanged,
            Qt::DirectConnection);
    connect(mp_Grabber.get(), &Grabber::progressChanged, this, &VideoHandler::progressChanged, Qt::DirectConnection);
    connect(mp_Grabber.get(), &Grabber::grabbingFinished, this, &VideoHandler::grabbingFinished, Qt::DirectConnection);
    mp_Grabber->start(Kind::ThreadPriority);
    return true;
}

bool VideoHandler::startGrabbing(const QString& file, int width, int height, const Panel& panel)
{
    return start<FreeGrabber>(file, {width, height}, panel);
}

bool VideoHandler::startSyncedGrabbing(const QString& file, int width, int height, const Panel& panel)
{
    return start<SyncedGrabber>(file, {width, height}, panel);
}

bool VideoHandler::finishGrabbing()
{
    if (mp_Grabber) {
        mp_Grabber->stop();
        mp_Grabber->waitForEnd();
    }
    // This also covers a call without a recording, and a failed start whose encoder is still held.
    if (!mp_Grabber || !mp_Grabber->isWorthKeeping()) {
        abortGrabbing();
        return false;
    }
    const bool isWritten = mp_Encoder->waitForFinish();
    reset();
    return isWritten;
}

void VideoHandler::abortGrabbing()
{
    // Either pointer may be null, since the destructor comes here after a finished recording or a
    // failed start too.
    if (mp_Grabber) {
        mp_Grabber->abort();
        mp_Grabber->waitForEnd();
    }
    if (mp_Encoder)
        mp_Encoder->abortEncoding();
    reset();
}

void VideoHandler::reset()
{
    // The grabber was given a reference to the encoder, so it has to go first.
    mp_Grabber.reset();
    mp_Encoder.reset();
}

} // namespace zeb::grab
