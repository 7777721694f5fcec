/*
 * Ties each of the module's choices to its type, its key in the user settings and the default that
 * goes with it.
 */
#pragma once

#include "kernel/main/usersettings.h"

/// What the user has chosen for this module.
namespace zeb::indentation::settings {

using zeb::main::UserSetting;

inline constexpr UserSetting<bool> ShowOnlyLastRefineResult{"settings/showonlylastrefineresult", true};
/// Negative: all.
inline constexpr UserSetting<int> StoredResults{"settings/numberofindentationresultsstored", 50};

inline constexpr UserSetting<bool> Listen{"settings/indentationlistenenabled", true};
inline constexpr UserSetting<unsigned> Port{"settings/indentationlisteningport", 65432};
// Not constexpr like the others, because a QStringList cannot be a compile-time constant.
inline const UserSetting<QStringList> Clients{"settings/indentationclients", {}};
inline constexpr UserSetting<bool> Discovery{"settings/indentationbonjourdiscovery", true};
inline constexpr UserSetting<bool> SimplifyClients{"settings/indentationsimplifyclientlist", false};

} // namespace zeb::indentation::settings
