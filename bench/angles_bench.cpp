// What a reference plane, and the windows that follow it, add to an export and to a path. Ten regions a step.

#include "bench/hosting.h"
#include "bench/measuring.h"
#include "kernel/main/running/commandstep.h"
#include "module_collision/tests/fixtures.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/gui/diagramwidget.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_trajectory/moduletrajectory.h"

#include <QtWidgets>

using namespace zeb::collision;
using namespace zeb::scene;
using zeb::main::Overseer;

namespace {

constexpr int Teeth = 5;
constexpr int FacesOfTooth = 200;

void run(const QString& command)
{
    zeb::main::CommandStep().run(command);
}

/// In seconds, with what the windows have to catch up with at once.
double timeCommand(const QString& command)
{
    return zeb::bench::secondsOf([&] {
        run(command);
        QCoreApplication::processEvents();
    });
}

/// Strips along x that slope alike. Two combs above each other touch in one region a strip, on either side.
SceneVCGModel* addComb(const QString& name, double height)
{
    std::vector<vcg::Point3<double>> points;
    std::vector<std::array<int, 3>> triangles;
    for (int tooth = 0; tooth < Teeth; ++tooth)
        for (int i = 0; i <= FacesOfTooth / 2; ++i) {
            if (const int next = int(points.size()); i > 0)
                triangles.insert(triangles.end(), {{next - 2, next, next + 1}, {next - 2, next + 1, next - 1}});
            points.insert(points.end(), {{0.8 * i, 12.0 * tooth, height}, {0.8 * i, 12.0 * tooth + 4, height + 3}});
        }
    MeshModel* const mesh = zeb::scene::fixtures::makeMesh(points, triangles);
    mesh->updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
    for (CFaceO& face : mesh->m_Mesh.face)
        face.N() = {0, -0.6, 0.8};
    auto* const comb = new SceneVCGModel(mesh, name);
    _GlobalScene()->addElement(comb);
    return comb;
}

double timePath(int steps)
{
    Handler::getInstance()->deleteAllTimesteps();
    run("translate(upper,0,0,0,1)");
    return timeCommand(QString("starttrajectory(upper,%1,[0,0,0,10,0,0])").arg(10.0 / steps));
}

/// The time with a plane on the moving model against the time without.
template <class Work>
void compareWithPlane(benchmark::State& state, const Work& work)
{
    const auto workWithPlane = [&work] {
        run("addreferenceplane(upper,0,0,0,0.6,0,0.8)");
        const double seconds = work(true);
        _GlobalScene()->removeElement(zeb::scene::diagram::SceneReferencePlane::find().get());
        return seconds;
    };
    zeb::bench::compareSeconds(state, workWithPlane, [&work] { return work(false); });
    const Handler& handler = *Handler::getInstance();
    state.counters["steps"] = handler.getNumberOfTimeSteps();
    for (const auto& [model, groups] : handler.getCollisionGroups())
        state.counters["regions_a_step"] += groups->getCollisionGroupTimeT(1)->size();
}

/// 100,000 rows: at most 3.
void Export(benchmark::State& state)
{
    timePath(10'000);
    const QTemporaryDir folder;
    const QString command = QString("exportcollisiondata(%1,1)").arg(folder.filePath("regions.csv"));
    // The regions keep their areas once they were asked.
    run(command);
    compareWithPlane(state, [&](bool) { return timeCommand(command); });
}

std::unique_ptr<QWidget> openLineDiagram()
{
    auto diagram = zeb::diagram::DiagramHandler::getInstance()->loadFromString(
        "<diagram from='0' to='0'><model scalling='1' sumstepscalling='1'><zebtemplatestub option='1' single='1'/>"
        "</model><diagramsection name='LineDiagram'/><diagramsection name='XYAxis'/></diagram>");
    diagram->setRangeToEnd(true);
    auto window = std::make_unique<QScrollArea>();
    window->setWidgetResizable(true);
    window->setWidget(new zeb::gui::diagram::DiagramWidget(std::move(diagram), window.get()));
    window->resize(800, 500);
    window->show();
    return window;
}

/// 2,000 steps, also with the angles panel and a line diagram open: at most 1.25.
void Path(benchmark::State& state)
{
    compareWithPlane(state, [](bool withPlane) {
        Overseer::findDockWidget("Plane Orientation Angles")->setVisible(withPlane);
        const auto diagram = withPlane ? openLineDiagram() : nullptr;
        QCoreApplication::processEvents();
        return timePath(2000);
    });
}

BENCHMARK(Export)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Path)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    return zeb::bench::runIn<zeb::history::ModuleHistory, ModuleScene, zeb::project::ModuleProject, ModuleCollision,
                             zeb::trajectory::ModuleTrajectory, zeb::diagram::ModuleDiagram>(argc, argv, [] {
        addComb("lower", 0);
        addComb("upper", 0.1);
        zeb::bench::showWithoutViews();
    });
}
