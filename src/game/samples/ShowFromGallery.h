#pragma once

#include <functional>
#include <string>

// Views that are filled by who opens them: a button of the gallery does that here too, and the gallery itself isn't
// seen. False for all others.
bool ShowFromGallery(const std::string& path, const std::function<std::string(const std::string&)>& localize);
