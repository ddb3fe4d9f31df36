#include "engine/render/Texture.h"

#include <SDL_image.h>

#include "base/Errors.h"

namespace {

constexpr int largestSide = 8192;

std::shared_ptr<Asset> ReadTexture(std::string_view bytes) {
    auto texture = std::make_shared<Texture>();
    if (!texture->Decode(bytes)) Fail("this is no picture that can be read");
    return texture;
}

std::shared_ptr<Texture> MakeMissing() {
    constexpr int side = 32;
    std::vector<std::uint8_t> pixels(side * side * 4, 0);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            const bool isFrame = x < 4 || y < 4 || x >= side - 4 || y >= side - 4 || x == y;
            std::uint8_t* pixel = &pixels[static_cast<std::size_t>(4 * (y * side + x))];
            pixel[0] = pixel[2] = 255;
            pixel[3] = isFrame ? 255 : 90;
        }
    }
    auto texture = std::make_shared<Texture>();
    texture->SetPixels(side, side, std::move(pixels));
    return texture;
}

}  // namespace

void Texture::Describe(Description<Texture>& type) { type.Extends<Asset>().With(FileFormat{".png", &ReadTexture}); }

Texture::Texture(int width, int height)
    : width(width), height(height), pixels(static_cast<std::size_t>(4 * width * height), 255) {}

const std::shared_ptr<Texture>& Texture::White() {
    static const auto texture = std::make_shared<Texture>();
    return texture;
}

const std::shared_ptr<Texture>& Texture::Missing() {
    static const auto texture = MakeMissing();
    return texture;
}

void Texture::SetPixels(int newWidth, int newHeight, std::vector<std::uint8_t> newPixels) {
    if (newPixels.size() != static_cast<std::size_t>(newWidth) * static_cast<std::size_t>(newHeight) * 4) {
        Fail("a picture of {} x {} needs 4 bytes a pixel, not {} in all", newWidth, newHeight, newPixels.size());
    }
    width = newWidth;
    height = newHeight;
    pixels = std::move(newPixels);
    ++version;
}

bool Texture::Decode(std::string_view bytes) {
    // The library would also try a dozen old formats, on whatever was downloaded.
    if (!bytes.starts_with("\x89PNG") && !bytes.starts_with("\xFF\xD8\xFF")) return false;
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream) return false;
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    const Surface read(IMG_Load_RW(stream, 1), &SDL_FreeSurface);
    if (!read || read->w > largestSide || read->h > largestSide) return false;
    const Surface converted(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), &SDL_FreeSurface);
    if (!converted) return false;

    const auto rowSize = static_cast<std::size_t>(4 * converted->w);
    std::vector<std::uint8_t> rows(rowSize * static_cast<std::size_t>(converted->h));
    for (int y = 0; y < converted->h; ++y) {
        const auto* row = static_cast<const std::uint8_t*>(converted->pixels) + (converted->h - 1 - y) * converted->pitch;
        std::copy_n(row, rowSize, rows.begin() + static_cast<std::ptrdiff_t>(rowSize) * y);
    }
    SetPixels(converted->w, converted->h, std::move(rows));
    return true;
}

bool Texture::Save(const std::string& file) const {
    const auto rowSize = static_cast<std::ptrdiff_t>(4 * width);
    std::vector<std::uint8_t> rows(pixels.size());
    for (int y = 0; y < height; ++y) std::copy_n(pixels.begin() + rowSize * (height - 1 - y), rowSize, rows.begin() + rowSize * y);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(rows.data(), width, height, 32, 4 * width, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return false;
    const bool isSaved = IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    return isSaved;
}
