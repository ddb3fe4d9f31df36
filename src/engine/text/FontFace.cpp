#include "engine/text/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/text/Scripts.h"

namespace {

// What only guides its neighbours, such as joiners, and the private letters that the callers use for pictures. Some
// fonts have a box for each.
bool IsUnseen(char32_t letter) {
    constexpr std::pair<char32_t, char32_t> unseen[] = {{0, 0x1F},        {0x200B, 0x200F},  {0x2028, 0x202E},
                                                        {0x2060, 0x206F}, {0xE000, 0xF8FF},  {0xFE00, 0xFE0F},
                                                        {0xFEFF, 0xFEFF}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(unseen, [&](auto range) { return letter >= range.first && letter <= range.second; });
}

}  // namespace

struct FontFace::Library {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    FT_GlyphSlot loaded = nullptr;   // the letter that was loaded last
    std::vector<FT_Face> installed;  // fonts of this computer, for letters that the font lacks
    ~Library() {
        if (library) FT_Done_FreeType(library);  // and its faces
    }
    FT_Face FindFaceWith(char32_t letter);
};

// Null when no font has it.
FT_Face FontFace::Library::FindFaceWith(char32_t letter) {
    const auto hasLetter = [letter](FT_Face one) { return FT_Get_Char_Index(one, letter) != 0; };
    if (hasLetter(face)) return face;
    if (IsUnseen(letter)) return nullptr;
    if (const auto known = std::ranges::find_if(installed, hasLetter); known != installed.end()) return *known;
    const auto file = FindInstalledFont(letter);
    FT_Face found = nullptr;
    if (!file || FT_New_Face(library, file->path.c_str(), file->index, &found) != 0) return nullptr;
    if (FT_IS_SCALABLE(found) && hasLetter(found)) return installed.emplace_back(found);
    FT_Done_Face(found);
    return nullptr;
}

void FontFace::Describe(Description<FontFace>& type) {
    const auto read = [](std::string_view bytes) -> std::shared_ptr<Asset> {
        return std::make_shared<FontFace>(bytes);
    };
    type.Extends<Asset>().With(FileFormat{".woff", read}).With(FileFormat{".ttf", read});
}

FontFace::FontFace(std::string_view given, int textureSize, int largestTextureSize)
    : bytes(given),
      library(std::make_unique<Library>()),
      texture(std::make_shared<Texture>()),
      size(textureSize),
      largestSize(largestTextureSize) {
    if (FT_Init_FreeType(&library->library) != 0) Fail("the font library does not start");
    const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
    if (FT_New_Memory_Face(library->library, data, static_cast<FT_Long>(bytes.size()), 0, &library->face) != 0 ||
        !FT_IS_SCALABLE(library->face)) {
        Fail("this is no font that can be read");
    }
    const auto units = static_cast<float>(library->face->units_per_EM);
    ascent = static_cast<float>(library->face->ascender) / units;
    lineHeight = static_cast<float>(library->face->height) / units;
    Clear();
}

FontFace::~FontFace() = default;

const FontFace::Glyph* FontFace::Find(char32_t letter, int pixelSize) {
    const Entry& entry = Measure(letter, pixelSize);
    return entry.isMissing ? nullptr : &entry.glyph;
}

bool FontFace::Load(const Entry& entry, int flags) {
    const FT_Face face = library->FindFaceWith(entry.letter);
    if (!face) return false;
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(entry.pixelSize));
    if (FT_Load_Char(face, entry.letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP | flags) != 0) return false;
    library->loaded = face->glyph;
    return true;
}

FontFace::Entry& FontFace::Measure(char32_t letter, int pixelSize) {
    pixelSize = std::clamp(pixelSize, 1, 400);
    const auto [found, isNew] = glyphs.try_emplace(std::uint64_t{letter} << 16 | static_cast<std::uint64_t>(pixelSize));
    Entry& entry = found->second;
    if (!isNew) return entry;
    entry.letter = letter;
    entry.pixelSize = pixelSize;
    entry.isMissing = !Load(entry, 0);
    if (entry.isMissing) {
        ComplainOnce(letter, "has no letter");
        return entry;
    }
    const FT_Glyph_Metrics& metrics = library->loaded->metrics;
    const auto pixel = [](FT_Pos value) { return static_cast<float>(value) / 64; };
    Glyph& glyph = entry.glyph;
    glyph.advance = pixel(metrics.horiAdvance);
    if (metrics.width == 0) return entry;
    glyph.min = {pixel(metrics.horiBearingX), pixel(metrics.horiBearingY - metrics.height)};
    glyph.max = {pixel(metrics.horiBearingX + metrics.width), pixel(metrics.horiBearingY)};
    glyph.drawnMin = glm::floor(glyph.min) - 1.0f;
    glyph.drawnMax = glm::ceil(glyph.max) + 1.0f;
    return entry;
}

void FontFace::ComplainOnce(char32_t letter, std::string_view problem) {
    if (letter > 0xFFFF || IsUnseen(letter) || complaints.contains(letter)) return;
    complaints += letter;
    Log::Warning("the font '{}' {} U+{:04X}", Path(), problem, static_cast<unsigned>(letter));
}

void FontFace::Request(std::u32string_view text, int pixelSize) {
    for (const char32_t letter : text) {
        Entry& entry = Measure(letter, pixelSize);
        entry.lastFrame = Time::FrameCount();
        if (entry.isDrawn || entry.Width() == 0) continue;
        if (!Draw(entry) && !(MakeRoom() && Draw(entry))) ComplainOnce(letter, "has no room for");
    }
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

bool FontFace::Draw(Entry& entry) {
    int x = 0, y = 0;
    if (!Place(entry.Width(), entry.Height(), x, y) || !Load(entry, FT_LOAD_RENDER)) return false;
    const auto pixels = texture->EditPixels();
    const FT_GlyphSlot slot = library->loaded;
    const FT_Bitmap& bitmap = slot->bitmap;
    const int left = x + slot->bitmap_left - static_cast<int>(entry.glyph.drawnMin.x);
    const int top = y + slot->bitmap_top - static_cast<int>(entry.glyph.drawnMin.y) - 1;
    for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) {
        for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
            const int toX = left + column, toY = top - row;
            if (toX < 0 || toY < 0 || toX >= size || toY >= size) continue;
            pixels[static_cast<std::size_t>(4 * (toY * size + toX) + 3)] = bitmap.buffer[row * bitmap.pitch + column];
        }
    }
    entry.isDrawn = true;
    entry.glyph.uvMin = vec2(x, y) / static_cast<float>(size);
    entry.glyph.uvMax = vec2(x + entry.Width(), y + entry.Height()) / static_cast<float>(size);
    return true;
}

void FontFace::Clear() {
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(4 * size * size), 255);
    for (std::size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 0;
    texture->SetPixels(size, size, std::move(pixels));
    shelfX = shelfY = 1;
    shelfHeight = 0;
}

// Starts the texture anew with the letters that were used lately, and makes it larger when they fill too much of it.
// False when that would change nothing.
bool FontFace::MakeRoom() {
    int used = 0;
    std::vector<Entry*> drawn, kept;
    for (auto& [key, entry] : glyphs) {
        if (!entry.isDrawn) continue;
        drawn.push_back(&entry);
        if (entry.lastFrame < Time::FrameCount() - 1) continue;
        kept.push_back(&entry);
        used += (entry.Width() + 1) * (entry.Height() + 1);
    }
    if (kept.size() == drawn.size() && size >= largestSize) return false;
    if (used > size * size / 3) size = std::min(size * 2, largestSize);
    for (Entry* entry : drawn) {
        entry->isDrawn = false;
        entry->glyph.uvMin = entry->glyph.uvMax = vec2(0);
    }
    // Equal heights side by side waste the least room.
    std::ranges::sort(kept, std::ranges::greater(), &Entry::Height);
    Clear();
    for (Entry* entry : kept) Draw(*entry);
    if (!drawn.empty()) textureRebuilt.Raise();
    return true;
}
