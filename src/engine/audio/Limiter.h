#pragma once

#include <cstddef>
#include <span>
#include <vector>

// Keeps a sound below -1 dB without cutting its peaks off: it looks a few milliseconds ahead, and turns the volume down
// before a peak comes. What it gives out is late by that much; what stays below the limit is otherwise left as it is.
class Limiter {
public:
    static constexpr float ceiling = 0.891f;  // -1 dB

    explicit Limiter(int sampleRate);

    // Left and right take turns.
    void Limit(std::span<float> samples);

private:
    const std::size_t ahead;  // frames
    const float recovery;     // the part of what is missing to the full volume that returns with each frame
    std::size_t at = 0;
    std::size_t busy = 0;       // frames until everything is at its full volume again
    float allowed = 1;          // the volume that the last peaks allow
    std::vector<float> coming;  // the last frames, which nobody has heard yet
    // For each frame in `coming`: the volume that it allows by itself, and the least that is allowed shortly before it.
    // The volume now is the mean of `lowest`. All of these have taken the next frame into account, so the mean is low
    // enough for it.
    std::vector<float> limits, lowest;
};
