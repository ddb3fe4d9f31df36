#include "liveops/seasonpass/SeasonPassProgression.h"

#include <algorithm>
#include <utility>

#include "base/Lists.h"

int SeasonPassProgression::GetStage() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    return season ? season->PositionReached(GetPoints()) : 0;
}

int SeasonPassProgression::GetPointsRemainingForStage(int position) const {
    const auto season = Data() ? handler->GetFeatureInstanceMetaData() : nullptr;
    if (!season || !std::in_range<std::size_t>(position)) return 0;
    const auto index = static_cast<std::size_t>(position);
    return index < season->Rewards.size() ? std::max(0, season->Rewards[index].Points - GetPoints()) : 0;
}

bool SeasonPassProgression::HasPurchasedSeasonPass() const {
    const auto* data = Data();
    return data && data->SeasonPassPurchased;
}

bool SeasonPassProgression::HasCollected(Category category, int stageNumber) const {
    const auto* data = Data();
    return data &&
           Contains(category == Category::Free ? data->FreeRewardsStagesCollected : data->PremiumRewardsStagesCollected,
                    stageNumber);
}

bool SeasonPassProgression::CanClaim(Category category, const SeasonPassRewardsConfig& stage) const {
    return Data() && HasReached(stage) && (category == Category::Free || HasPurchasedSeasonPass()) &&
           !HasCollected(category, stage.Stage) &&
           std::ranges::any_of(stage.Rewards(category), &SeasonPassItemRewardData::CanBeGiven);
}

void SeasonPassProgression::OnPointsAdded(int points) {
    auto* data = Data();
    if (!data || points <= 0) return;
    data->AccumulatedPoints = AddWithLimit(std::max(data->AccumulatedPoints, 0), points);
    Store();
    SeasonPassPointsAdded.Raise();
}

void SeasonPassProgression::OnSeasonPassPurchased() {
    auto* data = Data();
    if (!data) return;
    data->SeasonPassPurchased = true;
    Store();
    SeasonPassPurchased.Raise();
}

void SeasonPassProgression::OnRewardsClaimed(const std::vector<int>& freeStages,
                                             const std::vector<int>& premiumStages) {
    auto* data = Data();
    if (!data) return;
    AppendTo(data->FreeRewardsStagesCollected, freeStages);
    AppendTo(data->PremiumRewardsStagesCollected, premiumStages);
    Store();
}

void SeasonPassProgression::Store() {
    const auto season = Data() ? handler->GetFeatureInstanceMetaData() : nullptr;
    auto* type = handler->GetFeatureTypeCustomData();
    if (season && type && !season->SeasonId.empty()) {
        const auto find = [&](Category category) {
            SeasonPassRewards unclaimed;
            for (const SeasonPassRewardsConfig& stage : season->Rewards) {
                if (CanClaim(category, stage)) AppendTo(unclaimed, stage.Rewards(category));
            }
            std::erase_if(unclaimed, [](const SeasonPassItemRewardData& reward) { return !reward.CanBeGiven(); });
            return unclaimed;
        };
        type->UnclaimedRewardsPerSeason[season->SeasonId] = {find(Category::Free), find(Category::Premium)};
    }
    features->Save();
}

// ---- What he was reminded of

DateTime SeasonPassProgression::GetAboutToEndViewShownTimestamp() const {
    const auto* data = Data();
    return data ? data->AboutToEndViewShownTimestamp : DateTime::FromUnixSeconds(0);
}
int SeasonPassProgression::GetNumberOfTimesAboutToEndViewShown() const {
    const auto* data = Data();
    return data ? data->NumberOfTimesAboutToEndReminderShown : 0;
}
void SeasonPassProgression::OnAboutToEndViewShown(DateTime now) {
    auto* data = Data();
    if (!data) return;
    data->AboutToEndViewShownTimestamp = now;
    ++data->NumberOfTimesAboutToEndReminderShown;
    features->Save();
}
