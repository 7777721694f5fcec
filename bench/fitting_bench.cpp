// Cutting a large model, and drawing a large plane; each beside the work that it is held against.

#include "bench/frames.h"
#include "bench/hosting.h"
#include "kernel/main/command/command.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_fittingtools/tests/ring.h"
#include "module_scene/tests/models.h"

using namespace zeb::scene;
using namespace zeb::main;
using fixtures::addModel;
namespace shapes = zeb::mesh::shapes;

namespace {

/// 8 million triangles; a level plane cuts them in two circles of 8,000 points each.
SceneVCGModel* getRing()
{
    if (const auto ring = _GlobalScene()->getSceneElement("ring"))
        return static_cast<SceneVCGModel*>(ring.get());
    return addModel(shapes::ring(4000, 1000), "ring");
}

/// Finds the crossed faces on one thread.
void SerialPass(benchmark::State& state)
{
    const CMeshO& mesh = getRing()->getMeshModel()->m_Mesh;
    vcg::Point3<double> normal(0, 0, 1);
    benchmark::DoNotOptimize(normal);
    for (auto _ : state) {
        std::vector<const CFaceO*> crossed;
        for (const CFaceO& face : mesh.face) {
            int below = 0;
            for (int corner = 0; corner < 3 && !face.isDeleted(); ++corner)
                below += dot(normal, face.V(corner)->P()) - 0.01 < 0;
            if (below % 3 != 0)
                crossed.push_back(&face);
        }
        benchmark::DoNotOptimize(crossed);
    }
}

/// At most 1.5 times SerialPass.
void FitToLine(benchmark::State& state)
{
    SceneVCGModel* const ring = getRing();
    for (auto _ : state) {
        Overseer::executeCommand("fittoline(ring,[40,0,0.01,-40,0,0.01,0,0,1])", Command::Inline, false);
        if (ring->getChilds().size() != 2)
            return state.SkipWithError("found no two lines");
        _GlobalScene()->removeElementSubNodesOfType(ring, "SceneFittingLine");
    }
}

/// A model of a million triangles. With the argument 1 a plane holds them all: at most twice the time without it.
void FrameWithPlane(benchmark::State& state)
{
    _GlobalScene()->cleanScene();
    SceneVCGModel* const sheet = addModel(shapes::sheet(708), "sheet");
    sheet->translate(-35, -35, 0);
    if (state.range(0)) {
        for (const CFaceO& face : sheet->getMeshModel()->m_Mesh.face)
            sheet->addFaceSelection(&face);
        Overseer::executeCommand("fittoplane(sheet)", Command::Inline, false);
    }

    zeb::bench::View view;
    if (!view.isValid())
        return state.SkipWithError("needs a display with OpenGL");
    for (auto _ : state) {
        view.drawFrame();
        glFinish();
    }
}

void inRealTime(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

BENCHMARK(SerialPass)->Apply(inRealTime);
BENCHMARK(FitToLine)->Apply(inRealTime);
BENCHMARK(FrameWithPlane)->DenseRange(0, 1)->Iterations(5)->Apply(inRealTime);

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::fittingtools::ModuleFittingTools>(argc, argv);
}
