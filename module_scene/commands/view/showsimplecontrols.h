#pragma once

#include "kernel/main/command/dockcommand.h"

namespace zeb::commands::scene {

/// Shows or hides the panel that moves elements by numbers.
class ShowSimpleControls : public zeb::main::DockCommand
{
public:
    static const char* const CommandName;

    ShowSimpleControls();
};

} // namespace zeb::commands::scene
