#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>

// Writes an MP4 file, picture by picture: H.264 with AAC. Throws an error when that isn't possible.
class FilmWriter {
public:
    FilmWriter(const std::filesystem::path& file, int width, int height, int frameRate, int soundRate);
    ~FilmWriter();
    FilmWriter(const FilmWriter&) = delete;
    FilmWriter& operator=(const FilmWriter&) = delete;

    void AddPicture(std::span<const std::uint8_t> pixels);  // red, green, blue, opacity; the bottom row first
    void AddSound(std::span<const float> samples);          // left and right take turns
    void Finish();

private:
    struct State;
    std::unique_ptr<State> state;
};
