#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

// Samples from -32768 to 32767; those of all channels take turns. Long ones stay in their file, and are read from there
// while they play.
struct Recording {
    struct File;

    int sampleRate = 44100, channels = 1;
    std::vector<std::int16_t> samples;
    std::shared_ptr<const File> file;  // instead of the samples

    int Frames() const;
    // The frames from this one on, as many as there is room for. What lies before the beginning or behind the end is
    // silent.
    void Read(int frame, std::span<std::int16_t> into) const;
};

// A sound: a WAV file of 16 bits, with one or two channels. It is read when somebody needs it. One that is missing or
// damaged has no frames, and is silent.
class AudioClip : public Asset {
public:
    static void Describe(Description<AudioClip>& type);

    AudioClip() = default;
    explicit AudioClip(Recording recording) : recording(std::make_shared<Recording>(std::move(recording))) {}

    int SampleRate() const { return Open()->sampleRate; }
    int Frames() const { return Open()->Frames(); }
    float Length() const { return static_cast<float>(Frames()) / static_cast<float>(SampleRate()); }  // seconds

    const std::shared_ptr<const Recording>& Open() const;

private:
    mutable std::shared_ptr<const Recording> recording;
};

// What the bytes of a WAV file say. Throws an error that tells what is wrong with them.
struct Wave {
    int sampleRate = 0, channels = 0;
    std::string_view sound;  // within the bytes
};
Wave ReadWave(std::string_view bytes);
