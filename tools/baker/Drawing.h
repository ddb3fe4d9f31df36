#pragma once

#include <pugixml.hpp>

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

// A picture in memory: red, green, blue, opacity, one byte each, straight alpha, the top row first.
struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};

// Everything is drawn at twice its design size.
inline constexpr int drawingScale = 2;

// Shapes that several drawings use stand in Art/Shared.svg; a drawing uses them by their id.
std::string ReadSharedShapes(const std::filesystem::path& assets);

// Draws one <svg> element with the shapes and gradients that it uses.
Picture Draw(pugi::xml_node svg, const std::string& definitions, double scale = drawingScale);
// Draws what such an element would hold, as text. The view box is in design units too.
Picture Draw(const std::string& shapes, double width, double height, const std::string& viewBox,
             double scale = drawingScale);

void SavePng(const Picture& picture, const std::filesystem::path& file);
