/*
 * Reads and stores the recording settings, and passes them through the same bounds both ways, so
 * that neither a damaged entry nor a careless caller brings in a value out of range.
 */
#include "module_grab/videosettings.h"

#include "kernel/main/overseer.h"

#include <algorithm>
#include <limits>

namespace zeb::grab {

namespace {

constexpr char ChunkKey[] = "settings/grabvideotempfilesize";
constexpr char FpsKey[] = "settings/grabvideofps";
constexpr char KbpsKey[] = "settings/grabvideokbps";
constexpr char MemoryKey[] = "settings/grabvideousememoryasbuffer";

// A rate of 0 frames becomes 1, and 50 kbps become 100. Text that is no number arrives as 0 from
// toInt() and is raised likewise.
VideoSettings bounded(const VideoSettings& settings)
{
    return {std::clamp(settings.chunkMegabytes, VideoSettings::SmallestChunk, VideoSettings::LargestChunk),
            std::max(settings.fps, 1), std::max(settings.kbps, 100), settings.useMemory};
}

} // namespace

VideoSettings VideoSettings::read()
{
    const QSettings& stored = *zebSettings();
    const VideoSettings defaults;
    return bounded({stored.value(ChunkKey, defaults.chunkMegabytes).toInt(), stored.value(FpsKey, defaults.fps).toInt(),
                    stored.value(KbpsKey, defaults.kbps).toInt(),
                    stored.value(MemoryKey, defaults.useMemory).toBool()});
}

void VideoSettings::store() const
{
    QSettings& stored = *zebSettings();
    const VideoSettings values = bounded(*this);
    stored.setValue(ChunkKey, values.chunkMegabytes);
    stored.setValue(FpsKey, values.fps);
    stored.setValue(KbpsKey, values.kbps);
    stored.setValue(MemoryKey, values.useMemory);
}

int VideoSettings::getBitRate() const
{
    // The cap of 2147483 keeps the product within an int: 1200 gives 1200000, and 3000000 gives
    // 2147483000.
    return std::min(kbps, std::numeric_limits<int>::max() / 1000) * 1000;
}

} // namespace zeb::grab
