#include "engine/render/Texture.h"

#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <fstream>
#include <tuple>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "engine/render/PictureReader.h"
#include "engine/render/Renderer.h"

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
        while (place + 10 <= bytes.size() && bytes[place + 1] == '\xFF') ++place;  // skips padding
        const int mark = number(place + 1, 1);
        if (mark < 0xC0 || (mark >= 0xD0 && mark <= 0xD9)) return {};  // markers without a length
        const bool isFrame = mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC;
        if (isFrame) return {number(place + 7, 2), number(place + 5, 2)};
    }
    return {};
}

std::pair<int, int> ReadValidSize(std::string_view bytes) {
    const auto size = ReadSize(bytes);
    if (std::min(size.first, size.second) < 1 || std::max(size.first, size.second) > largestSide)
        Fail("this is no picture that can be read");
    return size;
}

std::optional<DecodedPicture> DecodePng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return std::nullopt;
    // The file may contain another head than the one whose size was checked.
    if (std::cmp_greater(std::max(image.width, image.height), largestSide)) {
        png_image_free(&image);
        return std::nullopt;
    }
    image.format = PNG_FORMAT_RGBA;
    DecodedPicture picture{static_cast<int>(image.width), static_cast<int>(image.height), {}};
    picture.pixels.resize(PNG_IMAGE_SIZE(image));
    const int fromBottomToTop = -static_cast<int>(PNG_IMAGE_ROW_STRIDE(image));
    if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), fromBottomToTop, nullptr)) return std::nullopt;
    return picture;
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

void Texture::Describe(Description<Texture>& type) {
    type.Extends<Asset>().With(FileFormat{".png", nullptr, false, &BeginToRead});
}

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

// Reads only the size now. Other threads read the rest, since a window has several large pictures.
std::shared_ptr<Asset> Texture::BeginToRead(const std::filesystem::path& file, bool isAhead) {
    char head[24] = "";
    const auto length = std::ifstream(file, std::ios::binary).read(head, sizeof head).gcount();
    const auto texture = std::make_shared<Texture>();
    std::tie(texture->width, texture->height) = ReadValidSize({head, static_cast<std::size_t>(length)});
    texture->pixels.clear();
    texture->isAsInFile = true;
    texture->wasLoadedAhead = isAhead;
    texture->coming = PictureReader::Read(file);
    if (!isAhead) Renderer::PrepareSoon(texture);
    return texture;
}

bool Texture::HasArrived() const {
    if (!coming) return true;
    if (!coming->IsDone()) return false;
    Take(std::move(std::exchange(coming, nullptr)->picture));
    return true;
}

const std::vector<std::uint8_t>& Texture::Pixels() const {
    if (coming) {
        coming->Await();
        Take(std::move(std::exchange(coming, nullptr)->picture));
    } else if (pixels.empty() && isAsInFile) {
        const auto bytes = Resources::LoadBytes(Path() + ".png");
        Take(bytes ? DecodePicture(*bytes) : std::nullopt);
    }
    return pixels;
}

// Takes the pixels of a picture, whose size must be the one that was read before.
void Texture::Take(std::optional<DecodedPicture> picture) const {
    if (picture && picture->width == width && picture->height == height) {
        pixels = std::move(picture->pixels);
        return;
    }
    Log::Error("{}.png: the picture cannot be read", Path());
    pixels.resize(static_cast<std::size_t>(4 * width * height));
}

void Texture::ForgetPixels() const {
    if (isAsInFile && !Path().empty()) std::vector<std::uint8_t>().swap(pixels);  // `= {}` would keep the room
}

std::span<std::uint8_t> Texture::EditPixels() {
    Pixels();
    isAsInFile = wasLoadedAhead = false;
    ++version;
    return pixels;
}

void Texture::SetPixels(int newWidth, int newHeight, std::vector<std::uint8_t> newPixels) {
    if (newPixels.size() != static_cast<std::size_t>(newWidth) * static_cast<std::size_t>(newHeight) * 4) {
        Fail("a picture of {} x {} needs 4 bytes a pixel, not {} in all", newWidth, newHeight, newPixels.size());
    }
    width = newWidth;
    height = newHeight;
    pixels = std::move(newPixels);
    isAsInFile = wasLoadedAhead = false;
    coming = nullptr;
    ++version;
}

bool Texture::Decode(std::string_view bytes) {
    auto picture = DecodePicture(bytes);
    if (!picture) return false;
    SetPixels(picture->width, picture->height, std::move(picture->pixels));
    return true;
}

std::optional<DecodedPicture> DecodePicture(std::string_view bytes) {
    const auto [width, height] = ReadSize(bytes);
    if (width < 1 || height < 1 || width > largestSide || height > largestSide) return std::nullopt;
    if (bytes.starts_with("\x89PNG")) return DecodePng(bytes);
    // The library would also try a dozen old formats, on whatever was downloaded.
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream) return std::nullopt;
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    Surface surface(IMG_Load_RW(stream, 1), &SDL_FreeSurface);
    if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return std::nullopt;

    DecodedPicture picture{surface->w, surface->h, {}};
    picture.pixels.reserve(static_cast<std::size_t>(4 * surface->w) * static_cast<std::size_t>(surface->h));
    for (int y = surface->h - 1; y >= 0; --y) {
        const auto* row = static_cast<const std::uint8_t*>(surface->pixels) + y * surface->pitch;
        picture.pixels.insert(picture.pixels.end(), row, row + 4 * surface->w);
    }
    return picture;
}

bool Texture::Save(const std::string& file) const {
    const auto rowSize = static_cast<std::ptrdiff_t>(4 * width);
    std::vector<std::uint8_t> rows(Pixels().size());
    for (int y = 0; y < height; ++y)
        std::copy_n(pixels.begin() + rowSize * (height - 1 - y), rowSize, rows.begin() + rowSize * y);
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(rows.data(), width, height, 32, 4 * width, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return false;
    const bool isSaved = IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    return isSaved;
}
