#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "module_scene/tree/sceneevents.h"

namespace zeb::commands::trajectory {

/// A command that adds elements to the scene: its entry is grey while the structure is locked.
class AddingCommand : public zeb::main::Command
{
public:
    ~AddingCommand() override { zeb::main::EventManager::unregisterAllEventFunctionsOf(this); }

protected:
    AddingCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry)
        : Command(descriptor, entry)
    {
        m_ExecutionMode = Ordered;
        for (const unsigned long event : {events::SCENE_STRUCTURE_LOCKED, events::SCENE_STRUCTURE_UNLOCKED})
            zeb::main::listen(this, event, &AddingCommand::structureLockChanged);
    }

    zeb::main::CommandGUIDescriptor& getEntry() { return *getCommandGUIDescriptors().front(); }

private:
    void structureLockChanged(const zeb::main::Event* event)
    {
        disableCommand(*static_cast<const bool*>(event->getData()));
    }
};

} // namespace zeb::commands::trajectory
