#pragma once

#include "module_scene/commands/scenecommand.h"
#include "module_scene/model/scenevcgmodel.h"

namespace zeb::commands::fittingtools {

/// The base of commands that work on one model, off the application thread. Their entry is enabled while a model
/// has the focus.
class FittingCommand : public zeb::commands::scene::SceneCommand
{
protected:
    using Model = zeb::util::ZPointer<zeb::scene::SceneVCGModel>;

    FittingCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry);

    void focusChanged() override;

    /// Null for an element of another type.
    static Model asModel(const zeb::util::ZPointer<zeb::scene::SceneElement>& element);
    /// Null, and a refusal, when there is no model of that name.
    static Model findModel(const QString& name);
    /// Adds the element to the scene, under the model. False, and a refusal, when that has been removed meanwhile.
    static bool addUnder(const Model& model, const zeb::util::ZPointer<zeb::scene::SceneElement>& element);
    static zeb::main::AbstractParameter* createNameParameter();
};

} // namespace zeb::commands::fittingtools
