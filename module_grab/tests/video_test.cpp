/*
 * Records views and checks the videos, either with ffprobe and ffmpeg, which must be installed, or
 * through a TestEncoder registered for the suffix "test". Synced recordings go through the steps
 * of a path and end by themselves; free ones follow the clock until they are stopped, aborted or
 * fail. The fixture starts them by command, as from the form, and a Probe in the scene counts,
 * slows or interrupts their frames. Other tests drive VideoHandler or FreeGrabber directly.
 */
#include "kernel/main/window/defaultcommandwidget.h"
#include "module_grab/chunkwriter.h"
#include "module_grab/grabber.h"
#include "module_grab/tests/testencoder.h"
#include "module_grab/tests/viewtest.h"
#include "module_grab/videohandler.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QElapsedTimer>
#include <QMdiSubWindow>
#include <QPushButton>
#include <QScreen>

#include <optional>

using namespace testing;
using namespace zeb::grab;
using namespace zeb::grab::fixtures;
using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::grab::video::Encoder;
using zeb::grab::video::VideoEncoder;
using zeb::math::Matrix4;
using zeb::test::actionOf;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

QByteArray outputOf(const QString& program, const QString& arguments, const QString& file)
{
    QProcess process;
    // The arguments are split at spaces, so none of them may contain one; the file is passed apart
    // from them. With "-v error" the program prints nothing unless something is wrong, so any
    // message fails the test.
    process.start(program, QStringList{"-v", "error", "-i", file} + arguments.split(' '));
    process.waitForFinished(zeb::test::Patience);
    EXPECT_EQ(process.readAllStandardError().toStdString(), "");
    return process.readAllStandardOutput();
}

/// Codec, width, height, rate and number of frames, as another program reads them.
QString describe(const QString& file)
{
    // The frames are counted by decoding them, not taken from the header of the file.
    const char* const facts = "-count_frames -of csv=p=0 -show_entries "
                              "stream=codec_name,width,height,r_frame_rate,nb_read_frames";
    return outputOf("ffprobe", facts, file).trimmed();
}

std::vector<QImage> decode(const QString& file, QSize size)
{
    const QByteArray pixels = outputOf("ffmpeg", "-f rawvideo -pix_fmt bgra -", file);
    // The bytes b, g, r, a are how RGB32 lies in memory on a little-endian machine. Raw output has
    // no borders between frames, so size must be exactly that of the video.
    std::vector<QImage> frames;
    // QImage does not copy the memory it is given, and pixels is gone after the return; hence the
    // copy().
    for (int at = 0; at < pixels.size(); at += 4 * size.width() * size.height())
        frames.push_back(QImage(reinterpret_cast<const uchar*>(pixels.data()) + at, size.width(), size.height(),
                                QImage::Format_RGB32)
                             .copy());
    return frames;
}

// The mean position of the pixels whose red and green both exceed blue by more than 40. Greys
// never do, so the background does not count. Without any yellow it is (0, 0).
QPointF findMiddleOfYellow(const QImage& frame)
{
    QPointF sum;
    int count = 0;
    for (int y = 0; y < frame.height(); ++y)
        for (int x = 0; x < frame.width(); ++x)
            if (const QRgb color = frame.pixel(x, y); std::min(qRed(color), qGreen(color)) > qBlue(color) + 40) {
                sum += QPointF(x, y);
                ++count;
            }
    return sum / std::max(count, 1);
}

struct Video : ViewTest
{
    Video()
    {
        // Comes before the registration below, as refreshing drops the encoders registered by
        // hand.
        VideoEncoder::getInstance()->refreshPlugins();
        // The encoders are given this journal by address, so it has to outlive each of them.
        VideoEncoder::getInstance()->registerEncoder(&TestEncoder::create, "test", "Test", &journal);
        // The handler of paths is shared by all tests, so a path of the one before has to be
        // cleared.
        paths.getTrajectoryInfo()->reInit();
        paths.switchMode(TrajectoryHandler::SIMPLE);
    }

    /// Ten steps from left to right in the upper half of the view, with the ball at the last as after a calculation.
    TrajectoryResult& addPath(TrajectoryHandler::MODE mode)
    {
        const ElementHandle ball = addBall("ball", 8, Qt::yellow);
        std::deque<zeb::math::Vector4> points;
        std::deque<Matrix4> matrices;
        // Step n is at x = 10 n - 50, from -50 to 40, always at y = 30.
        for (int step = 0; step < 10; ++step) {
            points.emplace_back(10 * step - 50, 30, 0, 1);
            matrices.push_back(Matrix4::createTranslation(10 * step - 50, 30, 0));
        }
        ball->setTransformMatrix(matrices.back());
        paths.switchMode(mode);
        // A simple path is given as points for its element, an advanced one as matrices. The mode
        // is switched before, so that the current result is the one just filled.
        if (mode == TrajectoryHandler::SIMPLE) {
            paths.getTrajectoryInfo()->setSceneElement(ball.get());
            paths.getTrajectoryInfo()->setPoints(points);
        } else {
            paths.getAdvancedTrajectoryInfo()->setTrianglesAndMatrices(matrices, {}, ball);
        }
        return *paths.getCurrentResult();
    }

    QString command(const QString& name, const QString& rest) const
    {
        return QString("grabvideo(%1,%2)").arg(path(name), rest);
    }
    QString warningsOf(const QString& name, const QString& rest)
    {
        run(command(name, rest));
        // Without the folder, whose name changes from run to run, the warnings can be compared as
        // fixed texts.
        return takeWarnings().join('\n').remove(folder.path() + '/');
    }

    /// As from the form.
    void startRecording(const QString& name)
    {
        // Counted before the start, so that this also works while another recording runs.
        const int count = findStopButtons().size();
        Overseer::executeNativeCommand(command(name, "64,48,0"));
        // The command runs on its own, so a test may go on only once the recording is seen to run:
        // the action is disabled and one more stop button is there.
        EXPECT_SOON(actionOf("grabvideo")->isEnabled(), false);
        EXPECT_SOON(findStopButtons().size(), count + 1);
    }

    static QList<QPushButton*> findStopButtons()
    {
        QList<QPushButton*> buttons;
        for (auto* const row : Overseer::getMainWindow()->findChildren<DefaultCommandWidget*>())
            buttons << row->findChild<QPushButton*>();
        return buttons;
    }

    /// Counts the frames that are drawn of it by anything but a view.
    struct Probe : zeb::scene::fixtures::PlainElement
    {
        void drawGL() override
        {
            // Recordings draw in the global context and the views in their own, so a repaint on
            // the screen is not counted.
            if (QOpenGLContext::currentContext() != zeb::scene::_GlobalContext()->glContext())
                return;
            ++frames;
            QThread::msleep(slowness);
            // Called while the frame is still being drawn, after it was counted and delayed. A
            // test can thus stop, abort or lock at a known frame.
            afterFrame();
        }
        int frames = 0;
        int slowness = 0;
        std::function<void()> afterFrame = [] {};
    };
    Probe& addProbe()
    {
        auto* const probe = new Probe;
        scene->addElement(probe);
        return *probe;
    }

    Journal journal;
    TrajectoryHandler& paths = *TrajectoryHandler::getInstance();
};

TEST_F(Video, ThePluginKeepsPureColours)
{
    // The suffixes are sorted; the one in the middle is the test encoder of the fixture.
    EXPECT_THAT(VideoEncoder::getInstance()->getLoadableFiles(),
                ElementsAre(Pair("MP4", "H.264 video"), _, Pair("WEBM", "VP9 video")));
    EXPECT_THAT(*PluginLibraries::findInformations("Grab"), SizeIs(1));

    const std::vector<QRgb> colors = {0xff0000, 0x00ff00, 0x0000ff};
    // Also tries a colon in the name and a suffix in mixed case.
    for (const QString& file : {path("a:b.Mp4"), path("a.webm")}) {
        const std::unique_ptr<Encoder> encoder(VideoEncoder::getInstance()->getEncoder(file));
        // Neither side is a multiple of 16, the size of the blocks of H.264, so a video that was
        // not cropped would have a wrong size.
        QImage frame(66, 50, QImage::Format_ARGB32);
        ASSERT_TRUE(encoder->setOutputParameters(file, frame.width(), frame.height(), 25, 1200000));
        ChunkWriter chunks(*encoder, {});
        for (const QRgb color : colors) {
            // These colours have an alpha of 0, so the encoder has to ignore it.
            frame.fill(color);
            chunks.append(frame);
        }
        chunks.finish();
        ASSERT_TRUE(encoder->waitForFinish());

        const std::vector<QImage> frames = decode(file, frame.size());
        ASSERT_EQ(frames.size(), colors.size());
        for (std::size_t i = 0; i < colors.size(); ++i)
            for (const int shift : {0, 8, 16})
                EXPECT_NEAR(frames[i].pixel(30, 20) >> shift & 255, colors[i] >> shift & 255, 5)
                    << qPrintable(file) << i;
    }
}

TEST_F(Video, ASyncedRecordingShowsEachStepFromTheCurrentOne)
{
    // A recording that begins at step 3 of 0 to 9 has 7 frames, one that begins at 0 has 10. The
    // odd width of 1001 is rounded up to 1002.
    const struct
    {
        TrajectoryHandler::MODE mode;
        int first;
        const char* name;
        const char* facts;
    } cases[] = {{TrajectoryHandler::SIMPLE, 3, "a.mp4", "h264,1002,500,25/1,7"},
                 {TrajectoryHandler::SIMPLE, 3, "a.webm", "vp9,1002,500,25/1,7"},
                 {TrajectoryHandler::ADVANCED, 0, "b.mp4", "h264,1002,500,25/1,10"}};
    for (const auto& [mode, first, name, facts] : cases) {
        SCOPED_TRACE(name);
        scene->cleanScene();
        TrajectoryResult& result = addPath(mode);
        result.setPosition(first);
        EXPECT_EQ(warningsOf(name, "1001,500,1"), "");
        EXPECT_EQ(describe(path(name)), facts);
        // A synced recording leaves the path at its last step.
        EXPECT_EQ(result.getPosition(), 9u);

        // Half the height, 250 pixels, shows 200 × tan(22.5°) = 82.8 units, so a unit is 3.02
        // pixels. Step 3, at x = -20, is expected at 501 - 60 = 441.
        const double pixelsPerUnit = 250 / (200 * std::tan(M_PI / 8));
        int step = first;
        for (const QImage& frame : decode(path(name), {1002, 500})) {
            // The tolerance of 8 below is less than half a step of 30 pixels, so a frame that
            // shows the wrong step fails.
            const QPointF middle = findMiddleOfYellow(frame);
            // A step is 30 pixels. The points of the path, which grow with the picture, cover some of the ball.
            EXPECT_NEAR(middle.x(), 501 + (10 * step++ - 50) * pixelsPerUnit, 8);
            EXPECT_NEAR(middle.y(), 250 - 30 * pixelsPerUnit, 5);
        }
    }
}

TEST_F(Video, ARecordedViewStaysWholeInFrontOfAnother)
{
    addPath(TrajectoryHandler::SIMPLE).setPosition(0);
    auto* const front = openView();
    // Holds each colour that the pixel ever had; a single repaint with something else would add a
    // second one.
    std::set<QRgb> shown;
    const auto lookAtScreen = [&] {
        QApplication::processEvents();
        const QImage window = front->screen()->grabWindow(front->window()->winId()).toImage();
        shown.insert(window.pixel(front->mapTo(front->window(), {50, 50})));
    };
    VideoHandler handler;
    std::atomic<bool> isFinished{false};
    // Connected without a receiver, so the lambda runs in the thread that emits the signal; hence
    // the atomic.
    QObject::connect(&handler, &VideoHandler::grabbingFinished, [&] { isFinished = true; });
    ASSERT_TRUE(handler.startSyncedGrabbing(path("a.mp4"), 640, 480, front));
    QElapsedTimer time;
    time.start();
    // Gives up after a minute, so that a recording that hangs fails the test and does not block
    // it.
    while (!isFinished && time.elapsed() < 60000)
        lookAtScreen();
    EXPECT_TRUE(isFinished);
    // The grey of the background, 76 = 0x4c. The point is at the upper left, away from the path.
    EXPECT_THAT(shown, ElementsAre(0xff4c4c4c));
}

TEST_F(Video, TheHandlerTakesTheViewsSizeAndTellsItsProgress)
{
    addPath(TrajectoryHandler::SIMPLE).setPosition(7);
    panel->setFixedSize(201, 101);
    VideoHandler handler;
    std::vector<int> percents;
    std::atomic<bool> isFinished{false};
    QObject::connect(&handler, &VideoHandler::progressChanged, [&](int percent) {
        if (percent > 0)
            percents.push_back(percent);
    });
    QObject::connect(&handler, &VideoHandler::grabbingFinished, [&] { isFinished = true; });
    // A height of 0 asks for the size of the view, and the width of 640 is ignored with it. 201 ×
    // 101 is rounded up to 202 × 102.
    ASSERT_TRUE(handler.startSyncedGrabbing(path("a.mp4"), 640, 0, panel));
    EXPECT_SOON(isFinished.load(), true);
    EXPECT_TRUE(handler.finishGrabbing());
    // Three frames, steps 7, 8 and 9 of 10, told as 70, 80 and 90 percent.
    EXPECT_THAT(percents, ElementsAre(70, 80, 90));
    EXPECT_EQ(describe(path("a.mp4")), "h264,202,102,25/1,3");

    // The handler is a temporary and is destroyed at the end of this expression, while it records.
    // That has to end the recording and remove its file.
    ASSERT_TRUE(VideoHandler().startGrabbing(path("deleted.mp4"), 16, 16, panel));
    EXPECT_THAT(filesIn(folder), ElementsAre("a.mp4"));
}

TEST_F(Video, WhatIsRefusedOrFailsSaysSoAndCostsNoFile)
{
    writeFile(path("a.test"), "older");
    EXPECT_EQ(warningsOf("a.test", "x,16,1"), "Parameter failure");
    // 15 is refused although rounding up to an even number would make it 16: the check is on what
    // was asked for.
    for (const char* size : {"15,16,1", "16,-2,1"})
        EXPECT_EQ(warningsOf("a.test", size), "Selected width or height is to small (min. 16)");
    // The largest int is rounded up to 2147483648, which an int cannot hold, so the size has to be
    // calculated wider.
    EXPECT_TRUE(
        warningsOf("a.test", "2147483647,17,1").startsWith("You can not grab videos with size 2147483648 x 18"));
    // A known suffix counts only at the end of the name.
    EXPECT_EQ(warningsOf("a.mp4.b", "16,16,1"), "No encoder for file 'a.mp4.b' found");
    EXPECT_EQ(warningsOf("no/a.mp4", "16,16,0"), "Encoder: Couldn't open file 'no/a.mp4' for writing");
    for (const QString name : {"a.mp4", "a.webm"})
        EXPECT_EQ(warningsOf(name, "16,16,1"),
                  "There are no steps to record: calculate a path first, or record without \"sync\"\nVideo '" + name +
                      "' was not written");

    // Nobody stops these recordings. Each frame fills a chunk.
    run("setvideosettings(1,25,100,0)");
    // Chunks are counted from 0, so the second one fails; that failure has to end the recording.
    journal.onChunk = [](int chunk) { return chunk != 1; };
    EXPECT_EQ(warningsOf("a.test", "512,512,0"), "Couldn't encode chunk!\nVideo 'a.test' was not written");
    journal.canStart = false;
    EXPECT_EQ(warningsOf("a.test", "512,512,0"), "Couldn't initialize video encoding\nVideo 'a.test' was not written");
    EXPECT_TRUE(temporary.isEmpty());
    journal.canStart = true;
    // No file can be created in /proc, so the temporary file for the first chunk fails.
    qputenv("TMPDIR", "/proc");
    EXPECT_TRUE(warningsOf("a.test", "512,512,0").startsWith("Couldn't open temporary file"));

    closeViews();
    EXPECT_EQ(warningsOf("a.test", "0,0,0"), "There is no active scene window selected");
    EXPECT_THAT(filesIn(folder), ElementsAre("a.test"));
    EXPECT_EQ(readFile(path("a.test")), "older");
}

TEST_F(Video, AFreeRecordingLastsAsLongAsItDidAlsoWhenDrawingIsSlow)
{
    Probe& probe = addProbe();
    // A frame takes 200 ms to draw but lasts 40 ms in the video, so frames have to be repeated to
    // keep the time.
    probe.slowness = 200;
    // The true length lies between the two: one clock starts before the command, the other after
    // the first frame, and the shorter is read before the stop.
    QElapsedTimer atMost, atLeast;
    atMost.start();
    startRecording("a.test");
    EXPECT_SOON(probe.frames, Ge(1));
    atLeast.start();
    EXPECT_SOON(probe.frames, Ge(6));
    const qint64 shortest = atLeast.elapsed();
    findStopButtons().front()->click();
    EXPECT_SOON(findStopButtons().size(), 0);

    // The test encoder writes 4 bytes for each frame, and a frame lasts 40 ms at 25 per second:
    // 120 bytes are 30 frames, or 1200 ms.
    const int lasts = readFile(path("a.test")).size() / 4 * 40;
    EXPECT_GE(lasts, shortest - 40);
    EXPECT_LE(lasts, atMost.elapsed() + 40);
    EXPECT_TRUE(actionOf("grabvideo")->isEnabled());
}

TEST_F(Video, ARecordingThatIsBehindAtItsStopCatchesUpOrSaysThatItCouldNot)
{
    Probe& probe = addProbe();
    probe.slowness = 200;
    // Records until the first drawn frame calls the given end, and returns the number of frames in
    // the file. The grabber is declared after the encoder, so it is gone before the encoder is.
    const auto countFrames = [&](void (Grabber::*end)(), int catchingUpMs) {
        TestEncoder encoder(journal);
        encoder.setOutputParameters(path("a.test"), 16, 16, 25, 1000);
        FreeGrabber grabber(panel, {16, 16}, encoder, {});
        grabber.m_LongestCatchingUpMs = catchingUpMs;
        // Called within the drawing, after its 200 ms, so the recording is already about 200 / 40
        // = 5 frames behind.
        probe.afterFrame = [&] { (grabber.*end)(); };
        grabber.start();
        grabber.waitForEnd();
        EXPECT_TRUE(encoder.waitForFinish());
        return readFile(path("a.test")).size() / 4;
    };
    EXPECT_GE(countFrames(&Grabber::stop, zeb::test::Patience), 5);
    // An abort catches up nothing and gives no warning; the frame in hand is all there is.
    EXPECT_EQ(countFrames(&Grabber::abort, zeb::test::Patience), 1);
    EXPECT_THAT(takeWarnings(), IsEmpty());
    // With no time for catching up, the stop keeps the one frame and has to say that the video is
    // too short.
    EXPECT_EQ(countFrames(&Grabber::stop, 0), 1);
    EXPECT_TRUE(takeWarnings().join("").startsWith("The video is shorter than its recording"));
}

TEST_F(Video, TwoViewsRecordAtOnceAndClosingOneAbortsItsRecording)
{
    writeFile(path("first.mp4"), "older");
    startRecording("first.mp4");
    EXPECT_EQ(warningsOf("again.mp4", "0,0,0"), "Video grabbing is currently running on that scene window");
    // The new view becomes the active one and has no recording yet, so the action is enabled
    // again.
    openView();
    EXPECT_TRUE(actionOf("grabvideo")->isEnabled());
    startRecording("second.mp4");

    takeConsole();
    // Closes the window around the panel, as a user would.
    panel->parentWidget()->close();
    EXPECT_SOON(findStopButtons().size(), 1);
    EXPECT_THAT(takeConsole(), ElementsAre("Video grabbing aborted"));
    EXPECT_EQ(readFile(path("first.mp4")), "older");

    // Added after the first recording has ended, so the frames counted are those of the second.
    const Probe& probe = addProbe();
    EXPECT_SOON(probe.frames, Ge(2));
    findStopButtons().front()->click();
    EXPECT_SOON(findStopButtons().size(), 0);
    EXPECT_TRUE(describe(path("second.mp4")).startsWith("h264,64,48,25/1,"));
    EXPECT_THAT(filesIn(folder), ElementsAre("first.mp4", "second.mp4"));
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(Video, AStopBeforeTheFirstFrameEndsTheRecording)
{
    addPath(TrajectoryHandler::SIMPLE);
    // Held to the end of the test, so the recording cannot move the path to its first step.
    const zeb::scene::SceneLocker lock(scene.get(), zeb::scene::SceneLocker::LOCK_TRANSFORM);
    Overseer::executeNativeCommand(command("a.mp4", "64,48,1"));
    // The file and the button show that the recording has begun and waits for the lock; an earlier
    // stop would test something else.
    EXPECT_SOON(filesIn(folder).size() == 1 && findStopButtons().size() == 1, true);
    findStopButtons().front()->click();
    EXPECT_SOON(findStopButtons().size(), 0);
    EXPECT_THAT(takeWarnings(), ElementsAre("The recording ended before its first frame", _));
    EXPECT_THAT(filesIn(folder), IsEmpty());
}

TEST_F(Video, ClosingTheViewAbortsASyncedRecording)
{
    TrajectoryResult& result = addPath(TrajectoryHandler::SIMPLE);
    // The recording waits for this lock after its first frame.
    std::optional<zeb::scene::SceneLocker> lock;
    // Called from within the first frame, so the next step finds the scene locked.
    addProbe().afterFrame = [&] { lock.emplace(scene.get(), zeb::scene::SceneLocker::LOCK_TRANSFORM); };
    takeConsole();
    Overseer::executeNativeCommand(command("a.mp4", "64,48,1"));
    EXPECT_SOON(lock.has_value() && findStopButtons().size() == 1, true);
    // Must wake the recording from its wait; the lock is still held here.
    closeViews();
    EXPECT_SOON(findStopButtons().size(), 0);
    EXPECT_THAT(takeConsole(), Contains("Video grabbing aborted"));
    // The recording would have left the path at step 9 if it had gone on.
    EXPECT_EQ(result.getPosition(), 0u);
    EXPECT_THAT(filesIn(folder), IsEmpty());
}

// The last test: no command starts after it.
TEST_F(Video, TheEndOfTheProgramFinishesTheVideo)
{
    const Probe& probe = addProbe();
    startRecording("a.webm");
    EXPECT_SOON(probe.frames, Ge(2));
    // Has to wait until the running video is written; a file that was cut short could not be
    // decoded without errors below.
    Overseer::getCommandProcessor()->shutDown();
    EXPECT_THAT(decode(path("a.webm"), {64, 48}).size(), Ge(2u));
}

} // namespace
