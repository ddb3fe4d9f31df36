#include "base/DidYouMean.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include <fmt/format.h>

#include "base/Text.h"

std::string DidYouMean(std::string_view name, const std::vector<std::string_view>& known) {
    const std::string wanted = Text::ToLower(name);
    std::string_view nearest;
    std::size_t fewest = 1 + wanted.size() / 3;  // letters that may be wrong, and one more
    std::vector<std::size_t> changes;  // that make what was read so far of the one from the other's beginnings
    for (const std::string_view candidate : known) {
        const std::string other = Text::ToLower(candidate);
        if (std::max(other.size(), wanted.size()) - std::min(other.size(), wanted.size()) >= fewest) continue;
        changes.resize(other.size() + 1);
        std::iota(changes.begin(), changes.end(), 0);
        for (std::size_t i = 0; i < wanted.size(); ++i) {
            std::size_t diagonal = std::exchange(changes[0], i + 1);
            for (std::size_t k = 0; k < other.size(); ++k) {
                const std::size_t replaced = diagonal + (wanted[i] != other[k]);
                diagonal = changes[k + 1];
                changes[k + 1] = std::min({replaced, diagonal + 1, changes[k] + 1});
            }
        }
        if (changes.back() >= fewest) continue;
        fewest = changes.back();
        nearest = candidate;
    }
    return nearest.empty() ? "" : fmt::format("; did you mean '{}'?", nearest);
}
