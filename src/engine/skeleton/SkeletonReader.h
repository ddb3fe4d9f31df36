#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/skeleton/SkeletonData.h"

// The atlas that holds the pictures of a puppet, by the path that its file names. Null when there is none.
using AtlasFinder = std::function<std::shared_ptr<const TextureAtlas>(const std::string& path)>;

// Reads the binary layout that skeleton editors of the versions 3.0 to 3.3 write, and our baker. Positions, lengths and
// sizes are multiplied by the scale. Throws an Error that says what is wrong, and at which byte.
std::shared_ptr<SkeletonData> ReadSkeleton(std::string_view bytes, const AtlasFinder& findAtlas, float scale = 1);
