#include "base/Curve.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "base/Vectors.h"

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
    return Curve({{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}});
}

Curve Curve::EaseInOut(float startTime, float startValue, float endTime, float endValue) {
    return Curve({{startTime, startValue, 0, 0}, {endTime, endValue, 0, 0}});
}

float Curve::Evaluate(double at) const {
    if (keys.empty()) return 0;
    const float start = keys.front().time, length = keys.back().time - start;
    if (wrap != Wrap::Hold && length > 0 && std::isfinite(at)) {
        const double passed = (at - start) / length, whole = std::floor(passed);
        const bool isReturning = wrap == Wrap::PingPong && std::fmod(std::abs(whole), 2) == 1;
        at = start + (isReturning ? 1 - (passed - whole) : passed - whole) * length;
    }
    const auto time = static_cast<float>(at);
    const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                       [](float moment, const Key& key) { return moment < key.time; });
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;

    const Key &a = next[-1], &b = *next;
    const float width = b.time - a.time, t = (time - a.time) / width, u = 1 - t;
    return u * u * (1 + 2 * t) * a.value + t * t * (3 - 2 * t) * b.value + t * u * width * (u * a.out - t * b.in);
}

bool ValueTypeFor<Curve>::ParseText(Curve& value, std::string_view text) const {
    Curve curve;
    std::vector<bool> hasTangents;
    while (!text.empty()) {
        const auto end = std::min(text.find(';'), text.size());
        std::string_view part = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        while (part.starts_with(' ')) part.remove_prefix(1);
        while (part.ends_with(' ')) part.remove_suffix(1);
        if (part.empty()) continue;
        if (part == "loop" || part == "pingpong") {
            curve.wrap = part == "loop" ? Curve::Wrap::Loop : Curve::Wrap::PingPong;
            continue;
        }
        Curve::Key key;
        float numbers[4];
        const bool isFull = ParseNumbers(part, numbers, 4);
        if (!isFull && !ParseNumbers(part, numbers, 2)) return false;
        key.time = numbers[0], key.value = numbers[1];
        if (isFull) key.in = numbers[2], key.out = numbers[3];
        if (!curve.keys.empty() && key.time <= curve.keys.back().time) return false;
        curve.keys.push_back(key);
        hasTangents.push_back(isFull);
    }
    for (std::size_t i = 1; i < curve.keys.size(); ++i) {
        Curve::Key &a = curve.keys[i - 1], &b = curve.keys[i];
        const float slope = (b.value - a.value) / (b.time - a.time);
        if (!hasTangents[i - 1]) a.out = slope;
        if (!hasTangents[i]) b.in = slope;
    }
    value = std::move(curve);
    return true;
}

std::string ValueTypeFor<Curve>::PrintText(const Curve& value) const {
    std::string text;
    for (const Curve::Key& key : value.keys)
        text += fmt::format("{}{} {} {} {}", text.empty() ? "" : "; ", key.time, key.value, key.in, key.out);
    if (value.wrap != Curve::Wrap::Hold) text += value.wrap == Curve::Wrap::Loop ? "; loop" : "; pingpong";
    return text;
}
