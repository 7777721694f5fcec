/*
 * Gives settings commands their common defaults and one guarded way to announce a change. A
 * derived execute() calls notifySettingsChanged() after storing, and the flag decides whether the
 * event goes out.
 */
#include "kernel/main/command/settingscommand.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/fire.h"

namespace zeb::main {

SettingsCommand::SettingsCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
    , m_NotifySettingsChanged(true)
    , m_SettingsPage("Global")
{
    m_ExecutionMode = Application;
}

// Delegates, so that the defaults are set in one place. The descriptor must not be null, as its
// name is read for the entry.
SettingsCommand::SettingsCommand(CommandDescriptor* descriptor, const QString& group, int position,
                                 const QString& title)
    : SettingsCommand(descriptor, new CommandGUIDescriptor(CommandGUIDescriptor::SETTINGS, group, position,
                                                           descriptor->getName(), title, nullptr))
{
}

void SettingsCommand::notifySettingsChanged() const
{
    if (m_NotifySettingsChanged)
        fire(zeb::events::SETTINGS_CHANGED);
}

} // namespace zeb::main
