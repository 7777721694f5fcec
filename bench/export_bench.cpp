/*
 * Times the savemodel command on a sheet of 8 million triangles, bare and with 1000 collision
 * regions, and sets it against loading the same sheet. Each run goes through the program's own
 * commands: load a PLY file, select the model, attach the regions, save, then delete the result
 * and empty the scene so that the next run starts alike. The plugins that read and write files are
 * set up after the modules and before the first benchmark.
 */
#include "bench/hosting.h"
#include "bench/loadroad.h"
#include "kernel/main/command/command.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_export/io/exporter.h"
#include "module_export/moduleexport.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/io/importer.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

using namespace zeb::bench;
using namespace zeb::collision;
using namespace zeb::main;

namespace {

double secondsOfCommand(const QString& command, const std::string& path)
{
    const QString line = command.arg(zeb::util::quoteArgument(QFile::decodeName(path.c_str())));
    return secondsOf([&] { Overseer::executeCommand(line, Command::Inline, false); });
}

/// Patches of 20 × 20 squares, all over the sheet.
void addRegions(CollisionGroups& groups, int count)
{
    const CMeshO& mesh = meshOf(*groups.getSceneElement());
    std::vector<Region> regions(count);
    // Patches start 60 squares apart, 32 to a row, and a square is two neighbouring faces, so 40
    // faces make 20 squares. Patch 33 starts at row 60, column 60, which is face 2 * (60 * 2000 +
    // 60) = 240120. The sheet has room for 34 rows of patches, so `count` may not exceed 1088.
    for (int i = 0; i < count; ++i)
        for (int row = i / 32 * 60; row < i / 32 * 60 + 20; ++row)
            for (int face = 0; face < 40; ++face)
                regions[i].faces.insert(&mesh.face[2 * (row * LargeSheet + i % 32 * 60) + face]);
    groups.appendTimeStep(std::move(regions));
    Handler::getInstance()->syncTimeT();
}

/// `ratio` compares with "loadmodel", and must not be above 2; with regions, not above 3.
void SaveModel(benchmark::State& state, int regions)
{
    const std::string source = sheetFile(LargeSheet, false);
    measure(state, [&] {
        const double loading = secondsOfCommand("loadmodel(%1,sheet)", source);
        Overseer::executeCommand("selectsceneelements([sheet])", Command::Inline, false);
        addRegions(*Handler::getInstance()->getCollisionGroup("sheet"), regions);
        const std::string target = folder() / "saved.ply";
        const double seconds = secondsOfCommand(regions ? "savemodel(%1,1,1)" : "savemodel(%1,1,0)", target);
        // Removing the file also proves that it was written, and keeps a later run from finding an
        // old one.
        if (!std::filesystem::remove(target))
            state.SkipWithError("nothing was saved");
        zeb::scene::_GlobalScene()->cleanScene();
        QCoreApplication::processEvents();
        state.counters["ratio"] = seconds / loading;
        return seconds;
    });
}

} // namespace

int main(int argc, char** argv)
{
    Overseer::setBatchMode();
    add("SaveModel8M", SaveModel, 0);
    add("SaveModel8MWith1000Regions", SaveModel, 1000);
    return runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene, ModuleCollision,
                 zeb::xport::ModuleExport>(argc, argv, [] {
        const QString plugins = QCoreApplication::applicationDirPath() + "/../bin/plugins/io";
        zeb::io::scene::Importer::getInstance()->refreshPlugins(plugins);
        zeb::io::scene::Exporter::getInstance()->refreshPlugins(plugins);
    });
}
