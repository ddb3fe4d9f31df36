#pragma once

#include <algorithm>
#include <functional>
#include <vector>

// Tells which elements have a value below a threshold that moves. They are sorted once; afterwards only those near the
// threshold are looked at. In reverse, those above it.
template <class T>
class ThresholdChecker {
public:
    ThresholdChecker(std::vector<T> elements, bool isReversed, std::function<float(const T&)> getValue)
        : sorted(std::move(elements)), reverse(isReversed ? -1.0f : 1.0f), getValue(std::move(getValue)) {
        std::ranges::sort(sorted, {}, [this](const T& element) { return Value(element); });
    }

    // Lets at most one element in or out, and tells whether one went. Call it until none does.
    template <class Callback>
    bool Check(float threshold, Callback&& callback) {
        const float limit = threshold * reverse;
        if (insideCount > 0 && Value(sorted[insideCount - 1]) > limit) {
            callback(sorted[--insideCount], false);
            return true;
        }
        if (insideCount < sorted.size() && Value(sorted[insideCount]) < limit) {
            callback(sorted[insideCount++], true);
            return true;
        }
        return false;
    }

    void Clear() { insideCount = 0; }

private:
    float Value(const T& element) const { return getValue(element) * reverse; }

    std::vector<T> sorted;
    std::size_t insideCount = 0;  // they stand first
    float reverse;
    std::function<float(const T&)> getValue;
};
