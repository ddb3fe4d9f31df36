// The module that reads films. They come from outside: a file may claim anything, and name other files.
#include "engine/video/VideoFile.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/mem.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <memory>

#include "base/Errors.h"

namespace {

constexpr std::uintmax_t mostBytes = 64 << 20;
constexpr std::size_t mostMemory = 256 << 20;  // at once
constexpr int longestSide = 1920, shortestSide = 16;
constexpr double longestFilm = 120;  // seconds
constexpr double highestFrameRate = 120;
constexpr int mostPicturesAtOnce = 40;  // when it lags behind, it catches up with the next ones
constexpr int mostSoundPackets = 30'000;

template <class T, void (*free)(T**)>
struct Free {
    void operator()(T* it) const { free(&it); }
};
using Packet = std::unique_ptr<AVPacket, Free<AVPacket, av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Free<AVFrame, av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, Free<AVCodecContext, avcodec_free_context>>;

int Check(int result, const char* what) {
    if (result >= 0) return result;
    char text[AV_ERROR_MAX_STRING_SIZE] = "";
    av_strerror(result, text, sizeof text);
    Fail("{}: {}", what, text);
}

// One of the streams of a file: its pictures, or its sound.
class Stream {
public:
    Stream(const std::filesystem::path& file, AVMediaType type) {
        AVDictionary* options = nullptr;
        // Nothing but this file is opened, whatever it says.
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        av_dict_set(&options, "format_whitelist", "mov", 0);
        av_dict_set(&options, "codec_whitelist", "h264,aac", 0);
        AVFormatContext* opened = nullptr;
        const int result =
            avformat_open_input(&opened, ("file:" + file.string()).c_str(), av_find_input_format("mov"), &options);
        av_dict_free(&options);
        Check(result, "this is no film");
        format.reset(opened);
        for (unsigned i = 0; i < format->nb_streams; ++i) {
            if (!stream && format->streams[i]->codecpar->codec_type == type)
                stream = format->streams[i];
            else
                format->streams[i]->discard = AVDISCARD_ALL;
        }
        if (!stream) return;
        ExpectWhole(std::filesystem::file_size(file));
        const AVCodecID id = stream->codecpar->codec_id;
        const AVCodec* known = id == AV_CODEC_ID_H264 || id == AV_CODEC_ID_AAC ? avcodec_find_decoder(id) : nullptr;
        if (!known) Fail("it is written in a way that isn't understood");
        codec.reset(avcodec_alloc_context3(known));
        Check(avcodec_parameters_to_context(codec.get(), stream->codecpar), "its description is damaged");
        codec->pkt_timebase = stream->time_base;
        codec->max_pixels = longestSide * longestSide;
        codec->thread_count = 1;
        Check(avcodec_open2(codec.get(), known, nullptr), "it can't be decoded");
    }

    bool Exists() const { return stream; }
    const AVStream& Facts() const { return *stream; }

    // Decodes the next picture or piece of sound. Null behind the last one.
    AVFrame* Next() {
        while (true) {
            const int result = avcodec_receive_frame(codec.get(), frame.get());
            if (result == AVERROR_EOF) return nullptr;
            if (result != AVERROR(EAGAIN)) {
                Check(result, "it is damaged");
                return frame.get();
            }
            Feed();
        }
    }
    int PacketsRead() const { return packetsRead; }

private:
    struct Close {
        void operator()(AVFormatContext* it) const { avformat_close_input(&it); }
    };

    // A download that was cut still has its table of contents, when that comes first.
    void ExpectWhole(std::uintmax_t size) const {
        const int count = avformat_index_get_entries_count(stream);
        for (int i = 0; i < count; ++i) {
            const AVIndexEntry* entry = avformat_index_get_entry(stream, i);
            if (entry->pos < 0 || static_cast<std::uintmax_t>(entry->pos) + static_cast<unsigned>(entry->size) > size)
                Fail("its end is missing");
        }
    }
    void Feed() {
        int result = 0;
        do {
            av_packet_unref(packet.get());
            result = av_read_frame(format.get(), packet.get());
        } while (result >= 0 && packet->stream_index != stream->index);
        ++packetsRead;
        if (result == AVERROR_EOF)
            Check(avcodec_send_packet(codec.get(), nullptr), "it is damaged");
        else
            Check(result < 0 ? result : avcodec_send_packet(codec.get(), packet.get()), "it is damaged");
    }

    std::unique_ptr<AVFormatContext, Close> format;
    AVStream* stream = nullptr;
    Codec codec;
    Packet packet{av_packet_alloc()};
    Frame frame{av_frame_alloc()};
    int packetsRead = 0;
};

std::vector<std::int16_t> ReadSound(const std::filesystem::path& file, double seconds) {
    Stream stream(file, AVMEDIA_TYPE_AUDIO);
    std::vector<std::int16_t> sound;
    if (!stream.Exists()) return sound;
    struct FreeConverter {
        void operator()(SwrContext* it) const { swr_free(&it); }
    };
    std::unique_ptr<SwrContext, FreeConverter> converter;
    const auto most = static_cast<std::size_t>(seconds * VideoFile::soundRate) * 2;
    const auto add = [&](const AVFrame* frame) {
        const int room = swr_get_out_samples(converter.get(), frame ? frame->nb_samples : 0);
        const std::size_t before = sound.size();
        sound.resize(before + 2 * static_cast<std::size_t>(std::max(0, room)));
        auto* place = reinterpret_cast<std::uint8_t*>(sound.data() + before);
        const int count = Check(swr_convert(converter.get(), &place, room,
                                            frame ? const_cast<const std::uint8_t**>(frame->extended_data) : nullptr,
                                            frame ? frame->nb_samples : 0),
                                "its sound is damaged");
        sound.resize(before + 2 * static_cast<std::size_t>(count));
    };
    int sampleRate = 0, format = 0, channels = 0;
    while (AVFrame* frame = stream.Next()) {
        if (stream.PacketsRead() > mostSoundPackets) Fail("its sound has no end");
        if (!converter) {
            AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
            SwrContext* made = nullptr;
            const int result =
                swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, VideoFile::soundRate, &frame->ch_layout,
                                    static_cast<AVSampleFormat>(frame->format), frame->sample_rate, 0, nullptr);
            converter.reset(made);
            Check(result, "its sound isn't understood");
            Check(swr_init(made), "its sound isn't understood");
            sampleRate = frame->sample_rate, format = frame->format, channels = frame->ch_layout.nb_channels;
        }
        if (frame->sample_rate != sampleRate || frame->format != format || frame->ch_layout.nb_channels != channels)
            Fail("its sound changes its kind");
        add(frame);
        if (sound.size() >= most) break;
    }
    if (converter) add(nullptr);  // the samples that the converter has held back
    sound.resize(std::min(sound.size(), most));
    return sound;
}

class Mp4 final : public VideoFile {
public:
    explicit Mp4(const std::filesystem::path& file) : pictures(file, AVMEDIA_TYPE_VIDEO) {
        if (!pictures.Exists()) Fail("there are no pictures in this file");
        const AVStream& facts = pictures.Facts();
        width = facts.codecpar->width;
        height = facts.codecpar->height;
        if (std::min(width, height) < shortestSide || std::max(width, height) > longestSide)
            Fail("pictures of {} x {} aren't shown", width, height);
        const double seconds = static_cast<double>(facts.duration) * av_q2d(facts.time_base);
        if (!(seconds > 0 && seconds <= longestFilm)) Fail("a film of {} seconds isn't shown", seconds);
        frameRate = static_cast<double>(facts.nb_frames) / seconds;
        if (!(frameRate > 0 && frameRate <= highestFrameRate)) Fail("{} pictures a second aren't shown", frameRate);
        frameCount = static_cast<int>(facts.nb_frames);
        sound = ReadSound(file, seconds);
        Advance();
        if (!GoTo(0)) Fail("there are no pictures in this file");
    }

    bool GoTo(double seconds) override {
        bool isNew = false;
        for (int i = 0; i < mostPicturesAtOnce && next->width > 0 && (!hasBegun || TimeOfNext() <= seconds); ++i) {
            std::swap(shown, next);
            isNew = hasBegun = true;
            Advance();
        }
        return isNew;
    }

    // Pictures may change their size in the middle; ours stays.
    void Draw(std::span<std::uint8_t> pixels) override {
        if (pixels.size() != 4 * static_cast<std::size_t>(width) * static_cast<std::size_t>(height))
            Fail("a picture of {} x {} has other room", width, height);
        scaler.reset(sws_getCachedContext(scaler.release(), shown->width, shown->height,
                                          static_cast<AVPixelFormat>(shown->format), width, height, AV_PIX_FMT_RGBA,
                                          SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!scaler) Fail("its colours aren't understood");
        const int* colors = sws_getCoefficients(shown->colorspace == AVCOL_SPC_BT709 ? SWS_CS_ITU709 : SWS_CS_DEFAULT);
        sws_setColorspaceDetails(scaler.get(), colors, shown->color_range == AVCOL_RANGE_JPEG, colors, 1, 0, 1 << 16,
                                 1 << 16);
        // The library writes a little behind the end of each row.
        const std::size_t row = 4 * static_cast<std::size_t>(width), padded = (row + 64) / 64 * 64 + 64;
        rows.resize(padded * static_cast<std::size_t>(height));
        std::uint8_t* const places[4] = {rows.data()};
        const int strides[4] = {static_cast<int>(padded)};
        Check(sws_scale(scaler.get(), shown->data, shown->linesize, 0, shown->height, places, strides),
              "it is damaged");
        for (int y = 0; y < height; ++y)
            std::copy_n(&rows[padded * static_cast<std::size_t>(height - 1 - y)], row,
                        &pixels[row * static_cast<std::size_t>(y)]);
    }

private:
    struct FreeScaler {
        void operator()(SwsContext* it) const { sws_freeContext(it); }
    };

    void Advance() {
        av_frame_unref(next.get());
        if (const AVFrame* frame = pictures.Next()) Check(av_frame_ref(next.get(), frame), "there is no memory");
    }
    double TimeOfNext() const {
        const auto start = pictures.Facts().start_time;
        const auto time = next->best_effort_timestamp;
        if (time == AV_NOPTS_VALUE) return 0;
        return static_cast<double>(time - (start == AV_NOPTS_VALUE ? 0 : start)) * av_q2d(pictures.Facts().time_base);
    }

    Stream pictures;
    Frame next{av_frame_alloc()}, shown{av_frame_alloc()};  // without a size: there is none
    bool hasBegun = false;
    std::unique_ptr<SwsContext, FreeScaler> scaler;
    std::vector<std::uint8_t> rows;
};

}  // namespace

extern "C" VideoFile* OpenVideo(const std::filesystem::path& file) {
    if (!std::filesystem::is_regular_file(file)) Fail("there is no such file");
    if (std::filesystem::file_size(file) > mostBytes) Fail("it is too large");
    av_log_set_level(AV_LOG_QUIET);
    av_max_alloc(mostMemory);
    return new Mp4(file);
}
