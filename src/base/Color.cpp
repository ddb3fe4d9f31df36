#include "base/Color.h"

#include <charconv>
#include <cmath>

#include <fmt/format.h>

bool operator==(Color a, Color b) {
    const float dr = a.r - b.r, dg = a.g - b.g, db = a.b - b.b, da = a.a - b.a;
    return dr * dr + dg * dg + db * db + da * da < 1e-10f;
}

Color Lerp(Color from, Color to, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    return from * (1 - t) + to * t;
}

Color ColorFromHsv(float hue, float saturation, float value) {
    const auto channel = [&](float offset) {
        const float k = std::fmod(offset + hue * 6, 6.0f);
        return value - value * saturation * std::max(0.0f, std::min({k, 4 - k, 1.0f}));
    };
    return {channel(5), channel(3), channel(1), 1};
}

unsigned char ToByte(float channel) {
    return static_cast<unsigned char>(std::nearbyint(std::clamp(channel, 0.0f, 1.0f) * 255));
}

bool ValueTypeFor<Color>::ParseText(Color& value, std::string_view text) const {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    std::uint32_t bits = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return false;
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    value = {(bits >> 24) / 255.0f, (bits >> 16 & 0xFF) / 255.0f, (bits >> 8 & 0xFF) / 255.0f, (bits & 0xFF) / 255.0f};
    return true;
}

std::string ValueTypeFor<Color>::PrintText(const Color& value) const {
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", ToByte(value.r), ToByte(value.g), ToByte(value.b), ToByte(value.a));
}
