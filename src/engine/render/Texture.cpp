#include "engine/render/Texture.h"

#include <SDL_image.h>

#include <algorithm>

#include "base/Errors.h"

namespace {

constexpr int largestSide = 8192;

// What the head of a PNG or JPEG file says about its size, before anybody makes room for the picture. {0, 0}: neither.
std::pair<int, int> ReadSize(std::string_view bytes) {
    const auto number = [&](std::size_t place, int count) {
        std::uint32_t value = 0;
        for (int i = 0; i < count; ++i)
            value = value << 8 | static_cast<std::uint8_t>(bytes[place + static_cast<std::size_t>(i)]);
        return static_cast<int>(std::min(value, 0x7FFFFFFFu));
    };
    if (bytes.starts_with("\x89PNG") && bytes.size() >= 24) return {number(16, 4), number(20, 4)};
    if (!bytes.starts_with("\xFF\xD8")) return {};
    for (std::size_t place = 2; place + 9 <= bytes.size() && bytes[place] == '\xFF';
         place += 2 + static_cast<std::size_t>(number(place + 2, 2))) {
        const int mark = number(place + 1, 1);
        const bool isFrame = mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC;
        if (isFrame) return {number(place + 7, 2), number(place + 5, 2)};
    }
    return {};
}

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
    const auto [statedWidth, statedHeight] = ReadSize(bytes);
    if (statedWidth < 1 || statedHeight < 1 || statedWidth > largestSide || statedHeight > largestSide) return false;
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream) return false;
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    const Surface read(IMG_Load_RW(stream, 1), &SDL_FreeSurface);
    if (!read) return false;
    const Surface converted(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), &SDL_FreeSurface);
    if (!converted) return false;

    const auto rowSize = static_cast<std::size_t>(4 * converted->w);
    std::vector<std::uint8_t> rows(rowSize * static_cast<std::size_t>(converted->h));
    for (int y = 0; y < converted->h; ++y) {
        const auto* row =
            static_cast<const std::uint8_t*>(converted->pixels) + (converted->h - 1 - y) * converted->pitch;
        std::copy_n(row, rowSize, rows.begin() + static_cast<std::ptrdiff_t>(rowSize) * y);
    }
    SetPixels(converted->w, converted->h, std::move(rows));
    return true;
}

bool Texture::Save(const std::string& file) const {
    const auto rowSize = static_cast<std::ptrdiff_t>(4 * width);
    std::vector<std::uint8_t> rows(pixels.size());
    for (int y = 0; y < height; ++y)
        std::copy_n(pixels.begin() + rowSize * (height - 1 - y), rowSize, rows.begin() + rowSize * y);
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(rows.data(), width, height, 32, 4 * width, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return false;
    const bool isSaved = IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    return isSaved;
}
