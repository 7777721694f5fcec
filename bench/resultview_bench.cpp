// Long paths and results: adding points, going to a step, and what a result costs in a frame.

#include "bench/frames.h"
#include "bench/hosting.h"
#include "bench/scripting.h"
#include "mesh/tests/shapes.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_project/projectsettings.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/models.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::bench;
using namespace zeb::scene;
using namespace zeb::trajectory;
using zeb::math::Vector4;

namespace {

ElementHandle getModel()
{
    // Relies on main, which adds the model under this name before the benchmarks run.
    return _GlobalScene()->getSceneElement("sheet");
}

/// A result that winds over the model.
TrajectoryResult& makeResult(TrajectoryHandler::MODE mode, std::size_t steps)
{
    std::deque<Vector4> points;
    std::deque<ResultTriangle> triangles(steps);
    std::deque<Poses> matrices;
    for (std::size_t i = 0; i < steps; ++i) {
        // Runs from 0 to just below 1 and drives the spiral: the radius grows to 30 while the
        // angle grows to 40 radians, a little over six turns. Halfway, the radius is 15.
        const double way = double(i) / steps;
        points.emplace_back(30 * way * std::cos(40 * way), 30 * way * std::sin(40 * way), 10, 1);
        // Corner 0 is the point itself, corner 1 lies 3 further in x and corner 2 lies 3 further
        // in y; the comparisons count as 0 or 1. Each corner fills one column of four numbers.
        for (unsigned corner = 0; corner < 3; ++corner)
            std::copy_n((points[i] + Vector4(3 * (corner == 1), 3 * (corner == 2), 0, 0)).data(), 4,
                        &triangles[i](0, corner));
        // Shifts the model by less than 1 in x over all the steps, starting from the place where
        // main puts it.
        matrices.push_back({{getModel(), {SceneElement::Matrix::createTranslation(way - 35, -35, 0)}}});
    }
    TrajectoryHandler& handler = *TrajectoryHandler::getInstance();
    // Both results are emptied, whatever the mode, so that none from an earlier benchmark remains
    // beside the new one.
    handler.getTrajectoryInfo()->reset();
    handler.getAdvancedTrajectoryInfo()->reset();
    // The two modes hold different data: points need to be told their model separately, triangles
    // are given without it. Poses and flags are passed in the same way, one for each step.
    if (mode == TrajectoryHandler::SIMPLE) {
        handler.getTrajectoryInfo()->setPointsAndMatricies(points, matrices, {}, std::deque<bool>(steps));
        handler.getTrajectoryInfo()->setSceneElement(getModel().get());
    } else {
        handler.getAdvancedTrajectoryInfo()->setTrianglesAndMatrices(triangles, matrices, {}, std::deque<bool>(steps));
    }
    handler.switchMode(mode);
    return *handler.getResult(mode);
}

/// Without the drawing. With 100,000 steps at most twice the time of 1,000.
void GoToStep(benchmark::State& state, TrajectoryHandler::MODE mode)
{
    TrajectoryResult& result = makeResult(mode, state.range(0));
    // Jumps far instead of walking to the neighbour: of 1000 steps it visits 919, 838, 757 and so
    // on. 7919 is prime and divides neither count, so each step comes up once before any repeats.
    unsigned long position = 0;
    for (auto _ : state)
        result.setPosition(position = (position + 7919) % state.range(0));
}

/// The model with every step of the result, against the model alone: 2 at most.
void FrameWithResult(benchmark::State& state, TrajectoryHandler::MODE mode, const char* type)
{
    zeb::project::ProjectSettings::getInstance()->setValue("settings/resulttriangles", 1);
    // The frames below look up the first element of this type, so one left from an earlier run
    // must go before the new result is made.
    _GlobalScene()->removeElementSubNodesOfType(_GlobalScene()->getRootNode().get(), type);
    makeResult(mode, state.range(0));
    View view;
    if (!view.isValid())
        return state.SkipWithError("needs a display with OpenGL");
    // Makes the function that draws one kind of frame. The inner one copies withResult, which is
    // gone once the outer call returns; the view is only referred to and outlives both.
    const auto frame = [&](bool withResult) {
        return [&view, type, withResult] {
            _GlobalScene()->getFirstSceneElementByType(type)->setVisible(withResult);
            view.drawFrame();
        };
    };
    // The frame with the result is the work and the one without it the yardstick.
    compare(state, frame(true), frame(false));
}

/// As a script does it. Returns the seconds.
double addPoints(int count)
{
    const double seconds = runElsewhere([&] {
        // Fills rows of fifty, so that no two points coincide: number 123 lands at (23, 2).
        for (int i = 0; i < count; ++i)
            zeb::main::CommandStep().run(QString("addscenepathpoint(%1,%2,10)").arg(i % 50).arg(i / 50));
    });
    // Removes the path after the time is taken, so that each call starts without one. Processing
    // the events then keeps leftover updates out of the next measurement.
    _GlobalScene()->removeElementSubNodesOfType(_GlobalScene()->getRootNode().get(), "ScenePath");
    QCoreApplication::processEvents();
    return seconds;
}

/// With the dock open, 2,000 points against 200: 15 at most.
void AddPoints(benchmark::State& state)
{
    zeb::main::Overseer::getMainWindow()->show();
    zeb::main::CommandStep().run("setuppath");
    // Ten times the points would take ten times as long if each cost the same; the limit of 15
    // leaves room above that.
    compareSeconds(
        state, [] { return addPoints(2000); }, [] { return addPoints(200); });
    zeb::main::Overseer::getMainWindow()->hide();
}

void inFrames(benchmark::internal::Benchmark* benchmark)
{
    // The time is manual, since each iteration draws both kinds of frame.
    benchmark->Iterations(20)->UseManualTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(GoToStep, points, TrajectoryHandler::SIMPLE)->Arg(1000)->Arg(100000);
BENCHMARK_CAPTURE(GoToStep, triangles, TrajectoryHandler::ADVANCED)->Arg(1000)->Arg(100000);
// The type has to fit the mode, as the frame finds the result to show or hide by it.
BENCHMARK_CAPTURE(FrameWithResult, points, TrajectoryHandler::SIMPLE, "SceneTrajectoryPath")
    ->Arg(100000)
    ->Apply(inFrames);
BENCHMARK_CAPTURE(FrameWithResult, triangles, TrajectoryHandler::ADVANCED, "SceneTriangleTrajectoryPath")
    ->Arg(10000)
    ->Apply(inFrames);
BENCHMARK(AddPoints)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    // The function at the end fills the scene that all the benchmarks here share; getModel finds
    // the sheet by the name given in it.
    return runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, ModuleScene, zeb::collision::ModuleCollision,
                 ModuleTrajectory>(argc, argv, [] {
        // 125,000 triangles in the middle of the view.
        fixtures::addModel(zeb::mesh::shapes::sheet(251), "sheet")
            ->setTransformMatrix(SceneElement::Matrix::createTranslation(-35, -35, 0));
    });
}
