#include "engine/audio/Mixer.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioClip.h"

namespace {

// A sound with one channel comes from both sides, and would be louder than one with two.
constexpr float monoVolume = 0.6f;

constexpr std::size_t longestBlock = 2 * 512;

}  // namespace

void Mixer::Mix(std::span<float> output) {
    std::ranges::fill(output, 0.0f);
    {
        const std::scoped_lock held(lock);
        // In short blocks: within each of them a voice moves to its new volume.
        for (std::size_t at = 0; at < output.size(); at += longestBlock) {
            const auto block = output.subspan(at, std::min(longestBlock, output.size() - at));
            for (const auto& voice : voices) Add(*voice, block);
        }
        std::erase_if(voices, [](const auto& voice) { return voice->hasEnded || voice->isLeaving; });
    }
    limiter.Limit(output);
}

void Mixer::Add(Voice& voice, std::span<float> output) {
    if (voice.hasEnded || (voice.isLeaving && voice.heardVolume.value_or(0) == 0)) return;
    const Recording& recording = *voice.recording;
    const int length = recording.Frames();
    const double step = std::max(0.01f, voice.pitch) * recording.sampleRate / static_cast<double>(sampleRate);
    const std::size_t count = output.size() / 2;

    // Reads the piece that is needed now, and one more frame to interpolate with. At the end of a voice that loops it
    // goes on from the beginning.
    const auto channels = static_cast<std::size_t>(recording.channels);
    const int first = static_cast<int>(voice.frame);
    const int needed = static_cast<int>(voice.frame + step * static_cast<double>(count)) - first + 2;
    source.assign(static_cast<std::size_t>(needed) * channels, 0);
    for (int done = 0; done < needed;) {
        const int from = voice.loops ? (first + done) % length : first + done;
        const int now = std::min(needed - done, length - from);
        if (now <= 0) break;
        recording.Read(from, std::span(source).subspan(static_cast<std::size_t>(done) * channels,
                                                       static_cast<std::size_t>(now) * channels));
        done += now;
    }

    if (voice.volumeLoss > 0) {
        voice.volume -= voice.volumeLoss * static_cast<float>(count) / static_cast<float>(sampleRate);
        voice.hasEnded = voice.volume <= 0;  // after this block
    }
    const float wanted = voice.isLeaving ? 0 : std::max(0.0f, voice.volume) * (channels == 1 ? monoVolume : 1) / 32768;
    float volume = voice.heardVolume.value_or(wanted);
    const float change = (wanted - volume) / static_cast<float>(count);
    for (std::size_t i = 0; i < count; ++i) {
        const double place = voice.frame - first + step * static_cast<double>(i);
        if (!voice.loops && first + place >= length) break;
        const auto index = static_cast<std::size_t>(place);
        const auto part = static_cast<float>(place - static_cast<double>(index));
        volume += change;
        for (std::size_t side = 0; side < 2; ++side) {
            const std::int16_t* sample = &source[index * channels + side % channels];
            const auto here = static_cast<float>(sample[0]), next = static_cast<float>(sample[channels]);
            output[2 * i + side] += volume * (here + part * (next - here));
        }
    }
    voice.heardVolume = wanted;
    if (voice.isLeaving) return;  // if it is played again, it goes on from here
    voice.frame += step * static_cast<double>(count);
    if (voice.frame < length) return;
    if (voice.loops)
        voice.frame = std::fmod(voice.frame, length);
    else
        voice.hasEnded = true;
}
