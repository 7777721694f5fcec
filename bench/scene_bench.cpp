/*
 * Measures the scene without a window: adding many elements, moving one with its selected points,
 * and writing and reading a large mesh entry in memory. The first two work on scenes of their own,
 * so no state passes between them. The mesh benchmarks share one sheet, which is built at the
 * first writing and kept until the process ends.
 */
#include "mesh/tests/shapes.h"
#include "module_scene/model/meshentry.h"
#include "module_scene/tests/fixtures.h"

#include <QBuffer>

#include <benchmark/benchmark.h>

using namespace zeb::scene;
using namespace zeb::scene::fixtures;
using zeb::util::ZPointer;

namespace {

/// The argument tells how many; all have one name.
void AddElements(benchmark::State& state)
{
    for (auto _ : state) {
        const ZPointer<Scene> scene = new Scene;
        scene->addElement(new SceneVCGModel(makeTriangle(), "model"));
        for (int i = 0; i < state.range(); ++i)
            scene->addElement(new PlainElement);
        // Emptying the scene grows with the number of elements too, so it is kept out of the time.
        state.PauseTiming();
        scene->cleanScene();
        state.ResumeTiming();
    }
    // Gives Complexity() the count against which it fits the growth of the time.
    state.SetComplexityN(state.range());
}

/// The argument tells how many selected points move along.
void TransformStep(benchmark::State& state)
{
    const ZPointer<Scene> scene = new Scene;
    const ElementHandle element = new PlainElement;
    scene->addElement(element.get());
    for (int i = 0; i < state.range(); ++i)
        scene->addSelectedPoint(zeb::math::Vector4(i, 0, 0, 1), element.get());
    const auto step = zeb::math::Matrix4::createTranslation(0.01, 0, 0);
    for (auto _ : state) {
        // Each iteration is a whole move of a single step, from start to finish. The shifts add
        // up, by 0.01 in x each time.
        element->transformStart(false);
        *element += step;
        element->transformFinish(nullptr);
    }
}

/// Two million faces.
QByteArray writeSheet()
{
    // 1000 points a side make 2 * 999 * 999 = 1,996,002 triangles.
    static const CMeshO sheet = zeb::mesh::shapes::sheet(1000);
    QByteArray entry;
    // Room set aside in advance, so that the array need not be moved and copied again and again as
    // it grows.
    entry.reserve(140'000'000);
    QBuffer device(&entry);
    device.open(QIODevice::WriteOnly);
    MeshEntry::write(sheet, device, false);
    return entry;
}

void WriteMeshEntry(benchmark::State& state)
{
    // This call also builds the shared sheet, which would otherwise fall into the first timed
    // iteration.
    const qint64 size = writeSheet().size();
    for (auto _ : state)
        writeSheet();
    state.SetBytesProcessed(state.iterations() * size);
}

void ReadMeshEntry(benchmark::State& state)
{
    QByteArray entry = writeSheet();
    for (auto _ : state) {
        // A new device starts at the beginning of the entry, whereas a used one would stand at its
        // end.
        QBuffer device(&entry);
        device.open(QIODevice::ReadOnly);
        CMeshO mesh;
        // The counts are read first, being an argument, and leave the device where the mesh itself
        // begins.
        MeshEntry::read(MeshEntry::readCounts(device), device, mesh);
    }
    state.SetBytesProcessed(state.iterations() * entry.size());
}

// Runs with 100, 1000 and 10,000 elements.
BENCHMARK(AddElements)->RangeMultiplier(10)->Range(100, 10000)->Complexity()->Unit(benchmark::kMillisecond);
// Without selected points, the first run shows what the move of the element alone costs.
BENCHMARK(TransformStep)->Arg(0)->Arg(10)->Unit(benchmark::kMicrosecond);
BENCHMARK(WriteMeshEntry)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadMeshEntry)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
