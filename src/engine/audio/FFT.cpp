#include "engine/audio/FFT.h"

#include <cmath>
#include <numbers>
#include <utility>

constexpr float pi = std::numbers::pi_v<float>;

FFT::FFT(int size) : window(static_cast<std::size_t>(size)), magnitudes(window.size() / 2), spectrum(window.size()) {
    for (std::size_t i = 0; i < window.size(); ++i)
        window[i] = 0.54f - 0.46f * std::cos(pi * static_cast<float>(i) / static_cast<float>(size));
}

void FFT::Process(std::span<ComplexNumber> data, bool forward) {
    const std::size_t count = data.size();
    if (count < 2) return;
    // Each number goes where the bits of its index, read backwards, say.
    for (std::size_t i = 0, j = 0; i + 1 < count; ++i) {
        if (i < j) std::swap(data[i], data[j]);
        std::size_t bit = count / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
    }
    for (std::size_t half = 1; half < count; half *= 2) {
        const ComplexNumber turn = std::polar(1.0f, (forward ? -pi : pi) / static_cast<float>(half));
        ComplexNumber angle = 1;
        for (std::size_t k = 0; k < half; ++k, angle *= turn) {
            for (std::size_t i = k; i < count; i += 2 * half) {
                const ComplexNumber other = angle * data[i + half];
                data[i + half] = data[i] - other;
                data[i] += other;
            }
        }
    }
}

void FFT::AnalyzeInput(std::span<const float> samples) {
    for (std::size_t i = 0; i < spectrum.size(); ++i) spectrum[i] = samples[i] * window[i];
    Process(spectrum, true);
    for (std::size_t i = 0; i < magnitudes.size(); ++i) magnitudes[i] = std::abs(spectrum[i]);
}

void FFT::ReadBuffer(std::span<float> levels) const {
    const float step = static_cast<float>(magnitudes.size() - 2) / static_cast<float>(levels.size() - 1);
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const float place = step * static_cast<float>(i);
        const auto before = static_cast<std::size_t>(place);
        levels[i] = std::lerp(magnitudes[before], magnitudes[before + 1], place - static_cast<float>(before));
    }
}
