/*
 * Compares the contact search with other ways to get the same answer, one row for each scenario. A
 * row takes its pair of models from couple(), which makes them once and shares them among rows,
 * and places them with Couple::at. It then hands two functions to compare, which first checks that
 * both give the same number and only then times them. That first, untimed call also builds trees
 * that are made on demand, so their cost stays out of the times. The exception is the row that
 * times the building itself.
 */
#include "bench/loadroad.h"
#include "bench/yardsticks.h"
#include "mesh/contact/search.h"
#include "mesh/contact/tree.h"
#include "mesh/parallel.h"

#include <tbb/global_control.h>

#include <optional>

/// The search for contacts beside a yardstick. Both sides take turns, and the best time of each counts: "Time" is that
/// of the search, and "ratio" tells how many times as fast it is. Sides that count differently make an error.
using namespace zeb::bench;
using namespace zeb::mesh;
using contact::Arrangement;

namespace {

constexpr int MostRounds = 9;
constexpr double EnoughSeconds = 3; // for the rounds of one row
constexpr int Placements = 20000;
constexpr int PathSteps = 1000;
constexpr int SamplePercent = 50;

/// A scan with all trees, each built when it is first asked for.
struct Model
{
    // The member initializers below read the member and not the parameter, which has been moved
    // from by then.
    explicit Model(Scan scan)
        : scan(std::move(scan))
    {
    }

    // Built without a lock, so the first call must be over before several threads ask for the
    // tree.
    Nanoflann& nanoflann() { return m_Nanoflann ? *m_Nanoflann : m_Nanoflann.emplace(scan.surface); }
    const Fcl& fcl() { return m_Fcl ? *m_Fcl : m_Fcl.emplace(scan.surface); }

    // The order of these three members matters: the mesh is made from the scan and the shape from
    // the mesh.
    const Scan scan;
    const CMeshO mesh = shapes::mesh(scan.surface.points, scan.surface.triangles);
    const contact::Shape shape{mesh};

private:
    std::optional<Nanoflann> m_Nanoflann;
    std::optional<Fcl> m_Fcl;
};

struct Couple
{
    explicit Couple(Scan (*make)(Role))
        : mover(make(Role::Mover))
        , obstacle(make(Role::Obstacle))
    {
    }

    // The matrix places the mover, while the obstacle stays where its scan puts it. The
    // arrangement points to the shapes of this couple, so the couple must outlive it. The mover is
    // body 0 and the obstacle body 1, which both yardsticks below rely on.
    Arrangement at(const Matrix& matrix, double distance = ContactDistance) const
    {
        return {{{&mover.shape, matrix}, {&obstacle.shape, obstacle.scan.matrix}}, {{0, 1}}, distance};
    }
    // The shift comes on top of the mover's own matrix, so a zero shift leaves it where its scan
    // puts it.
    Arrangement at(const Point& shift, double distance = ContactDistance) const
    {
        return at(shapes::shifted(mover.scan.matrix, shift), distance);
    }

    // Adds the mover's vertices near the obstacle to the obstacle's vertices near the mover,
    // because countVertices also sums over both sides of a contact.
    std::size_t countWithNanoflann(const Arrangement& arrangement)
    {
        const Matrix &a = arrangement.bodies[0].matrix, &b = arrangement.bodies[1].matrix;
        return mover.nanoflann().countNear(a, obstacle.nanoflann(), b, arrangement.distance) +
               obstacle.nanoflann().countNear(b, mover.nanoflann(), a, arrangement.distance);
    }

    bool intersectsWithFcl(const Arrangement& arrangement)
    {
        return mover.fcl().intersects(arrangement.bodies[0].matrix, obstacle.fcl(), arrangement.bodies[1].matrix);
    }

    Model mover, obstacle;
};

// Seeded by the role, so the order is the same in every run.
Scan shuffledSheet(Role role)
{
    Scan scan = sheet(role);
    shapes::Random random{unsigned(role)};
    scan.surface.shuffle(random);
    return scan;
}

// Each function given as the argument has its own static couple. All rows on couple<sheet>
// therefore use the same trees, whichever of them runs first.
template <Scan (*make)(Role)>
Couple& couple()
{
    static Couple couple(make);
    return couple;
}

// Sums the sizes of all regions, to have one number that a yardstick can confirm.
std::size_t countVertices(const Arrangement& arrangement)
{
    std::size_t count = 0;
    for (const contact::Regions& regions : contact::findRegions(arrangement, contact::Adjacency::Vertex)) {
        for (const contact::Region& region : regions)
            count += region.vertices.size();
    }
    return count;
}

using Side = std::function<std::size_t()>;

/// The target is the least ratio that is wanted.
void compare(benchmark::State& state, double target, const Side& search, const Side& yardstick)
{
    // A mismatch ends the row before anything is timed, since the speed of a wrong answer means
    // nothing.
    const std::size_t count = search();
    if (const std::size_t expected = yardstick(); count != expected)
        return state.SkipWithError((std::to_string(count) + " instead of " + std::to_string(expected)).c_str());
    // Declared outside the loop, so the best times carry over if there is more than one iteration.
    double own = INFINITY, other = INFINITY;
    for (auto _ : state) {
        const auto start = Clock::now();
        // The time is checked only before a round, so one round always runs and the last may end
        // late. If both sides take 1 s together, rounds start at about 0, 1 and 2 s and three are
        // made; at 0.1 s together, all nine are.
        for (int round = 0; round < MostRounds && secondsSince(start) < EnoughSeconds; ++round) {
            own = std::min(own, secondsOf(search));
            other = std::min(other, secondsOf(yardstick));
        }
        state.SetIterationTime(own);
    }
    // The yardstick's time over that of the search: 3 ms against 1.5 ms gives 2. A target below 1
    // permits a slower search, so 1 / 1.6 lets it take up to 1.6 times as long.
    state.counters.insert({{"count", double(count)}, {"ratio", other / own}, {"target", target}});
    state.SetLabel(other / own >= target ? "" : "MISSED");
}

void Regions(benchmark::State& state, Point shift, double distance, double target)
{
    const Arrangement arrangement = couple<sheet>().at(shift, distance);
    compare(
        state, target, [&] { return countVertices(arrangement); },
        [&] { return couple<sheet>().countWithNanoflann(arrangement); });
}

void Verdict(benchmark::State& state, Point shift, std::size_t threads, double target)
{
    // Holds TBB to this many threads until the function returns, for both sides and for the
    // untimed check.
    const tbb::global_control limit(tbb::global_control::max_allowed_parallelism, threads);
    const Arrangement arrangement = couple<sheet>().at(shift);
    // The verdicts become 0 or 1, so the check in compare demands that both sides agree on whether
    // the bodies intersect.
    compare(
        state, target, [&] { return contact::penetrates(arrangement); },
        [&] { return couple<sheet>().intersectsWithFcl(arrangement); });
}

/// As a search does it: regions only for a free placement. Counts those that are refused.
void BallPlacements(benchmark::State& state, double target)
{
    Couple& balls = couple<ball>();
    shapes::Random random;
    std::vector<Arrangement> placements;
    // All placements are drawn beforehand, so both sides judge the same ones and the drawing isn't
    // timed.
    for (int i = 0; i < Placements; ++i) {
        const Matrix turn = shapes::randomTurn(random);
        placements.push_back(balls.at(
            shapes::shifted(turn, shapes::inCube(ballRadius(Role::Mover) + ballRadius(Role::Obstacle), random))));
    }
    // Runs the test for all placements in parallel, hence the atomic counter. The call ahead of
    // the loop must stay there, because the trees are made without a lock at the first request.
    const auto countWhere = [&](const auto& holds) {
        holds(balls.at(Point(ballRadius(Role::Obstacle), 0, 0))); // builds the trees
        std::atomic<std::size_t> count{0};
        parallel::run(placements.size(), [&](std::size_t i) {
            if (holds(placements[i]))
                ++count;
        });
        return count.load();
    };
    // Does more than the yardstick, which gives only a verdict: for a free placement this also
    // finds the regions, and that time counts against the search.
    const auto isRefused = [](const Arrangement& placement) {
        const bool penetrates = contact::penetrates(placement);
        if (!penetrates)
            benchmark::DoNotOptimize(countVertices(placement));
        return penetrates;
    };
    compare(
        state, target, [&] { return countWhere(isRefused); },
        [&] { return countWhere([&](const Arrangement& placement) { return balls.intersectsWithFcl(placement); }); });
}

/// The small ball comes in along a direction and stands a little before the last free place.
Arrangement touchingFrom(const Point& direction)
{
    // Approaches in ever finer steps and keeps "free" at a distance without penetration. If the
    // balls first met just below 9.925 and the start were 11, steps of 1 would lead to 10, steps
    // of 0.1 would add nothing, since 9.9 penetrates, and steps of 0.01 would end at 9.93. The
    // result then stands at 10.43. The direction must have length 1 and lead through the obstacle,
    // or the inner loop finds no end.
    const Couple& balls = couple<ball>();
    double free = 1.1 * (ballRadius(Role::Mover) + ballRadius(Role::Obstacle));
    for (const double step : {1.0, 0.1, 0.01}) {
        while (!contact::penetrates(balls.at(direction * (free - step))))
            free -= step;
    }
    return balls.at(direction * (free + 0.5));
}

void BallPath(benchmark::State& state, double target)
{
    Couple& balls = couple<ball>();
    std::vector<Arrangement> steps;
    // The directions turn from 0 to 0.999 radians around z, so neighbouring steps are close
    // together as on a real path.
    for (int i = 0; i < PathSteps; ++i)
        steps.push_back(touchingFrom({std::cos(i / 1000.0), std::sin(i / 1000.0), 0}));
    const auto sum = [&](const auto& count) {
        // Without an execution policy the steps are taken one after another, so any parallel work
        // lies within a step.
        return std::transform_reduce(steps.begin(), steps.end(), std::size_t(0), std::plus(), count);
    };
    // A step that penetrates counts as 0 on both sides; otherwise the sums could not be compared.
    const auto own = [](const Arrangement& step) { return contact::penetrates(step) ? 0 : countVertices(step); };
    const auto other = [&](const Arrangement& step) {
        return balls.intersectsWithFcl(step) ? 0 : balls.countWithNanoflann(step);
    };
    compare(
        state, target, [&] { return sum(own); }, [&] { return sum(other); });
}

void Build(benchmark::State& state, double target)
{
    const Model& model = couple<sheet>().mover;
    // The yardstick builds its tree, drops it, and returns the number of points through the comma
    // operator. This must equal the live count of the other tree.
    compare(
        state, target, [&] { return contact::Tree(model.mesh).liveCount(); },
        [&] { return Nanoflann(model.scan.surface), model.scan.surface.points.size(); });
    // The growth of resident memory, in kilobytes, while one more tree is alive. The factor 1024
    // turns it into bytes before it is divided by the vertices.
    const long before = zeb::bench::memory("VmRSS");
    const contact::Tree tree(model.mesh);
    state.counters["bytesAVertex"] = 1024.0 * (zeb::bench::memory("VmRSS") - before) / model.mesh.vn;
}

// The yardstick is the same search on the same surfaces with their elements in order, so the ratio
// shows what a bad order in memory costs.
void Shuffled(benchmark::State& state, double target)
{
    const Arrangement shuffled = couple<shuffledSheet>().at(Full), inOrder = couple<sheet>().at(Full);
    compare(
        state, target, [&] { return countVertices(shuffled); }, [&] { return countVertices(inOrder); });
}

// The sampled answer must match that of the full search, or the row ends with an error. The ratio
// tells what sampling saves.
void RealTime(benchmark::State& state, Point shift, double target)
{
    const Arrangement arrangement = couple<sheet>().at(shift);
    compare(
        state, target, [&] { return contact::sampleTouches(arrangement, SamplePercent); },
        [&] { return countVertices(arrangement) > 0; });
}

// One repetition is enough, since compare repeats the work itself and keeps the best.
template <class... FunctionAndArguments>
void addRow(const char* name, FunctionAndArguments... functionAndArguments)
{
    add(name, functionAndArguments...)->Repetitions(1)->ReportAggregatesOnly(false);
}

} // namespace

int main(int argc, char** argv)
{
    addRow("Regions/full", Regions, Full, ContactDistance, 1 / 1.6);
    addRow("Regions/patches", Regions, Patches, ContactDistance, 2.5);
    addRow("Regions/nearMiss", Regions, NearMiss, ContactDistance, 3.5);
    // The sheets are moved 5 along z and searched with a distance of 10 in place of the usual one.
    addRow("Regions/longDistance", Regions, Point(0, 0, 5), 10, 1);
    addRow("Verdict/full", Verdict, Full, 1, 1.3);
    addRow("Verdict/patches", Verdict, Patches, 1, 1.3);
    addRow("Verdict/nearMiss", Verdict, NearMiss, 1, 1.3);
    addRow("Verdict/fullOnAllCores", Verdict, Full, parallel::threadCount(), 6);
    addRow("Balls/placements", BallPlacements, 1.2);
    addRow("Balls/path", BallPath, 3);
    addRow("Build", Build, 1 / 1.2);
    addRow("Shuffled", Shuffled, 1 / 1.6);
    addRow("RealTime/nearMiss", RealTime, NearMiss, 1 / 1.2);
    addRow("RealTime/full", RealTime, Full, 10);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
