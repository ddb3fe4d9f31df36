#pragma once

#include <string>

#include "ui/UIFont.h"
#include "ui/UIWidget.h"

enum class TextEffect : int { None = 0, Shadow = 1, Outline = 2, ShadowAndOutline = 3 };

// The look of texts, shared by many labels.
class UIFontStyle : public Asset {
public:
    enum class Sizing : int { None = 0, LocalSpace = 1, WorldSpace = 2 };

    static void Describe(Description<UIFontStyle>& type);

    bool gradient = false;
    Color startColor = Color::white, endColor{1, 0.92f, 0.016f, 1};
    TextEffect effect = TextEffect::None;
    bool applyEffectsToEmbeddedSprites = true;
    Color shadowColor = Color::black, strokeColor{1, 0, 0, 1};
    vec2 shadowSize{1, 1}, strokeSize{1, 1};
    Sizing sizing = Sizing::None;
    float fontSize = 0;
    float typingSpeed = 30;  // characters a second
};

// Every text on the screens: fitted into its rectangle, or at a fixed size with a rectangle that grows.
class UILabel : public UIWidget {
public:
    static void Describe(Description<UILabel>& type);

    const std::string& Text() const { return mText; }
    void SetText(std::string text);
    void SetFont(std::shared_ptr<UIFont> font);
    const std::shared_ptr<UIFontStyle>& FontStyle() const { return mFontStyle; }  // null without one
    void SetFontStyle(std::shared_ptr<UIFontStyle> style);
    void SetTypingProgress(float progress);
    float TypingProgress() const { return mTypingFillAmount; }
    vec2 MeasurePrint(const std::string& text, float size) const;
    // See UIFont. For labels that don't make their text smaller.
    std::vector<vec2> FindCaretPlaces(std::u32string_view text) const;

    // For `Set`.
    float mTextHeight = 0;  // the size; where the text is fitted, the largest one
    bool mMultiline = false, mFitText = true;
    bool mEncoding = true;  // whether tokens in the text become embedded pictures
    TextEffect mEffectStyle = TextEffect::None;
    bool mApplyEffectsToEmbeddedSprites = true;
    Color mEffectColor = Color::black, mStrokeColor = Color::black;
    vec2 effectSize{1, 1}, strokeSize{1, 1};  // in hundredths of the size
    bool mGradient = false;
    Color mGradientColorEnd{0.5f, 0.5f, 0.5f, 1};
    bool mAutoSize = false;  // whether the element is resized to fit the text
    vec2 mMaxSize{0};        // 0: without a limit
    bool mDontLocalize = false;
    int mTypingLookahead = -1;
    bool mTypingOnStart = false;

    void MarkAsChanged() override;
    std::shared_ptr<Material> GetMaterial(std::size_t index = 0) override {
        return mFont ? mFont->GetMaterial(index) : nullptr;
    }

protected:
    void Initialize() override;
    void Enabled() override;
    void Disabled() override { fontRebuilt.End(); }
    void Update() override;
    void OnFill(MeshData& data) override;
    bool UpdateGeometryColorsOnly(Mesh& mesh) override;

private:
    std::u32string ShownText() const;
    PrintOptions MakeOptions() const;
    void FillAtFixedSize(MeshData& data, PrintOptions& options);
    void ApplyStyle();
    void ApplyEffects(MeshData& data, float pixel);
    void UpdateElementSize(vec2 printed);
    Color BottomColor() const { return mGradient ? mGradientColorEnd.WithAlpha(mGradientColorEnd.a * color.a) : color; }

    std::shared_ptr<UIFont> mFont;
    std::shared_ptr<UIFontStyle> mFontStyle;
    std::string mText;
    float mTypingFillAmount = 1;
    int shadowCopies = 0, outlineCopies = 0;  // how many copies the present mesh contains
    vec2 window{0};                           // the size of the window for which the letters were drawn
    Subscription fontRebuilt;
};
