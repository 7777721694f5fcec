#pragma once

#include "kernel/main/usersettings.h"

namespace zeb::welcome {

/// Whether the welcome window stays away at the start of the program.
inline constexpr zeb::main::UserSetting<bool> IsHidden{"settings/donotshowwelcome", false};

} // namespace zeb::welcome
