#pragma once

#include "bench/measuring.h"
#include "mesh/operations.h"
#include "mesh/ply.h"
#include "mesh/tests/folder.h"
#include "mesh/tests/shapes.h"

#include <cstdio>
#include <memory>

/// What the benchmarks of meshes and of loading share.
namespace zeb::bench {

namespace shapes = zeb::mesh::shapes;
using zeb::scene::CMeshO;

constexpr int LargeSheet = 2000; // 8 million triangles
constexpr int Adjacency = CMeshO::VertexFace | CMeshO::FaceFace;

inline void writeSheet(const std::string& path, int size, bool isText)
{
    const CMeshO mesh = shapes::sheet(size);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "wb"), std::fclose);
    std::fprintf(file.get(),
                 "ply\nformat %s 1.0\nelement vertex %d\nproperty float x\nproperty float y\nproperty float z\n"
                 "element face %d\nproperty list uchar int vertex_indices\nend_header\n",
                 isText ? "ascii" : "binary_little_endian", mesh.vn, mesh.fn);
    for (const auto& vertex : mesh.vert) {
        const vcg::Point3<float> p(vertex.P());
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

inline const zeb::mesh::Folder& folder()
{
    static const zeb::mesh::Folder folder;
    return folder;
}

/// Made when first asked for.
inline std::string sheetFile(int size, bool isText)
{
    const std::string path = folder() / (std::to_string(size) + (isText ? "-text.ply" : ".ply"));
    if (!std::filesystem::exists(path))
        writeSheet(path, size, isText);
    return path;
}

/// The way of a mesh from a file to the screen.
inline void load(CMeshO& mesh, const std::string& path)
{
    int mask;
    zeb::mesh::readPly(mesh, path.c_str(), mask, {});
    zeb::mesh::clean(mesh);
    zeb::mesh::updateNormals(mesh, zeb::mesh::Normals::All);
    zeb::mesh::updateBox(mesh);
    zeb::mesh::updateAdjacency(mesh, Adjacency);
    zeb::mesh::transform(mesh, vcg::Matrix44<double>::translation(-mesh.bbox.center()));
}

/// Takes the time that `work` answers. The first run pays for memory that the system hands out for the first time.
template <class Work>
void measure(benchmark::State& state, const Work& work)
{
    work();
    for (auto _ : state)
        state.SetIterationTime(work());
}

/// A benchmark that tells its own time, five times over, with the spread of the five.
template <class... FunctionAndArguments>
benchmark::internal::Benchmark* add(const char* name, const FunctionAndArguments&... functionAndArguments)
{
    return addTimed(name, 1, functionAndArguments...)->Repetitions(5)->ReportAggregatesOnly();
}

} // namespace zeb::bench
