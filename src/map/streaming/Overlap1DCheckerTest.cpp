#include "map/streaming/Overlap1DChecker.h"

#include <random>
#include <set>

#include <gtest/gtest.h>

namespace {

using Span = std::pair<float, float>;

bool Overlap(Span a, Span b) { return a.first < b.second && a.second > b.first; }

}  // namespace

// Wherever the window goes, in small steps or far jumps, those inside are the ones that a plain search finds, and
// nothing that it jumps over comes in for a moment.
TEST(Overlap1DCheckerTest, FindsWhatAPlainSearchFinds) {
    std::mt19937 random(7);
    const auto between = [&](int low, int high) {
        return static_cast<float>(std::uniform_int_distribution(low, high)(random));
    };
    std::vector<Span> spans;
    for (int i = 0; i < 400; ++i) {
        const float low = between(0, 6000) + 0.5f;  // none ends just where a window does
        spans.emplace_back(low, low + between(1, 300));
    }
    std::vector<std::size_t> indices(spans.size());
    std::iota(indices.begin(), indices.end(), std::size_t{0});
    Overlap1DChecker<std::size_t> checker(indices, [&](const std::size_t& index) { return spans[index]; });

    std::set<std::size_t> inside;
    float bottom = 0;
    for (int step = 0; step < 1000; ++step) {
        bottom = step % 10 == 0 ? between(-500, 6500) : bottom + between(-40, 40);
        const Span window(bottom, bottom + between(400, 1200));
        if (step % 50 == 49) {
            checker.Clear();
            inside.clear();
        }
        checker.Check(window, [&](std::size_t index, bool isInside) {
            ASSERT_TRUE(!isInside || Overlap(spans[index], window)) << "came in for a moment at step " << step;
            if (isInside)
                inside.insert(index);
            else
                inside.erase(index);
        });
        for (const std::size_t index : indices)
            ASSERT_EQ(inside.contains(index), Overlap(spans[index], window)) << "at step " << step;
    }
}
