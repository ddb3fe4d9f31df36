#include "ui/unused/UITextEncoding.h"

#include <fmt/format.h>

#include "base/Text.h"
#include "ui/unused/UIMath.h"

namespace {

std::uint32_t DigitValue(char digit) {
    if (digit >= '0' && digit <= '9') return static_cast<std::uint32_t>(digit - '0');
    const char lower = static_cast<char>(digit | 0x20);
    return lower >= 'a' && lower <= 'f' ? static_cast<std::uint32_t>(lower - 'a' + 10) : 15;
}

}  // namespace

Color UITextEncoding::ParseColor(std::string_view text, std::size_t offset) {
    std::uint32_t value = 0;
    for (const char digit : text.substr(offset, 6)) value = value << 4 | DigitValue(digit);
    return UIMath::IntToColor(value << 8 | 0xFF);
}

std::string UITextEncoding::EncodeColor(Color color) { return fmt::format("{:06X}", UIMath::ColorToInt(color) >> 8); }

std::size_t UITextEncoding::ParseSymbol(std::string_view text, std::size_t index, std::vector<Color>* colors) {
    text.remove_prefix(std::min(index, text.size()));
    if (text.starts_with("[-]")) {
        if (colors && colors->size() > 1) colors->pop_back();
        return 3;
    }
    if (text.size() < 8 || text[1] == '-' || text[7] != ']') return 0;
    if (colors && !colors->empty()) colors->push_back(ParseColor(text, 1).WithAlpha(colors->back().a));
    return 8;
}

std::string UITextEncoding::StripSymbols(std::string_view text) {
    std::string stripped = Text::Replace(text, "\\n", "\n");
    for (std::size_t i = stripped.find('['); i != std::string::npos; i = stripped.find('[', i)) {
        if (const std::size_t length = ParseSymbol(stripped, i))
            stripped.erase(i, length);
        else
            ++i;
    }
    return stripped;
}

std::vector<UITextEncoding::Block> UITextEncoding::CreateSymbolList(std::string_view text) {
    constexpr std::string_view marks = "#@i";
    constexpr SymbolType types[] = {SymbolType::SetColor, SymbolType::Sprite, SymbolType::Italic};
    std::vector<Block> blocks;
    while (!text.empty()) {
        const std::size_t start = text.find('[');
        blocks.push_back({SymbolType::Text, text.substr(0, start)});
        if (start == std::string_view::npos || start + 1 == text.size()) break;
        const std::size_t mark = marks.find(text[start + 1]), end = text.find(']', start);
        if (mark == std::string_view::npos || end == std::string_view::npos) break;
        blocks.push_back({types[mark], text.substr(start + 2, end - start - 2)});
        text.remove_prefix(end + 1);
    }
    return blocks;
}
