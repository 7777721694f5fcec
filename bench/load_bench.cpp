#include "bench/hosting.h"
#include "bench/loadroad.h"
#include "kernel/main/command/command.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_history/modulehistory.h"
#include "module_scene/io/importer.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

#include <future>
#include <thread>

using namespace zeb::bench;
using namespace zeb::main;
using zeb::scene::_GlobalScene;

namespace {

constexpr int LargerSheet = 2237; // 10 million triangles

/// From the command string to the model in the scene.
void loadModel(const std::string& path)
{
    const QString file = zeb::util::quoteArgument(QFile::decodeName(path.c_str()));
    Overseer::executeCommand(QString("loadmodel(%1,0,inplace)").arg(file), Command::Inline, false);
}

/// `ratio` compares with the mesh library's own way to a prepared mesh and must not be above 1.5.
void LoadModel(benchmark::State& state, int size)
{
    const std::string path = sheetFile(size, false);
    measure(state, [&] {
        std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak so far
        const double start = double(memory("VmRSS"));
        const double seconds = secondsOf([&] { loadModel(path); });
        state.counters["peak_MiB"] = (memory("VmHWM") - start) / 1024;
        state.counters["peak_by_model"] = (memory("VmHWM") - start) / (memory("VmRSS") - start);
        if (_GlobalScene()->isClean())
            state.SkipWithError("nothing was loaded");
        _GlobalScene()->cleanScene();
        QCoreApplication::processEvents();

        CMeshO mesh;
        state.counters["ratio"] = seconds / secondsOf([&] { load(mesh, path); });
        return seconds;
    });
}

/// The longest that a load goes on after the user has stopped it, of moments all over its run; a second at most.
void AbortLoadModel(benchmark::State& state)
{
    const std::string path = sheetFile(LargerSheet, false);
    for (auto _ : state) {
        double longest = 0;
        for (int milliseconds = 10; milliseconds < 10000 && _GlobalScene()->isClean();
             milliseconds += 10 + milliseconds / 2) {
            auto aborted = std::async(std::launch::async, [milliseconds] {
                std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
                ModuleManager::getCommand("loadmodel")->abort();
                return Clock::now();
            });
            loadModel(path);
            longest = std::max(longest, secondsSince(aborted.get()));
        }
        _GlobalScene()->cleanScene();
        state.SetIterationTime(longest);
    }
}

} // namespace

int main(int argc, char** argv)
{
    Overseer::setBatchMode();
    add("LoadModel8M", LoadModel, LargeSheet);
    add("LoadModel10M", LoadModel, LargerSheet);
    add("AbortLoadModel10M", AbortLoadModel)->Repetitions(1);
    return runIn<zeb::history::ModuleHistory, zeb::scene::ModuleScene>(argc, argv, [] {
        zeb::io::scene::Importer::getInstance()->refreshPlugins(QCoreApplication::applicationDirPath() +
                                                                "/../bin/plugins/io");
    });
}
