/*
 * Gives mesh models the stored default level just before they join the global scene. A hook
 * registered once runs a SetLod command for the arriving model and waits until it has ended.
 */
#include "module_lod/defaultlevel.h"

#include "kernel/main/command/future.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_lod/commands/setlod.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <mutex>

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::lod {

namespace {

void applyDefaultLevel(SceneElement* model, void*)
{
    const int level = DefaultLevel.read();
    // At 1000 the model would only show its loaded mesh, so no command is needed.
    if (level == FullDetail)
        return;
    zeb::commands::lod::SetLod command;
    // Quoting keeps a name with commas or brackets one argument. A level of 250 becomes the
    // fraction 0.25.
    if (!command.setParameters(
            {zeb::util::quoteArgument(model->getName()), QString::number(double(level) / FullDetail)})) {
        qWarning("SetDefaultLod: Couldn't set lod parameters");
        return;
    }
    command.getFuture()->setWait(true, 16);
    // The caller holds the scene's lock, so the run must not stand in line behind commands that want it.
    Overseer::getCommandProcessor()->processCommand(&command, Command::Own);
    // The command lives on this stack, so the function must not return before the run has ended.
    command.getFuture()->wait();
}

} // namespace

void applyDefaultLevelToNewModels()
{
    static std::once_flag once;
    std::call_once(once, [] {
        _GlobalScene()->registerInitFunctionForElementTypeBeforeAdd(SceneVCGModel::TypeName, &applyDefaultLevel,
                                                                    nullptr);
    });
}

} // namespace zeb::lod
