#pragma once

#include <string>
#include <string_view>

namespace Resources {

// The path of the template with this name, wherever it lies: "Map/SettingsView" for "SettingsView". Empty without one.
std::string FindTemplate(std::string_view name);
// For messages about a path that leads nowhere: "; did you mean 'UI/Blocks/Button'?", or nothing.
std::string DidYouMean(std::string_view path);

}  // namespace Resources
