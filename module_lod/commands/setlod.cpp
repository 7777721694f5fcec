/*
 * Draws a model with a share of its faces by showing a simplified copy in place of the loaded
 * mesh. execute() reads the parameters and finds the element, setLevel() checks both and puts the
 * loaded mesh back on show, and simplify() then builds the copy that show() hands to the model.
 * Because the loaded mesh is shown first, a level of 1, a stopped run and a failed one end with
 * the full model.
 */
#include "module_lod/commands/setlod.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "mesh/simplify.h"
#include "module_lod/lodmodule.h"
#include "module_scene/gui/focusform.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <QScopeGuard>

#include <cmath>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::logError;

namespace zeb::commands::lod {

namespace {

constexpr char Name[] = "setlod";
constexpr int FewestFaces = 2;

// These are the ids of the two parameter sets. execute() compares the selected id with ByName to
// know whether a name precedes the level.
enum SetID { ByName = 0, Focused = 1 };

const bool isRegistered = zeb::lod::LodModule::LodModuleFactory::registerCommand<SetLod>();

AbstractParameter* createLevelParameter()
{
    return new Parameter<double>("fraction",
                                 "Fraction of the faces to keep (0=full simplification 1=no simplification)");
}

bool isModel(const SceneElement* element)
{
    return element && element->getTypeName() == SceneVCGModel::TypeName;
}

// Rounds up, then applies the lower bound: 1280 faces give 640 at 0.5 and 2 at 0. A single face
// also gets the target 2, which is more than it has.
int getTarget(int faces, double level)
{
    return std::max(int(std::ceil(faces * level)), FewestFaces);
}

/// From 90 to 100.
int getPercent(qint64 facesToGo, qint64 facesToRemove)
{
    // Nothing left to remove counts as done, and a mesh already at its target would otherwise lead
    // to a division by zero.
    if (facesToGo <= 0 || facesToRemove <= 0)
        return 100;
    const qint64 percentToGo = 100 * facesToGo / facesToRemove;
    return int(100.0f - 0.1f * percentToGo);
}

/// Without a copy the model shows its loaded mesh.
void show(SceneVCGModel& model, std::unique_ptr<CMeshO> copy)
{
    const MeshModel::ModelType type = copy ? MeshModel::VARIABLE_MESH : MeshModel::LOADED_MESH;
    {
        model.setRenderLock(true);
        // The guard gives the render lock back even if the exchange or the switch of the mesh
        // throws.
        const auto unlock = qScopeGuard([&] { model.setRenderLock(false); });
        // release() ends the ownership here. Without a copy it passes null, and the type chosen
        // above is then the loaded mesh.
        model.getMeshModel()->replaceVariableMesh(copy.release(), true);
        model.getMeshModel()->toggleMesh(type);
    }
    // Without a cause: no project brings the level back, so the scene does not count as changed.
    model.informObservers(nullptr);
}

} // namespace

SetLod::SetLod()
    : SceneCommand(new CommandDescriptor("Sets the level of detail for a specified model", Name), nullptr)
{
    m_ExecutionMode = Ordered;
    m_Abortable = true;

    ParameterSet byName(ByName, QString());
    byName.addParameter(new Parameter<QString>("name", "The name of the scene element model to set a level of detail"));
    byName.addParameter(createLevelParameter());
    ParameterSet focused(Focused, QString());
    focused.addParameter(createLevelParameter());
    getParameterSets() = {byName, focused};

    // An instance built on another thread goes without an entry. The entry offers only the set
    // without a name, as the focus decides the model.
    if (QThread::currentThread() == Overseer::getApplicationThread())
        createEntry(focused);
}

SetLod::~SetLod()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

void SetLod::createEntry(const ParameterSet& offered)
{
    auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 120, Name,
                                                 "Configure level of detail", new QIcon(":/module_lod/image/lod.png"));
    entry->useOnly({offered});
    entry->enableQAction(false);
    getCommandGUIDescriptors().push_back(entry);
}

QWidget* SetLod::getGUIWindow(CommandGUIDescriptor* entry)
{
    return new zeb::gui::FocusForm(this, entry);
}

void SetLod::focusChanged()
{
    for (CommandGUIDescriptor* const entry : getCommandGUIDescriptors())
        entry->enableQAction(isModel(getFocusedElement().get()));
}

void SetLod::execute()
{
    QString name;
    double level = 1;
    const bool isByName = getSelectedID() == ByName;
    // The targets must stand in the order in which the constructor added the parameters.
    if (isByName ? !readParameters(mp_SelectedParameterSet, name, level)
                 : !readParameters(mp_SelectedParameterSet, level))
        return refuse("Parameter failure");

    const auto element = isByName ? _GlobalScene()->getSceneElement(name) : _GlobalScene()->getFocusedNode();
    if (!element)
        return refuse(isByName ? "name not found" : "no model selected");
    setLevel(*element, level);
}

void SetLod::setLevel(SceneElement& element, double level)
{
    if (!isModel(&element))
        return refuse("a level of detail for this element is not possible");
    // The negated range also refuses NaN, for which the comparisons are false.
    if (!(level >= 0 && level <= 1))
        return refuse("The fraction must be between 0 and 1, such as 0.5 for half of the faces");
    auto& model = static_cast<SceneVCGModel&>(element);
    // A model without a mesh is left alone, without a refusal.
    if (!model.getMeshModel())
        return;
    show(model, nullptr);
    if (level == 1)
        return;
    if (auto copy = simplify(model.getMeshModel()->m_Mesh, level))
        show(model, std::move(copy));
}

std::unique_ptr<CMeshO> SetLod::simplify(const CMeshO& mesh, double level)
{
    const int target = getTarget(mesh.fn, level);
    updateText("Simplifying...");
    try {
        // The callback gets the number of faces still there. With 1280 loaded, a target of 640 and
        // 960 left, 320 of 640 are to go, which is 50 percent and shows as 95.
        return zeb::mesh::simplified(mesh, target, [&](int faces) {
            if (isAborted())
                return false;
            updateProcessed(getPercent(faces - target, mesh.fn - target));
            return true;
        });
    } catch (const std::exception& exception) {
        // The null returned here makes setLevel() stay with the loaded mesh.
        logError(exception.what());
        return nullptr;
    }
}

} // namespace zeb::commands::lod
