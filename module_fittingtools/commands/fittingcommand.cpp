/*
 * Gives the fitting commands their common ground: finding a model by name or type, enabling the
 * menu entry by focus, and putting results into the scene. Failed lookups are refused here, so
 * callers only have to return.
 */
#include "module_fittingtools/commands/fittingcommand.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/parameter.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::util::ZPointer;

namespace zeb::commands::fittingtools {

namespace {

constexpr char NoSuchElement[] = "Scene element selected does not exist";

} // namespace

FittingCommand::FittingCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : SceneCommand(descriptor, entry)
{
    m_ExecutionMode = Ordered;
    // Disabled until focusChanged() finds a model. The entry must not be null.
    entry->enableQAction(false);
}

void FittingCommand::focusChanged()
{
    disableGUIDescriptors(getCommandGUIDescriptors(), !asModel(getFocusedElement()));
}

FittingCommand::Model FittingCommand::asModel(const ZPointer<SceneElement>& element)
{
    // A null element gives null too, so callers need not check first.
    return dynamic_cast<SceneVCGModel*>(element.get());
}

FittingCommand::Model FittingCommand::findModel(const QString& name)
{
    const auto element = _GlobalScene()->getSceneElement(name);
    const Model model = asModel(element);
    if (!model)
        refuse(element ? "Scene element is not a model" : NoSuchElement);
    return model;
}

bool FittingCommand::addUnder(const Model& model, const ZPointer<SceneElement>& element)
{
    const auto scene = _GlobalScene();
    // Covers the check and both insertions, so the model cannot leave the scene between them and
    // the element never stays there without its parent.
    const SceneLocker locker(scene.get(), SceneLocker::LOCK_SCENE);
    if (!scene->isExisting(model.get())) {
        refuse(NoSuchElement);
        return false;
    }
    scene->addElement(element.get());
    model->addChild(element, true);
    return true;
}

AbstractParameter* FittingCommand::createNameParameter()
{
    return new Parameter<QString>("name", QObject::tr("the name of the scene element"));
}

} // namespace zeb::commands::fittingtools
