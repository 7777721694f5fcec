#pragma once

#include "kernel/main/command/storedsettingscommand.h"

namespace zeb::commands::scene {

/// Chooses whether the views draw for colour-filter glasses, and how far apart the two images are.
class SetStereoMode : public zeb::main::StoredSettingsCommand
{
public:
    /// Replaces stored values that are not valid.
    SetStereoMode();

    /// Empty for a number that is no mode.
    QString getStereoModeName(int mode) const { return m_Mode.toText(mode); }

private:
    Field<int>& m_Mode;
};

} // namespace zeb::commands::scene
