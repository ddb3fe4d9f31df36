// What texts need that players write in other scripts than those of the game's own font.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct FontFile {
    std::string path;
    int index = 0;  // of the font in its file
};

// The font of this computer that fits best where this letter is missing. It may lack the letter, too.
std::optional<FontFile> FindInstalledFont(char32_t letter);

// The letters as they stand from left to right. Hebrew and Arabic run the other way, and Arabic letters look different
// where they join. Nothing when the text has no such letters.
std::optional<std::u32string> ToVisualOrder(std::u32string_view text);
