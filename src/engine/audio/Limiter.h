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
    float allowed = 1;          // by the last peaks
    std::vector<float> coming;  // the last frames, which nobody has heard yet
    // For each of them: the volume that it allowed, and the least that was allowed shortly before it. The mean of the
    // latter is the volume now. Each of them has seen the frame that is heard next, so that the mean is low enough.
    std::vector<float> limits, lowest;
};
