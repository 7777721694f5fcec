#pragma once

#include "kernel/main/command/command.h"

namespace zeb::commands::welcome {

/// Opens the welcome window, if it is wanted.
class ShowWelcomeGUI : public zeb::main::Command
{
public:
    static constexpr char CommandName[] = "showwelcomegui";

    ShowWelcomeGUI();

    /// Not when the user has hidden the window, or has started the program with something to do.
    /// The first argument is the program, by whatever name.
    static bool isWanted(const QStringList& programArguments);

    void execute() override;
};

} // namespace zeb::commands::welcome
