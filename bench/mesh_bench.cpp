/*
 * Times work on generated sheets: loading, adjacency, hits of a ray, simplification and writing.
 * Most benchmarks build their input first and then hand measure() a function that returns the
 * seconds of one run, so the preparation stays out of the result. Loading is also set against a
 * plain read of the same file. Two command line switches leave before any benchmark is registered:
 * one writes a sheet file, the other prints the memory that loading takes.
 */
#include "bench/loadroad.h"
#include "mesh/geometry.h"
#include "mesh/simplify.h"
#include "mesh/tests/placements.h"
#include "mesh/tests/plyfile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

using namespace zeb::bench;
using namespace zeb::mesh;

namespace {

constexpr int TextSheet = 1000;

/// One thread reads the file into a small buffer.
void readPlainly(const std::string& path)
{
    // One MiB, filled again and again, so the whole file is never held at once.
    std::vector<char> buffer(1 << 20);
    const int file = open(path.c_str(), O_RDONLY);
    // read() gives 0 at the end of the file and -1 on an error; either ends the loop.
    while (read(file, buffer.data(), buffer.size()) > 0)
        benchmark::DoNotOptimize(buffer.data());
    close(file);
}

void PlainRead(benchmark::State& state)
{
    const std::string path = sheetFile(LargeSheet, false);
    measure(state, [&] { return secondsOf([&] { readPlainly(path); }); });
}

void Load(benchmark::State& state, int size, bool isText)
{
    const std::string path = sheetFile(size, isText);
    measure(state, [&] {
        // A new mesh for each run, so that loading starts from an empty one. It is destroyed after
        // the seconds are taken.
        CMeshO mesh;
        const double seconds = secondsOf([&] { load(mesh, path); });
        // Each run overwrites the counter, so the last one is reported: 0.9 s of loading beside
        // 0.3 s of reading gives 3.
        state.counters["ratio"] = seconds / secondsOf([&] { readPlainly(path); });
        return seconds;
    });
}

void UpdateAdjacency(benchmark::State& state)
{
    CMeshO mesh = shapes::sheet(LargeSheet);
    measure(state, [&] { return secondsOf([&] { updateAdjacency(mesh, Adjacency); }); });
}

void NearestHit(benchmark::State& state)
{
    const CMeshO mesh = shapes::sheet(LargeSheet);
    const zeb::scene::CFaceO* face;
    shapes::Point hit;
    double t;
    measure(state, [&] { return secondsOf([&] { nearestHit(mesh, {}, {{31, 32, 50}, {31, 32, 0}}, face, hit, t); }); });
}

CMeshO shuffled(const CMeshO& mesh)
{
    shapes::Surface surface{shapes::points(mesh), shapes::triangles(mesh)};
    // The fixed seed gives the same order in every process, which keeps results comparable.
    shapes::Random random(1);
    surface.shuffle(random);
    return shapes::mesh(surface.points, surface.triangles);
}

void Simplify(benchmark::State& state, int size, bool isShuffled)
{
    CMeshO mesh = shapes::sheet(size);
    if (isShuffled)
        mesh = shuffled(mesh);
    measure(state, [&] { return secondsOf([&] { simplified(mesh, mesh.fn / 4, {}); }); });
}

/// The longest that simplification takes to return once it is told to stop, of moments all over its run.
void SimplifyStop(benchmark::State& state)
{
    CMeshO mesh = shapes::sheet(LargeSheet);
    updateAdjacency(mesh, Adjacency);
    for (auto _ : state) {
        double longest = 0;
        // The call that stops the run grows by half each time: 2, 3, 4, 6, 9, 13. It must start at
        // 2 or more, since 1 / 2 is 0 and 1 would not grow.
        for (int last = 2;; last += last / 2) {
            int calls = 0;
            Clock::time_point asked;
            const auto step = [&](int) {
                // Set anew in every call, so that after a stop it holds the moment of the call
                // that answered false. With last = 2, the first call goes on and the second stops.
                asked = Clock::now();
                return ++calls < last;
            };
            // A true result means that the run ended before the chosen call came, so later stops
            // cannot be reached either.
            if (simplified(mesh, mesh.fn / 4, step))
                break;
            longest = std::max(longest, secondsSince(asked));
        }
        state.SetIterationTime(longest);
    }
}

void WritePly(benchmark::State& state)
{
    const CMeshO mesh = shapes::sheet(LargeSheet);
    const std::string path = folder() / "new.ply";
    measure(state, [&] { return secondsOf([&] { writePlyFile(mesh, path); }); });
}

/// Needs a process that has held nothing large before.
void printMemory(const std::string& path)
{
    // The peak belongs to the whole process, so what was there before is subtracted from both
    // figures. Start 10, peak 70 and end 40 give 60 / 30 = 2.
    const long start = memory("VmRSS");
    CMeshO mesh;
    load(mesh, path);
    std::printf("Peak memory of loading / finished mesh: %.2f\n",
                double(memory("VmHWM") - start) / double(memory("VmRSS") - start));
}

} // namespace

int main(int argc, char** argv)
{
    if (argc == 3 && argv[1] == std::string("--write-sheet")) {
        writeSheet(argv[2], LargeSheet, false);
        return 0;
    }
    if (argc == 3 && argv[1] == std::string("--memory")) {
        printMemory(argv[2]);
        return 0;
    }
    add("PlainRead", PlainRead);
    add("Load", Load, LargeSheet, false);
    add("LoadText", Load, TextSheet, true);
    add("UpdateAdjacency", UpdateAdjacency);
    add("NearestHit", NearestHit);
    add("WritePly", WritePly);
    // 700 points a side make 2 * 699 * 699 triangles, just under a million.
    add("Simplify", Simplify, 700, false);
    add("SimplifyShuffled", Simplify, 700, true);
    add("SimplifyLarge", Simplify, LargeSheet, false);
    // One iteration already holds many runs of the simplification, each stopped later than the one
    // before.
    add("SimplifyStop", SimplifyStop)->Repetitions(1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
