#pragma once

#include <pugixml.hpp>

#include <filesystem>
#include <vector>

// An atlas as it was drawn: one <svg> element for each sprite. A sprite, or a shape in <defs>, with data-colors="Cats"
// stands for several, one for each colour of the palette <colors id="Cats">, here or in Art/Shared.svg: {name}, {fur}
// and so on are what that colour says. <take from="Characters" sprites="owl glint"/> lends sprites of another one.
pugi::xml_document ReadAtlasSource(const std::filesystem::path& assets, const std::filesystem::path& file);

// All files that an atlas is drawn from.
std::vector<std::filesystem::path> AtlasInputs(const std::filesystem::path& assets, const std::filesystem::path& file);

// Throws an error that names the line when the file is damaged.
pugi::xml_document ReadDrawing(const std::filesystem::path& file);
