// Setting a level of detail, beside the simplification alone; and stopping it.

#include "bench/hosting.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "mesh/simplify.h"
#include "mesh/tests/shapes.h"
#include "module_lod/commands/setlod.h"
#include "module_lod/lodmodule.h"
#include "module_scene/tests/models.h"

using namespace zeb::scene;
using namespace zeb::main;

namespace {

// Counts points along one side, not triangles: 1001 points make 1000 cells a side with two
// triangles each, so 2 * 1000 * 1000.
constexpr int TwoMillion = 1001;
constexpr int EightMillion = 2001;

// Cleans the scene first, so that "sheet" in a command can mean only this model. The reference
// leads into the model in the scene and must not be used after the next cleaning.
const CMeshO& replaceSheet(int size)
{
    _GlobalScene()->cleanScene();
    return fixtures::addModel(zeb::mesh::shapes::sheet(size), "sheet")->getMeshModel()->m_Mesh;
}

void SimplifiedAlone(benchmark::State& state)
{
    const CMeshO& mesh = replaceSheet(TwoMillion);
    for (auto _ : state)
        benchmark::DoNotOptimize(zeb::mesh::simplified(mesh, mesh.fn / 4, {}));
}

/// At most 1.2 times SimplifiedAlone.
void SetLod(benchmark::State& state)
{
    // The 0.25 in the command asks for the same share as mesh.fn / 4 in SimplifiedAlone, on a
    // sheet of the same size.
    replaceSheet(TwoMillion);
    for (auto _ : state)
        Overseer::executeCommand("setlod(sheet,0.25)", Command::Inline, false);
}

/// From the stop, so many milliseconds into the run, to its end: under a second.
void StopSetLod(benchmark::State& state)
{
    replaceSheet(EightMillion);
    for (auto _ : state) {
        state.PauseTiming();
        // Lives on the stack of this iteration, so the wait at the end must come before the
        // command goes out of scope.
        zeb::commands::lod::SetLod command;
        command.setParameters({"sheet", "0.01"});
        command.getFuture()->setWait(true, 16);
        Overseer::getCommandProcessor()->processCommand(&command, Command::Own);
        // Sleeps while the timing is paused, so that only the span from abort() to the end of the
        // run counts.
        QThread::msleep(state.range(0));
        state.ResumeTiming();
        command.abort();
        command.getFuture()->wait();
    }
}

BENCHMARK(SimplifiedAlone)->Iterations(3)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(SetLod)->Iterations(3)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(StopSetLod)->Arg(100)->Arg(1500)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::lod::LodModule>(argc, argv);
}
