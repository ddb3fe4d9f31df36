#include "liveops/seasonpass/SeasonPassData.h"

#include <algorithm>

#include "liveops/seasonpass/SeasonPassSpecialRewards.h"

bool SeasonPassItemRewardData::CanBeGiven() const {
    return Amount >= 1 &&
           !(SpecialItemId.empty() ? ItemId.empty()
                                   : SeasonPassSpecialRewardsRegistry::IsRewardPreviewItem(SpecialItemId));
}

const SeasonPassRewardsConfig* SeasonPassMetadata::FindStage(int number) const {
    const auto found = std::ranges::find(Rewards, number, &SeasonPassRewardsConfig::Stage);
    return found == Rewards.end() ? nullptr : &*found;
}

int SeasonPassMetadata::PositionReached(int points) const {
    const auto next = std::ranges::find_if(Rewards, [&](const auto& stage) { return stage.Points > points; });
    return std::max(0, static_cast<int>(next - Rewards.begin()) - 1);
}

bool SeasonPassMetadata::HasPremiumRewards() const {
    return std::ranges::any_of(Rewards, [](const auto& stage) { return !stage.PremiumRewards.empty(); });
}

int SeasonPassConfig::GetPoints(int attempt, bool isHard) const {
    const auto& table = isHard ? PointsPerLevelAttemptForHardLevels : PointsPerLevelAttemptForRegularLevels;
    if (table.empty()) return 0;
    const auto exact = std::ranges::find(table, attempt, &PointsPerLevelAttempt::LevelAttempt);
    const auto last = std::ranges::max_element(table, {}, &PointsPerLevelAttempt::LevelAttempt);
    return std::max(0, (exact == table.end() ? last : exact)->Points);
}

bool SeasonPassMetadata::IsSound() const {
    if (SeasonId.empty() || Rewards.empty() || Rewards.front().Points != 0 || FirstNumber() < 0 || FirstNumber() > 1)
        return false;
    const auto isSomething = [](const SeasonPassItemRewardData& reward) { return reward.Amount >= 1; };
    for (std::size_t i = 0; i < Rewards.size(); ++i) {
        const SeasonPassRewardsConfig& stage = Rewards[i];
        if (PositionOf(stage) != static_cast<int>(i) || (i > 0 && stage.Points <= Rewards[i - 1].Points)) return false;
        if (!std::ranges::all_of(stage.FreeRewards, isSomething) ||
            !std::ranges::all_of(stage.PremiumRewards, isSomething))
            return false;
    }
    return true;
}
