#include "engine/text/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Time.h"

struct FontFace::Library {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    ~Library() {
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

void FontFace::Describe(Description<FontFace>& type) {
    const auto read = [](std::string_view bytes) -> std::shared_ptr<Asset> { return std::make_shared<FontFace>(bytes); };
    type.Extends<Asset>().With(FileFormat{".woff", read}).With(FileFormat{".ttf", read});
}

FontFace::FontFace(std::string_view given, int textureSize, int largestTextureSize)
    : bytes(given), library(std::make_unique<Library>()), texture(std::make_shared<Texture>()), size(textureSize), largestSize(largestTextureSize) {
    if (FT_Init_FreeType(&library->library) != 0) Fail("the font library does not start");
    const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
    if (FT_New_Memory_Face(library->library, data, static_cast<FT_Long>(bytes.size()), 0, &library->face) != 0 || !FT_IS_SCALABLE(library->face)) {
        Fail("this is no font that can be read");
    }
    const auto units = static_cast<float>(library->face->units_per_EM);
    ascent = static_cast<float>(library->face->ascender) / units;
    lineHeight = static_cast<float>(library->face->height) / units;
    Rebuild();
}

FontFace::~FontFace() = default;

const FontFace::Glyph* FontFace::Find(char32_t letter, int pixelSize) {
    const Entry& entry = Measure({letter, pixelSize});
    return entry.isMissing ? nullptr : &entry.glyph;
}

FontFace::Entry& FontFace::Measure(Key key) {
    const auto [found, isNew] = glyphs.try_emplace(key);
    Entry& entry = found->second;
    if (!isNew) return entry;
    const FT_UInt index = FT_Get_Char_Index(library->face, key.first);
    FT_Set_Pixel_Sizes(library->face, 0, static_cast<FT_UInt>(std::clamp(key.second, 1, 400)));
    entry.isMissing = index == 0 || FT_Load_Glyph(library->face, index, FT_LOAD_NO_HINTING) != 0;
    if (entry.isMissing) return entry;
    const FT_Glyph_Metrics& metrics = library->face->glyph->metrics;
    const auto pixel = [](FT_Pos value) { return static_cast<float>(value) / 64; };
    entry.glyph.advance = pixel(metrics.horiAdvance);
    // Whole pixels around the letter, with one to spare for smooth edges.
    entry.glyph.min = glm::floor(vec2(pixel(metrics.horiBearingX), pixel(metrics.horiBearingY - metrics.height))) - 1.0f;
    entry.glyph.max = glm::ceil(vec2(pixel(metrics.horiBearingX + metrics.width), pixel(metrics.horiBearingY))) + 1.0f;
    if (metrics.width == 0) entry.glyph.min = entry.glyph.max = vec2(0);
    entry.width = static_cast<int>(entry.glyph.max.x - entry.glyph.min.x);
    entry.height = static_cast<int>(entry.glyph.max.y - entry.glyph.min.y);
    return entry;
}

void FontFace::Request(std::u32string_view text, int pixelSize) {
    bool isChanged = false;
    for (const char32_t letter : text) {
        const Key key{letter, pixelSize};
        Entry& entry = Measure(key);
        entry.lastFrame = Time::FrameCount();
        if (entry.isDrawn || entry.isMissing || entry.width == 0) continue;
        isChanged = true;
        if (Draw(key, entry)) continue;
        Rebuild();
        if (!Draw(key, entry)) return Log::Warning("the font '{}' has no room for more letters", Path());
    }
    if (isChanged) texture->SetPixels(size, size, pixels);
}

bool FontFace::Place(int width, int height, int& x, int& y) {
    if (shelfX + width + 1 > size) {
        shelfX = 1;
        shelfY += shelfHeight + 1;
        shelfHeight = 0;
    }
    if (shelfY + height + 1 > size || width + 2 > size) return false;
    x = shelfX, y = shelfY;
    shelfX += width + 1;
    shelfHeight = std::max(shelfHeight, height);
    return true;
}

bool FontFace::Draw(Key key, Entry& entry) {
    if (!Place(entry.width, entry.height, entry.x, entry.y)) return false;
    FT_Set_Pixel_Sizes(library->face, 0, static_cast<FT_UInt>(std::clamp(key.second, 1, 400)));
    if (FT_Load_Char(library->face, key.first, FT_LOAD_NO_HINTING | FT_LOAD_RENDER) != 0) return true;
    const FT_GlyphSlot slot = library->face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    const int left = entry.x + slot->bitmap_left - static_cast<int>(entry.glyph.min.x);
    const int top = entry.y + slot->bitmap_top - static_cast<int>(entry.glyph.min.y) - 1;
    for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) {
        for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
            const int x = left + column, y = top - row;
            if (x < 0 || y < 0 || x >= size || y >= size) continue;
            pixels[static_cast<std::size_t>(4 * (y * size + x) + 3)] = bitmap.buffer[row * bitmap.pitch + column];
        }
    }
    entry.isDrawn = true;
    const vec2 corner(entry.x, entry.y);
    entry.glyph.uvMin = corner / static_cast<float>(size);
    entry.glyph.uvMax = (corner + vec2(entry.width, entry.height)) / static_cast<float>(size);
    return true;
}

// Starts the texture anew with the letters of this frame; larger when they fill too much of it.
void FontFace::Rebuild() {
    int used = 0;
    std::vector<Key> kept;
    for (auto& [key, entry] : glyphs) {
        const bool isUsed = entry.isDrawn && entry.lastFrame >= Time::FrameCount() - 1;
        if (isUsed) {
            kept.push_back(key);
            used += (entry.width + 1) * (entry.height + 1);
        }
        entry.isDrawn = false;
    }
    if (!glyphs.empty() && used > size * size / 3) size = std::min(size * 2, largestSize);
    pixels.assign(static_cast<std::size_t>(4 * size * size), 255);
    for (std::size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 0;
    shelfX = shelfY = 1;
    shelfHeight = 0;
    for (const Key& key : kept) Draw(key, glyphs[key]);
    texture->SetPixels(size, size, pixels);
    if (!glyphs.empty()) textureRebuilt.Raise();
}
