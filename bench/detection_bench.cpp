/*
 * Times contact detection on one pair of sheets at three levels: the bare search for regions, the
 * complete command that adds a time step, and the real-time test. Each benchmark sets up its scene
 * through a Sheets object, which holds the mover, the group bindings and the matrices that all
 * three levels take as input. That object fills the global scene and empties it when it is
 * destroyed, so two of them must not overlap. The benchmarks are registered for each placement in
 * main, before runIn takes over.
 */
#include "bench/hosting.h"
#include "bench/scanmodels.h"
#include "module_collision/commands/detectcollision.h"
#include "module_collision/detection/realtimecollision.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_project/projectsettings.h"
#include "module_scene/modulescene.h"

/// What the module adds to the search: each of its two ways stands beside the bare search for the same contact.
using namespace zeb::bench;
using namespace zeb::collision;
namespace contact = zeb::mesh::contact;

namespace {

/// Both sheets as models of the scene.
class Sheets
{
public:
    explicit Sheets(const Point& shift)
    {
        // Both models must be in place before the bindings are fetched and the trees built.
        add("obstacle", sheet(Role::Obstacle), {});
        mover = add("mover", sheet(Role::Mover), shift);
        // The setting is divided by the scene's scaling factor: with a factor of 2 it is half of
        // ContactDistance.
        zeb::project::ProjectSettings::getInstance()->setValue(
            "collisiondistance", ContactDistance / zeb::scene::_GlobalScene()->getGlobalScalingFactor());
        Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
        // Done in the constructor, ahead of every timed loop.
        search().buildTrees();
    }
    ~Sheets() { zeb::scene::_GlobalScene()->cleanScene(); }

    // Makes a new search from the current members with each call.
    ContactSearch search() const { return ContactSearch(DetectionRequest(mover, byModel, byUnit, matrices)); }

    ElementHandle mover;
    GroupBindingMap byModel, byUnit;
    ElementMatrixMap matrices;

private:
    ElementHandle add(const QString& name, const Scan& scan, const Point& shift)
    {
        const ElementHandle model = addScan(scan, name);
        // Writes the matrix column by column into the model's entry, which the access creates. The
        // placement thus reaches the detection through this map.
        zeb::mesh::shapes::shifted(scan.matrix, shift).toColumns(matrices[model].data());
        return model;
    }
};

void searchRegions(benchmark::State& state, const Point& shift)
{
    const ContactSearch search = Sheets(shift).search();
    const auto find = [&] { return contact::findRegions(search.getArrangement(), contact::Adjacency::Vertex); };
    find(); // the first search makes the work arrays
    for (auto _ : state)
        benchmark::DoNotOptimize(find());
}

/// Every step has the one before as its predecessor.
void detectCollision(benchmark::State& state, const Point& shift)
{
    const Sheets sheets(shift);
    Handler& handler = *Handler::getInstance();
    // Fetches the groups anew with each call, so the command is given the steps that exist at that
    // moment.
    const auto detect = [&] {
        zeb::main::Overseer::getCommandProcessor()->processCommand(
            new zeb::commands::collision::DetectCollision(sheets.mover, sheets.byModel, sheets.byUnit,
                                                          handler.getCollisionGroups(), sheets.matrices),
            zeb::main::Command::Inline);
    };
    // Makes step 0, the predecessor. Each round then adds step 1 and removes it again.
    detect();
    for (auto _ : state) {
        detect();
        // Without the removal the steps would pile up and each round would start from a different
        // state. It is kept out of the time, as are the events that follow it.
        state.PauseTiming();
        handler.deleteTimestep(1);
        QCoreApplication::processEvents();
        state.ResumeTiming();
    }
}

void realTimeTest(benchmark::State& state, const Point& shift)
{
    const Sheets sheets(shift);
    // One test object serves all rounds, so its construction isn't timed.
    handler::RealTimeCollision test;
    for (auto _ : state)
        benchmark::DoNotOptimize(test.checkCollision(sheets.mover, sheets.byModel, sheets.byUnit, sheets.matrices));
}

} // namespace

int main(int argc, char** argv)
{
    // Three placements by three kinds of work make nine benchmarks, with names such as
    // "searchRegions/full".
    for (const auto& [place, shift] : {std::pair("full", Full), {"patches", Patches}, {"nearMiss", NearMiss}})
        for (const auto& [name, work] : {std::pair("searchRegions/", &searchRegions),
                                         {"detectCollision/", &detectCollision},
                                         {"realTimeTest/", &realTimeTest}})
            benchmark::RegisterBenchmark((std::string(name) + place).c_str(), work, shift)
                ->Unit(benchmark::kMillisecond)
                ->UseRealTime();
    return runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene, ModuleCollision>(
        argc, argv);
}
