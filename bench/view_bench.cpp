// The view of one model: the time of a frame and of a click, against the number of triangles.

#include "bench/frames.h"
#include "mesh/tests/shapes.h"
#include "module_scene/tests/models.h"
#include "module_scene/view/picking.h"

#include <QApplication>
#include <QStandardPaths>

#include <cmath>

using namespace zeb::scene;
using zeb::util::ZPointer;

namespace {

/// A wavy sheet of about so many triangles in the middle of the view.
ZPointer<Scene> sceneWith(long triangles)
{
    const ZPointer<Scene> scene = new Scene;
    fixtures::addModel(zeb::mesh::shapes::sheet(int(std::sqrt(triangles / 2.0)) + 1), "sheet", *scene)
        ->translate(-35, -35, 0);
    return scene;
}

/// The time per triangle must not grow.
void Frame(benchmark::State& state)
{
    zeb::bench::View view(sceneWith(state.range(0)));
    if (!view.isValid())
        return state.SkipWithError("needs a display with OpenGL");
    double angle = 0;
    for (auto _ : state) {
        angle += 0.01;
        view.setRotation({0, 0, std::sin(angle), std::cos(angle)});
        view.drawFrame();
    }
    state.counters["per_triangle"] = {double(state.range(0)),
                                      benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
    state.counters["frames"] = {1, benchmark::Counter::kIsIterationInvariantRate};
}

/// From the pixel to the command string; 50 ms at most for 2 million triangles.
void PickFace(benchmark::State& state)
{
    const ZPointer<Scene> scene = sceneWith(state.range(0));
    const Camera camera;
    const QSize viewSize(1024, 768);
    int click = 0;
    for (auto _ : state) {
        const QPointF position(450 + ++click % 100, 400);
        const Pick met = pick(scene->getElementList(), camera.getRay(position, viewSize), Scene::SELECT_FACE);
        if (selectionCommand("selectface", Scene::SELECT_FACE, met).isEmpty())
            return state.SkipWithError("met no face");
    }
}

void bySize(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Arg(125'000)->Arg(500'000)->Arg(2'000'000)->Unit(benchmark::kMillisecond);
    benchmark->UseRealTime()->MeasureProcessCPUTime();
}

BENCHMARK(Frame)->Apply(bySize);
BENCHMARK(PickFace)->Apply(bySize);

} // namespace

int main(int argc, char** argv)
{
    QStandardPaths::setTestModeEnabled(true);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
