#pragma once

#include "kernel/main/command/greying.h"
#include "module_scene/tree/sceneevents.h"

namespace zeb::commands::trajectory {

/// A command that adds elements to the scene: its entry is grey while the structure is locked.
class AddingCommand : public zeb::main::Command
{
protected:
    AddingCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry)
        : Command(descriptor, entry)
    {
        m_ExecutionMode = Ordered;
    }

    zeb::main::CommandGUIDescriptor& getEntry() { return *getCommandGUIDescriptors().front(); }

private:
    zeb::main::Greying m_Greying{*this, events::SCENE_STRUCTURE_LOCKED, events::SCENE_STRUCTURE_UNLOCKED};
};

} // namespace zeb::commands::trajectory
