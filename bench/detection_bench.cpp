#include "module_collision/commands/detectcollision.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/detection/realtimecollision.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_project/projectsettings.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/fixtures.h"
#include "tests/support/hostedmodules.h"

#include <QApplication>
#include <QStandardPaths>
#include <benchmark/benchmark.h>

#include <random>

/// What the module adds to the search: each of its two ways stands beside the bare search for the same contact.
using namespace zeb::collision;
using zeb::math::Matrix4;
namespace contact = zeb::mesh::contact;

namespace {

constexpr int Side = 700;

const Matrix4 Full = Matrix4::createTranslation(0, 0, 0.5);
const Matrix4 Patches = Matrix4::createTranslation(14.45, 0, 5.55);
const Matrix4 NearMiss = Matrix4::createTranslation(0, 0, 2);

/// Two rough sheets, each stored in a turned frame, as scans are.
class Sheets
{
public:
    explicit Sheets(const Matrix4& shift)
    {
        add("obstacle", 0, 0, Matrix4::createRotation(zeb::math::Vector4(3, -1, 2, 0).normalized(), 1.1));
        mover = add("mover", 0.37, 0.41, Matrix4::createRotation(zeb::math::Vector4(1, 2, 3, 0).normalized(), 0.7));
        matrices[mover] = shift * matrices[mover];
        zeb::project::ProjectSettings::getInstance()->setValue(
            CollisionTypes::DistanceKey, 1.5 / zeb::scene::_GlobalScene()->getGlobalScalingFactor());
        Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
        search().buildTrees();
    }
    ~Sheets() { zeb::scene::_GlobalScene()->cleanScene(); }

    ContactSearch search() const { return ContactSearch(DetectionRequest(mover, byModel, byUnit, matrices)); }

    ElementHandle mover;
    GroupBindingMap byModel, byUnit;
    ElementMatrixMap matrices;

private:
    ElementHandle add(const QString& name, double dx, double dy, const Matrix4& turn)
    {
        std::mt19937 random(name.size());
        std::uniform_real_distribution noise(-0.05, 0.05);
        std::vector<vcg::Point3<double>> points;
        std::vector<std::array<int, 3>> faces;
        for (int i = 0; i < Side * Side; ++i) {
            const double x = i % Side - Side / 2 + dx, y = i / Side - Side / 2 + dy;
            const double z = 6 * sin(x / 17) * cos(y / 23) + 0.4 * sin(x / 2.3) * sin(y / 2.9) + noise(random);
            const zeb::math::Vector4 stored = turn * zeb::math::Vector4(x, y, z, 1);
            points.emplace_back(stored[0], stored[1], stored[2]);
            if (i % Side < Side - 1 && i / Side < Side - 1)
                faces.insert(faces.end(), {{i, i + 1, i + Side + 1}, {i, i + Side + 1, i + Side}});
        }
        const ElementHandle model = new zeb::scene::SceneVCGModel(zeb::scene::fixtures::makeMesh(points, faces), name);
        zeb::scene::_GlobalScene()->addElement(model.get());
        matrices[model] = turn.getInverse();
        return model;
    }
};

void searchRegions(benchmark::State& state, const Matrix4& shift)
{
    const ContactSearch search = Sheets(shift).search();
    for (auto _ : state)
        benchmark::DoNotOptimize(contact::findRegions(search.getArrangement(), contact::Adjacency::Vertex));
}

/// Every step has the one before as its predecessor.
void detectCollision(benchmark::State& state, const Matrix4& shift)
{
    const Sheets sheets(shift);
    Handler& handler = *Handler::getInstance();
    const auto detect = [&] {
        zeb::main::Overseer::getCommandProcessor()->processCommand(
            new zeb::commands::collision::DetectCollision(sheets.mover, sheets.byModel, sheets.byUnit,
                                                          handler.getCollisionGroups(), sheets.matrices),
            zeb::main::Command::Inline);
    };
    detect();
    for (auto _ : state) {
        detect();
        state.PauseTiming();
        handler.deleteTimestep(1);
        QCoreApplication::processEvents();
        state.ResumeTiming();
    }
}

void searchVertices(benchmark::State& state, const Matrix4& shift)
{
    const ContactSearch search = Sheets(shift).search();
    for (auto _ : state)
        benchmark::DoNotOptimize(contact::findVertices(search.getArrangement()));
}

void realTimeTest(benchmark::State& state, const Matrix4& shift)
{
    const Sheets sheets(shift);
    handler::RealTimeCollision test;
    for (auto _ : state)
        benchmark::DoNotOptimize(test.checkCollision(sheets.mover, sheets.byModel, sheets.byUnit, sheets.matrices));
}

template <class Module>
zeb::main::ModuleFactory* getFactoryOf()
{
    return zeb::main::SingleModuleFactory<Module>::getInstance();
}

} // namespace

int main(int argc, char** argv)
{
    QStandardPaths::setTestModeEnabled(true);
    const QApplication application(argc, argv);
    zeb::test::HostedModules host({&getFactoryOf<zeb::project::ModuleProject>,
                                   &getFactoryOf<zeb::history::ModuleHistory>, &getFactoryOf<zeb::scene::ModuleScene>,
                                   &getFactoryOf<ModuleCollision>});
    host.SetUp();
    for (const auto& [place, shift] : {std::pair("full", Full), {"patches", Patches}, {"nearMiss", NearMiss}})
        for (const auto& [name, work] : {std::pair("searchRegions/", &searchRegions),
                                         {"detectCollision/", &detectCollision},
                                         {"searchVertices/", &searchVertices},
                                         {"realTimeTest/", &realTimeTest}})
            benchmark::RegisterBenchmark((std::string(name) + place).c_str(), work, shift)
                ->Unit(benchmark::kMillisecond)
                ->UseRealTime();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    host.TearDown();
}
