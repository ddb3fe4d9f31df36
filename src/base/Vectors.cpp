#include "base/Vectors.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include <fmt/format.h>

bool AlmostEqual(vec2 a, vec2 b) { return glm::dot(a - b, a - b) < 1e-10f; }
bool AlmostEqual(vec3 a, vec3 b) { return glm::dot(a - b, a - b) < 1e-10f; }

float DirectionToDegrees(vec2 direction) {
    const float degrees = glm::degrees(std::atan2(direction.y, direction.x));
    const float turned = degrees < 0 ? degrees + 360 : degrees;
    return turned < 360 ? turned : 0;  // a hair below the right rounds up to a full turn
}

quat RotationFromEuler(vec3 degrees) {
    const vec3 radians = glm::radians(degrees);
    if (degrees.x == 0 && degrees.y == 0) return glm::angleAxis(radians.z, vec3(0, 0, 1));
    return glm::angleAxis(radians.y, vec3(0, 1, 0)) * glm::angleAxis(radians.x, vec3(1, 0, 0)) *
           glm::angleAxis(radians.z, vec3(0, 0, 1));
}

vec3 EulerOf(quat rotation) {
    // The matrix of y * x * z, read backwards.
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float x = std::asin(std::clamp(-m[2][1], -1.0f, 1.0f));
    const bool isStraight = std::abs(m[2][1]) < 0.99999f;
    const float y = isStraight ? std::atan2(m[2][0], m[2][2]) : std::atan2(-m[0][2], m[0][0]);
    const float z = isStraight ? std::atan2(m[0][1], m[1][1]) : 0;
    return glm::degrees(vec3(x, y, z));
}

bool ParseNumbers(std::string_view text, float* numbers, int count) {
    const char* at = text.data();
    const char* end = at + text.size();
    std::array<float, 4> read{};
    for (int i = 0; i < count; ++i) {
        while (at != end && *at == ' ') ++at;
        const auto [next, error] = std::from_chars(at, end, read.at(static_cast<std::size_t>(i)));
        if (error != std::errc() || (next != end && *next != ' ')) return false;
        at = next;
    }
    while (at != end && *at == ' ') ++at;
    if (at != end) return false;
    std::copy_n(read.begin(), count, numbers);
    return true;
}

bool ValueTypeFor<vec2>::ParseText(vec2& value, std::string_view text) const { return ParseNumbers(text, &value.x, 2); }
bool ValueTypeFor<vec3>::ParseText(vec3& value, std::string_view text) const { return ParseNumbers(text, &value.x, 3); }
bool ValueTypeFor<vec4>::ParseText(vec4& value, std::string_view text) const { return ParseNumbers(text, &value.x, 4); }
bool ValueTypeFor<Rect>::ParseText(Rect& value, std::string_view text) const { return ParseNumbers(text, &value.x, 4); }

std::string ValueTypeFor<vec2>::PrintText(const vec2& value) const { return fmt::format("{} {}", value.x, value.y); }
std::string ValueTypeFor<vec3>::PrintText(const vec3& value) const {
    return fmt::format("{} {} {}", value.x, value.y, value.z);
}
std::string ValueTypeFor<vec4>::PrintText(const vec4& value) const {
    return fmt::format("{} {} {} {}", value.x, value.y, value.z, value.w);
}
std::string ValueTypeFor<Rect>::PrintText(const Rect& value) const {
    return fmt::format("{} {} {} {}", value.x, value.y, value.width, value.height);
}
