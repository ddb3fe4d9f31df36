#include "engine/render/PictureWriter.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Errors.h"

std::string EncodePng(const DecodedPicture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGBA;
    const int fromBottomToTop = -4 * picture.width;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, 0);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, picture.pixels.data(), fromBottomToTop, nullptr))
        Fail("a picture of {} x {} can't be written: {}", picture.width, picture.height, image.message);
    bytes.resize(size);
    return bytes;
}

DecodedPicture ShrinkPicture(DecodedPicture picture, int longestSide) {
    const int longest = std::max(picture.width, picture.height);
    if (longest <= longestSide) return picture;
    const auto shrink = [&](int side) {
        return std::max(1, static_cast<int>(std::lround(1.0 * side * longestSide / longest)));
    };
    DecodedPicture small{shrink(picture.width), shrink(picture.height), {}};
    small.pixels.reserve(static_cast<std::size_t>(4 * small.width) * static_cast<std::size_t>(small.height));
    // What lies under pixel `i` of `count`, of a side with `length` pixels.
    const auto begin = [](int i, int count, int length) {
        return static_cast<std::size_t>(std::int64_t{i} * length / count);
    };
    for (int y = 0; y < small.height; ++y) {
        const auto bottom = begin(y, small.height, picture.height), top = begin(y + 1, small.height, picture.height);
        for (int x = 0; x < small.width; ++x) {
            const auto left = begin(x, small.width, picture.width), right = begin(x + 1, small.width, picture.width);
            std::array<std::size_t, 4> sums{};
            for (std::size_t row = bottom; row < top; ++row)
                for (std::size_t i = 4 * (row * static_cast<std::size_t>(picture.width) + left), n = right - left; n--;)
                    for (std::size_t& sum : sums) sum += picture.pixels[i++];
            for (const std::size_t sum : sums)
                small.pixels.push_back(static_cast<std::uint8_t>(sum / ((top - bottom) * (right - left))));
        }
    }
    return small;
}
