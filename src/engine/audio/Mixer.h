#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "engine/audio/Limiter.h"

struct Recording;

// A recording that plays: where it is, and how.
struct Voice {
    std::shared_ptr<const Recording> recording;
    double frame = 0;  // of the recording
    float volume = 1, pitch = 1;
    bool loops = false, hasEnded = false;
    float volumeLoss = 0;    // a second; it ends when it is silent
    bool isLeaving = false;  // the mixer lets it go once it is silent, a few milliseconds later

    void GoTo(int newFrame) {
        frame = newFrame;
        hasEnded = false;
        heardVolume.reset();
    }

    // Only the mixer uses this: the volume that is really heard. It follows `volume` within a few milliseconds, so that
    // nothing clicks.
    std::optional<float> heardVolume;
};

// Adds up all voices, and keeps the sum within its limits. The sound device's thread calls Mix; whoever looks at a
// voice or changes it meanwhile holds the lock.
class Mixer {
public:
    explicit Mixer(int sampleRate) : sampleRate(sampleRate), limiter(sampleRate) {}

    std::mutex lock;
    std::vector<std::shared_ptr<Voice>> voices;  // those that play; the mixer drops them at their end

    // Fills the output with the next moments of sound. Samples for the left and the right take turns.
    void Mix(std::span<float> output);

private:
    void Add(Voice& voice, std::span<float> output);

    const int sampleRate;
    Limiter limiter;
    std::vector<std::int16_t> source;
};
