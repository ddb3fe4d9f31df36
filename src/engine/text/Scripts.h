// What texts need that players write in other scripts than those of the game's own font.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct FontFile {
    std::string path;
    int index = 0;  // of the font in its file
};

// The font of this computer that fits best where this letter is missing. It may lack the letter, too.
std::optional<FontFile> FindInstalledFont(char32_t letter);

// One line as it is shown. Its letters may have changed their shapes, and become fewer: then a FEFF fills the place.
struct ShownLine {
    std::u32string letters;        // from left to right
    std::vector<int> places;       // among these, of each letter of the text
    std::vector<char> isLeftward;  // whether the text runs to the left at that letter
};
ShownLine OrderLine(std::u32string_view line);

// The letters as they stand from left to right. Hebrew and Arabic run the other way, and Arabic letters look different
// where they join. Nothing when the text has no such letters.
std::optional<std::u32string> ToVisualOrder(std::u32string_view text);

// Whether this letter is a part of the character that began before it: an accent, or a part of an emoji.
bool ContinuesCharacter(std::u32string_view text, std::size_t index);
