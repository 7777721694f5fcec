// Results of many steps: 20,000 are to take at most 12 times as long as 2,000 to save, to load and to delete.

#include "bench/hosting.h"
#include "bench/measuring.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/projectsettings.h"
#include "module_project/tests/projecttest.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/tests/shapes.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::trajectory;
using zeb::scene::_GlobalScene;

namespace {

// Outlives all benchmarks, as the projects in it are written once and loaded by each of them. It
// is deleted with its files at exit.
const QTemporaryDir g_Folder;

/// Seconds.
double run(const QString& command)
{
    // Each command starts from a scene marked as unchanged; the marking itself is not timed.
    _GlobalScene()->setChanged(false);
    return zeb::bench::secondsOf([&] { zeb::main::CommandStep().run(command); });
}

/// The cube glides over the sheet, with contacts in every step. Returns the project file.
QString calculate(int steps)
{
    // Without this, the second calculation would add its sheet and cube to those of the first.
    run("clearscene");
    _GlobalScene()->addElement(fixtures::makeSheet().makeModel("sheet").get());
    _GlobalScene()->addElement(fixtures::makeCube().makeModel("cube").get());
    zeb::project::ProjectSettings::getInstance()->setValue("collisiondistance", 0.3);
    // The way is 40 long, from -20 to 20, so the third number shrinks as steps grow: 0.02 for 2000
    // and 0.002 for 20,000.
    run(QString("starttrajectory(cube,%1,[-20,0,1.1,20,0,1.1])").arg(40.0 / steps));
    const QString file = g_Folder.filePath(QString("%1.zebproject").arg(steps));
    run(zeb::commands::project::Save::commandFor(file));
    return file;
}

/// Each time on the freshly loaded project; the counter compares the best times.
void Steps(benchmark::State& state, QString (*command)(int steps))
{
    // Calculated once, by whichever benchmark runs first, and outside the timed loop.
    static const std::map<int, QString> projects{{2000, calculate(2000)}, {20000, calculate(20000)}};
    // Starts at infinity, so that the first time measured replaces it.
    std::map<int, double> best{{2000, INFINITY}, {20000, INFINITY}};
    for (auto _ : state) {
        for (const auto& [steps, file] : projects) {
            run("clearscene");
            const double loading = run(zeb::commands::project::Load::commandFor(file));
            // A load that failed or came up short would look fast, so the steps are counted before
            // its time is used.
            if (TrajectoryHandler::getInstance()->getTrajectoryInfo()->getNumberOfSteps() < std::size_t(steps))
                return state.SkipWithError("steps are missing");
            // Without a command, the loading itself is what is measured; otherwise it only
            // prepares the project.
            best[steps] = std::min(best[steps], command ? run(command(steps)) : loading);
        }
        // Hands over the best time so far, which may come from an earlier round.
        state.SetIterationTime(best[20000]);
    }
    // For example, 2.4 s against 0.25 s gives 9.6.
    state.counters["ratio"] = best[20000] / best[2000];
}

// The number of steps is not needed, but Steps calls all its commands with it. Writing to a file
// of its own leaves the loaded projects as they are.
QString save(int)
{
    return zeb::commands::project::Save::commandFor(g_Folder.filePath("saved.zebproject"));
}

QString deleteAll(int steps)
{
    // Steps count from 0 and the last one is included, so 2000 steps give deletetimesteps(0,1999).
    return QString("deletetimesteps(0,%1)").arg(steps - 1);
}

QString deleteMiddle(int steps)
{
    // Leaves steps on both sides of the gap: of 2000, those from 500 to 1500 go.
    return QString("deletetimesteps(%1,%2)").arg(steps / 4).arg(steps / 4 * 3);
}

// The time must be manual, because each round also clears, loads and runs the shorter project.
BENCHMARK_CAPTURE(Steps, Save, &save)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Steps, Load, nullptr)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Steps, DeleteAll, &deleteAll)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Steps, DeleteMiddle, &deleteMiddle)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::history::ModuleHistory, zeb::project::ModuleProject, zeb::scene::ModuleScene,
                             zeb::collision::ModuleCollision, ModuleTrajectory>(argc, argv);
}
