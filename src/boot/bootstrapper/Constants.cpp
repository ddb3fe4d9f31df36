/*
 * Reads the game's constants from up to three texts into one table. Each text is read over the
 * former, so a later value replaces an earlier one of the same name.
 */
#include "boot/Constants.h"

#include "base/Errors.h"
#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "runtime/Files.h"

namespace {

// The name ends at the first space and the rest is the value: "Size 10 20" gives "10 20" for Size.
// A line without a space gives an empty value, as find's npos is cut down to the line's length.
void Read(std::string_view text, ConstantsProvider::Constants& constants) {
    for (std::string_view line : Text::Split(text, '\n')) {
        line = Text::Trim(line);
        if (line.empty() || line.starts_with('#')) continue;
        const auto space = std::min(line.find(' '), line.size());
        constants[std::string(line.substr(0, space))] = Text::Trim(line.substr(space));
    }
}

}  // namespace

ConstantsProvider::Constants ReadConstants(const std::filesystem::path& last) {
    const auto text = Resources::LoadBytes("Constants.txt");
    if (!text) Fail("the game has no Constants.txt");
    ConstantsProvider::Constants constants;
    Read(*text, constants);
    // The local text may be absent and then counts as empty, unlike the other two, whose absence
    // ends the reading.
    Read(Resources::LoadBytes("Constants.local.txt").value_or(""), constants);
    if (!last.empty()) {
        const auto added = Files::Read(last);
        if (!added) Fail("the constants in {} can't be read", last.string());
        Read(*added, constants);
    }
    return constants;
}
