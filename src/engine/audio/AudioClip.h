#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

// Samples from -32768 to 32767; those of all channels take turns.
struct Recording {
    int sampleRate = 44100, channels = 1;
    std::vector<std::int16_t> samples;
    mutable std::shared_ptr<void> uploaded;  // the sound device's copy

    int Frames() const { return static_cast<int>(samples.size()) / channels; }
    // The first channel of the frames before this one, from -1 to 1; before the beginning there is silence.
    void ReadBefore(int frame, std::span<float> into) const;
};

// A sound: a WAV file of 16 bits, with one or two channels. It is read when somebody needs it. Long ones, such as
// music, are kept only as long as somebody plays them. One that is missing or damaged has no frames, and is silent.
class AudioClip : public Asset {
public:
    static void Describe(Description<AudioClip>& type);

    AudioClip() = default;
    explicit AudioClip(Recording recording);

    int SampleRate() const { return Known().sampleRate; }
    int Frames() const { return Known().frames; }
    float Length() const { return static_cast<float>(Frames()) / static_cast<float>(SampleRate()); }  // seconds

    std::shared_ptr<const Recording> Open() const;

private:
    struct Facts {
        int sampleRate = 44100, frames = 0;
    };
    const Facts& Known() const;

    mutable std::optional<Facts> facts;
    mutable std::weak_ptr<const Recording> open;
    mutable std::shared_ptr<const Recording> kept;
};

// Throws an error that says what is wrong with the bytes.
Recording ReadWave(std::string_view bytes);
