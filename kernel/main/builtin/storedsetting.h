#pragma once

#include "kernel/main/command/settingscommand.h"

namespace zeb::commands {

/// Changes one value of the user's settings, which its only parameter stands for.
class StoredSetting : public zeb::main::SettingsCommand
{
public:
    void execute() override;

protected:
    /// Shown in the group "Global" of the settings view, at this position and with this title.
    StoredSetting(zeb::main::CommandDescriptor* descriptor, int position, const QString& title, const QString& key,
                  zeb::main::AbstractParameter* parameter, const QString& defaultText);

private:
    QString m_Key;
    zeb::main::AbstractParameter* mp_Parameter;
};

} // namespace zeb::commands
