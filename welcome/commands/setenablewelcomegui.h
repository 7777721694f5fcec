#pragma once

#include "kernel/main/command/settingscommand.h"

namespace zeb::commands::welcome {

/// With the argument 1, keeps the welcome window away at later starts.
class SetEnableWelcomeGUI : public zeb::main::SettingsCommand
{
public:
    static constexpr char CommandName[] = "setenablewelcomegui";

    SetEnableWelcomeGUI();

    static bool isHidden();
    /// Stores the setting, and has the settings page show it.
    static void setHidden(bool hidden);

    void execute() override;

private:
    zeb::main::AbstractParameter* mp_Hidden;
};

} // namespace zeb::commands::welcome
