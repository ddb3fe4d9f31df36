#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

// A recording: a WAV file of 16 bits, with one or two channels. Its name is the file's.
class AudioClip : public Asset {
public:
    static void Describe(Description<AudioClip>& type);

    AudioClip() = default;
    // The samples of all channels take turns.
    AudioClip(int sampleRate, int channels, std::vector<std::int16_t> samples);

    int SampleRate() const { return sampleRate; }
    int Channels() const { return channels; }
    int Frames() const { return static_cast<int>(samples.size()) / channels; }
    float Length() const { return static_cast<float>(Frames()) / static_cast<float>(sampleRate); }  // seconds
    const std::vector<std::int16_t>& Samples() const { return samples; }

    // The first channel of the frames before this one, from -1 to 1; before the beginning there is silence.
    void ReadBefore(int frame, std::span<float> into) const;

    mutable std::shared_ptr<void> uploaded;  // the sound device's copy

private:
    int sampleRate = 44100, channels = 1;
    std::vector<std::int16_t> samples;
};

// Throws an error that says what is wrong with the bytes.
std::shared_ptr<AudioClip> ReadWave(std::string_view bytes);
