#include "engine/audio/Limiter.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr float secondsAhead = 0.002f, secondsToRecover = 0.15f;

}  // namespace

Limiter::Limiter(int sampleRate)
    : ahead(static_cast<std::size_t>(secondsAhead * static_cast<float>(sampleRate))),
      recovery(1 / (secondsToRecover * static_cast<float>(sampleRate))),
      coming(2 * ahead),
      limits(ahead, 1.0f),
      lowest(ahead, 1.0f) {}

void Limiter::Limit(std::span<float> samples) {
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
        const float peak = std::max(std::abs(samples[i]), std::abs(samples[i + 1]));
        allowed += (1 - allowed) * recovery;
        if (allowed > 0.9999f) allowed = 1;
        if (peak * allowed > ceiling) allowed = ceiling / peak;
        if (allowed < 1) busy = 2 * ahead;

        float volume = 1;
        if (busy > 0) {
            --busy;
            limits[at] = allowed;
            lowest[at] = *std::ranges::min_element(limits);
            volume = std::accumulate(lowest.begin(), lowest.end(), 0.0f) / static_cast<float>(ahead);
        }
        coming[2 * at] = samples[i];
        coming[2 * at + 1] = samples[i + 1];
        at = (at + 1) % ahead;
        samples[i] = volume * coming[2 * at];
        samples[i + 1] = volume * coming[2 * at + 1];
    }
}
