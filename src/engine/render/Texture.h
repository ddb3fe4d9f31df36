#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

// A picture for drawing: red, green, blue, opacity, one byte each, straight alpha. The bottom row comes first, as
// texture coordinates run. It keeps its identity when its pixels or its size change.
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
    const std::vector<std::uint8_t>& Pixels() const { return pixels; }
    void SetPixels(int width, int height, std::vector<std::uint8_t> pixels);
    // To change some of them in place.
    std::span<std::uint8_t> EditPixels() {
        ++version;
        return pixels;
    }
    // Takes the picture of a PNG or JPEG file, and its size. False when the bytes are none; then it stays as it was.
    bool Decode(std::string_view bytes);

    Wrap wrap = Wrap::Clamp;
    bool isSmooth = true;

    // Writes its picture as a PNG file. False when that is not possible.
    bool Save(const std::string& file) const;

    unsigned Version() const { return version; }  // changes with the pixels
    mutable std::shared_ptr<void> gpu;            // the renderer's copy

private:
    int width, height;
    std::vector<std::uint8_t> pixels;
    unsigned version = 1;
};
