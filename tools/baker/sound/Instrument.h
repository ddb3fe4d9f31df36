#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Source.h"

namespace Sound {

constexpr int sampleRate = 44100;

// Times in which something fades are those in which it falls by 60 dB.
double FadeFactor(double seconds, double fadeTime);

// A value that moves through several numbers, softly and evenly on the scale of hearing: "500~1500~800".
struct Path {
    std::vector<double> points;
    double seconds = 0;  // the time until it gets there; 0: the length of the note
    double At(double time, double length) const;
    bool IsSteady() const { return std::ranges::adjacent_find(points, std::not_equal_to()) == points.end(); }
};

struct Partial {
    double ratio, level, fadeTime;  // a fadeTime of 0 means that the partial does not fade by itself
};

// One of the generators whose sum is an instrument.
struct Layer {
    enum class Kind { Bar, String, Fm, Wave, Noise };
    enum class Filter { None, Low, Band, High };

    Kind kind = Kind::Bar;
    double level = 1, pitch = 0;  // semitones above the note
    double attack = .001, decay = 0, sustain = 0, release = 0;
    double drive = 0;
    double spread = 0;                         // cents between left and right
    double bendFrom = 0, bendTime = 0;         // semitones that fade
    double vibratoRate = 0, vibratoDepth = 0;  // Hz, semitones
    double tremoloRate = 0, tremoloDepth = 0;

    Filter filter = Filter::None;
    Path cutoff;  // in Hz; numbers below 40 count in multiples of the note's own frequency
    double resonance = .7;

    std::vector<Partial> partials;                // Bar
    double damping = .5, pick = .3;               // String
    double ratio = 1, index = 1, indexFade = .3;  // Fm
    double pulse = 0;                             // Wave: 0 is a saw, otherwise the width of a pulse
    int voices = 1;                               // Wave: how many slightly different ones
    double detune = 8;                            // for Wave: the distance between its voices, in cents
};

// A note of any instrument: when, how high, how strong.
struct Note {
    double start = 0, length = 0;  // seconds
    Path frequency;
    double strength = 1;
    double ring = 0;  // the time in which a damped note fades; 0: as long as the instrument lets it ring
    std::uint32_t seed = 1;
};

struct Stereo {
    std::vector<float> left, right;
    std::size_t Frames() const { return left.size(); }
    void Grow(std::size_t frames);
    void Clear() { left.clear(), right.clear(); }
};

struct Instrument {
    std::string name;
    std::vector<Layer> layers;

    // Adds the sound of a note, wherever it starts. The buffer grows as needed.
    void Play(const Note& note, double leftGain, double rightGain, Stereo& into) const;
};

Layer ReadLayer(const Line& line);

}  // namespace Sound
