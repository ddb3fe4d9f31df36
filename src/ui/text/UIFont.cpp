#include "ui/UIFont.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/app/Screen.h"
#include "ui/UIProjectSettings.h"

namespace {

constexpr char32_t firstSymbol = 0xE000, lastSymbol = 0xF8FF;
constexpr int measureSize = 20;
constexpr vec2 designSize(640, 960);

}  // namespace

void UIFont::Describe(Description<UIFont>& type) {
    type.Extends<Asset>()
        .Field("embeddedSprites", &UIFont::embeddedSprites)
        .Field("lineSpacingModifier", &UIFont::lineSpacingModifier);
}

std::shared_ptr<Material> UIFont::GetMaterial(std::size_t index) {
    const auto settings = index == 1 && !embeddedSprites.empty() ? UIProjectSettings::Get() : nullptr;
    return settings && settings->defaultAtlas ? settings->defaultAtlas->Actual().materials.at(0) : nullptr;
}

std::u32string UIFont::ConvertSpriteEncoding(std::string text) const {
    for (std::size_t i = 0; i < embeddedSprites.size(); ++i) {
        const char32_t symbol = firstSymbol + static_cast<char32_t>(i);
        text = Text::Replace(text, embeddedSprites[i].encoding, Text::ToUtf8({&symbol, 1}));
    }
    return Text::ToShownCharacters(text);
}

bool UIFont::FindAnyGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const {
    glyph = {};
    if (letter < firstSymbol || letter >= lastSymbol) return FindGlyph(letter, size, onlyMeasures, glyph);
    if (letter - firstSymbol >= embeddedSprites.size()) return FindGlyph('?', size, onlyMeasures, glyph);

    const EmbeddedSprite& embedded = embeddedSprites[letter - firstSymbol];
    const auto settings = UIProjectSettings::Get();
    const auto atlas = settings ? settings->defaultAtlas : nullptr;
    const UIAtlas::Sprite* sprite = atlas ? atlas->GetSpriteOrStandIn(embedded.spriteName) : nullptr;
    const vec2 pixels = sprite ? atlas->SizeInPixels(sprite->outer) : vec2(1);
    const float height = Ascent(size * (1 + embedded.scaleModifier));
    glyph.width = glyph.advance = pixels.y > 0 ? height * pixels.x / pixels.y : height;
    // A sprite that is taller than the letters stands out equally above and below them.
    const float excess = height - Ascent(size);
    glyph.min = {0, -excess / 2}, glyph.max = {glyph.width, height - excess / 2};
    glyph.isSprite = true;
    if (sprite) {
        const Rect uv = atlas->ToTexCoords(sprite->outer);
        glyph.uvMin = {uv.x, uv.y}, glyph.uvMax = {uv.Right(), uv.Top()};
    }
    return true;
}

// ---- Letters that are drawn when they are needed

void UIDynamicFont::Describe(Description<UIDynamicFont>& type) {
    type.Extends<UIFont>()
        .Field("engineFont", &UIDynamicFont::face)
        .Field("baselineAdjust", &UIDynamicFont::baselineAdjust)
        .Field("sizeModifier", &UIDynamicFont::sizeModifier)
        .Field("renderSizes", &UIDynamicFont::renderSizes);
}

std::shared_ptr<Material> UIDynamicFont::GetMaterial(std::size_t index) {
    if (index > 0 || !face) return UIFont::GetMaterial(index);
    if (!material) material = std::make_shared<Material>("Unlit/Font", face->GetTexture());
    return material;
}

float UIDynamicFont::Ascent(float size) const {
    return face ? (face->Ascent() / face->LineHeight() - baselineAdjust) * size : 0;
}

// Letters are rendered at the size that they have on the screen, or at the next larger step.
int UIDynamicFont::RenderSize(float size) const {
    size *= std::clamp(std::min(static_cast<float>(Screen::Width()) / designSize.x,
                                static_cast<float>(Screen::Height()) / designSize.y),
                       1.0f, 4.0f);
    for (const int candidate : renderSizes) {
        if (size <= static_cast<float>(candidate)) return candidate;
    }
    return renderSizes.empty() ? measureSize : renderSizes.back();
}

void UIDynamicFont::Prepare(std::u32string_view text, float size) {
    if (face) face->Request(text, RenderSize(size));
}

bool UIDynamicFont::FindGlyph(char32_t letter, float size, bool onlyMeasures, Glyph& glyph) const {
    if (!face) return false;
    const int pixelSize = onlyMeasures ? measureSize : RenderSize(size);
    const FontFace::Glyph* found = face->Find(letter, pixelSize);
    if (!found) return false;
    const float scale = size / static_cast<float>(pixelSize) * (1 + sizeModifier);
    glyph.advance = found->advance * scale;
    glyph.min = found->min * scale, glyph.max = found->max * scale;
    glyph.marginMin = glyph.min - found->drawnMin * scale, glyph.marginMax = found->drawnMax * scale - glyph.max;
    glyph.width = glyph.max.x - glyph.min.x;
    glyph.uvMin = found->uvMin, glyph.uvMax = found->uvMax;
    return true;
}

// ---- Letters of a sprite

void UIBitmapFont::BMGlyph::Describe(Description<BMGlyph>& type) {
    type.Field("index", &BMGlyph::index)
        .Field("x", &BMGlyph::x)
        .Field("y", &BMGlyph::y)
        .Field("width", &BMGlyph::width)
        .Field("height", &BMGlyph::height)
        .Field("offsetX", &BMGlyph::offsetX)
        .Field("offsetY", &BMGlyph::offsetY)
        .Field("advance", &BMGlyph::advance);
}

void UIBitmapFont::Describe(Description<UIBitmapFont>& type) {
    type.Extends<UIFont>()
        .Field("mAtlas", &UIBitmapFont::mAtlas)
        .Field("spriteName", &UIBitmapFont::spriteName)
        .Field("charSize", &UIBitmapFont::charSize)
        .Field("baseOffset", &UIBitmapFont::baseOffset)
        .Field("glyph", &UIBitmapFont::glyphs)
        .Field("mReplacement", &UIBitmapFont::replacement);
}

const UIBitmapFont& UIBitmapFont::Actual() const {
    const UIBitmapFont* font = this;
    for (int steps = 0; font->replacement && steps < 16; ++steps) font = font->replacement.get();
    return *font;
}

std::shared_ptr<Material> UIBitmapFont::GetMaterial(std::size_t index) {
    const auto& atlas = Actual().mAtlas;
    if (index > 0 || !atlas) return UIFont::GetMaterial(index);
    return atlas->Actual().materials.empty() ? nullptr : atlas->Actual().materials[0];
}

float UIBitmapFont::Ascent(float size) const {
    return static_cast<float>(Actual().baseOffset) * size / static_cast<float>(std::max(Actual().charSize, 1));
}

bool UIBitmapFont::FindGlyph(char32_t letter, float size, bool, Glyph& glyph) const {
    const UIBitmapFont& font = Actual();
    const auto found = std::ranges::find(font.glyphs, static_cast<int>(letter), &BMGlyph::index);
    const UIAtlas::Sprite* sheet = font.mAtlas ? font.mAtlas->GetSprite(font.spriteName) : nullptr;
    if (found == font.glyphs.end() || !sheet) return false;
    const float scale = size / static_cast<float>(std::max(font.charSize, 1));
    const vec2 own(found->width, found->height);
    glyph.advance = static_cast<float>(found->advance) * scale;
    glyph.width = own.x * scale;
    glyph.min = vec2(found->offsetX, font.baseOffset - found->offsetY - found->height) * scale;
    glyph.max = glyph.min + own * scale;

    const Rect uv = font.mAtlas->ToTexCoords(sheet->outer);
    const vec2 unit = uv.Size() / font.mAtlas->SizeInPixels(sheet->outer);
    glyph.uvMin = vec2(uv.x, uv.Top()) + vec2(found->x, -found->y - found->height) * unit;
    glyph.uvMax = glyph.uvMin + own * unit;
    return true;
}
