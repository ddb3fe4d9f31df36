/*
 * Encodes two channels of samples into an Ogg Vorbis file held in memory. Samples go in by pieces;
 * finished blocks become packets, packets become pages, and pages are appended to the string. The
 * headers come first, and the end has to be announced, or the last samples would stay in the
 * encoder.
 */
#include "OggFile.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>

#include "base/Errors.h"

namespace Sound {

namespace {

struct Encoder {
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state state;
    vorbis_block block;
    ogg_stream_state stream;

    Encoder(int sampleRate, float quality) {
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, 2, sampleRate, quality) != 0) Fail("this sample rate can't be encoded");
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        ogg_stream_init(&stream, 1);
    }
    // Each part builds on those set up before it, so they are cleared in reverse.
    ~Encoder() {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&state);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }
    // The state points to info and the block to the state, so a copy would still point into the
    // original.
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;
};

}  // namespace

std::string ToOgg(std::span<const float> left, std::span<const float> right, int sampleRate, float quality) {
    Encoder encoder(sampleRate, quality);
    std::string file;
    ogg_page page;
    // A page only points into the stream's memory, which later calls reuse, so it is copied at
    // once.
    const auto writePage = [&] {
        file.append(reinterpret_cast<const char*>(page.header), static_cast<std::size_t>(page.header_len));
        file.append(reinterpret_cast<const char*>(page.body), static_cast<std::size_t>(page.body_len));
    };

    ogg_packet headers[3];
    vorbis_analysis_headerout(&encoder.state, &encoder.comment, &headers[0], &headers[1], &headers[2]);
    // The flush that follows closes the page early, because the sound has to start on a new one.
    for (ogg_packet& header : headers) ogg_stream_packetin(&encoder.stream, &header);
    while (ogg_stream_flush(&encoder.stream, &page)) writePage();

    constexpr std::size_t most = 4096;
    // 10000 frames go in as 4096, 4096, 1808 and 0. Both sides need the same length.
    for (std::size_t at = 0, count = most; count > 0; at += count) {
        count = std::min(most, left.size() - at);
        if (count > 0) {
            float** const place = vorbis_analysis_buffer(&encoder.state, static_cast<int>(count));
            std::ranges::copy(left.subspan(at, count), place[0]);
            std::ranges::copy(right.subspan(at, count), place[1]);
        }
        // A count of 0 tells the encoder that this was all.
        vorbis_analysis_wrote(&encoder.state, static_cast<int>(count));
        while (vorbis_analysis_blockout(&encoder.state, &encoder.block) == 1) {
            // No packet is asked for here, as the bitrate management hands them out.
            vorbis_analysis(&encoder.block, nullptr);
            vorbis_bitrate_addblock(&encoder.block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&encoder.state, &packet);) {
                ogg_stream_packetin(&encoder.stream, &packet);
                while (ogg_stream_pageout(&encoder.stream, &page)) writePage();
            }
        }
    }
    return file;
}

}  // namespace Sound
