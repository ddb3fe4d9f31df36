/*
 * Turns a note into samples by summing the layers of an instrument, and reads such layers from
 * lines of text. Play renders a layer into a buffer of its own, once or twice for the two sides,
 * and mixes it into the result. Render takes the length from Envelope, lets one generator fill the
 * buffer, then filters it, distorts it and applies the loudness. Pitch, filter and loudness are
 * worked out at most once per block, while phases run on from block to block. Random numbers come
 * from the note's seed, so equal notes sound equal.
 */
#include "Instrument.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <span>

namespace Sound {

namespace {

constexpr double pi = std::numbers::pi;
constexpr double highest = 16000;  // Hz; partials above it are left out
constexpr std::size_t block = 32;  // samples between two looks at pitch and filter

double Semitones(double count) { return std::exp2(count / 12); }

// Noise that is the same on every machine.
class WhiteNoise {
public:
    explicit WhiteNoise(std::uint32_t seed) : state(seed * 2654435761u + 12345u) {}
    double operator()() {
        state = state * 1664525u + 1013904223u;
        // The lowest bits of such a generator repeat soon, so only the upper 24 are used: 0 to
        // 16777215 becomes -1 to just below 1.
        return static_cast<double>(state >> 8) / 8388608.0 - 1;
    }

private:
    std::uint32_t state;
};

// How loud a layer is while its note lasts and afterwards.
class Envelope {
public:
    Envelope(const Layer& layer, const Note& note) : layer(layer), length(note.length), ring(note.ring) {
        // The time in which the layer dies away without being released, or 0 if it would sound on.
        // A sustain above 0 keeps the decay from ending it.
        double ownFade = layer.decay > 0 && layer.sustain == 0 ? layer.decay : 0;
        if (layer.kind == Layer::Kind::Bar) {
            const auto longest = std::ranges::max(layer.partials, {}, &Partial::fadeTime).fadeTime;
            // A partial without a fade would ring on, so the partials end the layer only if all of
            // them fade. The slowest decides, unless the layer's own decay is shorter.
            const bool allFade =
                std::ranges::all_of(layer.partials, [](const Partial& partial) { return partial.fadeTime > 0; });
            if (allFade) ownFade = ownFade > 0 ? std::min(ownFade, longest) : longest;
        }
        // A layer that dies by itself rings on past the end of its note. One that doesn't needs a
        // release, by default .06 s, or it would never end.
        release = layer.release > 0 ? layer.release : ownFade > 0 ? 0 : .06;
        // 1.2 fade times bring a sound down by 72 dB: a note of 1 s with a release of .5 s ends at
        // 1.6 s. 1e9 means no limit. As release and ownFade are never both 0, one of the limits is
        // always finite.
        const double end = release > 0 ? length + release * 1.2 : 1e9;
        duration = std::min(
            {end, ownFade > 0 ? layer.attack + ownFade * 1.2 : 1e9, ring > 0 ? layer.attack + ring * 1.2 : 1e9});
    }

    double Duration() const { return duration; }
    double At(double time) const {
        // Rises along half a cosine, without a corner at either end. With an attack of 0 the
        // division isn't reached, as time doesn't go below 0.
        double gain = time < layer.attack ? .5 - .5 * std::cos(pi * time / layer.attack) : 1;
        if (layer.decay > 0)
            gain *= layer.sustain + (1 - layer.sustain) * FadeFactor(std::max(0.0, time - layer.attack), layer.decay);
        if (ring > 0) gain *= FadeFactor(time, ring);
        if (release > 0 && time > length) gain *= FadeFactor(time - length, release);
        if (layer.tremoloDepth > 0)
            gain *= 1 - layer.tremoloDepth * (.5 + .5 * std::cos(2 * pi * layer.tremoloRate * time));
        return gain;
    }

private:
    const Layer& layer;
    double length, ring, release = 0, duration = 0;
};

// The frequency of a layer as time goes on.
class Pitch {
public:
    Pitch(const Layer& layer, const Note& note, double cents)
        : layer(layer), note(note), factor(Semitones(layer.pitch + cents / 100)) {}

    bool IsSteady() const { return note.frequency.IsSteady() && layer.bendFrom == 0 && layer.vibratoDepth == 0; }
    double At(double time) const {
        // With a bendFrom of 12 the note starts an octave higher and is .012 semitones off after
        // bendTime.
        double semitones = layer.bendFrom != 0 ? layer.bendFrom * FadeFactor(time, layer.bendTime) : 0;
        // The vibrato takes a quarter of a second to reach its full depth.
        if (layer.vibratoDepth > 0)
            semitones += layer.vibratoDepth * std::min(1.0, time * 4) * std::sin(2 * pi * layer.vibratoRate * time);
        return note.frequency.At(time, note.length) * factor * Semitones(semitones);
    }

private:
    const Layer& layer;
    const Note& note;
    double factor;
};

// Mallets, bells and everything else that is a sum of fading sines: each is a point that turns around the centre. Four
// turn at a time, since one alone would keep the processor waiting.
void RenderBar(const Layer& layer, const Note& note, const Pitch& pitch, std::vector<double>& out) {
    constexpr std::size_t group = 4;
    std::vector<double> frequencies;  // one for each block, or a single one for all
    for (std::size_t i = 0; i < (pitch.IsSteady() ? 1 : out.size()); i += block)
        frequencies.push_back(pitch.At(static_cast<double>(i) / sampleRate));

    for (std::size_t first = 0; first < layer.partials.size(); first += group) {
        const auto partials = std::span(layer.partials).subspan(first, std::min(group, layer.partials.size() - first));
        // In a last group of fewer than four, the other places stay 0 and add nothing, so the
        // inner loops can always do four.
        std::array<double, group> sine{}, cosine{}, turnSine{}, turnCosine{};
        // The sines start at 0, so the sound begins without a click. The exponent grows along the
        // list: at strength .5 the first partial keeps its level and the third drops to .44 of it.
        for (std::size_t k = 0; k < partials.size(); ++k) {
            // Softer strokes are duller.
            cosine[k] = partials[k].level * std::pow(note.strength, .6 * static_cast<double>(first + k));
        }
        for (std::size_t i = 0; i < out.size(); i += block) {
            // With a single frequency, the turn is set in the first block and kept.
            for (std::size_t k = 0; k < partials.size() && i / block < frequencies.size(); ++k) {
                const double frequency = frequencies[i / block] * partials[k].ratio;
                // The fade of one sample goes into the turn, so the point spirals inwards without
                // a further multiplication.
                const double fade = partials[k].fadeTime > 0 ? FadeFactor(1.0 / sampleRate, partials[k].fadeTime) : 1;
                turnSine[k] = fade * std::sin(2 * pi * frequency / sampleRate);
                turnCosine[k] = fade * std::cos(2 * pi * frequency / sampleRate);
                // A point at 0 stays there: the partial is gone for good, even if the pitch falls
                // again.
                if (frequency > highest) sine[k] = cosine[k] = 0;
            }
            const std::size_t end = std::min(out.size(), i + block);
            for (std::size_t j = i; j < end; ++j) {
                double sum = 0;
                for (std::size_t k = 0; k < group; ++k) {
                    sum += sine[k];
                    const double next = sine[k] * turnCosine[k] + cosine[k] * turnSine[k];
                    cosine[k] = cosine[k] * turnCosine[k] - sine[k] * turnSine[k];
                    sine[k] = next;
                }
                out[j] += sum;
            }
            double left = 0;
            for (std::size_t k = 0; k < group; ++k) left += std::abs(sine[k]) + std::abs(cosine[k]);
            // This group has faded out; the later ones still get their turn.
            if (left < 1e-6) break;
        }
    }
}

// A plucked string: a burst of noise that runs around in a delay line and loses its edges there.
void RenderString(const Layer& layer, const Note& note, const Pitch& pitch, std::vector<double>& out) {
    // The pitch is read once, so a string follows no later change of it. Averaging two neighbours
    // delays the sound by softening samples, which count towards the period.
    const double period = sampleRate / pitch.At(0), softening = layer.damping / 2;
    // One trip has to last exactly one period. At 440 Hz with a damping of .5 that is 100.23
    // samples: .25 go to the average, 99 to the line and .98 to the allpass. Taking off .3 keeps
    // the fraction between .3 and 1.3, unless the line is held at its minimum of 2.
    const auto length = static_cast<std::size_t>(std::max(2.0, std::floor(period - softening - .3)));
    const double fraction = period - softening - static_cast<double>(length);
    const double allpass = (1 - fraction) / (1 + fraction);
    // What is left after one trip round the line, so that the trips of one decay lose 60 dB
    // together.
    const double loss = FadeFactor(period / sampleRate, layer.decay > 0 ? layer.decay : 1.5);

    std::vector<double> line(length);
    WhiteNoise noise(note.seed);
    double smooth = 0;
    const double brightness = std::clamp(.25 + .6 * note.strength * (1 - layer.damping), .05, .95);
    for (double& value : line) value = smooth += brightness * (noise() - smooth);
    // Where it is plucked, some overtones are missing.
    const auto pick = static_cast<std::size_t>(static_cast<double>(length) * std::clamp(layer.pick, .02, .5));
    std::vector<double> plucked(line);
    // Subtracting the line shifted by pick cancels the overtones that fit into the shift: a
    // quarter of the length removes every fourth. It reads from line, as plucked is being
    // overwritten. pick is at most half the length, so the index can't fall below 0.
    for (std::size_t i = 0; i < length; ++i) plucked[i] = line[i] - line[(i + length - pick) % length];
    // The average and the allpass let a constant pass unchanged, so an offset would linger and
    // fade only through loss.
    const double mean = std::accumulate(plucked.begin(), plucked.end(), 0.0) / static_cast<double>(length);
    for (double& value : plucked) value -= mean;

    double last = 0, allpassIn = 0, allpassOut = 0;
    std::size_t place = 0;
    for (double& sample : out) {
        const double value = plucked[place];
        sample += value;
        const double softened = loss * ((1 - softening) * value + softening * last);
        last = value;
        // Needs the input of the sample before, so allpassIn is replaced afterwards.
        allpassOut = allpass * (softened - allpassOut) + allpassIn;
        allpassIn = softened;
        plucked[place] = allpassOut;
        place = place + 1 == length ? 0 : place + 1;
    }
}

void RenderFm(const Layer& layer, const Note& note, const Pitch& pitch, std::vector<double>& out) {
    double phase = 0, modulator = 0;
    for (std::size_t i = 0; i < out.size(); i += block) {
        const double time = static_cast<double>(i) / sampleRate, step = 2 * pi * pitch.At(time) / sampleRate;
        // A strength of .25 halves the index, so soft notes are purer.
        const double index =
            layer.index * std::sqrt(note.strength) * (layer.indexFade > 0 ? FadeFactor(time, layer.indexFade) : 1);
        const std::size_t end = std::min(out.size(), i + block);
        for (std::size_t j = i; j < end; ++j) {
            out[j] += std::sin(phase + index * std::sin(modulator));
            phase += step;
            modulator += step * layer.ratio;
        }
        // Takes off whole turns, since large phases lose precision in long notes.
        phase = std::fmod(phase, 2 * pi);
        modulator = std::fmod(modulator, 2 * pi);
    }
}

// Rounds the corner of a wave where it jumps, so that nothing above the highest frequency folds back.
double Corner(double phase, double step) {
    // phase becomes the distance from the jump, in steps. The result climbs from 0 to 1 before the
    // jump and from -1 to 0 after it. Taken from a saw, it brings both sides of the jump to 0.
    if (phase < step) return phase /= step, phase + phase - phase * phase - 1;
    if (phase > 1 - step) return phase = (phase - 1) / step, phase * phase + phase + phase + 1;
    return 0;
}

void RenderWave(const Layer& layer, const Note& note, const Pitch& pitch, std::vector<double>& out) {
    WhiteNoise random(note.seed);
    for (int voice = 0; voice < layer.voices; ++voice) {
        // Spreads the voices evenly around the note: three with a detune of 8 get -8, 0 and 8
        // cents, two get -4 and 4.
        const double cents = layer.voices > 1 ? layer.detune * (voice - (layer.voices - 1) / 2.0) : 0;
        // Voices that aren't in step add up by power, so the root keeps many about as loud as one.
        const double factor = Semitones(cents / 100), level = 1 / std::sqrt(layer.voices);
        double phase = layer.voices > 1 ? .5 + .5 * random() : 0;
        for (std::size_t i = 0; i < out.size(); i += block) {
            const double step = pitch.At(static_cast<double>(i) / sampleRate) * factor / sampleRate;
            const std::size_t end = std::min(out.size(), i + block);
            for (std::size_t j = i; j < end; ++j) {
                double value = 2 * phase - 1 - Corner(phase, step);
                if (layer.pulse > 0) {
                    // A saw minus the same saw shifted makes a pulse: with .25 it is -.5 for three
                    // quarters of the period and 1.5 for the rest, which averages 0.
                    const double other = phase + layer.pulse < 1 ? phase + layer.pulse : phase + layer.pulse - 1;
                    value -= 2 * other - 1 - Corner(other, step);
                }
                out[j] += level * value;
                phase += step;
                if (phase >= 1) phase -= 1;
            }
        }
    }
}

void RenderNoise(const Note& note, std::vector<double>& out) {
    WhiteNoise noise(note.seed);
    for (double& sample : out) sample += noise();
}

// A state variable filter, which stays calm while its frequency moves.
void ApplyFilter(const Layer& layer, const Note& note, std::vector<double>& out) {
    // A copy, since multiples are turned into Hz for this note: 3 becomes 1320 Hz in a note of 440
    // Hz. Each point is judged alone, and a gliding note counts with its first frequency.
    Path cutoff = layer.cutoff;
    for (double& frequency : cutoff.points) {
        if (frequency < 40) frequency *= note.frequency.points.front();
    }
    double first = 0, second = 0;
    const double damping = 1 / std::max(.3, layer.resonance);
    for (std::size_t i = 0; i < out.size(); i += block) {
        // The tangent runs off to infinity at half the sample rate, so the frequency stops at
        // 19845 Hz.
        const double frequency =
            std::clamp(cutoff.At(static_cast<double>(i) / sampleRate, note.length), 20.0, .45 * sampleRate);
        const double g = std::tan(pi * frequency / sampleRate), a = 1 / (1 + g * (g + damping));
        const std::size_t end = std::min(out.size(), i + block);
        for (std::size_t j = i; j < end; ++j) {
            const double high = (out[j] - (damping + g) * first - second) * a;
            const double band = g * high + first, low = g * band + second;
            first = g * high + band;
            second = g * band + low;
            // The band is scaled so that its centre passes with a gain of 1, whatever the
            // resonance.
            out[j] = layer.filter == Layer::Filter::Low    ? low
                     : layer.filter == Layer::Filter::Band ? band * damping
                                                           : high;
        }
    }
}

std::vector<double> Render(const Layer& layer, const Note& note, double cents) {
    const Envelope envelope(layer, note);
    const Pitch pitch(layer, note, cents);
    // Starts out silent, since the generators add to it. Longer sounds are cut at a minute.
    std::vector<double> out(static_cast<std::size_t>(std::min(envelope.Duration(), 60.0) * sampleRate));
    switch (layer.kind) {
        case Layer::Kind::Bar:
            RenderBar(layer, note, pitch, out);
            break;
        case Layer::Kind::String:
            RenderString(layer, note, pitch, out);
            break;
        case Layer::Kind::Fm:
            RenderFm(layer, note, pitch, out);
            break;
        case Layer::Kind::Wave:
            RenderWave(layer, note, pitch, out);
            break;
        case Layer::Kind::Noise:
            RenderNoise(note, out);
            break;
    }
    if (layer.filter != Layer::Filter::None) ApplyFilter(layer, note, out);

    const double loudness = layer.level * note.strength;
    double gain = envelope.At(0);
    for (std::size_t i = 0; i < out.size(); i += block) {
        const std::size_t end = std::min(out.size(), i + block);
        // The gain moves in a straight line towards its value at the next block, as jumps between
        // blocks could be heard.
        const double next = envelope.At(static_cast<double>(i + block) / sampleRate), step = (next - gain) / block;
        for (std::size_t j = i; j < end; ++j, gain += step) {
            // The distortion comes before the gain, so that it doesn't weaken as the note fades.
            // Dividing by the tanh of the drive lets a sample of 1 stay 1.
            const double value = layer.drive > 0 ? std::tanh(out[j] * layer.drive) / std::tanh(layer.drive) : out[j];
            out[j] = value * gain * loudness;
        }
        gain = next;
    }
    // Fades out whatever still sounds at the end.
    const std::size_t tail = std::min<std::size_t>(out.size(), 200);
    for (std::size_t i = 0; i < tail; ++i)
        out[out.size() - 1 - i] *= static_cast<double>(i) / static_cast<double>(tail);
    return out;
}

void Mix(const std::vector<double>& sound, double gain, std::vector<float>& into) {
    for (std::size_t i = 0; i < sound.size(); ++i) into[i] += static_cast<float>(gain * sound[i]);
}

Path ReadPath(const Settings& settings, const std::string& name) {
    Path path{{}, settings.Number(name, 1, 0)};
    for (const std::string& point : Split(settings.Text(name, ""), '~')) {
        path.points.push_back(ParseNumber(settings.At(), point));
        // Path::At moves by the ratio of neighbouring points, which zero or a change of sign would
        // break.
        if (path.points.back() <= 0) settings.At().Complain("'{}' needs frequencies above 0", name);
    }
    return path;
}

std::vector<Partial> ReadPartials(const Settings& settings) {
    std::vector<Partial> partials;
    for (const std::string& text : settings.Texts("partials")) {
        const auto first = text.find(':'), second = text.find(':', first + 1);
        if (first == std::string::npos || second == std::string::npos)
            settings.At().Complain("'{}' is no partial such as '3.9:.3:.2'", text);
        partials.push_back({ParseNumber(settings.At(), text.substr(0, first)),
                            ParseNumber(settings.At(), text.substr(first + 1, second - first - 1)),
                            ParseNumber(settings.At(), text.substr(second + 1))});
    }
    if (partials.empty()) settings.At().Complain("a bar needs partials, each as 'ratio:level:fade time'");
    return partials;
}

}  // namespace

// 6.907755 is the natural logarithm of 1000: after one fadeTime the factor is .001, after half of
// it .032. The fadeTime has to be above 0.
double FadeFactor(double seconds, double fadeTime) { return std::exp(-6.907755 * seconds / fadeTime); }

// Needs at least one point. For 500~1500~800 in 2 s, a time of .5 s gives a place of .5: halfway
// through the first leg, at 500 * 3^.5 = 866. After the end it stays at the last point.
double Path::At(double time, double length) const {
    const std::size_t legs = points.size() - 1;
    const double whole = seconds > 0 ? seconds : length;
    const double place = (whole > 0 ? std::clamp(time / whole, 0.0, 1.0) : 1) * static_cast<double>(legs);
    const std::size_t leg = std::min(static_cast<std::size_t>(place), legs);
    if (leg == legs) return points.back();
    const double progress = place - static_cast<double>(leg);
    return points[leg] * std::pow(points[leg + 1] / points[leg], .5 - .5 * std::cos(pi * progress));
}

void Stereo::Grow(std::size_t frames) {
    if (frames <= left.size()) return;
    left.resize(frames);
    right.resize(frames);
}

void Instrument::Play(const Note& note, double leftGain, double rightGain, Stereo& into) const {
    for (const Layer& layer : layers) {
        const auto left = Render(layer, note, -layer.spread / 2);
        // The length of a layer depends neither on the cents nor on the seed, so this is enough
        // for the right side too.
        into.Grow(left.size());
        Mix(left, leftGain, into.left);
        Note other = note;
        // Noise has no pitch to detune, so another seed makes the two sides differ.
        if (layer.kind == Layer::Kind::Noise && layer.spread > 0) other.seed += 7919;
        Mix(layer.spread > 0 ? Render(layer, other, layer.spread / 2) : left, rightGain, into.right);
    }
}

Layer ReadLayer(const Line& line) {
    const std::string word = Words(line.text).front();
    const Settings settings(line, std::string_view(line.text).substr(line.text.find(word) + word.size()));
    settings.Allow({"level",   "pitch",   "attack",  "decay", "sustain", "release", "drive",     "spread",
                    "bend",    "vibrato", "tremolo", "low",   "band",    "high",    "resonance", "partials",
                    "damping", "pick",    "ratio",   "index", "pulse",   "voices",  "detune"});
    static const std::map<std::string, Layer::Kind> kinds{{"bar", Layer::Kind::Bar},
                                                          {"string", Layer::Kind::String},
                                                          {"fm", Layer::Kind::Fm},
                                                          {"wave", Layer::Kind::Wave},
                                                          {"noise", Layer::Kind::Noise}};
    const auto kind = kinds.find(word);
    if (kind == kinds.end()) line.Complain("'{}' is no bar, string, fm, wave or noise", word);

    Layer layer;
    layer.kind = kind->second;
    layer.level = settings.Number("level", layer.level);
    layer.pitch = settings.Number("pitch", layer.pitch);
    layer.attack = settings.Number("attack", layer.attack);
    layer.decay = settings.Number("decay", layer.decay);
    layer.sustain = settings.Number("sustain", layer.sustain);
    layer.release = settings.Number("release", layer.release);
    layer.drive = settings.Number("drive", layer.drive);
    layer.spread = settings.Number("spread", layer.spread);
    layer.bendFrom = settings.Number("bend", 0, 0);
    // The .1 replaces the layer's own 0, by which FadeFactor would divide as soon as there is a
    // bend.
    layer.bendTime = settings.Number("bend", 1, .1);
    layer.vibratoRate = settings.Number("vibrato", 0, 0);
    layer.vibratoDepth = settings.Number("vibrato", 1, 0);
    layer.tremoloRate = settings.Number("tremolo", 0, 0);
    layer.tremoloDepth = settings.Number("tremolo", 1, 0);
    layer.resonance = settings.Number("resonance", layer.resonance);
    for (const auto& [name, filter] :
         {std::pair{"low", Layer::Filter::Low}, {"band", Layer::Filter::Band}, {"high", Layer::Filter::High}}) {
        if (!settings.Has(name)) continue;
        if (layer.filter != Layer::Filter::None) line.Complain("a layer has one filter");
        layer.filter = filter;
        layer.cutoff = ReadPath(settings, name);
    }
    if (layer.kind == Layer::Kind::Bar) layer.partials = ReadPartials(settings);
    layer.damping = settings.Number("damping", layer.damping);
    layer.pick = settings.Number("pick", layer.pick);
    layer.ratio = settings.Number("ratio", layer.ratio);
    layer.index = settings.Number("index", 0, layer.index);
    layer.indexFade = settings.Number("index", 1, layer.indexFade);
    layer.pulse = settings.Number("pulse", layer.pulse);
    // Cut to a whole number from 1 to 16: 2.7 gives 2.
    layer.voices = static_cast<int>(std::clamp(settings.Number("voices", 1), 1.0, 16.0));
    layer.detune = settings.Number("detune", layer.detune);
    return layer;
}

}  // namespace Sound
