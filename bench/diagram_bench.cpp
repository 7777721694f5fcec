// Diagrams of long paths, with ten regions in every step.

#include "bench/hosting.h"
#include "bench/measuring.h"
#include "mesh/tests/shapes.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/models.h"

#include <QtWidgets>

using namespace zeb::collision;
using namespace zeb::scene;
using zeb::diagram::DiagramHandler;
using zeb::diagram::model::ZebDiagramModel;

namespace {

// The benchmark argument is an index into this list, so 2 stands for "LineDiagram". The ranges at
// the registration must end at the last index, 6.
const QStringList Kinds{"BarDiagram",    "StackedBarDiagram", "LineDiagram",     "AreaDiagram",
                        "CircleDiagram", "StereoPlotDiagram", "HierarchyDiagram"};

// Set in main before the benchmarks run; makeSteps relies on it.
SceneVCGModel* g_Model = nullptr;

CollisionGroupsPtr makeSteps(int count)
{
    std::vector<Region> regions(10);
    // Twenty faces for each region: face 47 goes to region 47 / 20 = 2. The model needs at least
    // 200 faces.
    for (int face = 0; face < 200; ++face)
        regions[face / 20].faces.insert(&meshOf(*g_Model).face[face]);
    const CollisionGroupsPtr groups = new CollisionGroups(g_Model);
    // All steps get the same regions, so a long path differs from a short one only in its number
    // of steps.
    for (int step = 0; step < count; ++step)
        groups->appendTimeStep(regions);
    return groups;
}

/// With all its decorations.
DiagramHandler::DiagramPtr layOut(const QString& name, const CollisionGroupsPtr& groups)
{
    const DiagramHandler& handler = *DiagramHandler::getInstance();
    const DiagramHandler::Kind kind = zeb::diagram::diagrams::getDiagramType(name);
    auto* const model =
        new ZebDiagramModel(groups, name == "HierarchyDiagram" ? ZebDiagramModel::HIERARCHY : ZebDiagramModel::AREA);
    model->useGroupColors();
    auto diagram = handler.createDiagram(kind, handler.getAvailableOptions(kind), model);
    handler.alignModelToDiagram(kind, model);
    diagram->followData();
    // Asking for the size makes it part of the timed work, and the result is kept so that the call
    // can't be dropped.
    benchmark::DoNotOptimize(diagram->getSize());
    return diagram;
}

/// Times the work on a long path and on a short one by turns, and keeps the best of each.
void compare(benchmark::State& state, const std::function<void()>& onLong, const std::function<void()>& onShort)
{
    // Start at infinity, so the first round always replaces them.
    double longMs = INFINITY, shortMs = INFINITY;
    for (auto _ : state) {
        longMs = std::min(longMs, 1000 * zeb::bench::secondsOf(onLong));
        shortMs = std::min(shortMs, 1000 * zeb::bench::secondsOf(onShort));
    }
    state.SetLabel(Kinds[state.range(0)].toStdString());
    // The time that the framework reports covers both sides of a round, so the long path gets a
    // counter of its own. With 60 ms against 6 ms the ratio is 10.
    state.counters["long_ms"] = longMs;
    state.counters["ratio"] = longMs / shortMs;
}

/// 10,000 steps take at most 12 times as long as 1,000.
void FirstLayout(benchmark::State& state)
{
    const QString kind = Kinds[state.range(0)];
    // The steps are made before the timing, while each timed call builds its model and diagram
    // from scratch.
    const CollisionGroupsPtr many = makeSteps(10000), few = makeSteps(1000);
    compare(
        state, [&] { layOut(kind, many); }, [&] { layOut(kind, few); });
}

/// Twenty of 10,000 steps take at most 1.5 times as long as twenty of 100.
void DrawTwentySteps(benchmark::State& state)
{
    // Layout happens once here, so only the setting of the range and the drawing are timed.
    const auto many = layOut(Kinds[state.range(0)], makeSteps(10000));
    const auto few = layOut(Kinds[state.range(0)], makeSteps(100));
    QImage image(1200, 500, QImage::Format_RGB32);
    const auto draw = [&image](zeb::diagram::diagrams::Diagram& diagram) {
        // Both paths reach beyond step 80, so the same steps are drawn from each. A diagram that
        // shows a single step gets a range of one.
        diagram.setRangeLimit(60, diagram.isSingleStep() ? 61 : 80);
        // Follows the new range and comes before the size is read for the window.
        diagram.calculatePaintBaseValues();
        QPainter painter(&image);
        // The diagram is drawn upwards from y = 0 into negative values. A size of 2400 x 1000
        // gives a window from y = -1000 to 0, which the painter scales by half to fill the image
        // of 1200 x 500.
        painter.setWindow(QRect(QPoint(0, -diagram.getSize().height()), diagram.getSize()));
        diagram.draw(&painter);
    };
    compare(
        state, [&] { draw(*many); }, [&] { draw(*few); });
}

// Fifteen rounds for each of the seven kinds, from which compare keeps the best.
BENCHMARK(FirstLayout)->DenseRange(0, 6)->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK(DrawTwentySteps)->DenseRange(0, 6)->Iterations(15)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::history::ModuleHistory, ModuleScene, zeb::project::ModuleProject, ModuleCollision>(
        argc, argv, [] {
            // 20 x 20 cells of two faces make 800, enough for the 200 that makeSteps takes.
            g_Model = fixtures::addModel(zeb::mesh::shapes::sheet(21), "sheet");
            // Gives all faces one normal of length 1, since 0.36 + 0.64 = 1, tilted about 37
            // degrees from z towards x.
            for (CFaceO& face : g_Model->getMeshModel()->m_Mesh.face)
                face.N() = {0.6, 0, 0.8};
            // Comes after the model, because the plane is created for it.
            _GlobalScene()->addElement(new diagram::SceneReferencePlane(g_Model, "plane"));
        });
}
