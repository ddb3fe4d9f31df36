#pragma once

#include <functional>
#include <limits>
#include <numeric>
#include <utility>
#include <vector>

#include "ui/ThresholdChecker.h"

// Tells which of a fixed set of elements overlap a window that moves along a line. A small step costs little, however
// many elements there are. Those that only touch the window don't overlap it.
template <class T>
class Overlap1DChecker {
public:
    using Span = std::pair<float, float>;

    Overlap1DChecker(const std::vector<T>& source, std::function<Span(const T&)> getSpan)
        : getSpan(std::move(getSpan)), elements(source.begin(), source.end()) {}
    Overlap1DChecker(const Overlap1DChecker&) = delete;
    Overlap1DChecker& operator=(const Overlap1DChecker&) = delete;

    // Moves the window. The callback gets each element one of whose ends comes in or goes out, and whether the element
    // is inside then. An element that the window only jumps over is never reported as inside, because the ends that are
    // left behind come first.
    template <class Callback>
    void Check(Span window, Callback&& callback) {
        const auto set = [&](bool Info::* end) {
            return [this, end, &callback](std::size_t index, bool isInside) {
                elements[index].*end = isInside;
                callback(elements[index].element, elements[index].isLowInside && elements[index].isHighInside);
            };
        };
        const auto checkHighs = [&] {
            while (highs.Check(window.first, set(&Info::isHighInside))) {
            }
        };
        const bool isMovingUp = window.first > std::exchange(bottom, window.first);
        if (isMovingUp) checkHighs();
        while (lows.Check(window.second, set(&Info::isLowInside))) {
        }
        if (!isMovingUp) checkHighs();
    }

    // Forgets which elements are inside.
    void Clear() {
        for (Info& info : elements) info.isLowInside = info.isHighInside = false;
        lows.Clear();
        highs.Clear();
        bottom = std::numeric_limits<float>::infinity();
    }

private:
    struct Info {
        Info(const T& element) : element(element) {}
        T element;
        bool isLowInside = false, isHighInside = false;
    };
    using End = ThresholdChecker<std::size_t>;

    End Sort(bool isReversed, float Span::* end) {
        std::vector<std::size_t> indices(elements.size());
        std::iota(indices.begin(), indices.end(), std::size_t{0});
        return End(std::move(indices), isReversed,
                   [this, end](const std::size_t& index) { return getSpan(elements[index].element).*end; });
    }

    std::function<Span(const T&)> getSpan;
    std::vector<Info> elements;
    End lows = Sort(false, &Span::first), highs = Sort(true, &Span::second);
    float bottom = std::numeric_limits<float>::infinity();  // of the last window
};
