#pragma once

#include "kernel/main/usersettings.h"

namespace zeb::lod {

/// Default levels are given in per mill of a model's faces.
constexpr int LowestLevel = 1;
constexpr int FullDetail = 1000;

struct LevelSetting : zeb::main::UserSetting<int>
{
    /// A damaged setting must not reduce every model to two faces.
    int read() const
    {
        const int level = UserSetting::read();
        return level >= LowestLevel && level <= FullDetail ? level : FullDetail;
    }
};
inline constexpr LevelSetting DefaultLevel{{"settings/defaultlod", FullDetail}};

/// From now on every mesh model gets the default level before it joins the global scene. A second call does nothing.
void applyDefaultLevelToNewModels();

} // namespace zeb::lod
