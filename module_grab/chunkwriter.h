#pragma once

#include "module_grab/video/encoder.h"
#include "module_grab/videosettings.h"

#include <QImage>

namespace zeb::grab {

/// Collects frames of one size in chunks, in memory or in temporary files, and hands the full ones to an encoder.
class ChunkWriter
{
public:
    ChunkWriter(video::Encoder& encoder, const VideoSettings& settings);

    /// False, after a warning, when the video is lost.
    bool append(const QImage& frame);
    /// Hands over what remains as the last chunk.
    void finish();

    qint64 getFrameCount() const { return m_FrameCount; }

private:
    std::unique_ptr<QIODevice> createChunkFile(qint64 frameSize) const;
    bool handOver(bool last);

    video::Encoder& m_Encoder;
    const qint64 m_Limit;
    const bool m_UsesMemory;
    std::unique_ptr<QIODevice> mp_Chunk;
    qint64 m_FrameCount = 0;
};

} // namespace zeb::grab
