#include "film/FilmWriter.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <vector>

#include "base/Errors.h"

namespace {

int Check(int result, const char* what) {
    if (result >= 0) return result;
    char text[AV_ERROR_MAX_STRING_SIZE] = "";
    av_strerror(result, text, sizeof text);
    Fail("{}: {}", what, text);
}

}  // namespace

struct FilmWriter::State {
    struct Track {
        AVStream* stream = nullptr;
        AVCodecContext* codec = nullptr;
        AVFrame* frame = av_frame_alloc();
        ~Track() {
            avcodec_free_context(&codec);
            av_frame_free(&frame);
        }
    };
    AVFormatContext* file = nullptr;
    Track pictures, sound;
    AVPacket* packet = av_packet_alloc();
    SwsContext* scaler = nullptr;
    std::vector<float> samples;  // the samples that don't fill a frame yet

    ~State() {
        if (file) avio_closep(&file->pb);
        avformat_free_context(file);
        av_packet_free(&packet);
        sws_freeContext(scaler);
    }
    AVCodecContext& Begin(Track& track, const char* codec) {
        const AVCodec* encoder = avcodec_find_encoder_by_name(codec);
        if (!encoder) Fail("there is no {}", codec);
        track.stream = avformat_new_stream(file, nullptr);
        track.codec = avcodec_alloc_context3(encoder);
        track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER | AV_CODEC_FLAG_BITEXACT;
        track.codec->thread_count = 1;  // with one thread, the same pictures always make the same file
        return *track.codec;
    }
    void Open(Track& track) {
        Check(avcodec_open2(track.codec, track.codec->codec, nullptr), "no encoder");
        Check(avcodec_parameters_from_context(track.stream->codecpar, track.codec), "no encoder");
        track.stream->time_base = track.codec->time_base;
    }
    void Write(Track& track, const AVFrame* frame) {
        Check(avcodec_send_frame(track.codec, frame), "not encoded");
        while (avcodec_receive_packet(track.codec, packet) >= 0) {
            packet->stream_index = track.stream->index;
            if (&track == &pictures) packet->duration = 1;  // without it the last picture has no duration
            av_packet_rescale_ts(packet, track.codec->time_base, track.stream->time_base);
            Check(av_interleaved_write_frame(file, packet), "not written");
        }
    }
    void WriteSound(std::size_t count) {
        auto& frame = *sound.frame;
        frame.nb_samples = static_cast<int>(count);
        Check(av_frame_make_writable(&frame), "no memory");
        for (std::size_t i = 0; i < 2 * count; ++i) reinterpret_cast<float*>(frame.data[i % 2])[i / 2] = samples[i];
        samples.erase(samples.begin(), samples.begin() + static_cast<std::ptrdiff_t>(2 * count));
        Write(sound, &frame);
        frame.pts += frame.nb_samples;
    }
};

FilmWriter::FilmWriter(const std::filesystem::path& path, int width, int height, int frameRate, int soundRate)
    : state(std::make_unique<State>()) {
    av_log_set_level(AV_LOG_ERROR);
    Check(avformat_alloc_output_context2(&state->file, nullptr, "mp4", path.c_str()), "no film");
    state->file->flags |= AVFMT_FLAG_BITEXACT;

    auto& pictures = state->Begin(state->pictures, "libx264");
    pictures.width = width;
    pictures.height = height;
    pictures.pix_fmt = AV_PIX_FMT_YUV420P;
    pictures.time_base = {1, frameRate};
    pictures.framerate = {frameRate, 1};
    av_opt_set(pictures.priv_data, "preset", "veryfast", 0);
    av_opt_set(pictures.priv_data, "crf", "21", 0);
    state->Open(state->pictures);

    auto& sound = state->Begin(state->sound, "aac");
    sound.sample_rate = soundRate;
    sound.sample_fmt = AV_SAMPLE_FMT_FLTP;
    sound.ch_layout = AV_CHANNEL_LAYOUT_STEREO;
    sound.bit_rate = 128'000;
    sound.time_base = {1, soundRate};
    state->Open(state->sound);

    auto& picture = *state->pictures.frame;
    picture.format = pictures.pix_fmt;
    picture.width = width;
    picture.height = height;
    picture.pts = 0;
    Check(av_frame_get_buffer(&picture, 0), "no memory");
    auto& samples = *state->sound.frame;
    samples.format = sound.sample_fmt;
    samples.ch_layout = sound.ch_layout;
    samples.sample_rate = soundRate;
    samples.nb_samples = sound.frame_size;
    samples.pts = 0;
    Check(av_frame_get_buffer(&samples, 0), "no memory");

    state->scaler = sws_getContext(width, height, AV_PIX_FMT_RGBA, width, height, AV_PIX_FMT_YUV420P, SWS_BICUBIC,
                                   nullptr, nullptr, nullptr);
    Check(avio_open(&state->file->pb, path.c_str(), AVIO_FLAG_WRITE), path.c_str());
    AVDictionary* options = nullptr;
    av_dict_set(&options, "movflags", "+faststart", 0);  // the table of contents comes first
    const int result = avformat_write_header(state->file, &options);
    av_dict_free(&options);
    Check(result, "not written");
}

FilmWriter::~FilmWriter() = default;

void FilmWriter::AddPicture(std::span<const std::uint8_t> pixels) {
    auto& frame = *state->pictures.frame;
    Check(av_frame_make_writable(&frame), "no memory");
    const int row = 4 * frame.width;
    const std::uint8_t* const rows[4] = {pixels.data() + pixels.size() - row};
    const int strides[4] = {-row};
    sws_scale(state->scaler, rows, strides, 0, frame.height, frame.data, frame.linesize);
    state->Write(state->pictures, &frame);
    ++frame.pts;
}

void FilmWriter::AddSound(std::span<const float> added) {
    state->samples.insert(state->samples.end(), added.begin(), added.end());
    const auto frame = static_cast<std::size_t>(state->sound.codec->frame_size);
    while (state->samples.size() >= 2 * frame) state->WriteSound(frame);
}

void FilmWriter::Finish() {
    if (!state->samples.empty()) state->WriteSound(state->samples.size() / 2);
    state->Write(state->pictures, nullptr);
    state->Write(state->sound, nullptr);
    Check(av_write_trailer(state->file), "not written");
}
