#include "mesh/geometry.h"
#include "mesh/operations.h"
#include "mesh/ply.h"
#include "mesh/simplify.h"
#include "mesh/tests/shapes.h"

#include <benchmark/benchmark.h>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <numeric>
#include <random>

using namespace zeb::mesh;
using vcg::Point3;

namespace {

constexpr int LargeSheet = 2000;
constexpr int TextSheet = 1000;
constexpr int Adjacency = CMeshO::VertexFace | CMeshO::FaceFace;

double secondsOf(const std::function<void()>& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void writeSheet(const std::string& path, int size, bool isText)
{
    const CMeshO mesh = shapes::sheet(size);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "wb"), std::fclose);
    std::fprintf(file.get(),
                 "ply\nformat %s 1.0\nelement vertex %d\nproperty float x\nproperty float y\nproperty float z\n"
                 "element face %d\nproperty list uchar int vertex_indices\nend_header\n",
                 isText ? "ascii" : "binary_little_endian", mesh.vn, mesh.fn);
    for (const auto& vertex : mesh.vert) {
        const Point3<float> p(vertex.P());
        if (isText)
            std::fprintf(file.get(), "%g %g %g\n", p[0], p[1], p[2]);
        else
            std::fwrite(&p, sizeof p, 1, file.get());
    }
    for (const auto& face : mesh.face) {
        const shapes::Triangle corners = shapes::cornersOf(mesh, face);
        if (isText)
            std::fprintf(file.get(), "3 %d %d %d\n", corners[0], corners[1], corners[2]);
        else if (std::fputc(3, file.get()) != EOF)
            std::fwrite(corners.data(), sizeof corners, 1, file.get());
    }
}

/// One thread reads the file into a small buffer.
void readPlainly(const std::string& path)
{
    std::vector<char> buffer(1 << 20);
    const int file = open(path.c_str(), O_RDONLY);
    while (read(file, buffer.data(), buffer.size()) > 0)
        benchmark::DoNotOptimize(buffer.data());
    close(file);
}

/// The files that the benchmarks read, made when first asked for.
class Files
{
public:
    ~Files() { std::filesystem::remove_all(m_Folder); }

    std::string sheet(int size, bool isText)
    {
        const std::string path = m_Folder + "/" + std::to_string(size) + (isText ? "-text.ply" : ".ply");
        if (!std::filesystem::exists(path))
            writeSheet(path, size, isText);
        return path;
    }

    std::string newPath() const { return m_Folder + "/new.ply"; }

private:
    static std::string makeFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "mesh_bench_XXXXXX";
        return mkdtemp(name.data());
    }

    const std::string m_Folder = makeFolder();
};

Files& files()
{
    static Files files;
    return files;
}

/// The way of a mesh from a file to the screen.
void load(CMeshO& mesh, const std::string& path)
{
    int mask;
    readPly(mesh, path.c_str(), mask, {});
    clean(mesh);
    updateNormals(mesh, Normals::All);
    updateBox(mesh);
    updateAdjacency(mesh, Adjacency);
    transform(mesh, vcg::Matrix44<double>::translation(-mesh.bbox.center()));
}

/// Takes the time that `work` answers. The first run pays for memory that the system hands out for the first time.
template <class Work>
void measure(benchmark::State& state, const Work& work)
{
    work();
    for (auto _ : state)
        state.SetIterationTime(work());
}

void PlainRead(benchmark::State& state)
{
    const std::string path = files().sheet(LargeSheet, false);
    measure(state, [&] { return secondsOf([&] { readPlainly(path); }); });
}

void Load(benchmark::State& state, int size, bool isText)
{
    const std::string path = files().sheet(size, isText);
    double loading = 0, reading = 0;
    measure(state, [&] {
        CMeshO mesh;
        const double seconds = secondsOf([&] { load(mesh, path); });
        loading += seconds;
        reading += secondsOf([&] { readPlainly(path); });
        return seconds;
    });
    state.counters["ratio"] = loading / reading;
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
    Point3<double> hit;
    double t;
    measure(state, [&] { return secondsOf([&] { nearestHit(mesh, {}, {{31, 32, 50}, {31, 32, 0}}, face, hit, t); }); });
}

/// The same mesh with its vertices and faces in random order.
CMeshO shuffled(const CMeshO& mesh)
{
    std::vector<Point3<double>> points = shapes::points(mesh);
    std::vector<shapes::Triangle> triangles = shapes::triangles(mesh);
    std::vector<int> places(points.size());
    std::iota(places.begin(), places.end(), 0);
    std::mt19937 random(1);
    std::shuffle(places.begin(), places.end(), random);
    std::shuffle(triangles.begin(), triangles.end(), random);
    for (std::size_t i = 0; i < places.size(); ++i)
        points[places[i]] = mesh.vert[i].P();
    for (shapes::Triangle& triangle : triangles) {
        for (int& corner : triangle)
            corner = places[corner];
    }
    return shapes::mesh(points, triangles);
}

void Simplify(benchmark::State& state, int size, bool isShuffled)
{
    CMeshO mesh = shapes::sheet(size);
    if (isShuffled)
        mesh = shuffled(mesh);
    measure(state, [&] { return secondsOf([&] { simplified(mesh, mesh.fn / 4, {}); }); });
}

void WritePly(benchmark::State& state)
{
    const CMeshO mesh = shapes::sheet(LargeSheet);
    const std::string path = files().newPath();
    measure(state, [&] { return secondsOf([&] { writePly(mesh, path.c_str()); }); });
}

/// In KiB, from the system's own count.
long memory(const std::string& name)
{
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.rfind(name + ":", 0) == 0)
            return std::stol(line.substr(name.size() + 1));
    }
    return 0;
}

/// Needs a process that has held nothing large before.
void printMemory(const std::string& path)
{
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
    const auto add = [](const char* name, auto... functionAndArguments) {
        benchmark::RegisterBenchmark(name, functionAndArguments...)
            ->UseManualTime()
            ->Unit(benchmark::kMillisecond)
            ->Iterations(1)
            ->Repetitions(5)
            ->ReportAggregatesOnly();
    };
    add("PlainRead", PlainRead);
    add("Load", Load, LargeSheet, false);
    add("LoadText", Load, TextSheet, true);
    add("UpdateAdjacency", UpdateAdjacency);
    add("NearestHit", NearestHit);
    add("WritePly", WritePly);
    add("Simplify", Simplify, 700, false);
    add("SimplifyShuffled", Simplify, 700, true);
    add("SimplifyLarge", Simplify, LargeSheet, false);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
