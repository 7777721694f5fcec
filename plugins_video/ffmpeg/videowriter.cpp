/*
 * Converts BGRA pictures, encodes them and writes them as a video file to a QIODevice. The
 * constructor sets up container, codec, conversion and file header in that order, since later
 * steps use the container and codec of earlier ones. After that, each picture is put into
 * getPixels() and taken by addFrame(), and one finish() ends the file. Error codes of FFmpeg
 * become exceptions on the way.
 */
#include "plugins_video/ffmpeg/videowriter.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <stdexcept>

namespace zeb::grab::video::ffmpeg {

namespace {

constexpr int OutputBufferSize = 1 << 16;

void check(int result)
{
    if (result >= 0)
        return;
    char reason[AV_ERROR_MAX_STRING_SIZE];
    throw std::runtime_error(std::string("FFmpeg: ") + av_make_error_string(reason, sizeof reason, result));
}

// Throws for null and otherwise passes the pointer on. FFmpeg's allocators give no error code with
// a null, so lack of memory is assumed unless the caller names another cause.
template <class T>
T* checked(T* made, int error = AVERROR(ENOMEM))
{
    check(made ? 0 : error);
    return made;
}

int writeTo(void* device, uint8_t* data, int size)
{
    // Cleared first, so that a stale value is not reported as the reason for this write; EIO
    // stands in when the device sets none.
    errno = 0;
    if (static_cast<QIODevice*>(device)->write(reinterpret_cast<const char*>(data), size) == size)
        return size;
    return AVERROR(errno ? errno : EIO);
}

/// The library turns every other kind of seeking into these two.
int64_t seekIn(void* device, int64_t position, int whence)
{
    auto& output = *static_cast<QIODevice*>(device);
    if (whence == AVSEEK_SIZE)
        return output.size();
    return whence == SEEK_SET && output.seek(position) ? position : AVERROR(EIO);
}

} // namespace

void VideoWriter::Free::operator()(AVCodecContext* codec) const
{
    avcodec_free_context(&codec);
}

void VideoWriter::Free::operator()(AVFormatContext* container) const
{
    avformat_free_context(container);
}

void VideoWriter::Free::operator()(AVFrame* frame) const
{
    av_frame_free(&frame);
}

void VideoWriter::Free::operator()(AVIOContext* output) const
{
    // avio_context_free() does not free the buffer. It is taken from the context because the
    // library may have replaced the one it was given.
    av_free(output->buffer);
    avio_context_free(&output);
}

void VideoWriter::Free::operator()(AVPacket* packet) const
{
    av_packet_free(&packet);
}

void VideoWriter::Free::operator()(SwsContext* converter) const
{
    sws_freeContext(converter);
}

void VideoWriter::Free::operator()(uint8_t* memory) const
{
    av_free(memory);
}

VideoWriter::VideoWriter(QIODevice& output, const Format& format, QSize size, int fps, int bitRate)
    : mp_Packet(checked(av_packet_alloc()))
{
    av_log_set_level(AV_LOG_ERROR);
    openContainer(output, format);
    openCodec(format, size, fps, bitRate);
    prepareConversion();
    writeHeader();
}

void VideoWriter::openContainer(QIODevice& output, const Format& format)
{
    Owned<uint8_t> buffer(checked(static_cast<uint8_t*>(av_malloc(OutputBufferSize))));
    mp_Output.reset(
        checked(avio_alloc_context(buffer.get(), OutputBufferSize, 1, &output, nullptr, &writeTo, &seekIn)));
    // The context has the buffer now and its deleter frees it; until here, an exception would have
    // freed it through the local owner.
    static_cast<void>(buffer.release());

    AVFormatContext* container = nullptr;
    check(avformat_alloc_output_context2(&container, nullptr, format.container, nullptr));
    mp_Container.reset(container);
    container->pb = mp_Output.get();
    container->flags |= AVFMT_FLAG_CUSTOM_IO;
}

void VideoWriter::openCodec(const Format& format, QSize size, int fps, int bitRate)
{
    const AVCodec* const kind = checked(avcodec_find_encoder_by_name(format.codec), AVERROR_ENCODER_NOT_FOUND);
    mp_Codec.reset(checked(avcodec_alloc_context3(kind)));
    AVCodecContext& codec = *mp_Codec;
    codec.width = size.width();
    codec.height = size.height();
    // One tick is one frame, so time stamps simply count frames: at 25 fps, number 50 is shown
    // after 2 seconds.
    codec.time_base = {1, fps};
    codec.framerate = {fps, 1};
    codec.bit_rate = bitRate;
    codec.thread_count = 0; // as many as are of use
    codec.pix_fmt = AV_PIX_FMT_YUV420P;
    // These only label the video. They must match the matrix and range set in prepareConversion(),
    // or players show wrong colours.
    codec.color_range = AVCOL_RANGE_MPEG;
    codec.colorspace = AVCOL_SPC_BT709;
    codec.color_primaries = AVCOL_PRI_BT709;
    codec.color_trc = AVCOL_TRC_BT709;
    // Such containers keep the codec's global data in the file header, so the codec has to be told
    // before it is opened.
    if (mp_Container->oformat->flags & AVFMT_GLOBALHEADER)
        codec.flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    check(av_opt_set_from_string(codec.priv_data, format.options, nullptr, "=", ":"));
    check(avcodec_open2(&codec, kind, nullptr));
}

void VideoWriter::prepareConversion()
{
    const int width = mp_Codec->width, height = mp_Codec->height;
    mp_Converter.reset(checked(sws_getContext(width, height, AV_PIX_FMT_BGRA, width, height, mp_Codec->pix_fmt,
                                              SWS_BILINEAR, nullptr, nullptr, nullptr),
                               AVERROR(EINVAL)));
    constexpr int FullRange = 1, LimitedRange = 0, Unchanged = 1 << 16;
    const int* const coefficients = sws_getCoefficients(SWS_CS_ITU709);
    // Full-range input becomes limited-range output: black goes from 0 to a luma of 16, white from
    // 255 to 235.
    check(sws_setColorspaceDetails(mp_Converter.get(), coefficients, FullRange, coefficients, LimitedRange, 0,
                                   Unchanged, Unchanged));

    // The converter reads a little past the last pixel.
    const std::size_t bytes = std::size_t(4) * width * height + AV_INPUT_BUFFER_PADDING_SIZE;
    mp_Pixels.reset(checked(static_cast<uint8_t*>(av_mallocz(bytes))));

    mp_Frame.reset(checked(av_frame_alloc()));
    mp_Frame->format = mp_Codec->pix_fmt;
    mp_Frame->width = width;
    mp_Frame->height = height;
    mp_Frame->color_range = mp_Codec->color_range;
    mp_Frame->pts = 0;
    // The planes are sized from the format, width and height, so those have to be set before.
    check(av_frame_get_buffer(mp_Frame.get(), 0));
}

void VideoWriter::writeHeader()
{
    AVStream* const stream = checked(avformat_new_stream(mp_Container.get(), nullptr));
    check(avcodec_parameters_from_context(stream->codecpar, mp_Codec.get()));
    // This is a wish: avformat_write_header() may choose another time base, which is why encode()
    // rescales each packet.
    stream->time_base = mp_Codec->time_base;
    stream->avg_frame_rate = mp_Codec->framerate;
    check(avformat_write_header(mp_Container.get(), nullptr));
}

char* VideoWriter::getPixels()
{
    return reinterpret_cast<char*>(mp_Pixels.get());
}

void VideoWriter::addFrame()
{
    // The codec may still hold a reference to the previous picture. In that case the frame gets a
    // buffer of its own, so that the conversion does not overwrite what is yet to be encoded.
    check(av_frame_make_writable(mp_Frame.get()));
    const uint8_t* const planes[4] = {mp_Pixels.get()};
    const int rowSizes[4] = {4 * mp_Codec->width};
    check(sws_scale(mp_Converter.get(), planes, rowSizes, 0, mp_Codec->height, mp_Frame->data, mp_Frame->linesize));
    encode(mp_Frame.get());
    ++mp_Frame->pts;
}

void VideoWriter::finish()
{
    // A null frame makes the codec give out the packets it has held back. They have to be written
    // before the trailer, and no frame can follow.
    encode(nullptr);
    check(av_write_trailer(mp_Container.get()));
    avio_flush(mp_Output.get());
    // Looked at after the flush, since a failed write may be noted in the context alone.
    check(mp_Output->error);
}

void VideoWriter::encode(const AVFrame* frame)
{
    check(avcodec_send_frame(mp_Codec.get(), frame));
    int result = 0;
    // One frame may yield no packet or several, as codecs can delay their output.
    while ((result = avcodec_receive_packet(mp_Codec.get(), mp_Packet.get())) >= 0) {
        // Without it, the last frame would not be shown.
        mp_Packet->duration = 1;
        // If the container counts in 1/12800 s at 25 fps, a time stamp of 3 becomes 1536 and the
        // duration of 1 becomes 512.
        av_packet_rescale_ts(mp_Packet.get(), mp_Codec->time_base, mp_Container->streams[0]->time_base);
        check(av_interleaved_write_frame(mp_Container.get(), mp_Packet.get()));
    }
    // EAGAIN means that the codec wants another frame, and EOF that it is drained; both end the
    // loop normally.
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
        check(result);
}

} // namespace zeb::grab::video::ffmpeg
