#pragma once

#include "kernel/main/usersettings.h"

#include <algorithm>
#include <limits>

namespace zeb::grab {

namespace settings {

/// A number that stays within its bounds, whatever is entered or stands in the file.
struct BoundedNumber : zeb::main::UserSetting<int>
{
    int lowest;
    int highest = std::numeric_limits<int>::max();

    int read() const { return std::clamp(UserSetting::read(), lowest, highest); }
    void write(int value) const { UserSetting::write(std::clamp(value, lowest, highest)); }
};

inline constexpr BoundedNumber ChunkMegabytes{{"settings/grabvideotempfilesize", 50}, 1, 1000};
inline constexpr BoundedNumber Fps{{"settings/grabvideofps", 25}, 1};
inline constexpr BoundedNumber Kbps{{"settings/grabvideokbps", 1200}, 100};
inline constexpr zeb::main::UserSetting<bool> UseMemory{"settings/grabvideousememoryasbuffer", true};

} // namespace settings

/// How a recording is made.
struct VideoSettings
{
    /// As the user has chosen.
    static VideoSettings read()
    {
        return {settings::ChunkMegabytes.read(), settings::Fps.read(), settings::Kbps.read(),
                settings::UseMemory.read()};
    }

    /// A chunk is full from this size on.
    int chunkMegabytes = settings::ChunkMegabytes.defaultValue;
    int fps = settings::Fps.defaultValue;
    int kbps = settings::Kbps.defaultValue;
    /// Chunks stay in memory while there is enough of it.
    bool useMemory = settings::UseMemory.defaultValue;

    long long getChunkBytes() const { return chunkMegabytes * 1000000LL; }
    /// In bits a second.
    int getBitRate() const { return std::min(kbps, std::numeric_limits<int>::max() / 1000) * 1000; }
};

} // namespace zeb::grab
