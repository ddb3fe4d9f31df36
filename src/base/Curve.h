#pragma once

#include <string>
#include <vector>

#include "base/ValueTypes.h"

// A value over time, through keys with tangents (cubic Hermite). Outside the keys it holds its end values, loops or
// swings back and forth. Written "time value in out; time value; ... ; loop"; without tangents the keys are joined by
// straight lines.
class Curve {
public:
    struct Key {
        float time = 0, value = 0, in = 0, out = 0;
    };
    enum class Wrap { Hold, Loop, PingPong };

    Curve() = default;
    explicit Curve(std::vector<Key> keys, Wrap wrap = Wrap::Hold) : keys(std::move(keys)), wrap(wrap) {}

    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    static Curve EaseInOut(float startTime, float startValue, float endTime, float endValue);

    float Evaluate(double time) const;                                    // 0 without keys
    float Length() const { return keys.empty() ? 0 : keys.back().time; }  // the time of the last key
    bool IsEmpty() const { return keys.empty(); }

    std::vector<Key> keys;
    Wrap wrap = Wrap::Hold;
};

template <>
struct ValueTypeFor<Curve> final : TextFormType<Curve> {
    bool ParseText(Curve& value, std::string_view text) const override;
    std::string PrintText(const Curve& value) const override;
};
