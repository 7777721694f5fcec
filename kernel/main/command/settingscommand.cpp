#include "kernel/main/command/settingscommand.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/eventmanager.h"

namespace zeb::main {

SettingsCommand::SettingsCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
    , m_NotifySettingsChanged(true)
    , m_SettingsPage("Global")
{
    m_ExecutionMode = Application;
}

void SettingsCommand::notifySettingsChanged() const
{
    if (m_NotifySettingsChanged)
        EventManager::fireEvent(Event(zeb::events::SETTINGS_CHANGED, nullptr, nullptr));
}

} // namespace zeb::main
