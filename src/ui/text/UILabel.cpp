#include "ui/UILabel.h"

#include <algorithm>
#include <limits>

#include "base/Text.h"
#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "ui/UIProjectSettings.h"
#include "ui/UIViewManager.h"

namespace {

vec2 WindowNow() { return {Screen::Width(), Screen::Height()}; }

}  // namespace

void UIFontStyle::Describe(Description<UIFontStyle>& type) {
    type.Extends<Asset>()
        .Field("gradient", &UIFontStyle::gradient)
        .Field("startColor", &UIFontStyle::startColor)
        .Field("endColor", &UIFontStyle::endColor)
        .Field("effect", &UIFontStyle::effect)
        .Field("applyEffectsToEmbeddedSprites", &UIFontStyle::applyEffectsToEmbeddedSprites)
        .Field("shadowColor", &UIFontStyle::shadowColor)
        .Field("strokeColor", &UIFontStyle::strokeColor)
        .Field("shadowSize", &UIFontStyle::shadowSize)
        .Field("strokeSize", &UIFontStyle::strokeSize)
        .Field("sizing", &UIFontStyle::sizing)
        .Field("fontSize", &UIFontStyle::fontSize)
        .Field("typingSpeed", &UIFontStyle::typingSpeed);
}

void UILabel::Describe(Description<UILabel>& type) {
    type.Extends<UIWidget>()
        .Field("mFont", &UILabel::mFont)
        .Field("mFontStyle", &UILabel::mFontStyle)
        .Field("mText", &UILabel::mText)
        .Field("mTextHeight", &UILabel::mTextHeight)
        .Field("mEncoding", &UILabel::mEncoding)
        .Field("mMultiline", &UILabel::mMultiline)
        .Field("mFitText", &UILabel::mFitText)
        .Field("mEffectStyle", &UILabel::mEffectStyle)
        .Field("mApplyEffectsToEmbeddedSprites", &UILabel::mApplyEffectsToEmbeddedSprites)
        .Field("mEffectColor", &UILabel::mEffectColor)
        .Field("mStrokeColor", &UILabel::mStrokeColor)
        .Field("effectSize", &UILabel::effectSize)
        .Field("strokeSize", &UILabel::strokeSize)
        .Field("mGradient", &UILabel::mGradient)
        .Field("mGradientColorEnd", &UILabel::mGradientColorEnd)
        .Field("mAutoSize", &UILabel::mAutoSize)
        .Field("mMaxSize", &UILabel::mMaxSize)
        .Field("mDontLocalize", &UILabel::mDontLocalize)
        .Field("mTypingLookahead", &UILabel::mTypingLookahead)
        .Field("mTypingOnStart", &UILabel::mTypingOnStart)
        .Field("mTypingFillAmount", &UILabel::mTypingFillAmount);
}

// ---- What changes it

void UILabel::SetText(std::string text) {
    if (text == mText) return;
    mText = std::move(text);
    MarkAsChanged();
}

void UILabel::SetFont(std::shared_ptr<UIFont> font) {
    if (font == mFont) return;
    mFont = std::move(font);
    MarkMaterialsDirty();
    MarkAsChanged();
}

void UILabel::SetFontStyle(std::shared_ptr<UIFontStyle> style) {
    if (style == mFontStyle) return;
    mFontStyle = std::move(style);
    ApplyStyle();
    MarkAsChanged();
}

void UILabel::SetTypingProgress(float progress) {
    mTypingFillAmount = progress;
    MarkAsChanged();
}

void UILabel::Initialize() {
    if (!mFont) {
        const auto settings = UIProjectSettings::Get();
        mFont = settings ? settings->defaultFont : nullptr;
    }
    if (!mDontLocalize) mText = UIViewManager::Localize(mText);
    ApplyStyle();
}

void UILabel::Enabled() {
    if (mTypingLookahead >= 0 && mTypingOnStart) mTypingFillAmount = 0;
    fontRebuilt = FontFace::textureRebuilt.Subscribe([this] { MarkAsChangedInLateUpdate(*this); });
    MarkAsChanged();
    UpdateGeometry();
}

void UILabel::Update() {
    if (window != WindowNow()) MarkAsChanged();  // the letters were drawn for the window's former size
    if (mTypingFillAmount >= 1) return;
    const auto letters = std::ranges::count_if(mText, [](char byte) { return (byte & 0xC0) != 0x80; });
    const float speed = mFontStyle ? mFontStyle->typingSpeed : 30;
    SetTypingProgress(letters == 0 ? 1 : mTypingFillAmount + Time::Delta() * speed / static_cast<float>(letters));
}

void UILabel::MarkAsChanged() {
    UIWidget::MarkAsChanged();  // first, so that the new size of the element doesn't lead back here
    if (mAutoSize && mFont)
        UpdateElementSize(mFont->Print(ShownText(), mTextHeight > 0 ? mTextHeight : 1000, MakeOptions()));
}

void UILabel::ApplyStyle() {
    if (!mFontStyle) return;
    const UIFontStyle& style = *mFontStyle;
    mEffectStyle = style.effect;
    mApplyEffectsToEmbeddedSprites = style.applyEffectsToEmbeddedSprites;
    mEffectColor = style.shadowColor, effectSize = style.shadowSize;
    mStrokeColor = style.strokeColor, strokeSize = style.strokeSize;
    mGradient = style.gradient;
    color = style.startColor;
    if (mGradient) mGradientColorEnd = style.endColor;
    if (style.fontSize <= 0 || style.sizing == UIFontStyle::Sizing::None) return;
    vec3 scale(style.fontSize);
    const SceneObject* parent = Owner().Parent();
    if (style.sizing == UIFontStyle::Sizing::WorldSpace && parent)
        scale = vec3(vec2(style.fontSize) / vec2(parent->Scale()), style.fontSize);
    Owner().SetLocalScale(scale);
}

// ---- Its mesh

std::u32string UILabel::ShownText() const {
    return mEncoding ? mFont->ConvertSpriteEncoding(mText) : Text::ToShownCharacters(mText);
}

vec2 UILabel::MeasurePrint(const std::string& text, float size) const {
    return mFont ? mFont->Print(Text::ToShownCharacters(text), size, MakeOptions()) : vec2(0);
}

std::vector<vec2> UILabel::FindCaretPlaces(std::u32string_view text) const {
    const float width = mMultiline ? Size().x : std::numeric_limits<float>::infinity();
    return mFont ? mFont->FindCaretPlaces(text, width, mTextHeight) : std::vector<vec2>();
}

PrintOptions UILabel::MakeOptions() const {
    PrintOptions options;
    const UIElement* element = Element();
    options.area = element ? element->Size() : vec2(1000);
    options.colorTop = color;
    options.colorBottom = BottomColor();
    options.alignment = static_cast<TextAlignment>(static_cast<int>(pivot) % 3);
    options.vAlignment = static_cast<TextVAlignment>(static_cast<int>(pivot) / 3);
    options.typeWriterLookahead = mTypingLookahead;
    options.typeWriterProgress = mTypingFillAmount;
    return options;
}

void UILabel::OnFill(MeshData& data) {
    shadowCopies = outlineCopies = 0;
    window = WindowNow();
    if (!mFont || !mFont->IsValid()) return;
    PrintOptions options = MakeOptions();
    if (mMultiline && !mFitText) return FillAtFixedSize(data, options);
    const auto fitted = mFont->FitText(ShownText(), options, mTextHeight, mMultiline);
    const vec2 printed = mFont->Print(fitted.text, fitted.size, options, &data);
    if (mAutoSize) UpdateElementSize(printed);
    ApplyEffects(data, fitted.size / 100);
}

// The label grows and shrinks at its lower edge.
void UILabel::FillAtFixedSize(MeshData& data, PrintOptions& options) {
    const vec2 before = Size();
    const auto text = mFont->WordWrapText(Text::ToShownCharacters(mText), before.x, mTextHeight);
    options.area.y = mFont->Print(text, mTextHeight, options).y;
    mFont->Print(text, mTextHeight, options, &data);
    ApplyEffects(data, mTextHeight / 100);
    if (UIElement* element = Element(); element && options.area.y != before.y) {
        element->SetSize({before.x, options.area.y});
        Owner().SetLocalPosition(Owner().LocalPosition() - vec3(0, (options.area.y - before.y) / 2, 0));
    }
}

void UILabel::UpdateElementSize(vec2 printed) {
    if (mMaxSize.x != 0) printed.x = std::clamp(printed.x, 0.0f, mMaxSize.x);
    if (mMaxSize.y != 0) printed.y = std::clamp(printed.y, 0.0f, mMaxSize.y);
    if (UIElement* element = Element()) element->SetSize(printed);
}

void UILabel::ApplyEffects(MeshData& data, float pixel) {
    const vec3 scale = Owner().LocalScale();
    if (scale.x == 0 || scale.y == 0 || data.IsEmpty()) return;
    const int effects = static_cast<int>(mEffectStyle);
    shadowCopies = effects & 1 ? 1 : 0;
    outlineCopies = effects & 2 ? MeshData::outlineCopies : 0;
    data.AddEffects({.hasShadow = shadowCopies > 0,
                     .hasOutline = outlineCopies > 0,
                     .shadow = vec2(effectSize.x, -effectSize.y) * pixel,
                     .outline = strokeSize * pixel,
                     .shadowColor = mEffectColor,
                     .outlineColor = mStrokeColor,
                     .isForAllSubmeshes = mApplyEffectsToEmbeddedSprites});
}

bool UILabel::UpdateGeometryColorsOnly(Mesh& mesh) {
    if (mesh.submeshes.size() > 1) return false;  // embedded pictures keep their own colours
    const std::size_t count = mesh.vertices.size() / static_cast<std::size_t>(shadowCopies + outlineCopies + 1);
    const auto add = [&](int copies, Color own, float alpha) {
        mesh.colors.insert(mesh.colors.end(), count * static_cast<std::size_t>(copies), own.WithAlpha(own.a * alpha));
    };
    mesh.colors.clear();
    add(shadowCopies, mEffectColor, MeshData::ShadowAlpha(color.a));
    add(outlineCopies, mStrokeColor, MeshData::OutlineAlpha(color.a));
    const Color end = BottomColor();
    for (std::size_t i = 0; i < count; ++i) mesh.colors.push_back(i % 4 == 1 || i % 4 == 2 ? end : color);
    return true;
}
