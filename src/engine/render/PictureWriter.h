#pragma once

#include <string>

#include "engine/render/Texture.h"

// The bytes of a PNG file. A photo takes a good part of a second: see RunOnThread.
std::string EncodePng(const DecodedPicture& picture);
// Smaller by so much that no side is longer than this, as the average of what falls together. One that is small enough
// stays as it is.
DecodedPicture ShrinkPicture(DecodedPicture picture, int longestSide);
