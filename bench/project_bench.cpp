// Saves and loads a project of 8 million triangles with the program's own commands, beside gzip and gunzip on the
// same bytes. Saving is to take at most a third of the time of gzip, loading at most 1.5 times that of gunzip.

#include "bench/measuring.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "mesh/tests/shapes.h"
#include "module_scene/tests/models.h"

#include <QApplication>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <random>

using namespace zeb::scene;
using zeb::bench::secondsOf;

namespace {

constexpr int SheetSize = 2001;

QString pathOf(const QString& name)
{
    static const QTemporaryDir folder;
    return folder.filePath(name);
}

/// A surface as a scanner gives it: single precision, with noise.
void addScan()
{
    CMeshO mesh = zeb::mesh::shapes::sheet(SheetSize);
    std::mt19937 random;
    std::normal_distribution<float> noise(0, 0.002f);
    for (CVertexO& vertex : mesh.vert)
        for (double& coordinate : vertex.P().v)
            coordinate = float(coordinate) + noise(random);
    fixtures::addModel(std::move(mesh), "Scan");
}

void run(const QString& command)
{
    if (!zeb::main::CommandStep().run(command))
        qFatal("%s failed", qPrintable(command));
}

void runGzip(const QStringList& arguments, const QString& output)
{
    QProcess gzip;
    gzip.setStandardOutputFile(output);
    gzip.start("gzip", arguments);
    if (!gzip.waitForFinished(-1) || gzip.exitCode() != 0)
        qFatal("gzip failed");
}

void save()
{
    run("saveproject(" + pathOf("scan.zebproject") + ")");
}

/// Leaves the project in the scene, and its content in "scan.tar".
void prepare()
{
    if (QFileInfo::exists(pathOf("scan.tar")))
        return;
    addScan();
    save();
    runGzip({"-dc", pathOf("scan.zebproject")}, pathOf("scan.tar"));
}

void BM_SaveProject(benchmark::State& state)
{
    prepare();
    const double gzip = secondsOf([] { runGzip({"-6c", pathOf("scan.tar")}, pathOf("scan.tar.gz")); });
    double seconds = 0;
    for (auto _ : state)
        seconds += secondsOf(save);
    state.counters["gzip_seconds"] = gzip;
    state.counters["times_gzip"] = seconds / state.iterations() / gzip;
    state.counters["size_to_gzip"] =
        double(QFileInfo(pathOf("scan.zebproject")).size()) / QFileInfo(pathOf("scan.tar.gz")).size();
}

void BM_LoadProject(benchmark::State& state)
{
    prepare();
    const double gunzip = secondsOf([] { runGzip({"-dc", pathOf("scan.zebproject")}, QProcess::nullDevice()); });
    double seconds = 0;
    for (auto _ : state)
        seconds += secondsOf([] { run("loadproject(" + pathOf("scan.zebproject") + ")"); });
    state.counters["gunzip_seconds"] = gunzip;
    state.counters["times_gunzip"] = seconds / state.iterations() / gunzip;
}

BENCHMARK(BM_SaveProject)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime()->Iterations(3);
BENCHMARK(BM_LoadProject)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime()->Iterations(3);

} // namespace

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    zeb::main::Overseer::setBatchMode();
    zeb::main::Overseer::setSettingsFile(pathOf("settings.ini"));
    const zeb::main::Program program(QCoreApplication::applicationDirPath() + "/../bin/modules");
    benchmark::RunSpecifiedBenchmarks();
}
