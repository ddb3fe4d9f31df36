#include "base/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

constexpr char32_t replacement = 0xFFFD;
constexpr std::string_view blanks = " \t\r\n\f\v";

char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; }
char Upper(char letter) { return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 32) : letter; }

}  // namespace

std::string_view Text::Trim(std::string_view text) {
    const auto begin = text.find_first_not_of(blanks);
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

std::vector<std::string_view> Text::Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        const auto end = text.find(separator);
        parts.push_back(text.substr(0, end));
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + 1);
    }
}

std::string Text::Replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string replaced;
    for (auto found = what.empty() ? std::string_view::npos : text.find(what); found != std::string_view::npos;
         found = text.find(what)) {
        replaced.append(text.substr(0, found)).append(with);
        text.remove_prefix(found + what.size());
    }
    return replaced.append(text);
}

std::string Text::ToLower(std::string_view text) {
    std::string changed(text);
    std::ranges::transform(changed, changed.begin(), Lower);
    return changed;
}

std::string Text::ToUpper(std::string_view text) {
    std::string changed(text);
    std::ranges::transform(changed, changed.begin(), Upper);
    return changed;
}

bool Text::EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, Lower, Lower);
}

// {0|cat|cats} is the first word where that value is 1, and else the second.
std::string Text::Fill(std::string_view pattern, std::initializer_list<std::string_view> values) {
    std::string text;
    while (!pattern.empty()) {
        const auto open = pattern.find('{');
        text += pattern.substr(0, open);
        if (open == std::string_view::npos) break;
        pattern.remove_prefix(open);
        const auto close = std::min(pattern.find('}'), pattern.size() - 1);
        const std::string_view inside = pattern.substr(1, close - 1);
        const auto many = inside.size() > 1 && inside[1] == '|' ? inside.find('|', 2) : std::string_view::npos;
        const bool isPlace = pattern[close] == '}' && !inside.empty() && inside[0] >= '0' && inside[0] <= '9' &&
                             (inside.size() == 1 || many != std::string_view::npos);
        const auto place = isPlace ? static_cast<std::size_t>(inside[0] - '0') : values.size();
        if (place >= values.size()) {
            text += '{';
            pattern.remove_prefix(1);
            continue;
        }
        const std::string_view value = values.begin()[place];
        text += inside.size() == 1 ? value : value == "1" ? inside.substr(2, many - 2) : inside.substr(many + 1);
        pattern.remove_prefix(close + 1);
    }
    return text;
}

std::string Text::OfNumber(double number) {
    char digits[32];
    const bool isWhole =
        std::trunc(number) == number && std::abs(number) < 0x1p63 && (number != 0 || !std::signbit(number));
    const auto [end, error] = isWhole ? std::to_chars(digits, std::end(digits), static_cast<std::int64_t>(number))
                                      : std::to_chars(digits, std::end(digits), number);
    return std::string(digits, end);
}

char32_t Text::TakeCharacter(std::string_view& text) {
    const auto byte = [&](std::size_t index) { return static_cast<unsigned char>(text[index]); };
    const unsigned char first = byte(0);
    const std::size_t length = first < 0x80                    ? 1
                               : first >= 0xC2 && first < 0xE0 ? 2
                               : first >= 0xE0 && first < 0xF0 ? 3
                               : first >= 0xF0 && first < 0xF5 ? 4
                                                               : 0;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool isSound = length > 0 && length <= text.size();
    for (std::size_t i = 1; isSound && i < length; ++i) {
        isSound = (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    isSound =
        isSound && character >= smallest[length] && character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF);
    text.remove_prefix(isSound ? length : 1);
    return isSound ? character : replacement;
}

void Text::Append(std::string& text, char32_t character) {
    const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (character > 0x10FFFF || (character >= 0xD800 && character <= 0xDFFF)) character = replacement;
    if (character < 0x80) return add(character);
    if (character < 0x800) {
        add(0xC0 | character >> 6);
    } else {
        if (character < 0x10000) {
            add(0xE0 | character >> 12);
        } else {
            add(0xF0 | character >> 18);
            add(0x80 | (character >> 12 & 0x3F));
        }
        add(0x80 | (character >> 6 & 0x3F));
    }
    add(0x80 | (character & 0x3F));
}

std::u32string Text::ToCodePoints(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    while (!text.empty()) characters += TakeCharacter(text);
    return characters;
}

std::u32string Text::ToShownCharacters(std::string_view text) {
    constexpr std::u32string_view lineEnds = U"\r\v\f\u0085\u2028\u2029";
    std::u32string characters;
    characters.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (character == '\r' && text.starts_with('\n')) continue;
        characters += character == '\t' ? U' ' : lineEnds.contains(character) ? U'\n' : character;
    }
    return characters;
}

std::string Text::ToUtf8(std::u32string_view characters) {
    std::string text;
    text.reserve(characters.size());
    for (const char32_t character : characters) Append(text, character);
    return text;
}

std::u16string Text::ToUtf16(std::string_view text) {
    std::u16string units;
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            units += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((character - 0x10000) & 0x3FF));
        }
    }
    return units;
}

std::string Text::FromUtf16(std::u16string_view units) {
    std::string text;
    for (std::size_t i = 0; i < units.size(); ++i) {
        const char32_t unit = units[i];
        const bool isPair =
            unit >= 0xD800 && unit < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
        Append(text, isPair ? 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - 0xDC00u) : unit);
    }
    return text;
}

std::string Text::Mend(std::string_view text) {
    const bool isAscii = std::ranges::none_of(text, [](char letter) { return static_cast<signed char>(letter) < 0; });
    return isAscii ? std::string(text) : ToUtf8(ToCodePoints(text));
}

std::string Text::StripEmojis(std::string_view text) {
    std::string rest;
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (character < 0x10000) Append(rest, character);
    }
    return rest;
}
