/*
 * Checks that results do not depend on how the work is spread over threads. The same meshes are
 * made with different limits on parallelism, by several threads at once, and inside cancelled
 * tasks, and then compared bit by bit through bitsOf(). prepared() runs a chain of mesh operations
 * so that each of them takes part in the comparison.
 */
#include "mesh/geometry.h"
#include "mesh/operations.h"
#include "mesh/simplify.h"
#include "mesh/tests/folder.h"
#include "mesh/tests/plyfile.h"
#include "mesh/tests/shapes.h"

#include <gtest/gtest.h>
#include <tbb/global_control.h>
#include <tbb/task_group.h>

#include <thread>

namespace zeb::mesh {
namespace {

using shapes::bitsOf;
using shapes::Point;

/// A sheet with every vertex twice, large enough to be cut into blocks at every step.
CMeshO doubledSheet()
{
    CMeshO mesh = shapes::sheet(190);
    append(mesh, mesh);
    return mesh;
}

CMeshO prepared(CMeshO mesh)
{
    clean(mesh);
    updateNormals(mesh, Normals::All);
    updateBox(mesh);
    updateAdjacency(mesh, CMeshO::VertexFace | CMeshO::FaceFace);
    updateBorderFlags(mesh);
    // Needs the box from updateBox() above; the mesh ends up centred on the origin.
    transform(mesh, vcg::Matrix44<double>::translation(-mesh.bbox.center()));
    return mesh;
}

CMeshO loaded(const std::string& path)
{
    CMeshO mesh;
    int mask;
    // EXPECT and not ASSERT, because ASSERT returns without a value and so only fits functions
    // that return void.
    EXPECT_EQ(readPly(mesh, path.c_str(), mask, {}), 0);
    return prepared(std::move(mesh));
}

std::int64_t picked(const CMeshO& mesh)
{
    const scene::CFaceO* face = nullptr;
    Point hit;
    double t;
    // The second point is a point on the line and no direction: this one runs straight down along
    // z.
    EXPECT_TRUE(nearestHit(mesh, {}, {{20.1, 20.2, 50}, {20.1, 20.2, 0}}, face, hit, t));
    return mesh.face.indexOf(face);
}

TEST(Threads, TheirNumberChangesNoBit)
{
    const std::pair<const char*, std::function<CMeshO()>> cases[] = {
        {"soup", [] { return prepared(shapes::boxSoup()); }},
        {"three faces at each edge", [] { return prepared(shapes::threeSheets()); }},
        {"doubled sheet", [] { return prepared(doubledSheet()); }},
        {"simplified sphere", [] { return std::move(*simplified(shapes::sphere(10), 640, {})); }},
        {"simplified cube", [] { return std::move(*simplified(shapes::cube(), 12, {})); }},
        {"simplified sheets", [] { return std::move(*simplified(shapes::threeSheets(), 150, {})); }},
        {"simplified wavy sheet", [] { return std::move(*simplified(prepared(shapes::sheet(224)), 24865, {})); }},
    };
    for (const auto& [what, make] : cases) {
        std::vector<std::string> results;
        for (const int threads : {1, 2, 8}) {
            // The limit holds as long as this object lives, so make() has to run inside the same
            // block.
            const tbb::global_control limit(tbb::global_control::max_allowed_parallelism, threads);
            results.push_back(bitsOf(make()));
        }
        EXPECT_TRUE(results[0] == results[1] && results[0] == results[2]) << what;
    }
}

TEST(Threads, LoadSimplifyAndPickAtOnce)
{
    const Folder folder;
    const std::string path = folder / "sheet.ply";
    ASSERT_TRUE(writePlyFile(shapes::sheet(140), path));
    CMeshO shared = loaded(path);
    const std::string expected = bitsOf(shared);
    const auto simplifiedFaces = [&] { return shapes::triangles(*simplified(shared, shared.fn / 2, {})); };
    // Expected values are taken before any thread starts and before any face is selected.
    const auto expectedFaces = simplifiedFaces();
    const std::int64_t expectedHit = picked(shared);

    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([&] {
            EXPECT_TRUE(bitsOf(loaded(path)) == expected);
            EXPECT_TRUE(simplifiedFaces() == expectedFaces);
            // The flags are atomic, so eight threads may set the same bit while others read it.
            // The bits of the shared mesh do change, which is why only its triangles and the hit
            // are compared afterwards.
            for (scene::CFaceO& face : shared.face) // while others still simplify
                face.setFlags(scene::FaceFlag::Selected);
            EXPECT_EQ(picked(shared), expectedHit);
        });
    }
    for (std::thread& thread : threads)
        thread.join();
}

#ifndef __SANITIZE_THREAD__ // it cannot see into the pool
TEST(Threads, CallsFromCancelledWorkOfThePoolRunToTheirEnd)
{
    const auto work = [] { return bitsOf(*simplified(prepared(doubledSheet()), 100000, {})); };
    const std::string expected = work();
    tbb::task_group group;
    for (int i = 0; i < 8; ++i) {
        group.run([&] {
            // Tasks that have not started may be skipped, but this one runs on. A TBB loop started
            // in it would by default inherit the cancellation and leave elements undone without
            // any error, which the comparison would show.
            group.cancel();
            EXPECT_TRUE(work() == expected);
        });
    }
    group.wait();
}
#endif

} // namespace
} // namespace zeb::mesh
