#pragma once

#include "mesh/types.h"
#include "module_scene/commands/scenecommand.h"

#include <memory>

namespace zeb::commands::lod {

/// Has a model drawn with a fraction of its faces. Every run starts from the loaded mesh, which stays as it is.
///
/// Never takes the scene's lock: the default level waits for it with that lock held.
class SetLod : public zeb::commands::scene::SceneCommand
{
public:
    SetLod();
    ~SetLod() override;

    QWidget* getGUIWindow(zeb::main::CommandGUIDescriptor* entry) override;
    void execute() override;

protected:
    void focusChanged() override;

private:
    void createEntry(const zeb::main::ParameterSet& offered);
    void setLevel(zeb::scene::SceneElement& element, double level);
    /// Null when the run is stopped or fails.
    std::unique_ptr<zeb::scene::CMeshO> simplify(const zeb::scene::CMeshO& mesh, double level);
};

} // namespace zeb::commands::lod
