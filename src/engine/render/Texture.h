#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

// What a PNG or JPEG file shows: red, green, blue, opacity, one byte each, straight alpha. The bottom row comes first.
struct DecodedPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};
// Nothing when the bytes are no picture.
std::optional<DecodedPicture> DecodePicture(std::string_view bytes);

namespace PictureReader {
struct Request;
}

// A picture for drawing, with the bottom row first, as texture coordinates run. It keeps its identity when its pixels
// or its size change.
class Texture : public Asset {
public:
    enum class Wrap { Clamp, Repeat };

    static void Describe(Description<Texture>& type);

    Texture(int width = 1, int height = 1);

    // A white dot, shared by all.
    static const std::shared_ptr<Texture>& White();
    // What is drawn where a picture is missing: a magenta frame.
    static const std::shared_ptr<Texture>& Missing();

    int Width() const { return width; }
    int Height() const { return height; }
    const std::vector<std::uint8_t>& Pixels() const;
    void SetPixels(int width, int height, std::vector<std::uint8_t> pixels);
    // To change some of them in place.
    std::span<std::uint8_t> EditPixels();
    // For the renderer, once it has its copy: what can be read from the texture's file again needs no memory here.
    void ForgetPixels() const;
    // False while the file of a texture that was loaded ahead is still being read.
    bool HasArrived() const;
    bool WasLoadedAhead() const { return wasLoadedAhead; }
    // Takes the picture of a PNG or JPEG file, and its size. False when the bytes are none; then it stays as it was.
    bool Decode(std::string_view bytes);

    Wrap wrap = Wrap::Clamp;
    bool isSmooth = true;

    // Writes its picture as a PNG file. False when that is not possible.
    bool Save(const std::string& file) const;

    unsigned Version() const { return version; }  // changes with the pixels
    mutable std::shared_ptr<void> gpu;            // the renderer's copy

private:
    static std::shared_ptr<Asset> BeginToRead(const std::filesystem::path& file, bool isAhead);
    void Take(std::optional<DecodedPicture> picture) const;

    int width, height;
    mutable std::vector<std::uint8_t> pixels;
    bool isAsInFile = false, wasLoadedAhead = false;
    mutable std::shared_ptr<PictureReader::Request> coming;
    unsigned version = 1;
};
