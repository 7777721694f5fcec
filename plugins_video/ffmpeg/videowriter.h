#pragma once

#include "plugins_video/ffmpeg/ffmpegencoder.h"

#include <QSize>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwsContext;

namespace zeb::grab::video::ffmpeg {

/// Writes one video into a device that can seek. All failures are a std::runtime_error with the library's reason.
///
/// The library never learns the name of the file, which it would read as an address.
class VideoWriter
{
public:
    /// Both sizes are even. The bit rate is the mean to aim at.
    VideoWriter(QIODevice& output, const Format& format, QSize size, int fps, int bitRate);

    /// Where the next frame goes: blue, green, red and an unused byte for each pixel, top row first.
    char* getPixels();
    void addFrame();
    /// Writes the frames that the codec still holds, and the end of the file.
    void finish();

private:
    struct Free
    {
        void operator()(AVCodecContext* codec) const;
        void operator()(AVFormatContext* container) const;
        void operator()(AVFrame* frame) const;
        void operator()(AVIOContext* output) const;
        void operator()(AVPacket* packet) const;
        void operator()(SwsContext* converter) const;
        void operator()(uint8_t* memory) const;
    };
    template <class T>
    using Owned = std::unique_ptr<T, Free>;

    void openContainer(QIODevice& output, const Format& format);
    void openCodec(const Format& format, QSize size, int fps, int bitRate);
    void prepareConversion();
    void writeHeader();
    /// Null drains the codec.
    void encode(const AVFrame* frame);

    Owned<AVIOContext> mp_Output;
    Owned<AVFormatContext> mp_Container;
    Owned<AVCodecContext> mp_Codec;
    Owned<SwsContext> mp_Converter;
    Owned<uint8_t> mp_Pixels;
    Owned<AVFrame> mp_Frame;
    Owned<AVPacket> mp_Packet;
};

} // namespace zeb::grab::video::ffmpeg
