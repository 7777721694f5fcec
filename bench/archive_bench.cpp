/*
 * Times writing and reading one large mesh-like block of bytes as a gzip file, through ZGZFile and
 * through zlib's plain gz calls. The block and the path of the file are made once, at first use,
 * and shared by all four benchmarks. Both writers overwrite that file and report its size, so
 * speed can be weighed against compression. Both readers pack it first through ZGZFile, so they
 * unpack the same content whichever benchmarks ran before.
 */
#include "kernel/io/zgzfile.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <zlib.h>

#include <cmath>
#include <vector>

using zeb::io::ZGZFile;

namespace {

/// The bytes of a scanned surface: double positions and triangles.
const QByteArray& meshBytes()
{
    static const QByteArray bytes = [] {
        // 4,000,000 vertices of 24 bytes and as many triangles of 12 bytes make 144,000,000 bytes,
        // which still fits the int sizes used below.
        constexpr int Side = 2000;
        std::vector<double> positions;
        std::vector<quint32> corners;
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                // The values are computed as float and then widened, so the low bits of each
                // double are zero. That affects how well the block can be packed.
                const float height = 3 * std::sin(x * 0.01f) * std::cos(y * 0.013f);
                positions.insert(positions.end(), {x * 0.05f, y * 0.05f, height});
                const quint32 corner = y * Side + x;
                corners.insert(corners.end(), {corner, corner + 1, corner + Side});
            }
        }
        return QByteArray(reinterpret_cast<const char*>(positions.data()), int(positions.size() * sizeof(double))) +
               QByteArray(reinterpret_cast<const char*>(corners.data()), int(corners.size() * sizeof(quint32)));
    }();
    return bytes;
}

const QString& packedFile()
{
    // Static, since the directory is deleted with its content when the object goes, and all
    // benchmarks need the file.
    static const QTemporaryDir directory;
    static const QString path = directory.filePath("mesh.gz");
    return path;
}

void pack()
{
    ZGZFile file(packedFile());
    file.open(QIODevice::WriteOnly);
    file.write(meshBytes());
    file.close();
}

void BM_PackOnAllCores(benchmark::State& state)
{
    for (auto _ : state)
        pack();
    // Counts unpacked bytes, here as in the readers, so the rates of all four can be compared.
    state.SetBytesProcessed(state.iterations() * meshBytes().size());
    state.counters["size"] = QFile(packedFile()).size();
}

/// What gzip -6 does.
void BM_PackOnOneCore(benchmark::State& state)
{
    for (auto _ : state) {
        const gzFile file = gzopen(packedFile().toLocal8Bit().constData(), "wb6");
        gzwrite(file, meshBytes().constData(), meshBytes().size());
        // Must stay within the timed loop: zlib writes out what it still buffers only on closing.
        gzclose(file);
    }
    state.SetBytesProcessed(state.iterations() * meshBytes().size());
    state.counters["size"] = QFile(packedFile()).size();
}

void BM_UnpackOnAllCores(benchmark::State& state)
{
    pack();
    for (auto _ : state) {
        ZGZFile file(packedFile());
        file.open(QIODevice::ReadOnly);
        benchmark::DoNotOptimize(file.readAll());
    }
    state.SetBytesProcessed(state.iterations() * meshBytes().size());
}

/// What gunzip does.
void BM_UnpackOnOneCore(benchmark::State& state)
{
    pack();
    QByteArray bytes(meshBytes().size(), '\0');
    for (auto _ : state) {
        const gzFile file = gzopen(packedFile().toLocal8Bit().constData(), "rb");
        gzread(file, bytes.data(), bytes.size());
        gzclose(file);
    }
    state.SetBytesProcessed(state.iterations() * meshBytes().size());
}

// Wall-clock time, since the CPU time of the calling thread would miss work done on other threads.
BENCHMARK(BM_PackOnAllCores)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BM_PackOnOneCore)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BM_UnpackOnAllCores)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BM_UnpackOnOneCore)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

BENCHMARK_MAIN();
