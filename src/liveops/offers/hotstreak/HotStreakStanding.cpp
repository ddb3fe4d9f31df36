#include "liveops/offers/HotStreakManager.h"

int HotStreakStanding::CurrentTierIndex() const {
    auto index = static_cast<int>(tiers.size()) - 1;
    while (index >= 0 && tiers[static_cast<std::size_t>(index)].RequiredWins > wins) --index;
    return index;
}

std::vector<ItemAmount> HotStreakStanding::CurrentTierBonus() const {
    const int tier = CurrentTierIndex();
    return tier < 0 ? std::vector<ItemAmount>() : tiers[static_cast<std::size_t>(tier)].Bonuses;
}

int HotStreakStanding::MaxWins() const { return tiers.empty() ? 0 : tiers.back().RequiredWins; }

float HotStreakStanding::CalculateProgressAsPercentage() const {
    if (tiers.empty()) return 0;
    const auto next = static_cast<std::size_t>(CurrentTierIndex() + 1);
    if (next == tiers.size()) return 1;
    const int begin = next == 0 ? 0 : tiers[next - 1].RequiredWins, end = tiers[next].RequiredWins;
    const float share = static_cast<float>(wins - begin) / static_cast<float>(end - begin);
    return (static_cast<float>(next) + share) / static_cast<float>(tiers.size());
}
