#include "base/DidYouMean.h"
#include "base/Text.h"

#include <gtest/gtest.h>

TEST(Text, SplitsTrimsAndReplaces) {
    EXPECT_EQ(Text::Split("a,,b,", ','), (std::vector<std::string_view>{"a", "", "b", ""}));
    EXPECT_EQ(Text::Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Text::Trim(" \n"), "");
    EXPECT_EQ(Text::Replace("aXXbXX", "XX", "X"), "aXbX");
    EXPECT_EQ(Text::ToUpper("ä b"), "ä B");
    EXPECT_TRUE(Text::EqualsIgnoringCase("Abc", "aBC"));
}

TEST(Text, FillsThePlacesOfAPattern) {
    EXPECT_EQ(Text::Fill("{1} of {0}, {0}", {"a", "{1}"}), "{1} of a, a");
    EXPECT_EQ(Text::Fill("{2} {} {0", {"a"}), "{2} {} {0");
    for (const auto& [number, text] :
         {std::pair{"1", "1 cat is here"}, {"0", "0 cats are here"}, {"21", "21 cats are here"}})
        EXPECT_EQ(Text::Fill("{0} {0|cat|cats} {0|is|are} here", {number}), text);
    for (const char* damaged : {"{0|cat}", "{0|cat|cats", "{1|cat|cats}", "{0cat}", "{", "{|}"})
        EXPECT_EQ(Text::Fill(damaged, {"1"}), damaged);
}

TEST(Text, KnowsWhatWasMeant) {
    const std::vector<std::string_view> known{"mText", "mTextHeight", "color", "UI/Blocks/Button"};
    EXPECT_EQ(DidYouMean("mTextHieght", known), "; did you mean 'mTextHeight'?");
    EXPECT_EQ(DidYouMean("Color", known), "; did you mean 'color'?");
    EXPECT_EQ(DidYouMean("UI/Block/Buton", known), "; did you mean 'UI/Blocks/Button'?");
    EXPECT_EQ(DidYouMean("size", known), "");
    EXPECT_EQ(DidYouMean("", known), "");
}

TEST(Text, WritesWholeNumbersPlainly) {
    const std::pair<double, const char*> cases[] = {
        {100000, "100000"}, {-12e6, "-12000000"}, {1e18, "1000000000000000000"}, {0.1, "0.1"},
        {-0.0, "-0"},       {1e300, "1e+300"},    {1234567.5, "1234567.5"}};
    for (const auto& [number, text] : cases) EXPECT_EQ(Text::OfNumber(number), text);
}

TEST(Text, ReadsDamagedTextCharacterByCharacter) {
    const std::string text = "é/😀";
    EXPECT_EQ(Text::ToUtf16(text), u"é/\xD83D\xDE00");
    EXPECT_EQ(Text::FromUtf16(Text::ToUtf16(text)), text);
    EXPECT_EQ(Text::FromUtf16(u"\xD83D!"), "\uFFFD!");
    EXPECT_EQ(Text::StripEmojis("a😀b"), "ab");
    // A cut character, an overlong slash, a surrogate, a value beyond the last character.
    for (const std::string_view damaged : {"\xE2\x82", "\xC0\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80"}) {
        EXPECT_EQ(Text::ToUtf16(damaged), std::u16string(damaged.size(), u'\xFFFD'));
    }
}
