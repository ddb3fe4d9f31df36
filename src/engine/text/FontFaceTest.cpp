#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/text/FontFace.h"
#include "engine/text/Scripts.h"

namespace {

const std::string& FontBytes() {
    static const std::string bytes = [] {
        std::stringstream text;
        text << std::ifstream("assets/Resources/Fonts/Baloo2.woff", std::ios::binary).rdbuf();
        return text.str();
    }();
    return bytes;
}

// A letter as it stands in the texture.
std::vector<std::uint8_t> Picture(FontFace& face, char32_t letter, int size) {
    const FontFace::Glyph* glyph = face.Find(letter, size);
    const Texture& texture = *face.GetTexture();
    const vec2 side(texture.Width(), texture.Height());
    const vec2 low = glm::round(glyph->uvMin * side), high = glm::round(glyph->uvMax * side);
    std::vector<std::uint8_t> picture;
    for (int y = static_cast<int>(low.y); y < static_cast<int>(high.y); ++y) {
        for (int x = static_cast<int>(low.x); x < static_cast<int>(high.x); ++x) {
            picture.push_back(texture.Pixels()[static_cast<std::size_t>(4 * (y * texture.Width() + x) + 3)]);
        }
    }
    return picture;
}

}  // namespace

TEST(FontFace, LettersOfThisFrameStayWhenTheTextureIsMadeAnew) {
    FontFace fresh(FontBytes()), face(FontBytes(), 64, 128);
    const Texture* texture = face.GetTexture().get();
    int rebuilds = 0;
    const auto counting = FontFace::textureRebuilt.Subscribe([&] { ++rebuilds; });
    fresh.Request(U"Ag", 24);
    face.Request(U"Ag", 24);
    ASSERT_GT(Picture(face, 'A', 24).size(), 100u);
    EXPECT_EQ(rebuilds, 0);
    EXPECT_EQ(Picture(face, 'g', 24), Picture(fresh, 'g', 24));
    face.Request(U"BCDEFGHIJKL", 24);
    EXPECT_GE(rebuilds, 1);
    EXPECT_EQ(face.GetTexture().get(), texture);
    EXPECT_EQ(texture->Width(), 128);
    EXPECT_EQ(Picture(face, 'A', 24), Picture(fresh, 'A', 24));
    EXPECT_EQ(Picture(face, 'g', 24), Picture(fresh, 'g', 24));
}

TEST(FontFace, AFullTextureSettles) {
    FontFace face(FontBytes(), 64, 64);
    int rebuilds = 0;
    const auto counting = FontFace::textureRebuilt.Subscribe([&] { ++rebuilds; });
    Log::Capture log;
    for (int i = 0; i < 10; ++i) face.Request(U"ABCDEFGHIJKLMNOP", 32);
    EXPECT_EQ(rebuilds, 0);
    EXPECT_NE(log.Text().find("has no room for U+"), std::string::npos);
    EXPECT_EQ(face.Find('P', 32)->uvMax, vec2(0));

    // What nobody asked for lately makes room.
    for (int i = 0; i < 3; ++i) Time::NextFrame(0.1f);
    face.Request(U"P", 32);
    EXPECT_EQ(rebuilds, 1);
    EXPECT_NE(face.Find('P', 32)->uvMax, vec2(0));
    EXPECT_EQ(face.Find('A', 32)->uvMax, vec2(0));
}

TEST(FontFace, NamesEachLetterThatNoFontHasOnce) {
    constexpr char32_t unassigned = 0x378;
    FontFace face(FontBytes());
    Log::Capture log;
    face.Request(U"a\u0378\n\u0378\uE000\u200D\uFE0F", 20);
    face.Request(U"\u0378", 40);
    EXPECT_EQ(face.Find(unassigned, 20), nullptr);
    EXPECT_EQ(face.Find(0x200D, 20), nullptr);  // joins its neighbours, and some fonts draw a box for it
    EXPECT_EQ(log.Text(), "warning: the font '' has no letter U+0378\n");
    EXPECT_THROW(FontFace("no font at all"), std::exception);
}

TEST(FontFace, DrawsNamesInScriptsThatTheFontLacks) {
    FontFace face(FontBytes());
    Log::Capture log;
    face.Request(U"Мария Ελένη", 24);
    EXPECT_EQ(log.Text(), "");
    const auto picture = Picture(face, U'М', 24);
    EXPECT_TRUE(std::ranges::any_of(picture, [](std::uint8_t alpha) { return alpha > 200; }));
}

TEST(Scripts, HebrewAndArabicRunToTheLeft) {
    EXPECT_EQ(ToVisualOrder(U"Мария, 3 Jahre"), std::nullopt);
    EXPECT_EQ(ToVisualOrder(U"3. \u05D0\u05D1 asks\nfor \u05D2\u05D3!"), U"3. \u05D1\u05D0 asks\nfor \u05D3\u05D2!");
    EXPECT_EQ(ToVisualOrder(U"\u05D0\u05D1, 12!"), U"!12 ,\u05D1\u05D0");
    EXPECT_EQ(ToVisualOrder(U"\"\u05D0\u05D1\" \u05D2!"), U"!\u05D2 \"\u05D1\u05D0\"");
    EXPECT_EQ(ToVisualOrder(U"3. \u05D0\u05D1"), U"3. \u05D1\u05D0") << "the third in a ranking";
    // Each letter has the shape of its place in the word, and lam and alef become one.
    EXPECT_EQ(ToVisualOrder(U"\u0639\u0644\u064A"), U"\uFEF2\uFEE0\uFECB");
    EXPECT_EQ(ToVisualOrder(U"\u0644\u0627"), U"\uFEFB");
}
