#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

// Amounts are added without an overflow: they stop at the greatest and the least int.
inline int ToAmount(std::int64_t number) {
    return static_cast<int>(
        std::clamp<std::int64_t>(number, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
inline int AddAmounts(std::int64_t a, std::int64_t b) { return ToAmount(a + b); }
