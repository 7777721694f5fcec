#pragma once

#include "kernel/main/command/command.h"

namespace zeb::main {

/// A command that changes settings. Its first parameter set is shown on a page of the settings view.
class SettingsCommand : public Command
{
public:
    explicit SettingsCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry = nullptr);
    /// Shown in this group of the settings view, at this position and with this title.
    SettingsCommand(CommandDescriptor* descriptor, const QString& group, int position, const QString& title);

    QString getSettingsPage() const { return m_SettingsPage; }
    /// Off while the settings view runs several commands and fires SETTINGS_CHANGED once itself.
    void setNotifySettingsChanged(bool notify) { m_NotifySettingsChanged = notify; }

protected:
    /// Fires SETTINGS_CHANGED, if this run is to.
    void notifySettingsChanged() const;

    /// execute() fires SETTINGS_CHANGED only while it is set.
    bool m_NotifySettingsChanged;
    /// "Global", or "Settings" for those saved with the project.
    QString m_SettingsPage;
};

} // namespace zeb::main
