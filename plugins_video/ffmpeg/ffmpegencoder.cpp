/*
 * Cuts chunks of raw video into frames and passes them to a VideoWriter, which lives from
 * startEncoding() to stopEncoding(). Unreadable chunks and aborts give false, while the writer's
 * errors leave as exceptions.
 */
#include "plugins_video/ffmpeg/ffmpegencoder.h"

#include "plugins_video/ffmpeg/videowriter.h"

namespace zeb::grab::video::ffmpeg {

FFmpegEncoder::FFmpegEncoder(const Format& format)
    : m_Format(format)
{
}

FFmpegEncoder::~FFmpegEncoder() = default;

bool FFmpegEncoder::startEncoding()
{
    mp_Writer = std::make_unique<VideoWriter>(*mp_Output, m_Format, QSize(m_Width, m_Height), m_Fps, m_BitRate);
    return true;
}

bool FFmpegEncoder::encodeChunk(QIODevice* chunk, bool last)
{
    if (chunk && !encodeFrames(*chunk))
        return false;
    // A null chunk is allowed, so the video can be finished without further frames.
    if (last)
        mp_Writer->finish();
    return true;
}

bool FFmpegEncoder::encodeFrames(QIODevice& chunk)
{
    if (!chunk.seek(0))
        return false;
    // Four bytes a pixel and no row padding: 1920 x 1080 takes 8294400 bytes. A chunk that ends
    // within a frame fails at the short read.
    const qint64 size = 4LL * m_Width * m_Height;
    while (!chunk.atEnd()) {
        if (m_Abort || chunk.read(mp_Writer->getPixels(), size) != size)
            return false;
        mp_Writer->addFrame();
    }
    return true;
}

void FFmpegEncoder::stopEncoding()
{
    mp_Writer.reset();
}

} // namespace zeb::grab::video::ffmpeg
