#pragma once

#include "kernel/main/command/settingscommand.h"

namespace zeb::commands::collision {

/// A section of the settings group "Collision" in which each parameter stands for one of the user's settings.
class UserSettingsCommand : public zeb::main::SettingsCommand
{
public:
    void execute() override;

protected:
    UserSettingsCommand(zeb::main::CommandDescriptor* descriptor, int position, const QString& title,
                        const QString& setName);

    void addSwitch(const QString& key, const QString& name, bool isOnByDefault);
    void addSetting(const QString& key, zeb::main::AbstractParameter* parameter, int value);

private:
    /// In the order of the parameters.
    QStringList m_Keys;
};

} // namespace zeb::commands::collision
