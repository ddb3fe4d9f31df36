/*
 * Mixes the notes of a score into stereo sound of a given loudness. Record adds each note to the
 * dry sound and, by the track's share, to what is sent to the room. AddRoom joins the two; then
 * the gain is found by measuring, and peaks are rounded. Music that loops has a fixed length and
 * wraps around its end, while other sounds grow as needed and are trimmed last. The filters and
 * the reverb remember earlier samples, so they have to get the frames in order.
 */
#include "Recording.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "Reverb.h"

namespace Sound {

namespace {

constexpr double pi = std::numbers::pi;

// The coefficients are already divided by a0. first and second carry the past of the signal, so
// each channel needs a filter of its own.
struct Biquad {
    double b0, b1, b2, a1, a2;
    double first = 0, second = 0;
    double Next(double value) {
        const double out = b0 * value + first;
        first = b1 * value - a1 * out + second;
        second = b2 * value - a2 * out;
        return out;
    }
};

// The ear's weighting of ITU-R BS.1770: a shelf above 1.7 kHz, and little below 40 Hz.
Biquad EarShelf() {
    const double k = std::tan(pi * 1681.974 / sampleRate), q = .7071752, high = std::pow(10.0, 3.999844 / 20),
                 band = std::pow(high, .4996668);
    const double a0 = 1 + k / q + k * k;
    return {(high + band * k / q + k * k) / a0, 2 * (k * k - high) / a0, (high - band * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}
Biquad EarFloor() {
    const double k = std::tan(pi * 38.13547 / sampleRate), q = .5003271, a0 = 1 + k / q + k * k;
    // 1, -2 and 1 add up to 0, so a constant offset counts for nothing.
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

// Adds a sound at this place. In music that repeats, what reaches beyond the end is added at the beginning.
void Add(const Stereo& from, std::size_t start, double gain, Stereo& into, bool wraps) {
    if (!wraps) into.Grow(start + from.Frames());
    for (std::size_t done = 0; done < from.Frames();) {
        // With 100 frames, a start of 90 and a sound of 30, 10 frames go to the end and 20 to the
        // beginning. A sound longer than the music goes round several times.
        const std::size_t to = (start + done) % into.Frames(),
                          count = std::min(into.Frames() - to, from.Frames() - done);
        for (std::size_t i = 0; i < count; ++i) {
            into.left[to + i] += static_cast<float>(gain) * from.left[done + i];
            into.right[to + i] += static_cast<float>(gain) * from.right[done + i];
        }
        done += count;
    }
}

// Removes everything below 28 Hz, which nobody hears.
class FloorFilter {
public:
    float Next(float value) {
        low += factor * (value - low);
        return value - low;
    }

private:
    static constexpr float factor = 28 * 2 * std::numbers::pi_v<float> / sampleRate;
    float low = 0;
};

// Adds the echo of the room to the dry sound. Before music begins, the room is fed with its end, so that each
// repetition begins with the same echo.
void AddRoom(const Score& score, Stereo& dry, const Stereo& send) {
    Reverb reverb(score.roomSize);
    std::array<FloorFilter, 2> floors;
    const auto room = static_cast<float>(score.room);
    // Each call moves the reverb and the floors on by one frame. It reads dry without changing it,
    // so the run before the music leaves no trace there.
    const auto play = [&](std::size_t i) -> std::array<float, 2> {
        const bool isOver = i >= send.Frames();
        const auto answer = reverb.Next(isOver ? 0 : send.left[i], isOver ? 0 : send.right[i]);
        return {floors[0].Next(dry.left[i] + room * answer[0]), floors[1].Next(dry.right[i] + room * answer[1])};
    };
    if (!score.loops) {
        dry.Grow(dry.Frames() + static_cast<std::size_t>((.2 + score.roomSize) * sampleRate));
    } else {
        const auto longest = static_cast<std::size_t>(2 * reverb.fadeTime * sampleRate);
        for (std::size_t i = dry.Frames() - std::min(longest, dry.Frames()); i < dry.Frames(); ++i) play(i);
    }
    for (std::size_t i = 0; i < dry.Frames(); ++i) {
        const auto heard = play(i);
        dry.left[i] = heard[0];
        dry.right[i] = heard[1];
    }
}

// Leaves samples up to -4 dB as they are and flattens louder ones more and more, so that none passes -0.6 dB.
float Round(float value) {
    constexpr float knee = .63f, top = .93f;
    const float size = std::abs(value);
    if (size <= knee) return value;
    // tanh starts with a slope of 1, so there is no corner at the knee. A size of 1 becomes .88.
    return std::copysign(knee + (top - knee) * std::tanh((size - knee) / (top - knee)), value);
}

void Trim(Stereo& sound) {
    constexpr float silence = .0006f;
    std::size_t end = sound.Frames();
    while (end > 1 && std::abs(sound.left[end - 1]) < silence && std::abs(sound.right[end - 1]) < silence) --end;
    sound.left.resize(end);
    sound.right.resize(end);
    const auto fade = [&](std::size_t length, auto place) {
        length = std::min(length, end);
        for (std::size_t i = 0; i < length; ++i) {
            const auto gain =
                static_cast<float>(.5 - .5 * std::cos(pi * static_cast<double>(i) / static_cast<double>(length)));
            sound.left[place(i)] *= gain;
            sound.right[place(i)] *= gain;
        }
    };
    // The start is only faded, not cut, which would shift the sound in time. The end gets 40 ms.
    // The outermost sample on each side becomes 0.
    fade(20, [](std::size_t i) { return i; });
    fade(sampleRate / 25, [&](std::size_t i) { return end - 1 - i; });
}

}  // namespace

double MeasureLoudness(const Stereo& sound, bool isMusic) {
    constexpr std::size_t hop = sampleRate / 50, window = 8;  // 160 ms
    // The extra entries give even the shortest sound a full window. One of 20 ms is thus averaged
    // over 160 ms and counts about 9 dB softer than a long one of equal strength.
    std::vector<double> energies(sound.Frames() / hop + window);
    for (const auto* side : {&sound.left, &sound.right}) {
        Biquad shelf = EarShelf(), floor = EarFloor();
        for (std::size_t i = 0; i < side->size(); ++i) {
            const double value = floor.Next(shelf.Next((*side)[i]));
            energies[i / hop] += value * value / hop;
        }
    }
    double loudest = 0;
    if (isMusic)
        loudest = std::accumulate(energies.begin(), energies.end(), 0.0) * hop / static_cast<double>(sound.Frames());
    for (std::size_t i = 0; !isMusic && i + window <= energies.size(); ++i) {
        loudest = std::max(loudest, std::accumulate(energies.begin() + static_cast<std::ptrdiff_t>(i),
                                                    energies.begin() + static_cast<std::ptrdiff_t>(i + window), 0.0) /
                                        window);
    }
    // The lower limit keeps silence from giving minus infinity.
    return -.691 + 10 * std::log10(std::max(loudest, 1e-12));
}

Stereo Record(const Score& score) {
    Stereo dry, send;
    if (score.loops) {
        dry.Grow(static_cast<std::size_t>(std::lround(score.seconds * sampleRate)));
        send.Grow(dry.Frames());
    }
    Stereo played;
    for (const Track& track : score.tracks) {
        // The angle runs from 0 to a right angle, which keeps the power equal wherever the track
        // is placed. At level 1, the middle gives both sides a gain of 1, and the far left gives
        // 1.41 and 0.
        const double angle = (std::clamp(track.pan, -1.0, 1.0) + 1) * pi / 4, level = track.level * std::numbers::sqrt2;
        for (const Note& note : track.notes) {
            played.Clear();
            track.instrument->Play(note, level * std::cos(angle), level * std::sin(angle), played);
            const auto start = static_cast<std::size_t>(std::max(0.0, note.start) * sampleRate);
            Add(played, start, 1, dry, score.loops);
            Add(played, start, track.room, send, score.loops);
        }
    }
    AddRoom(score, dry, send);

    // Rounding the peaks makes the sound a little softer. Correcting the gain twice is close enough.
    Stereo out = dry;
    double gain = 1;
    for (int i = 0; i < 3; ++i) {
        // Measures the latest result but applies the gain to the dry sound, so the rounding
        // doesn't pile up. Being 6 dB too soft doubles the gain.
        gain *= std::pow(10, (score.loudness - MeasureLoudness(out, score.loops)) / 20);
        for (std::size_t j = 0; j < dry.Frames(); ++j) {
            out.left[j] = Round(static_cast<float>(gain) * dry.left[j]);
            out.right[j] = Round(static_cast<float>(gain) * dry.right[j]);
        }
    }
    // Comes last, since its limit for silence refers to the final loudness. A loop has to keep its
    // length, and fades would be heard at its seam.
    if (!score.loops) Trim(out);
    return out;
}

}  // namespace Sound
