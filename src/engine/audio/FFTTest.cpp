#include "engine/audio/FFT.h"

#include <gtest/gtest.h>

TEST(FFTTest, ThereAndBack) {
    std::vector<ComplexNumber> impulse(8), tone(8);
    impulse[0] = 1;
    FFT::Process(impulse, true);
    for (const ComplexNumber& value : impulse) EXPECT_NEAR(std::abs(value - 1.0f), 0, 1e-6f);
    for (std::size_t i = 0; i < 8; ++i) tone[i] = static_cast<float>(i * i);
    FFT::Process(tone, true);
    FFT::Process(tone, false);
    for (std::size_t i = 0; i < 8; ++i) EXPECT_NEAR(tone[i].real(), static_cast<float>(8 * i * i), 1e-3f);
}
