#pragma once

#include "kernel/main/overseer.h"

#include <QSettings>

/// What the user has chosen for this module.
namespace zeb::indentation::settings {

template <class T>
struct UserSetting
{
    const char* key;
    T defaultValue;

    T read() const { return zebSettings()->value(key, defaultValue).template value<T>(); }
    void write(const T& value) const { zebSettings()->setValue(key, value); }
};

inline const UserSetting<bool> ShowOnlyLastRefineResult{"settings/showonlylastrefineresult", true};
/// Negative: all.
inline const UserSetting<int> StoredResults{"settings/numberofindentationresultsstored", 50};

inline const UserSetting<bool> Listen{"settings/indentationlistenenabled", true};
inline const UserSetting<unsigned> Port{"settings/indentationlisteningport", 65432};
inline const UserSetting<QStringList> Clients{"settings/indentationclients", {}};
inline const UserSetting<bool> Discovery{"settings/indentationbonjourdiscovery", true};
inline const UserSetting<bool> SimplifyClients{"settings/indentationsimplifyclientlist", false};

} // namespace zeb::indentation::settings
