/*
 * Collects all that a walk needs into one request and hands it to the search that does the moving.
 * The mover comes from a name or from the focused node of the scene tree, depending on the chosen
 * parameter set. Each check returns early, and the scene is locked only once they have all passed.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/moduleindentation.h"
#include "module_indentation/search/convergence.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using zeb::indentation::JobRun;
using zeb::scene::_GlobalScene;

namespace zeb::commands::indentation {

namespace {

constexpr char CommandName[] = "converge";

} // namespace

/// Moves a model of a trajectory group towards its counterpart, until they nearly touch.
class Converge : public Command
{
public:
    Converge()
        : Command(new CommandDescriptor("Calculate the maximal indentation for two groups or models", CommandName))
    {
        m_ExecutionMode = Ordered;
        m_Abortable = true;
        ParameterSet named(Named, QString());
        named.addParameter(new Parameter<QString>("moving element or group", "elementname"));
        const ParameterSet focused(Focused, QString());
        // The position in this list has to match the enum Set, since execute() compares the
        // selected ID with Focused.
        getParameterSets() = {named, focused};

        auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 100, CommandName,
                                                     QObject::tr("Converge element"),
                                                     new QIcon(":/module_indentation/image/converge.png"));
        // In the context menu the element is already chosen, so the set that wants a name is not
        // offered.
        entry->useOnly({focused});
        getCommandGUIDescriptors().push_back(entry);
    }

    void execute() override
    {
        QString name;
        // The focused set has no parameters, so reading is skipped for it.
        if (getSelectedID() != Focused && !readParameter(mp_SelectedParameterSet, 0, name))
            return zeb::log::warn("Parameter failure");
        JobRun run(*this);
        if (!run)
            return;
        zeb::trajectory::WalkRequest request;
        request.mover =
            getSelectedID() == Focused ? _GlobalScene()->getFocusedNode() : _GlobalScene()->getSceneElement(name);
        if (!request.mover)
            return refuse(4000, "No selected element");
        // Compares the exact type name, so other kinds of scene elements are refused here.
        if (request.mover->getTypeName() != zeb::scene::SceneVCGModel::TypeName)
            return refuse(4000, QString("Element '%1' is not a scenevcgmodel").arg(request.mover->getName()));
        request.algorithm = zeb::collision::CollisionTypes::getInstance()->getChoosenHandler();
        if (!request.algorithm)
            return zeb::log::logError("no collision handler found");

        run.lock();
        zeb::trajectory::TrajectoryHandler::getPreCollisionInformation(request.byModel, request.byUnit);
        // The length of 1 in the user's unit, expressed in scene lengths.
        request.scale = zeb::scene::toSceneLength(*_GlobalScene(), 1);
        // Both callbacks hold this command, so the request must not be used after it is gone.
        request.isStopped = [this] { return isAborted(); };
        request.updateText = [this](const QString& text) { updateText(text); };
        zeb::indentation::converge(request);
    }

private:
    enum Set { Named = 0, Focused = 1 };
};

namespace {

const bool isRegistered = zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<Converge>();

} // namespace

} // namespace zeb::commands::indentation
