// Vectors, rotations and rectangles, and how they are written: "640 960".
#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/ValueTypes.h"

using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;
using glm::vec4;

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static Rect FromCenter(vec2 center, vec2 size) {
        return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
    }
    vec2 Center() const { return {x + width / 2, y + height / 2}; }
    vec2 Size() const { return {width, height}; }
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    bool Contains(vec2 point) const { return point.x >= x && point.x < Right() && point.y >= y && point.y < Top(); }
    bool Overlaps(const Rect& other) const {
        return other.x < Right() && x < other.Right() && other.y < Top() && y < other.Top();
    }
    bool operator==(const Rect&) const = default;
};

// Equal when nobody could see the difference: the squared distance is below 1e-10.
bool AlmostEqual(vec2 a, vec2 b);
bool AlmostEqual(vec3 a, vec3 b);

// The angle of a direction, counter-clockwise from the right: 0 to 360 degrees, without 360.
float DirectionToDegrees(vec2 direction);

// Degrees, counter-clockwise for the viewer. Turns about z first, then x, then y.
quat RotationFromEuler(vec3 degrees);
vec3 EulerOf(quat rotation);

// Reads exactly `count` numbers separated by blanks, four at most. What is no such list changes nothing.
bool ParseNumbers(std::string_view text, float* numbers, int count);

template <>
struct ValueTypeFor<vec2> final : TextFormType<vec2> {
    bool ParseText(vec2& value, std::string_view text) const override;
    std::string PrintText(const vec2& value) const override;
};
template <>
struct ValueTypeFor<vec3> final : TextFormType<vec3> {
    bool ParseText(vec3& value, std::string_view text) const override;
    std::string PrintText(const vec3& value) const override;
};
template <>
struct ValueTypeFor<vec4> final : TextFormType<vec4> {
    bool ParseText(vec4& value, std::string_view text) const override;
    std::string PrintText(const vec4& value) const override;
};
template <>
struct ValueTypeFor<Rect> final : TextFormType<Rect> {
    bool ParseText(Rect& value, std::string_view text) const override;
    std::string PrintText(const Rect& value) const override;
};
