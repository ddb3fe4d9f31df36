#pragma once

#include <complex>
#include <span>
#include <vector>

using ComplexNumber = std::complex<float>;

// Splits a sound into its frequencies.
class FFT {
public:
    explicit FFT(int size);  // a power of two, 4 or more

    // In place, without scaling: back and forth multiplies by the length, which is a power of two.
    static void Process(std::span<ComplexNumber> data, bool forward);

    // How loud the frequencies of these samples are; there have to be as many as the size. Their ends fade out softly.
    void AnalyzeInput(std::span<const float> samples);
    // Spread over any number of values, two or more.
    void ReadBuffer(std::span<float> levels) const;

private:
    std::vector<float> window, magnitudes;
    std::vector<ComplexNumber> spectrum;
};
