#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <sstream>

#include "base/Text.h"
#include "engine/scene/Scene.h"
#include "ui/text/UIMultiLabel.h"
#include "ui/unused/UITextEncoding.h"

namespace {

// Every letter is half as wide as the size, and stands on the baseline.
class StubFont : public UIFont {
public:
    bool IsValid() const override { return true; }
    float Ascent(float size) const override { return 0.8f * size; }
    std::shared_ptr<Material> GetMaterial(std::size_t) override { return nullptr; }

protected:
    bool FindGlyph(char32_t letter, float size, bool, Glyph& glyph) const override {
        glyph.advance = 0.5f * size;
        if (letter == ' ') return true;
        glyph.width = 0.5f * size;
        glyph.max = {0.5f * size, 0.7f * size};
        return true;
    }
};

std::string Wrap(const char* text, float width) {
    StubFont font;
    return Text::Replace(Text::ToUtf8(font.WordWrapText(Text::ToShownCharacters(text), width, 2)), "\n", "|");
}

Rect Around(const MeshData& data, std::size_t quad) {
    const vec3 high = data.verts[4 * quad], low = data.verts[4 * quad + 2];
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

struct LabelTest : testing::Test {
    UILabel& MakeLabel(const std::string& text, vec2 size) {
        SceneObject& object = SceneObject::Create("label");
        object.SetActive(false);
        object.Add<UIElement>().SetSize(size);
        auto& label = object.Add<UILabel>();
        label.mDontLocalize = true;
        label.SetFont(std::make_shared<StubFont>());
        label.SetText(text);
        return label;
    }
    Scene scene;
};

}  // namespace

TEST(TextPrinter, AlignsLinesAndTheWholeText) {
    StubFont font;
    font.lineSpacingModifier = 0.1f;
    PrintOptions options;
    options.area = {100, 60};
    options.alignment = TextAlignment::Center;
    options.vAlignment = TextVAlignment::Center;
    MeshData data;
    EXPECT_EQ(font.Print(U"AB\nC", 20, options, &data), vec2(20, 42));
    ASSERT_EQ(data.verts.size(), 12u);
    const Rect a = Around(data, 0), c = Around(data, 2);
    EXPECT_FLOAT_EQ(a.x - 50, -10);
    EXPECT_FLOAT_EQ(a.y + 30, 5);
    EXPECT_FLOAT_EQ(c.x - 50, -5);
    EXPECT_FLOAT_EQ(c.y + 30, -17);
}

TEST(TextPrinter, WrapsAtSpacesAndDashes) {
    EXPECT_EQ(Wrap("abc def", 6), "abc|def");
    EXPECT_EQ(Wrap("abcd-efghi", 7), "abcd-|efghi");
    EXPECT_EQ(Wrap("a bbb-cccc", 6), "a bbb-|cccc");
    EXPECT_EQ(Wrap("abcdefgh", 3), "abc|def|gh");
    EXPECT_EQ(Wrap("ab\r\ncd-e\nfghij", 4), "ab|cd-e|fghi|j");
    EXPECT_EQ(Wrap("a\rb\u2028c\u0085d\te", 4), "a|b|c|d e");
}

TEST(TextPrinter, NoWrappedLineIsWiderThanItsAreaAndADash) {
    std::mt19937 random(1);
    for (int i = 0; i < 3000; ++i) {
        std::string text;
        while (text.size() < 24) text += "abcd -"[random() % 6];
        const std::size_t width = 2 + random() % 9;
        const std::string wrapped = Wrap(text.c_str(), static_cast<float>(width));
        SCOPED_TRACE(fmt::format("'{}' at {}: '{}'", text, width, wrapped));
        std::string kept = text;
        std::erase(kept, ' ');
        std::string letters = wrapped;
        std::erase_if(letters, [](char letter) { return letter == ' ' || letter == '|'; });
        ASSERT_EQ(letters, kept);
        for (std::string_view line : Text::Split(wrapped, '|')) {
            line = line.substr(0, line.find_last_not_of(' ') + 1);
            ASSERT_LE(line.size(), width + line.ends_with('-'));
        }
    }
}

TEST(TextPrinter, FitsTheTextIntoItsArea) {
    StubFont font;
    PrintOptions options;
    options.area = {100, 40};
    EXPECT_FLOAT_EQ(font.FitText(U"ABCDEFGHIJ", options, 0, false).size, 20);
    const auto wrapped = font.FitText(U"one two three", options, 0, true);
    EXPECT_EQ(Text::ToUtf8(wrapped.text), "one two\nthree");
    EXPECT_FLOAT_EQ(wrapped.size, 20.46875f);
    EXPECT_FLOAT_EQ(font.FitText(U"one two three", options, 18, true).size, 18);
    options.area = {0, 40};
    EXPECT_TRUE(font.FitText(U"one", options, 0, false).text.empty());
}

TEST(TextPrinter, RevealsLetterByLetter) {
    StubFont font;
    PrintOptions options;
    options.typeWriterProgress = 0.5f;
    MeshData data;
    font.Print(U"ABCD", 20, options, &data);
    ASSERT_EQ(data.verts.size(), 12u);  // the last letter isn't there yet
    EXPECT_FLOAT_EQ(data.colors[0].a, 1);
    EXPECT_FLOAT_EQ(data.colors[4].a, 0.75f);
    EXPECT_FLOAT_EQ(data.colors[8].a, 0.25f);
    EXPECT_FLOAT_EQ(Around(data, 1).width, 10 * 1.25f);
}

TEST_F(LabelTest, LaysShadowAndOutlineBelowTheText) {
    UILabel& label = MakeLabel("ABCD", {200, 20});
    label.mEffectStyle = TextEffect::ShadowAndOutline;
    label.mEffectColor = Color::black.WithAlpha(0.5f);
    label.Owner().SetActive(true);
    const Mesh& mesh = label.GetMesh();
    constexpr std::size_t layers = 1 + MeshData::outlineCopies + 1;
    ASSERT_EQ(mesh.vertices.size(), 16 * layers);
    EXPECT_EQ(mesh.submeshes[0].size(), 24 * layers);
    EXPECT_FLOAT_EQ(mesh.colors[0].a, 0.25f);
    EXPECT_EQ(mesh.colors.back(), Color::white);

    int fills = 0;
    const auto subscription = label.onPostFill.Subscribe([&](MeshData&) { ++fills; });
    label.SetColor({1, 0, 0, 1});
    scene.Frame();
    EXPECT_EQ(fills, 0);
    EXPECT_FLOAT_EQ(mesh.colors[0].a, 0.5f);
    EXPECT_EQ(mesh.colors.back(), (Color{1, 0, 0, 1}));

    // What lies below a fading text hardly shows through it. This returns how much of it is seen for each part of the
    // letter.
    const auto seen = [&] {
        float below = 0;
        for (std::size_t copy = 0; copy < 9; ++copy) below += (1 - below) * mesh.colors[copy * 16].a;
        const float letter = mesh.colors.back().a;
        return (1 - letter) * below / letter;
    };
    for (const float alpha : {0.9f, 0.7f, 0.5f, 0.2f}) {
        label.SetAlpha(alpha);
        scene.Frame();
        EXPECT_EQ(fills, 0);
        const float whenPainted = seen();
        EXPECT_LT(whenPainted, 0.5f) << alpha;
        label.MarkAsChanged();
        scene.Frame();
        EXPECT_EQ(std::exchange(fills, 0), 1);
        EXPECT_LE(seen(), whenPainted) << alpha;
    }
}

TEST_F(LabelTest, GrowsWithItsText) {
    UILabel& fixed = MakeLabel("aaa bbb", {40, 20});
    fixed.mMultiline = true, fixed.mFitText = false, fixed.mTextHeight = 20;
    fixed.Owner().SetActive(true);
    EXPECT_EQ(fixed.Size(), vec2(40, 40));
    EXPECT_FLOAT_EQ(fixed.Owner().LocalPosition().y, -10);

    UILabel& automatic = MakeLabel("abcdefg", {1, 1});
    automatic.mAutoSize = true, automatic.mTextHeight = 20, automatic.mMaxSize = {50, 0};
    automatic.Owner().SetActive(true);
    EXPECT_EQ(automatic.Size().x, 50);
    automatic.SetText("ab");
    EXPECT_EQ(automatic.Size(), vec2(20, 20));

    auto font = std::make_shared<StubFont>();
    font->embeddedSprites = {{.spriteName = "coin", .encoding = ":coin:"}};
    automatic.SetFont(font);
    automatic.SetText("a:coin:");  // the label is as wide as the picture, not as the picture's name
    const vec2 size = automatic.Size();
    scene.Frame();
    EXPECT_EQ(automatic.Size(), size);
    EXPECT_EQ(size, vec2(26, 20));
}

TEST_F(LabelTest, PicturesInTextsHaveAMaterialOfTheirOwn) {
    auto font = std::make_shared<StubFont>();
    font->embeddedSprites = {{.spriteName = "coin", .encoding = ":c:"}, {.spriteName = "heart", .encoding = ":c:x"}};
    UILabel& label = MakeLabel(":c:", {200, 20});
    label.SetFont(font);
    label.SetColor({1, 0, 0, 1});
    label.mEffectStyle = TextEffect::Outline;
    label.mApplyEffectsToEmbeddedSprites = false;
    label.Owner().SetActive(true);
    const Mesh& mesh = label.GetMesh();
    ASSERT_EQ(mesh.submeshes.size(), 2u);
    EXPECT_TRUE(mesh.submeshes[0].empty());
    constexpr std::uint32_t first = 4 * MeshData::outlineCopies;
    EXPECT_EQ(mesh.submeshes[1],
              (std::vector<std::uint32_t>{first, first + 1, first + 2, first + 2, first + 3, first}));
    EXPECT_EQ(mesh.colors.back(), Color::white);

    // Where several tokens match, the one listed first wins. A symbol without a sprite is printed as a question mark.
    EXPECT_EQ(font->ConvertSpriteEncoding("a:c:x"), U"a\uE000x");
    EXPECT_EQ(font->Print(U"\uE005", 20, {}), vec2(10, 20));
}

TEST_F(LabelTest, FollowsItsLettersWhenTheFontMovesThem) {
    std::stringstream bytes;
    bytes << std::ifstream("assets/Resources/Fonts/Baloo2.woff", std::ios::binary).rdbuf();
    auto font = std::make_shared<UIDynamicFont>();
    font->face = std::make_shared<FontFace>(bytes.str(), 64, 256);
    font->renderSizes = {24, 48};
    const auto make = [&](const char* text) -> UILabel& {
        UILabel& label = MakeLabel(text, {1000, 24});
        label.SetFont(font);
        label.Owner().SetActive(true);
        return label;
    };
    UILabel& old = make("Ag");
    for (int i = 0; i < 5; ++i) scene.Frame();
    const auto before = old.GetMesh().uvs;
    make("BCDEFHIJKLMNOPQRSTUVWXYZ");
    scene.Frame();
    const FontFace::Glyph* glyph = font->face->Find('g', 24);
    EXPECT_NE(old.GetMesh().uvs, before);
    EXPECT_EQ(old.GetMesh().uvs[6], glyph->uvMin);
    EXPECT_GT(glyph->uvMax.x, 0);
}

TEST_F(LabelTest, DrawsWhatItCanOfEmptyFlatAndEnormousTexts) {
    for (const auto& [text, size] :
         {std::pair("", vec2(100, 20)), {"text", vec2(0)}, {"text", vec2(0, 20)}, {"text", vec2(100, 0)}}) {
        UILabel& label = MakeLabel(text, size);
        label.Owner().SetActive(true);
        EXPECT_TRUE(label.GetMesh().vertices.empty());
    }
    UILabel& enormous = MakeLabel(std::string(20000, 'x'), {100, 20});
    enormous.mEffectStyle = TextEffect::ShadowAndOutline;
    enormous.Owner().SetActive(true);
    EXPECT_EQ(enormous.GetMesh().vertices.size(), 80000u * (1 + MeshData::outlineCopies + 1));
    EXPECT_EQ(enormous.GetMesh().submeshes[0].back(), enormous.GetMesh().vertices.size() - 4);
}

TEST_F(LabelTest, PartsOfATextLookDifferentAndShrinkTogether) {
    SceneObject& object = SceneObject::Create("parts");
    object.SetActive(false);
    object.Add<UIElement>().SetSize({200, 100});
    auto& label = object.Add<UIMultiLabel>();
    label.SetTagStyles({{"b", std::make_shared<UIFontStyle>()}});
    object.SetActive(true);
    const auto labels = [&] {
        scene.Frame();
        return object.GetAllInTree<UILabel>();
    };
    label.SetDefaultFont(std::make_shared<StubFont>());
    label.SetText("ab <b>cd</b>\nef");
    auto parts = labels();
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_FALSE(label.DoesTextHaveErrors());
    // The first part includes the space at its end.
    EXPECT_EQ(parts[0]->Element()->GetRectInLocalPos(), (Rect{-25, 0, 30, 20}));
    EXPECT_EQ(parts[1]->Element()->GetRectInLocalPos(), (Rect{5, 0, 20, 20}));
    EXPECT_EQ(parts[2]->Element()->GetRectInLocalPos(), (Rect{-10, -20, 20, 20}));
    object.Get<UIElement>()->SetSize({25, 100});
    EXPECT_EQ(labels()[1]->Size(), vec2(10, 10));
    for (const char* wrong : {"a</b>", "<b>a", "<b><i>a</b>"}) {
        label.SetText(wrong);
        EXPECT_TRUE(label.DoesTextHaveErrors()) << wrong;
        EXPECT_EQ(labels().size(), 1u) << wrong;
    }
    label.SetText("1 < 2 <3");
    EXPECT_EQ(labels()[0]->Text(), "1 < 2 <3");
    object.SetActive(false);
    label.SetText("later");
    object.SetActive(true);
    EXPECT_EQ(labels()[0]->Text(), "later");
}

TEST_F(LabelTest, TypesLettersOfAllLanguagesAtOneSpeed) {
    for (const std::string letter : {"a", "я", "字"}) {
        std::string text;
        for (int i = 0; i < 30; ++i) text += letter;
        UILabel& label = MakeLabel(text, {1000, 20});
        label.SetTypingProgress(0);
        label.Owner().SetActive(true);
        for (int i = 0; i < 32; ++i) scene.Frame(1.0f / 32);
        EXPECT_NEAR(label.TypingProgress(), 1, 0.05f) << letter;
    }
}

TEST(UIBitmapFont, TakesItsLettersFromASprite) {
    auto atlas = std::make_shared<UIAtlas>();
    atlas->materials = {std::make_shared<Material>("Unlit/Transparent Colored", std::make_shared<Texture>(100, 100))};
    atlas->sprites = {{.name = "letters", .outer = {50, 50, 50, 50}}};
    atlas->Loaded();
    UIBitmapFont font;
    font.replacement = std::make_shared<UIBitmapFont>();
    font.replacement->mAtlas = atlas;
    font.replacement->spriteName = "letters";
    font.replacement->charSize = 10;
    font.replacement->baseOffset = 8;
    font.replacement->glyphs = {
        {.index = 'A', .x = 10, .y = 20, .width = 5, .height = 6, .offsetX = 1, .offsetY = 2, .advance = 7}};
    MeshData data;
    font.Print(U"A?A", 20, {}, &data);
    ASSERT_EQ(data.verts.size(), 8u);
    EXPECT_EQ(Around(data, 1), (Rect{16, -16, 10, 12}));
    EXPECT_FLOAT_EQ(data.uvs[2].x, 0.6f);
    EXPECT_FLOAT_EQ(data.uvs[0].y, 0.3f);
}

TEST(UITextEncoding, ReadsAndWritesMarks) {
    using namespace UITextEncoding;
    EXPECT_EQ(StripSymbols("a [FF8000]word[-]\\n[x] [-"), "a word\n[x] [-");
    EXPECT_EQ(EncodeColor({1, 0.5f, 0, 0.3f}), "FF8000");
    EXPECT_EQ(ParseColor("FF80g0", 0), (Color{1, 128 / 255.0f, 240 / 255.0f, 1}));
    std::vector<Color> colors{Color::white.WithAlpha(0.5f)};
    EXPECT_EQ(ParseSymbol("[-]", 0, &colors), 3u);
    EXPECT_EQ(ParseSymbol(" [FF0000]", 1, &colors), 8u);
    EXPECT_EQ(colors, (std::vector<Color>{{1, 1, 1, 0.5f}, {1, 0, 0, 0.5f}}));
    const auto blocks = CreateSymbolList("win [@coin] now [bad] x");
    ASSERT_EQ(blocks.size(), 3u);
    EXPECT_EQ(blocks[1].type, SymbolType::Sprite);
    EXPECT_EQ(blocks[1].content, "coin");
}
