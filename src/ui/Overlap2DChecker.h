#pragma once

#include <functional>
#include <numeric>
#include <utility>
#include <vector>

#include "base/Vectors.h"
#include "ui/ThresholdChecker.h"

// Tells which of a fixed set of elements overlap a rectangle that moves. A small step costs little, however many
// elements there are. Elements that only touch the rectangle don't overlap it.
template <class T>
class Overlap2DChecker {
public:
    Overlap2DChecker(const std::vector<T>& source, std::function<Rect(const T&)> getRect)
        : getRect(std::move(getRect)), elements(source.begin(), source.end()) {}
    Overlap2DChecker(const Overlap2DChecker&) = delete;
    Overlap2DChecker& operator=(const Overlap2DChecker&) = delete;

    // Reports (element, whether it is inside) for each side of an element that comes in or goes out, so the same news
    // may come several times.
    template <class Callback>
    void Check(Rect area, Callback&& callback) {
        const auto set = [&](bool Info::* side) {
            return [this, side, &callback](std::size_t index, bool isInside) {
                Info& info = elements[index];
                info.*side = isInside;
                if (!isJumping) callback(info.element, info.IsInside());
            };
        };
        for (bool hasMoved = true; hasMoved;) {
            hasMoved = bottoms.Check(area.Top(), set(&Info::isBottomInside));
            hasMoved |= tops.Check(area.y, set(&Info::isTopInside));
            hasMoved |= lefts.Check(area.Right(), set(&Info::isLeftInside));
            hasMoved |= rights.Check(area.x, set(&Info::isRightInside));
        }
    }

    // Checks between StartJump and EndJump report nothing. EndJump then reports what has changed in total.
    void StartJump() {
        isJumping = true;
        before.clear();
        for (const Info& info : elements) before.push_back(info.IsInside());
    }
    template <class Callback>
    void EndJump(Callback&& callback) {
        isJumping = false;
        for (std::size_t i = 0; i < before.size(); ++i) {
            if (elements[i].IsInside() != before[i]) callback(elements[i].element, elements[i].IsInside());
        }
        before.clear();
    }

private:
    struct Info {
        Info(const T& element) : element(element) {}
        T element;
        bool isTopInside = false, isBottomInside = false, isLeftInside = false, isRightInside = false;
        bool IsInside() const { return isTopInside && isBottomInside && isLeftInside && isRightInside; }
    };
    using Side = ThresholdChecker<std::size_t>;

    Side Sort(bool isReversed, float (*edge)(const Rect&)) {
        std::vector<std::size_t> indices(elements.size());
        std::iota(indices.begin(), indices.end(), std::size_t{0});
        return Side(std::move(indices), isReversed,
                    [this, edge](const std::size_t& index) { return edge(getRect(elements[index].element)); });
    }

    std::function<Rect(const T&)> getRect;
    std::vector<Info> elements;
    Side tops = Sort(true, [](const Rect& rect) { return rect.Top(); });
    Side bottoms = Sort(false, [](const Rect& rect) { return rect.y; });
    Side lefts = Sort(false, [](const Rect& rect) { return rect.x; });
    Side rights = Sort(true, [](const Rect& rect) { return rect.Right(); });
    std::vector<bool> before;
    bool isJumping = false;
};
