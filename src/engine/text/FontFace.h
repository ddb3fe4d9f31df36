#pragma once

#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"
#include "engine/assets/Asset.h"
#include "engine/render/Texture.h"

// A font file whose letters are drawn into one shared texture when they are first asked for. The texture stays the same object;
// when it is full, letters that nobody asked for lately make room, and everybody hears that the others have moved.
class FontFace : public Asset {
public:
    struct Glyph {
        float advance = 0;
        vec2 min{0}, max{0};     // relative to the pen on the baseline, y up, in pixels of the asked size
        vec2 uvMin{0}, uvMax{0};  // lower left and upper right
    };

    static void Describe(Description<FontFace>& type);
    explicit FontFace(std::string_view bytes, int textureSize = 512, int largestTextureSize = 2048);
    ~FontFace() override;

    // Draws the letters that are missing at this size.
    void Request(std::u32string_view text, int pixelSize);
    // Null when the font has no such letter. The measures are there without a request; the place in the texture is not.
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
        int x = 0, y = 0, width = 0, height = 0;  // in the texture, from its lower left corner
        bool isMissing = false, isDrawn = false;
        int lastFrame = 0;
    };
    using Key = std::pair<char32_t, int>;

    Entry& Measure(Key key);
    bool Draw(Key key, Entry& entry);
    bool Place(int width, int height, int& x, int& y);
    void Rebuild();

    std::string bytes;  // the font reads them as long as it lives
    std::unique_ptr<Library> library;
    std::shared_ptr<Texture> texture;
    std::vector<std::uint8_t> pixels;
    int size, largestSize;
    int shelfX = 1, shelfY = 1, shelfHeight = 0;
    std::map<Key, Entry> glyphs;
    float ascent = 0, lineHeight = 1;
};
