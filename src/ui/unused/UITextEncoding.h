// Marks in texts: "[FF8000]" begins a colour and "[-]" ends it; "[@name]" names a picture, "[#...]" a colour and
// "[i...]" slanted letters. Labels show them as they are: this is for code that builds or cleans such texts.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"

namespace UITextEncoding {

enum class SymbolType : int { Unknown = 0, Text = 1, SetColor = 2, Sprite = 3, Italic = 4 };
struct Block {
    SymbolType type = SymbolType::Unknown;
    std::string_view content;
};

// Six digits: red, green, blue. What is no digit counts as F.
Color ParseColor(std::string_view text, std::size_t offset);
std::string EncodeColor(Color color);

// The length of the colour mark at this place; 0 when there is none. It changes the colours: the last one counts.
std::size_t ParseSymbol(std::string_view text, std::size_t index, std::vector<Color>* colors = nullptr);
// The text without its colour marks; "\n" written out becomes a line break.
std::string StripSymbols(std::string_view text);

// Splits a text into its parts. The list ends before the first mark that is not understood.
std::vector<Block> CreateSymbolList(std::string_view text);

}  // namespace UITextEncoding
