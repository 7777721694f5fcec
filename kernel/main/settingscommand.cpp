#include "kernel/main/settingscommand.h"

namespace zeb::main {

SettingsCommand::SettingsCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
    , m_NotifySettingsChanged(true)
    , m_SettingsPage("Global")
{
    m_ExecutionMode = Application;
}

} // namespace zeb::main
