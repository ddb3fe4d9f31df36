// What texts need beyond the standard library. Texts are UTF-8; letters outside ASCII have no upper and lower case
// here.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Text {

std::string_view Trim(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);  // keeps empty parts
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// Puts values in the place of {0}, {1}, ... A place without a value stays as it is, since translators write these
// texts.
std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> values);

// Whole numbers plainly, others as short as they can be and still be read back as the same number. The one form for
// JSON, for comparisons and for texts that are made of numbers.
std::string OfNumber(double number);

// Takes the next character off the text. Bytes that are no UTF-8 give U+FFFD, one each.
char32_t TakeCharacter(std::string_view& text);
void Append(std::string& text, char32_t character);
std::u32string ToCodePoints(std::string_view text);
// As they are shown: whatever ends a line becomes a '\n', and a tab a space.
std::u32string ToShownCharacters(std::string_view text);
std::string ToUtf8(std::u32string_view characters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);  // halves of a pair that stand alone become U+FFFD
// With U+FFFD in place of bytes that are no UTF-8: what stays the same however often it is written and read.
std::string Mend(std::string_view text);

// Without the characters above U+FFFF, which are nearly all emojis.
std::string StripEmojis(std::string_view text);

}  // namespace Text
