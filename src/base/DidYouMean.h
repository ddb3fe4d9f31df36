#pragma once

#include <string>
#include <string_view>
#include <vector>

// For messages about a name that nobody knows: "; did you mean 'Frame'?" when a known one resembles it, else nothing.
std::string DidYouMean(std::string_view name, const std::vector<std::string_view>& known);
