#pragma once

#include <string_view>

#include "base/ValueType.h"

// Sets a value from the text that authors write for it: "12", "true", "#FF8000", "TopAnchor|LeftAnchor". False when the
// text is no such value; the old one then stays. References, lists and records are more than a text: whoever reads a
// file knows them.
bool ParseValue(const ValueType& type, void* value, std::string_view text);
