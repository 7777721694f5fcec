/*
 * Times face selection in a scene: by a sphere, by a plane, around a point, and the marking and
 * unmarking of faces on the model. The benchmarks share one scene, built at the first call of
 * sheet() and kept from then on, so its construction falls outside the timed loops. Two of them
 * start from the faces above the plane, which they fetch before their loops.
 */
#include "mesh/tests/shapes.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/tests/models.h"

#include <benchmark/benchmark.h>

using namespace zeb::scene;
using zeb::util::ZPointer;

namespace {

/// Eight million faces, of which sphere and plane catch nearly all.
struct MarkedSheet
{
    MarkedSheet()
    {
        scene->addElement(sphere);
        scene->addElement(plane);
        sphere->translate(35, 35, 0);
        plane->translate(0, 0, -2);
    }

    ZPointer<Scene> scene = new Scene;
    // The scene is declared first because addModel needs it while the members are still being
    // initialised.
    SceneVCGModel* model = fixtures::addModel(zeb::mesh::shapes::sheet(2000), "sheet", *scene);
    SceneSphere* sphere = new SceneSphere;
    SceneSelectionPlane* plane = new SceneSelectionPlane("plane");
};

const MarkedSheet& sheet()
{
    static const auto& instance = *new MarkedSheet;
    return instance;
}

void FacesInsideSphere(benchmark::State& state)
{
    const SceneSphere& sphere = *sheet().sphere;
    for (auto _ : state)
        state.counters["faces"] = sphere.getFacesInside().begin()->second.size();
}

void FacesAbovePlane(benchmark::State& state)
{
    const SceneSelectionPlane& plane = *sheet().plane;
    for (auto _ : state)
        state.counters["faces"] = plane.getFacesAbove().begin()->second.size();
}

/// The argument tells whether the point knows its face.
void RegionAroundPoint(benchmark::State& state)
{
    const FaceIndices above = sheet().plane->getFacesAbove();
    const Scene::PointList points{
        new SelectedPoint(sheet().model, {0.01, 0.01, 0}, state.range() ? 0 : SelectedPoint::NoFace)};
    for (auto _ : state) {
        // filterFaces changes the map in place, so each pass needs a fresh copy, whose time counts
        // too.
        FaceIndices faces = above;
        filterFaces(faces, points);
        state.counters["faces"] = faces.begin()->second.size();
    }
}

void SelectAndUnselectFaces(benchmark::State& state)
{
    const std::vector<unsigned> faces = sheet().plane->getFacesAbove().begin()->second;
    for (auto _ : state) {
        sheet().model->addFaceSelection(faces);
        // Taking the same faces out again lets the next pass add them anew.
        sheet().model->removeFaceSelection(faces);
    }
}

BENCHMARK(FacesInsideSphere)->Unit(benchmark::kMillisecond);
BENCHMARK(FacesAbovePlane)->Unit(benchmark::kMillisecond);
BENCHMARK(RegionAroundPoint)->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectAndUnselectFaces)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
