#pragma once

#include "kernel/main/running/startbyhand.h"
#include "module_scene/commands/scenecommand.h"

#include <atomic>

namespace zeb::commands::scene {

/// Removes an element with what lies on it: its selected points, and the lines through them.
class RemoveSceneElement : public SceneCommand, public zeb::main::StartQuestion
{
public:
    static const char* const CommandName;

    RemoveSceneElement();
    bool mayStart(const QString& arguments) override;
    void execute() override;

protected:
    void focusChanged() override;

private:
    void useSelectedElement();
    void structureLockChanged(const zeb::main::Event* event);

    std::atomic<bool> m_StructureLocked{false};
};

} // namespace zeb::commands::scene
