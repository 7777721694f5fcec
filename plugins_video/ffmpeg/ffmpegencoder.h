#pragma once

#include "module_grab/video/encoder.h"

namespace zeb::grab::video::ffmpeg {

/// A kind of video file, and the names that FFmpeg has for its parts.
struct Format
{
    const char* suffix;
    const char* description;
    const char* container;
    const char* codec;
    /// What the codec is set to: "name=value:name=value".
    const char* options;
};

class VideoWriter;

/// Reads the frames of each chunk and has FFmpeg write them.
class FFmpegEncoder : public Encoder
{
public:
    explicit FFmpegEncoder(const Format& format);
    ~FFmpegEncoder() override;

protected:
    bool startEncoding() override;
    bool encodeChunk(QIODevice* chunk, bool last) override;
    void stopEncoding() override;

private:
    bool encodeFrames(QIODevice& chunk);

    Format m_Format;
    std::unique_ptr<VideoWriter> mp_Writer;
};

} // namespace zeb::grab::video::ffmpeg
