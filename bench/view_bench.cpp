// The view of one model: the time of a frame and of a click, against the number of triangles.

#include "mesh/operations.h"
#include "mesh/tests/shapes.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/view/picking.h"
#include "module_scene/view/scenepanel.h"

#include <QApplication>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

#include <cmath>

using namespace zeb::scene;
using zeb::util::ZPointer;

namespace {

const QSize ViewSize(1024, 768);

/// A wavy sheet of about so many triangles in the middle of the view.
ZPointer<Scene> sceneWith(long triangles)
{
    auto* const model = new MeshModel;
    model->m_Mesh = zeb::mesh::shapes::sheet(int(std::sqrt(triangles / 2.0)) + 1);
    zeb::mesh::updateNormals(model->m_Mesh, zeb::mesh::Normals::All);
    zeb::mesh::updateBox(model->m_Mesh);
    model->m_Loading = false;

    const ZPointer<Scene> scene = new Scene;
    auto* const element = new SceneVCGModel(model, "sheet");
    scene->addElement(element);
    element->translate(-35, -35, 0);
    return scene;
}

/// Draws when it is told to, not when the window system likes.
struct View : zeb::gui::ScenePanel
{
    explicit View(const ZPointer<Scene>& scene)
        : ScenePanel(scene, nullptr)
    {
        resize(ViewSize);
        grabFramebuffer();
    }

    void drawFrame()
    {
        makeCurrent();
        paintGL();
    }
};

/// The time per triangle must not grow.
void Frame(benchmark::State& state)
{
    View view(sceneWith(state.range(0)));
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
    int click = 0;
    for (auto _ : state) {
        const QPointF position(450 + ++click % 100, 400);
        const Pick met = pick(scene->getElementList(), camera.getRay(position, ViewSize), Scene::SELECT_FACE);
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
