/*
 * Registers one encoder for each format in a table, all made by the same factory function. The
 * address of the table entry goes along as an untyped pointer, from which createEncoder() learns
 * the format.
 */
#include "module_grab/video/videoencoder.h"
#include "plugins_video/ffmpeg/ffmpegencoder.h"

using namespace zeb::grab::video;
using ffmpeg::Format;

namespace {

// Static storage keeps the registered pointers valid after doRegister() has returned.
Format g_Formats[] = {
    {"MP4", "H.264 video", "mp4", "libx264", "preset=veryfast"},
    {"WEBM", "VP9 video", "webm", "libvpx-vp9", "deadline=realtime:cpu-used=6:row-mt=1"},
};

Encoder* createEncoder(void* format)
{
    return new ffmpeg::FFmpegEncoder(*static_cast<const Format*>(format));
}

} // namespace

extern "C" bool doRegister()
{
    bool hasAny = false;
    // The |= does not short-circuit, so a success with MP4 still lets WEBM register; one success
    // is enough for true.
    for (Format& format : g_Formats)
        hasAny |=
            VideoEncoder::getInstance()->registerEncoder(&createEncoder, format.suffix, format.description, &format);
    return hasAny;
}

extern "C" AdditionalInformation getInfos()
{
    return {"encoder_ffmpeg", "Writes H.264 (MP4) and VP9 (WebM) videos", QString(),
            "Encodes with the FFmpeg libraries of this system.<br/>"};
}
