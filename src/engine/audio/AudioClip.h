#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/assets/Asset.h"

// Samples from -32768 to 32767; those of all channels take turns. Long ones stay in their file, and are decoded from
// there while they play.
struct Recording {
    class File;

    int sampleRate = 44100, channels = 1;
    std::vector<std::int16_t> samples;
    std::shared_ptr<File> file;  // instead of the samples

    int Frames() const;
    // The frames from this one on, as many as there is room for. What lies before the beginning or behind the end is
    // silent.
    void Read(int frame, std::span<std::int16_t> into) const;
};

// A sound: an Ogg file with Vorbis, of one or two channels. It is read when somebody needs it. One that is missing or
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
