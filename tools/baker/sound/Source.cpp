/*
 * Cuts authored texts into lines, words and settings. ReadLines removes remarks and notes where
 * each line stood, so that complaints can name the place. Settings gathers the words after each
 * 'name=' and keeps them as text; a number is parsed only when it is asked for, and a wrong one is
 * reported then.
 */
#include "Source.h"

#include <algorithm>
#include <charconv>
#include <sstream>

namespace Sound {

std::vector<std::string> Words(std::string_view text) {
    std::istringstream stream{std::string(text)};
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return words;
}

// Unlike Words, this keeps empty pieces: 'C5//D5' gives three. There is at least one piece even
// for empty text, so callers may take the first without asking.
std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> pieces{""};
    for (const char letter : text) {
        if (letter == separator)
            pieces.emplace_back();
        else
            pieces.back() += letter;
    }
    return pieces;
}

std::vector<Line> ReadLines(const std::string& file, std::string_view text) {
    std::istringstream stream{std::string(text)};
    std::vector<Line> lines;
    int number = 0;
    for (std::string line; std::getline(stream, line);) {
        // Counts blank lines and remarks too, so the number matches the file.
        ++number;
        // A # begins a remark only at the start of a line or after a blank, as C# is a note.
        for (auto remark = line.find('#'); remark != std::string::npos; remark = line.find('#', remark + 1)) {
            // In 'C#5 # high' the first # follows a C and stays, the second follows a space and
            // cuts the line to 'C#5 '.
            if (remark > 0 && line[remark - 1] != ' ') continue;
            line.resize(remark);
            break;
        }
        if (!Words(line).empty()) lines.push_back({file, number, line});
    }
    return lines;
}

double ParseNumber(const Line& line, std::string_view text) {
    double number = 0;
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text has to be used up, so '2x' is refused instead of read as 2.
    if (problem != std::errc() || end != text.data() + text.size()) line.Complain("'{}' is no number", text);
    return number;
}

Settings::Settings(const Line& line, std::string_view text) : line(line) {
    std::vector<std::string>* current = nullptr;
    for (const std::string& word : Words(text)) {
        const auto equals = word.find('=');
        // A word without an equals sign belongs to the setting before it: 'partials=1:1:.6
        // 3.9:.3:.15' is one setting with two texts.
        if (equals == std::string::npos) {
            if (!current) line.Complain("'{}' stands where a setting such as 'level=1' should", word);
            current->push_back(word);
            continue;
        }
        current = &values[word.substr(0, equals)];
        if (!current->empty()) line.Complain("'{}' is set twice", word.substr(0, equals));
        if (equals + 1 < word.size()) current->push_back(word.substr(equals + 1));
    }
}

// The index picks one of several texts of a setting. Where there are fewer, the other value is
// taken, also for an empty 'level='.
double Settings::Number(const std::string& name, std::size_t index, double otherwise) const {
    const auto found = values.find(name);
    return found == values.end() || found->second.size() <= index ? otherwise : ParseNumber(line, found->second[index]);
}

const std::vector<std::string>& Settings::Texts(const std::string& name) const {
    // Lives as long as the program, so a reference to it can be returned when the setting is
    // missing.
    static const std::vector<std::string> none;
    const auto found = values.find(name);
    return found == values.end() ? none : found->second;
}

std::string Settings::Text(const std::string& name, const std::string& otherwise) const {
    const auto& texts = Texts(name);
    return texts.empty() ? otherwise : texts.front();
}

// Called by whoever knows which names make sense, since the constructor takes any; this is what
// catches a misspelt setting.
void Settings::Allow(std::initializer_list<std::string_view> names) const {
    for (const auto& [name, value] : values) {
        if (std::ranges::find(names, name) == names.end()) line.Complain("there is no setting '{}' here", name);
    }
}

}  // namespace Sound
