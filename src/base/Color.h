#pragma once

#include <glm/glm.hpp>

#include "base/ValueTypes.h"

// Red, green, blue and opacity, each from 0 to 1. Written "#FF8000" or "#FF800080".
struct Color {
    float r = 0, g = 0, b = 0, a = 0;

    static const Color white;
    static const Color black;
    static const Color clear;

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    friend Color operator*(Color a, float b) { return {a.r * b, a.g * b, a.b * b, a.a * b}; }
    friend Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }

    // Equal when nobody could see the difference.
    friend bool operator==(Color a, Color b);
};

inline constexpr Color Color::white{1, 1, 1, 1};
inline constexpr Color Color::black{0, 0, 0, 1};
inline constexpr Color Color::clear{0, 0, 0, 0};

// `t` is clamped to the range from 0 to 1.
Color Lerp(Color from, Color to, float t);
// Hue, saturation and value, each from 0 to 1.
Color ColorFromHsv(float hue, float saturation, float value);
// A channel as a byte: clamped, nearest, halves to even.
unsigned char ToByte(float channel);

template <>
struct ValueTypeFor<Color> final : TextFormType<Color> {
    bool ParseText(Color& value, std::string_view text) const override;
    std::string PrintText(const Color& value) const override;
};
