#pragma once

#include <string>

#include "base/ValueTypes.h"

// A field of a data asset that is a text of several lines, written as the content of an element, for a class that reads
// it itself.
struct TextBlock {
    std::string text;
    int line = 0;  // of the file, where it begins
};

template <>
struct ValueTypeFor<TextBlock> final : TextFormType<TextBlock> {
    bool ParseText(TextBlock& value, std::string_view text) const override {
        value.text = text;
        return true;
    }
    std::string PrintText(const TextBlock& value) const override { return value.text; }
};
