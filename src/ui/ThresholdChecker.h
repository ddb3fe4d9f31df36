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

    // Moves at most one element across the threshold, and tells whether it did. Call it until it returns false.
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
    std::size_t insideCount = 0;  // the elements inside stand first in `sorted`
    float reverse;
    std::function<float(const T&)> getValue;
};
