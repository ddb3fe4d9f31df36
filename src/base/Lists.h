// What the standard library of our oldest Debian doesn't have yet.
#pragma once

#include <algorithm>
#include <functional>
#include <ranges>

template <class Range, class Value, class Projection = std::identity>
bool Contains(const Range& range, const Value& value, Projection projection = {}) {
    return std::ranges::find(range, value, projection) != std::ranges::end(range);
}

template <class List, class Range>
void AppendTo(List& list, const Range& more) {
    list.insert(list.end(), std::ranges::begin(more), std::ranges::end(more));
}
