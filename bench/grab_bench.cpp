// Pictures and videos of a model of 500,000 triangles. Needs a display.

#include "bench/frames.h"
#include "bench/scripting.h"
#include "kernel/main/program.h"
#include "mesh/tests/shapes.h"
#include "module_grab/chunkwriter.h"
#include "module_grab/rendering/offscreenview.h"
#include "module_grab/rendering/tiledimage.h"
#include "module_grab/video/videoencoder.h"
#include "module_scene/tests/models.h"
#include "module_scene/view/viewer.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QApplication>
#include <QStandardPaths>
#include <QTemporaryDir>

using namespace zeb::grab;
using namespace zeb::scene;
using zeb::bench::secondsOf;
using zeb::math::Matrix4;
using zeb::trajectory::TrajectoryHandler;

namespace {

constexpr int Steps = 200;
const QSize FrameSize(1280, 720);

// The height follows from the width at 16:9, rounded down: 600 gives 337 rows, 10,000 gives 5625.
void drawImage(int width)
{
    QImage image(width, width * 9 / 16, QImage::Format_ARGB32);
    drawInTiles(image, Matrix4::createIdentity(), {1600, 900}, [](int) { return true; });
}

/// A width of 10,000 may take 12 times as long as one of 600.
void PosterImage(benchmark::State& state)
{
    if (!zeb::gui::Viewer::getInstance()->isFboAvailable())
        return state.SkipWithError("needs a display with OpenGL");
    // Drawn once untimed, so that what only the first picture costs does not count. The large
    // picture has about 278 times the pixels of the small one.
    drawImage(600);
    zeb::bench::compare(
        state, [] { drawImage(10000); }, [] { drawImage(600); });
}

// Needs at least `Steps` images, already of the size FrameSize, and draws into them in place. The
// trajectory stays at the last step afterwards.
void drawSteps(std::vector<QImage>& frames)
{
    OffscreenView view;
    const Frustum frustum = Frustum::centered(std::tan(M_PI / 8), FrameSize);
    for (int step = 0; step < Steps; ++step) {
        TrajectoryHandler::getInstance()->getCurrentResult()->showPosition(step);
        view.draw({Matrix4::createIdentity(), frustum, SceneDrawer::PASS_ALL}, frames[step], frames[step].rect());
    }
}

// The file's ending matters, since the encoder is chosen by the file name. `chunks` refers to the
// encoder and is declared after it, so that it is destroyed first.
void encode(const std::vector<QImage>& frames, const QString& file)
{
    const VideoSettings settings = VideoSettings::read();
    const std::unique_ptr<video::Encoder> encoder(video::VideoEncoder::getInstance()->getEncoder(file));
    encoder->setOutputParameters(file, FrameSize.width(), FrameSize.height(), settings.fps, settings.getBitRate());
    ChunkWriter chunks(*encoder, settings);
    for (const QImage& frame : frames)
        chunks.append(frame);
    // The chunks are finished before the wait for the encoder, and the wait belongs to the
    // measured time: without it, work still going on after the last frame could be missed.
    chunks.finish();
    encoder->waitForFinish();
}

/// With the window at work. It may take 1.3 times as long as drawing the frames and encoding them.
void SyncedRecording(benchmark::State& state)
{
    if (!zeb::gui::Viewer::getInstance()->isFboAvailable())
        return state.SkipWithError("needs a display with OpenGL");
    const QTemporaryDir folder;
    std::vector<QImage> frames(Steps);
    // Each image gets memory of its own, and filling it touches that memory before the clock
    // starts. Together the 200 frames take about 737 MB.
    for (QImage& frame : frames) {
        frame = QImage(FrameSize, QImage::Format_ARGB32);
        frame.fill(0);
    }
    // Drawing comes first, because encoding uses the pictures that it leaves in `frames`.
    const double drawing = secondsOf([&] { drawSteps(frames); });
    const double encoding = secondsOf([&] { encode(frames, folder.filePath("alone.mp4")); });

    const QString command =
        QString("grabvideo(%1,%2,%3,1)").arg(folder.filePath("a.mp4")).arg(FrameSize.width()).arg(FrameSize.height());
    double recording = 0;
    for (auto _ : state) {
        // Drawing the steps left the trajectory at step 199, so it goes back to the start before
        // recording.
        TrajectoryHandler::getInstance()->getCurrentResult()->setPosition(0);
        recording = zeb::bench::run(command);
    }
    // With 4 s for drawing, 6 s for encoding and 12 s for recording, the ratio is 1.2.
    state.counters = {{"drawing_s", drawing}, {"encoding_s", encoding}, {"ratio", recording / (drawing + encoding)}};
}

BENCHMARK(PosterImage)->Iterations(5)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(SyncedRecording)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

void addSheetWithPath()
{
    SceneVCGModel* const sheet = fixtures::addModel(zeb::mesh::shapes::sheet(501), "sheet");
    std::deque<zeb::math::Vector4> points;
    // One point for each step, so that every step drawn has a position: x runs from -55 to -15.2.
    // The path then shows step 100, at x = -35, which is where PosterImage finds the sheet.
    for (int step = 0; step < Steps; ++step)
        points.emplace_back(0.2 * step - 55, -35, 0, 1);
    zeb::trajectory::TrajectoryInfo& path = *TrajectoryHandler::getInstance()->getTrajectoryInfo();
    path.setSceneElement(sheet);
    path.setPoints(points);
    path.showPosition(Steps / 2);
}

} // namespace

int main(int argc, char** argv)
{
    QStandardPaths::setTestModeEnabled(true);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    zebSettings()->setValue("settings/donotshowwelcome", true);
    const QString installed = QCoreApplication::applicationDirPath() + "/../bin";
    const zeb::main::Program program(installed + "/modules");
    video::VideoEncoder::getInstance()->refreshPlugins(installed + "/plugins/video");
    addSheetWithPath();
    zeb::gui::Viewer::getInstance()->createSceneWindow();
    // Lets the new window handle its first events before a benchmark asks whether it can draw.
    QCoreApplication::processEvents();
    benchmark::RunSpecifiedBenchmarks();
}
