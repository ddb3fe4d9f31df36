#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "base/ValueTypes.h"

// A text out of a small set, such as the name of a class or a colour. Each text is kept once, so names are copied and
// compared like numbers. An absent name differs from the empty one.
class Name {
public:
    constexpr Name() = default;
    Name(std::string_view text);
    Name(const char* text) : Name(std::string_view(text)) {}
    Name(const std::string& text) : Name(std::string_view(text)) {}

    const std::string& Text() const;  // "" for an absent one
    bool IsAbsent() const { return !text; }
    bool IsEmpty() const { return !text || text->empty(); }
    bool operator==(const Name&) const = default;

private:
    const std::string* text = nullptr;
};

// Each set of names has a class of its own, derived from this one. All are stored as their text.
template <std::derived_from<Name> T>
struct ValueTypeFor<T> final : TextFormType<T> {
    bool ParseText(T& value, std::string_view text) const override {
        value = T(text);
        return true;
    }
    std::string PrintText(const T& value) const override { return value.Text(); }
};
