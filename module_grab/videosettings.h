#pragma once

namespace zeb::grab {

/// The user's settings for recordings.
struct VideoSettings
{
    static constexpr int SmallestChunk = 1;
    static constexpr int LargestChunk = 1000;

    /// A chunk is full from this size on.
    int chunkMegabytes = 50;
    int fps = 25;
    int kbps = 1200;
    /// Chunks stay in memory while there is enough of it.
    bool useMemory = true;

    /// Within their bounds, whatever the settings file holds.
    static VideoSettings read();
    /// Stores them within their bounds.
    void store() const;

    long long getChunkBytes() const { return chunkMegabytes * 1000000LL; }
    /// In bits a second.
    int getBitRate() const;
};

} // namespace zeb::grab
