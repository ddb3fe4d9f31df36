#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

// A film on the disk. It comes from a module that lies beside the program, and is loaded together with the libraries
// that it needs when the first film is wanted.
class VideoFile {
public:
    virtual ~VideoFile() = default;

    int width = 0, height = 0, frameCount = 0;
    double frameRate = 0;
    // What is heard, from -32768 to 32767: left and right take turns. Empty when it is silent.
    std::vector<std::int16_t> sound;
    static constexpr int soundRate = 44100;

    // Goes on to a moment. Tells whether it has another picture than the one before. Both throw an error when the file
    // is damaged.
    virtual bool GoTo(double seconds) = 0;
    // Draws the picture: red, green, blue, opacity, the bottom row first.
    virtual void Draw(std::span<std::uint8_t> pixels) = 0;
};

// The one function of the module. What it returns is the caller's. Throws an error that tells what is wrong with the
// file.
extern "C" VideoFile* OpenVideo(const std::filesystem::path& file);
