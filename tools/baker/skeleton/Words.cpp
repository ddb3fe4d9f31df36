/*
 * Reads the attributes of one XML element as text, numbers, pairs or choices, and refuses what it
 * can't read. All these readers go through Text, which notes the name it was asked for. End then
 * refuses attributes whose names were never noted, so it has to come after the last read.
 */
#include <algorithm>
#include <charconv>

#include "Puppet.h"

namespace Puppets {

int Words::Line() const {
    const auto offset = std::clamp<std::ptrdiff_t>(node.offset_debug(), 0, std::ssize(source));
    return 1 + static_cast<int>(std::count(source.begin(), source.begin() + offset, '\n'));
}

std::string Words::Text(const char* name, const std::string& otherwise) {
    asked.emplace_back(name);
    return node.attribute(name).as_string(otherwise.c_str());
}

std::string Words::Need(const char* name) {
    const std::string text = Text(name);
    if (text.empty()) Refuse("<{}> needs {}=\"...\"", Name(), name);
    return text;
}

double Words::Number(const char* name, double otherwise) {
    const std::string text = Text(name);
    if (text.empty()) return otherwise;
    const auto numbers = ReadNumbers(text, *this);
    if (numbers.size() != 1) Refuse("{}=\"{}\" should be one number", name, text);
    return numbers[0];
}

Vector Words::Pair(const char* name, Vector otherwise) {
    const std::string text = Text(name);
    if (text.empty()) return otherwise;
    const auto numbers = ReadNumbers(text, *this);
    if (numbers.empty() || numbers.size() > 2) Refuse("{}=\"{}\" should be two numbers", name, text);
    // A single number stands for both: "3" gives {3, 3}.
    return {numbers.front(), numbers.back()};
}

bool Words::Flag(const char* name) { return Choice(name, {"false", "true"}) == 1; }

int Words::Choice(const char* name, std::initializer_list<const char*> choices) {
    // A missing attribute takes the first choice, so the order of the choices sets the default as
    // well as the numbers returned.
    const std::string text = Text(name, *choices.begin());
    const auto found = std::ranges::find(choices, text);
    if (found == choices.end()) Refuse("{}=\"{}\" is none of {}", name, text, fmt::join(choices, ", "));
    return static_cast<int>(found - choices.begin());
}

void Words::End() const {
    for (const pugi::xml_attribute attribute : node.attributes()) {
        if (std::ranges::find(asked, attribute.name()) == asked.end())
            Refuse("<{}> knows no '{}'", Name(), attribute.name());
    }
}

std::vector<double> ReadNumbers(const std::string& text, const Words& words) {
    std::vector<double> numbers;
    const char *at = text.data(), *end = at + text.size();
    while (true) {
        while (at != end && *at == ' ') ++at;
        if (at == end) return numbers;
        const auto [next, error] = std::from_chars(at, end, numbers.emplace_back());
        // A number has to end at a space or at the end of the text: "3,4" is refused, although the
        // 3 could be read.
        if (error != std::errc() || (next != end && *next != ' '))
            words.Refuse("'{}' is no number", std::string(at, end));
        at = next;
    }
}

std::uint32_t ReadColor(const std::string& text, const Words& words) {
    std::uint32_t color = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), color, 16);
    const bool isOpaque = text.size() == 7;
    if (text[0] != '#' || (!isOpaque && text.size() != 9) || error != std::errc() || end != text.data() + text.size())
        words.Refuse("'{}' is no colour such as #FF8000 or #FF800080", text);
    // The opacity ends up in the lowest byte: #FF8000 becomes 0xFF8000FF.
    return isOpaque ? color << 8 | 0xFF : color;
}

}  // namespace Puppets
