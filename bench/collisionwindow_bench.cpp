// Many time steps: what they cost the collision window, and the deletion of faces from all of them.

#include "bench/hosting.h"
#include "bench/measuring.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/threads/waitpoint.h"
#include "mesh/tests/shapes.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/models.h"

#include <QtWidgets>

using namespace zeb::collision;
using namespace zeb::scene;
using zeb::bench::compareSeconds;
using zeb::bench::secondsOf;
using zeb::main::Overseer;
using zeb::main::WaitPoint;

namespace {

SceneVCGModel* g_Model = nullptr;

/// Replaces all steps, from another thread as a path does. Each has ten groups of so many faces.
double appendSteps(int count, int faces)
{
    Handler* const handler = Handler::getInstance();
    handler->deleteAllTimesteps();
    std::vector<Region> regions(10);
    for (int face = 0; face < 10 * faces; ++face)
        regions[face / faces].faces.insert(&g_Model->getMeshModel()->m_Mesh.face[face]);
    return secondsOf([&] {
        bool isDone = false;
        std::thread path([&] {
            for (int step = 0; step < count; ++step) {
                handler->appendTimeStep(handler->getCollisionGroups(), {{g_Model, regions}});
                handler->syncTimeT();
            }
            WaitPoint::change([&] { isDone = true; });
        });
        WaitPoint::waitFor([&] { return isDone; });
        path.join();
    });
}

QWidget* openWindow()
{
    Handler::getInstance()->getCollisionGui()->show();
    for (QMdiSubWindow* window : Overseer::getMainWindow()->findChildren<QMdiSubWindow*>())
        if (window->findChild<QSlider*>("step"))
            return window;
    return nullptr;
}

/// At most 1.5 times the time without a window, plus 0.2 ms a step. Comes first, since a window is built for good.
void AppendWithHiddenWindow(benchmark::State& state)
{
    constexpr int Steps = 2000;
    const double without = appendSteps(Steps, 100);
    openWindow()->close();
    for (auto _ : state) {
        const double with = appendSteps(Steps, 100);
        state.SetIterationTime(with);
        state.counters["share_of_limit"] = with / (1.5 * without + Steps * 0.2e-3);
    }
}

/// A hundred times. With 2,000 steps at most 1.2 times the time with 20.
void MoveSlider(benchmark::State& state)
{
    QSlider* const slider = openWindow()->findChild<QSlider*>("step");
    const auto moveAmong = [&](int steps) {
        appendSteps(steps, 100);
        return secondsOf([&] {
            for (int move = 0; move < 100; ++move) {
                slider->setValue(steps / 2 + move % 2);
                QCoreApplication::processEvents();
            }
        });
    };
    compareSeconds(
        state, [&] { return moveAmong(2000); }, [&] { return moveAmong(20); });
}

void readAllCorners()
{
    const CollisionGroupsPtr groups = Handler::getInstance()->getCollisionGroup(g_Model);
    double sum = 0;
    for (unsigned long t = 0; t < groups->getCollisionTimes(); ++t)
        for (const CollisionGroup* group : *groups->getCollisionGroupTimeT(t))
            for (const CFaceO* face : group->getFaces())
                sum += face->V(0)->P()[0] + face->V(1)->P()[0] + face->V(2)->P()[0];
    benchmark::DoNotOptimize(sum);
}

/// 10,000 of 50,000 faces from 200 steps: at most 10 times a loop over the corners of all faces.
void DeleteFaces(benchmark::State& state)
{
    std::vector<unsigned> selected(10'000);
    std::generate(selected.begin(), selected.end(), [face = 0u]() mutable { return 5 * face++; });
    g_Model->addFaceSelection(selected);
    const auto deleteFaces = [] { zeb::main::CommandStep().run("deletefacesfromtimesteps"); };
    const auto readNewSteps = [] {
        appendSteps(200, 5000);
        return secondsOf(readAllCorners);
    };
    compareSeconds(
        state, [&] { return secondsOf(deleteFaces); }, readNewSteps);
}

BENCHMARK(AppendWithHiddenWindow)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(MoveSlider)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DeleteFaces)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::history::ModuleHistory, ModuleScene, zeb::project::ModuleProject, ModuleCollision>(
        argc, argv, [] {
            g_Model = fixtures::addModel(zeb::mesh::shapes::sheet(501), "sheet");
            zeb::bench::showWithoutViews();
        });
}
