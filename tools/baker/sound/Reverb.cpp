/*
 * Turns a dry stereo sound into the echoes of a room. Each side runs through its three diffusers,
 * then into four of eight delays, whose dulled and faded outputs are mixed and fed back on the
 * next call. State carries over from call to call, so samples must come one by one and in order.
 */
#include "Reverb.h"

#include <cmath>

#include "Instrument.h"

namespace Sound {

float Reverb::Delay::Next(float value) {
    const float out = samples[place];
    samples[place] = value;
    place = place + 1 == samples.size() ? 0 : place + 1;
    return out;
}

// What leaves the delay is used one call later, so the loop is one sample longer than the buffer.
// The same .6 forward and back smears the sound in time but keeps all pitches equally loud.
float Reverb::Diffuser::Next(float value) {
    const float fed = value + .6f * last;
    const float out = last - .6f * fed;
    last = delay.Next(fed);
    return out;
}

Reverb::Reverb(double size) : fadeTime(.25 + 1.6 * size), damping(static_cast<float>(.35 + .1 * size)) {
    constexpr std::array lengths{1187, 1381, 1597, 1847, 2083, 2341, 2617, 2903};
    for (std::size_t i = 0; i < echoes.size(); ++i) {
        // The | 1 makes every length odd: at size .5, 1187 * .725 gives 860, which becomes 861.
        const auto length = static_cast<std::size_t>(lengths[i] * (.35 + .75 * size)) | 1;
        echoes[i].samples.resize(length);
        fades[i] = static_cast<float>(FadeFactor(static_cast<double>(length) / sampleRate, fadeTime));
    }
    constexpr std::array<std::array<std::size_t, 3>, 2> diffusions{{{113, 271, 439}, {127, 293, 467}}};
    for (std::size_t side = 0; side < 2; ++side) {
        for (std::size_t i = 0; i < 3; ++i) diffusers[side][i].delay.samples.resize(diffusions[side][i]);
    }
}

std::array<float, 2> Reverb::Next(float left, float right) {
    std::array inputs{left, right};
    for (std::size_t side = 0; side < 2; ++side) {
        for (Diffuser& diffuser : diffusers[side]) inputs[side] = diffuser.Next(inputs[side]);
    }
    std::array<float, 2> out{};
    std::array<float, 8> mixed = returns;
    for (std::size_t span = 1; span < 8; span *= 2) {  // every echo feeds all others, and no energy is gained
        for (std::size_t i = 0; i < 8; ++i) {
            if (i & span) continue;
            const float a = mixed[i], b = mixed[i + span];
            mixed[i] = a + b;
            mixed[i + span] = a - b;
        }
    }
    for (std::size_t i = 0; i < 8; ++i) {
        // The three rounds above stretch the eight values by the root of 8; this factor undoes
        // that, so only the fades decide how long the room rings.
        const float echo = echoes[i].Next(inputs[i % 2] + mixed[i] * .35355339f);
        damped[i] += (1 - damping) * (echo - damped[i]);
        returns[i] = damped[i] * fades[i];
        out[i % 2] += (i & 2 ? -.35f : .35f) * echo;
    }
    return out;
}

}  // namespace Sound
