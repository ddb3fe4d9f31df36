#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"
#include "engine/assets/Asset.h"
#include "engine/render/Texture.h"

// A font file whose letters are drawn into one shared texture when they are first asked for. The texture stays the same
// object; when it is full, letters that nobody asked for lately make room, and everybody hears that the others have
// moved.
class FontFace : public Asset {
public:
    struct Glyph {
        float advance = 0;
        vec2 min{0}, max{0};            // relative to the pen on the baseline, y up, in pixels of the asked size
        vec2 drawnMin{0}, drawnMax{0};  // what to draw: a little more, for smooth edges
        vec2 uvMin{0}, uvMax{0};        // the place of that in the texture
    };

    static void Describe(Description<FontFace>& type);
    explicit FontFace(std::string_view bytes, int textureSize = 512, int largestTextureSize = 2048);
    ~FontFace() override;

    // Draws the letters that are missing at this size. What was asked for in this frame stays.
    void Request(std::u32string_view text, int pixelSize);
    // Null when no font has such a letter. The measures are there without a request; the place in the texture is not.
    const Glyph* Find(char32_t letter, int pixelSize);

    // Of a size of 1.
    float Ascent() const { return ascent; }
    float LineHeight() const { return lineHeight; }
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }

    // Letters of some font lie elsewhere in its texture from now on.
    static inline Event<> textureRebuilt;

private:
    struct Library;
    struct Entry {
        Glyph glyph;
        char32_t letter = 0;
        int pixelSize = 0;
        bool isMissing = false, isDrawn = false;
        int lastFrame = 0;

        int Width() const { return static_cast<int>(glyph.drawnMax.x - glyph.drawnMin.x); }
        int Height() const { return static_cast<int>(glyph.drawnMax.y - glyph.drawnMin.y); }
    };

    Entry& Measure(char32_t letter, int pixelSize);
    bool Load(const Entry& entry, int flags);
    bool Draw(Entry& entry);
    bool Place(int width, int height, int& x, int& y);
    bool MakeRoom();
    void Clear();
    void ComplainOnce(char32_t letter, std::string_view problem);

    std::string bytes;  // the font reads them as long as it lives
    std::unique_ptr<Library> library;
    std::shared_ptr<Texture> texture;
    int size, largestSize;
    int shelfX = 1, shelfY = 1, shelfHeight = 0;
    std::unordered_map<std::uint64_t, Entry> glyphs;
    std::u32string complaints;
    float ascent = 0, lineHeight = 1;
};
