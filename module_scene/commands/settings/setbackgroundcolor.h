#pragma once

#include "kernel/main/command/storedsettingscommand.h"

namespace zeb::commands::scene {

/// Sets the colour behind the scene in all views.
class SetBackgroundColor : public zeb::main::StoredSettingsCommand
{
public:
    /// Replaces a stored text that names no colour.
    SetBackgroundColor();
};

} // namespace zeb::commands::scene
