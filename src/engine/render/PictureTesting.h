// For tests that look at what is drawn.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/render/Texture.h"

// How many squares of 2 x 2 pixels have another colour throughout. Drivers round edges differently, which moves them by
// a pixel at most; a single letter that changes has dozens of such squares.
inline int CountDifferences(const Texture& a, const Texture& b) {
    constexpr int tolerance = 24;
    const int width = a.Width(), height = a.Height();
    if (width != b.Width() || height != b.Height()) return width * height;
    const auto differs = [&](int x, int y) {
        const auto start = static_cast<std::size_t>(4 * (y * width + x));
        for (std::size_t i = start; i < start + 3; ++i) {
            if (std::abs(a.Pixels()[i] - b.Pixels()[i]) > tolerance) return true;
        }
        return false;
    };
    int differences = 0;
    for (int y = 0; y + 1 < height; ++y) {
        for (int x = 0; x + 1 < width; ++x) {
            differences += differs(x, y) && differs(x + 1, y) && differs(x, y + 1) && differs(x + 1, y + 1);
        }
    }
    return differences;
}

// Compares with a stored picture. What was drawn lies in build/pictures afterwards; with ACCEPT_PICTURES=1 in the
// environment it becomes the stored one.
inline void ExpectPicture(const Texture& drawn, const std::filesystem::path& stored, int allowedDifferences = 5) {
    std::filesystem::create_directories("build/pictures");
    const auto output = "build/pictures" / stored.filename();
    EXPECT_TRUE(drawn.Save(output.string()));
    if (std::getenv("ACCEPT_PICTURES")) {
        std::filesystem::create_directories(stored.parent_path());
        std::filesystem::copy_file(output, stored, std::filesystem::copy_options::overwrite_existing);
    }
    std::stringstream bytes;
    bytes << std::ifstream(stored, std::ios::binary).rdbuf();
    Texture expected;
    ASSERT_TRUE(expected.Decode(bytes.str())) << stored << " is missing; ACCEPT_PICTURES=1 makes it";
    EXPECT_LE(CountDifferences(drawn, expected), allowedDifferences)
        << "compare " << stored << " with " << output << "; ACCEPT_PICTURES=1 takes it over";
}
