#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Errors.h"

namespace Sound {

// A line of an authored text, which complaints about it name.
struct Line {
    std::string file;
    int number = 0;
    std::string text;

    template <class... Arguments>
    [[noreturn]] void Complain(fmt::format_string<Arguments...> complaint, Arguments&&... arguments) const {
        ::Fail("{}:{}: {}", file, number, fmt::format(complaint, std::forward<Arguments>(arguments)...));
    }
};

// The lines that say something: without remarks ("# ...") and blank ones.
std::vector<Line> ReadLines(const std::string& file, std::string_view text);
std::vector<std::string> Words(std::string_view text);
std::vector<std::string> Split(std::string_view text, char separator);

// What a line sets: "level=.5 band=800 2000 voice=marimba". A name has as many values as follow it.
class Settings {
public:
    Settings() = default;
    Settings(const Line& line, std::string_view text);

    bool Has(const std::string& name) const { return values.contains(name); }
    double Number(const std::string& name, double otherwise) const { return Number(name, 0, otherwise); }
    double Number(const std::string& name, std::size_t index, double otherwise) const;
    const std::vector<std::string>& Texts(const std::string& name) const;
    std::string Text(const std::string& name, const std::string& otherwise) const;
    const std::map<std::string, std::vector<std::string>>& All() const { return values; }

    // Complains about every name that is not in this list.
    void Allow(std::initializer_list<std::string_view> names) const;
    const Line& At() const { return line; }

private:
    Line line;
    std::map<std::string, std::vector<std::string>> values;
};

double ParseNumber(const Line& line, std::string_view text);

}  // namespace Sound
