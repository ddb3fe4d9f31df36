#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Color.h"
#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/text/FontFace.h"
#include "ui/MeshData.h"
#include "ui/UIAtlas.h"

enum class TextAlignment : int { Left = 0, Center = 1, Right = 2 };
enum class TextVAlignment : int { Top = 0, Center = 1, Bottom = 2 };

// How a text is laid out.
struct PrintOptions {
    vec2 area{0};  // to align and to fit in
    Color colorTop = Color::white, colorBottom = Color::white;
    TextAlignment alignment = TextAlignment::Left;
    TextVAlignment vAlignment = TextVAlignment::Top;
    int typeWriterLookahead = 1;   // width of the fade, in characters
    float typeWriterProgress = 1;  // 1 or more shows everything
};

// Knows the measures of each character and lays out texts. Pictures of the default atlas can stand in a text: each has
// a token, and becomes a character of the private range.
class UIFont : public Asset {
public:
    struct EmbeddedSprite {
        static void Describe(auto& type) {
            type.Field("spriteName", &EmbeddedSprite::spriteName)
                .Field("encoding", &EmbeddedSprite::encoding)
                .Field("scaleModifier", &EmbeddedSprite::scaleModifier);
        }
        std::string spriteName, encoding;
        float scaleModifier = 0;
    };
    struct Glyph {
        float advance = 0, width = 0;
        vec2 min{0}, max{0};              // relative to the pen on the baseline
        vec2 marginMin{0}, marginMax{0};  // drawn around that, for smooth edges
        vec2 uvMin{0}, uvMax{0};
        bool isSprite = false;  // drawn from the atlas, in its own colours
    };

    static void Describe(Description<UIFont>& type);

    // The materials: first that of the text, then that of the embedded pictures.
    virtual std::shared_ptr<Material> GetMaterial(std::size_t index);
    virtual bool IsValid() const = 0;
    virtual float Ascent(float size) const = 0;

    // The printed size. Without mesh data it only measures.
    vec2 Print(std::u32string_view text, float size, const PrintOptions& options, MeshData* data = nullptr);
    std::u32string WordWrapText(std::u32string_view text, float width, float size) const;
    // Where a caret stands before each letter, and behind the last, once the text is wrapped: in the middle of the
    // line, from its upper left corner.
    std::vector<vec2> FindCaretPlaces(std::u32string_view text, float width, float size) const;
    struct Fitted {
        std::u32string text;
        float size = 0;
    };
    // The largest size, up to a limit, at which the text fits the area.
    Fitted FitText(std::u32string_view text, const PrintOptions& options, float maxSize, bool isWrapped);
    std::u32string ConvertSpriteEncoding(std::string text) const;

    std::vector<EmbeddedSprite> embeddedSprites;
    float lineSpacingModifier = 0;  // extra distance between lines, as a share of the size

protected:
    // False when the font has no such character.
    virtual bool FindGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const = 0;
    virtual void Prepare(std::u32string_view, float) {}

private:
    friend class TextPrinter;
    std::u32string Wrap(std::u32string_view text, float width, float size) const;
    bool FindAnyGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const;
};

// A font whose letters are drawn as they are needed.
class UIDynamicFont final : public UIFont {
public:
    static void Describe(Description<UIDynamicFont>& type);

    std::shared_ptr<Material> GetMaterial(std::size_t index) override;
    bool IsValid() const override { return face != nullptr; }
    float Ascent(float size) const override;

    std::shared_ptr<FontFace> face;
    float baselineAdjust = 0, sizeModifier = 0;
    std::vector<int> renderSizes;  // in pixels, ascending: the sizes in which letters are drawn

protected:
    bool FindGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const override;
    void Prepare(std::u32string_view text, float size) override;

private:
    int RenderSize(float size) const;
    std::shared_ptr<Material> material;
};

// A font whose letters are drawn in a sprite.
class UIBitmapFont final : public UIFont {
public:
    struct BMGlyph {
        static void Describe(Description<BMGlyph>& type);
        int index = 0;                              // the character
        int x = 0, y = 0, width = 0, height = 0;    // in the sprite, from its upper left corner
        int offsetX = 0, offsetY = 0, advance = 0;  // from the pen, and down from the top of the line
    };

    static void Describe(Description<UIBitmapFont>& type);

    std::shared_ptr<Material> GetMaterial(std::size_t index) override;
    bool IsValid() const override { return Actual().mAtlas != nullptr && !Actual().glyphs.empty(); }
    float Ascent(float size) const override;

    std::shared_ptr<UIAtlas> mAtlas;
    std::string spriteName;
    int charSize = 1, baseOffset = 0;  // the size in which it was drawn, and from the top of a line to its baseline
    std::vector<BMGlyph> glyphs;
    std::shared_ptr<UIBitmapFont> replacement;  // used in place of this font

protected:
    bool FindGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const override;

private:
    const UIBitmapFont& Actual() const;
};
