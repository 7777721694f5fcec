/*
 * Removes one selected point by its index, and offers a function that empties the list by running
 * that command repeatedly. The function goes through command strings instead of calling the scene
 * directly.
 */
#include "module_scene/commands/select/removeselectedpoint.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

/// Removes the point at a position of the scene's list; those behind it move up.
class RemoveSelectedPoint : public Command
{
public:
    static constexpr char CommandName[] = "removeselectedpoint";

    RemoveSelectedPoint()
        : Command(new CommandDescriptor(QObject::tr("Removes a selected point"), CommandName))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<int>("index", "Index of the point"));
        getParameterSets() = {set};
    }

    void execute() override
    {
        int index = 0;
        // The constructor makes set 0 alone, so another id has no index to read.
        if (getSelectedID() != 0)
            return warn("Invalid parameterset specified!");
        if (!readParameters(getSelectedParameterSet(), index))
            return warn(QObject::tr("Parameter failure"));
        const std::size_t count = _GlobalScene()->getSelectedPoints().size();
        // The sign is tested first, so the cast meets no negative number. In an empty list no
        // index passes.
        if (index >= 0 && std::size_t(index) < count)
            _GlobalScene()->removeSelectedPoint(unsigned(index));
        else
            refuse(4000, QObject::tr("The index must be between 0 and %1").arg(count));
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<RemoveSelectedPoint>();

} // namespace

void takeAwaySelectedPoints()
{
    // Those behind a removed point move up, so index 0 serves each time: three points give three
    // commands with (0). The count is taken once, so the loop ends even if a command is refused.
    for (std::size_t left = _GlobalScene()->getSelectedPoints().size(); left > 0; --left)
        Overseer::executeNativeCommand(QString(RemoveSelectedPoint::CommandName) + "(0)");
}

} // namespace zeb::commands::scene
