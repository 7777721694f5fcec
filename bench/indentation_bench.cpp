// Grids of placements: what a job costs beside the search for contacts, how it uses the cores, how it grows with its
// positions, and how soon it stops.

#include "bench/hosting.h"
#include "bench/scanmodels.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/future.h"
#include "mesh/contact/search.h"
#include "mesh/parallel.h"
#include "module_collision/detection/placing.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/moduleindentation.h"
#include "module_indentation/search/placements.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_trajectory/moduletrajectory.h"

#include <QTest>
#include <QtWidgets>

#include <tbb/global_control.h>

using namespace zeb::indentation;
using namespace zeb::collision;
using namespace zeb::bench;
using zeb::main::Command;
using zeb::main::Overseer;
using zeb::math::Vector4;
using zeb::scene::_GlobalScene;
namespace contact = zeb::mesh::contact;

namespace {

using zeb::bench::run;

/// Runs a job as "startindentation" does, on any grid.
class RunGrid : public Command
{
public:
    explicit RunGrid(const GridPointer& grid)
        : Command(new zeb::main::CommandDescriptor("Runs a job", "rungrid"))
        , m_Grid(grid)
    {
    }

    // Makes a new job each time, from the models as they are in the scene now, so one grid can be
    // run repeatedly. Both models must already be there under these names.
    void execute() override
    {
        JobRun run(*this);
        const JobPointer job = std::make_shared<GridJob>(_GlobalScene()->getSceneElement("mover"),
                                                         _GlobalScene()->getSceneElement("obstacle"), m_Grid);
        GridManager::getInstance()->startJob(job, run);
    }

private:
    const GridPointer m_Grid;
};

// Answers the seconds that the job took. The command lives on this function's stack while the
// processor works with its address, so the function must not return before the future is done.
double run(const GridPointer& grid)
{
    RunGrid command(grid);
    command.getFuture()->setWait(true, 16);
    return runElsewhere([&] {
        Overseer::getCommandProcessor()->processCommand(&command, Command::Own);
        command.getFuture()->wait();
    });
}

/// 99 placements at each position of a ball, in which half of them penetrate.
QString getStart(double distance)
{
    return QString("startindentation([obstacle,mover],%1,15,15,75,105,75,105,[0,0,1],1,71,0,0,5,-25,25)").arg(distance);
}

constexpr double UsualDistance = 35.5;

// Needs a job to have been started since the list was last cleared, as back() has no meaning on an
// empty list.
GridPointer getLastGrid()
{
    return GridManager::getInstance()->getGridJobs().back()->getGrid();
}

// What the bare search took, and how many placements it turned down because the bodies penetrate.
struct Raw
{
    double seconds;
    std::size_t refused;
};

/// The search for contacts alone, with all placements ready.
Raw searchAlone(const std::vector<contact::Matrix>& places, const contact::Arrangement& arrangement)
{
    constexpr std::size_t BlockSize = 16;
    std::atomic<std::size_t> refused{0};
    const auto start = Clock::now();
    const auto tryOut = [&](std::size_t begin, std::size_t end, std::size_t) {
        // Each block moves the first body in a copy of its own, so threads never write to a shared
        // arrangement. Refusals are likewise counted locally and added to the atomic once a block,
        // which keeps the threads from contending for it at each placement.
        contact::Arrangement placed = arrangement;
        std::size_t refusedHere = 0;
        for (std::size_t i = begin; i < end; ++i) {
            placed.bodies[0].matrix = places[i];
            // Contact regions are sought only where the bodies do not penetrate; DoNotOptimize
            // keeps that search from being dropped because nobody reads its result.
            if (contact::penetrates(placed))
                ++refusedHere;
            else
                benchmark::DoNotOptimize(contact::findRegions(placed, contact::Adjacency::Vertex));
        }
        refused += refusedHere;
    };
    zeb::mesh::parallel::forBlocks(places.size(), tryOut, BlockSize);
    return {secondsSince(start), refused};
}

// Computes the matrices of all placements beforehand, position by position, so that searchAlone
// times no placing. The list holds positions times placements at each: 4000 positions with 99 each
// would give 396,000. It relies on where both models stand at the time of the call.
std::vector<contact::Matrix> listPlaces(const GridPointer& grid)
{
    const ElementHandle mover = _GlobalScene()->getSceneElement("mover");
    const Vector4 center = _GlobalScene()->getSceneElement("obstacle")->getTransformMatrix() * Vector4(0, 0, 0, 1);
    const Placements placements(grid, mover->getTransformMatrix() * mover->getOrigin(), center);
    std::vector<contact::Matrix> places;
    for (std::size_t position = 0; position < grid->getPositions().size(); ++position)
        for (std::size_t n = 0; n < placements.countAtPosition(); ++n)
            places.push_back(toContactMatrix(mover->modifyToCompleteTransformMatrix(
                placements.getTransform(placements.getAttempt(std::uint32_t(position), n)))));
    return places;
}

// The mover must be body 0, since searchAlone replaces the matrix of that one and leaves the
// obstacle in place. The bodies point to shapes that belong to the models, so both models must
// stay in the scene while the arrangement is in use.
contact::Arrangement arrange()
{
    const auto bodyOf = [](const char* name) {
        const ElementHandle model = _GlobalScene()->getSceneElement(name);
        return contact::Body{&findMeshModel(model.get())->getContactShape(),
                             toContactMatrix(model->getCompleteTransformMatrix())};
    };
    return {{bodyOf("mover"), bodyOf("obstacle")}, {{0, 1}}, getSceneCollisionDistance()};
}

void showWindows()
{
    run("viewscene");
    Overseer::getMainWindow()->resize(1600, 1000);
    Overseer::getMainWindow()->show();
    // Keeps handling events for half a second, so that opening and first painting do not fall into
    // the measured time.
    QTest::qWait(500);
}

/// At most 1.5 times the search alone.
void WholeRun(benchmark::State& state, double distance, bool withWindows)
{
    setUpBalls();
    if (withWindows)
        showWindows();
    // This untimed run provides the grid from which the placements for the bare search are listed.
    run(getStart(distance));
    const std::vector<contact::Matrix> places = listPlaces(getLastGrid());
    const contact::Arrangement arrangement = arrange();
    // The least of each, since other programs only ever add time.
    double alone = HUGE_VAL, whole = HUGE_VAL;
    for (auto _ : state) {
        // Search and whole run alternate, so that a slow spell of the machine is likely to touch
        // both. If the least times are 2.4 s alone and 3 s for the whole, the ratio is 1.25.
        const Raw raw = searchAlone(places, arrangement);
        alone = std::min(alone, raw.seconds);
        const double seconds = run(getStart(distance));
        whole = std::min(whole, seconds);
        state.SetIterationTime(seconds);
        state.counters["refused"] = double(raw.refused) / places.size();
    }
    state.counters["placements"] = places.size();
    state.counters["perSecond"] = places.size() / whole;
    state.counters["ratio"] = whole / alone;
}

/// Positions of a usual job, again and again, with so many directions.
GridPointer makeGrid(const Grid& usual, std::size_t positions, std::size_t directions)
{
    Grid::Points places, turns;
    for (std::size_t i = 0; i < positions; ++i)
        places.push_back(usual.getPositions()[i % usual.getPositions().size()]);
    // At a single one, the balls just touch in some of the directions.
    if (positions == 1)
        places = {Vector4(290.5 * _GlobalScene()->getGlobalScalingFactor(), 0, 0, 1)};
    for (std::size_t i = 0; i < directions; ++i) {
        // Spreads the directions in a spiral over the half sphere around +z. Equal steps in the
        // cosine give each direction an equal share of the surface: with 99 of them it falls from
        // about 0.995 to 0.005. Turning by 2.4 radians, nearly the golden angle, keeps neighbours
        // from lining up. A single direction leans 60 degrees from the axis.
        const double polar = std::acos(1 - (i + 0.5) / directions), around = i * 2.4;
        turns.emplace_back(std::sin(polar) * std::cos(around), std::sin(polar) * std::sin(around), std::cos(polar), 0);
    }
    Grid::ShieldInfo info = usual.getShieldInfo();
    info.directionStepping = 0;
    return std::make_shared<Grid>(usual.getType(), places, turns, 0, true, info, QString(), usual.getDistance(),
                                  usual.getCombinedRadius(), 0);
}

/// All cores are at least five times as fast as one.
void Cores(benchmark::State& state, std::size_t positions, std::size_t directions)
{
    setUpBalls();
    run(getStart(UsualDistance));
    const GridPointer grid = makeGrid(*getLastGrid(), positions, directions);
    double all = HUGE_VAL, one = HUGE_VAL;
    for (auto _ : state) {
        const double seconds = run(grid);
        all = std::min(all, seconds);
        // Holds only until the end of this iteration, when its destructor lifts the limit. The run
        // on all cores therefore has to come before it. With 10 s on one core and 1.6 s on all,
        // the ratio is 6.25.
        const tbb::global_control limit(tbb::global_control::max_allowed_parallelism, 1);
        one = std::min(one, run(grid));
        state.SetIterationTime(seconds);
    }
    state.counters["perSecond"] = double(positions) * directions / all;
    state.counters["ratio"] = one / all;
}

/// Ten times the positions take at most 11 times as long, and at most 500 bytes more for each.
void Growth(benchmark::State& state)
{
    setUpBalls();
    const auto measure = [](double distance) {
        // Earlier jobs go first, so that freeing them does not distort the difference in memory,
        // and the last grid is surely the one of this run.
        GridManager::getInstance()->clearGridJobs();
        const double before = getUsedBytes();
        const double seconds = run(getStart(distance));
        return std::array{double(getLastGrid()->getPositions().size()), seconds, getUsedBytes() - before};
    };
    // A first round whose result is dropped, so that one-time costs do not burden the small grid
    // and flatter the growth.
    measure(UsualDistance);
    for (auto _ : state) {
        const auto [fewPositions, fewSeconds, fewBytes] = measure(UsualDistance);
        // Positions fill a volume, so their number grows with the inverse cube of the distance:
        // dividing it by the cube root of 10 gives about ten times as many.
        const auto [positions, seconds, bytes] = measure(UsualDistance / std::cbrt(10));
        state.SetIterationTime(seconds);
        state.counters["positions"] = positions / fewPositions;
        // The grid rarely has exactly ten times the positions, so the time is scaled to that. With
        // 1000 positions in 1 s and 10,200 in 10.4 s it comes to about 10.2.
        state.counters["time"] = seconds / fewSeconds * 10 * fewPositions / positions;
        // The difference between the two sizes cancels memory that a job needs whatever its size.
        state.counters["bytesEach"] = (bytes - fewBytes) / (positions - fewPositions);
    }
}

/// At most 0.2 s.
void Stop(benchmark::State& state)
{
    setUpBalls();
    for (auto _ : state) {
        Clock::time_point stopped;
        QTimer::singleShot(2000, [&] {
            // Taken before the abort, so the request itself counts too. The job must still be
            // running after these 2 s, or `stopped` would not be set when the time is read; a
            // sixth of the distance gives about 216 times the usual positions.
            stopped = Clock::now();
            zeb::main::ModuleManager::getCommand("startindentation")->getProgress()->abort();
        });
        run(getStart(UsualDistance / 6));
        state.SetIterationTime(secondsSince(stopped));
    }
}

} // namespace

int main(int argc, char** argv)
{
    return runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene, ModuleCollision,
                 zeb::trajectory::ModuleTrajectory, ModuleIndentation>(argc, argv, [] {
        // The variant with windows is registered last because nothing closes them again, and they
        // would weigh on the benchmarks after it. The three Cores variants try nearly the same
        // number of placements, 396,000 or 400,000, but divide them differently: many positions
        // with many directions, a single position, or a single direction at each.
        addTimed("WholeRun/Bare", 5, &WholeRun, UsualDistance, false);
        addTimed("Cores/Usual", 3, &Cores, 4000, 99);
        addTimed("Cores/OnePosition", 3, &Cores, 1, 400'000);
        addTimed("Cores/OnePlacementEach", 3, &Cores, 400'000, 1);
        addTimed("Growth", 1, &Growth);
        addTimed("Stop", 3, &Stop);
        // A few frames more or less make no difference.
        addTimed("WholeRun/Windows", 2, &WholeRun, UsualDistance / 2, true);
    });
}
