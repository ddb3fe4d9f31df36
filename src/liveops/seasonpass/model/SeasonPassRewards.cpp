#include "liveops/seasonpass/model/SeasonPassRewards.h"

#include <algorithm>

#include "base/Lists.h"
#include "inventory/RewardView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

using enum SeasonPassRewardsCategoryEnum;

std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::TryClaimRewards(Category category,
                                                                                    int stageNumber) {
    const auto season = handler->GetFeatureInstanceMetaData();
    const SeasonPassRewardsConfig* stage = season ? season->FindStage(stageNumber) : nullptr;
    if (!stage || !progression->CanClaim(category, *stage)) return {};
    const std::vector<int> stages{stageNumber}, none;
    auto given = Claim(stage->Rewards(category), category == Free ? stages : none, category == Free ? none : stages);
    if (given) RewardsClaimed.Raise(category, stageNumber);
    return given;
}

std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::TryClaimAllRewards() {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return {};
    SeasonPassRewards rewards;
    std::vector<int> freeStages, premiumStages;
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        for (const Category category : {Free, Premium}) {
            if (!progression->CanClaim(category, stage)) continue;
            AppendTo(rewards, stage.Rewards(category));
            (category == Free ? freeStages : premiumStages).push_back(stage.Stage);
        }
    }
    return rewards.empty() ? std::nullopt : Claim(GetAggregatedRewardsData(rewards), freeStages, premiumStages);
}

// The marks belong to the step that gives: whenever the game ends, the player has both or neither.
std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::Claim(const SeasonPassRewards& rewards,
                                                                          std::vector<int> freeStages,
                                                                          std::vector<int> premiumStages) {
    const bool isGiven = gameItems->Purchase(rewards, [progression = progression, freeStages, premiumStages] {
        progression->OnRewardsClaimed(freeStages, premiumStages);
    });
    if (!isGiven) return {};
    std::vector<ItemAmount> items;
    for (const SeasonPassItemRewardData& reward : rewards) {
        if (reward.CanBeGiven() && reward.SpecialItemId.empty())
            items.push_back({InventoryItem(reward.ItemId), reward.Amount});
    }
    return items;
}

Routine SeasonPassRewardsController::ShowRewards(std::vector<ItemAmount> rewards) {
    if (rewards.empty()) co_return;
    co_yield UIViewManager::Instance()
        .ShowView<RewardView>(RewardView::Input{L::Get("Your rewards"), std::move(rewards)})
        .WaitForClose();
}

// ---- Lists

SeasonPassRewards SeasonPassRewardsController::GetAllUnclaimedRewardsForCurrentPassAggregated() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return {};
    SeasonPassRewards rewards;
    for (const Category category : {Free, Premium}) {
        for (const SeasonPassRewardsConfig& stage : season->Rewards) {
            if (progression->CanClaim(category, stage)) AppendTo(rewards, stage.Rewards(category));
        }
    }
    return GetAggregatedRewardsData(rewards);
}

SeasonPassRewards SeasonPassRewardsController::GetAllImmediatelyClaimablePremiumRewardsOnBuyingSeasonPass() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return {};
    SeasonPassRewards rewards;
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        if (progression->HasReached(stage) && !progression->HasCollectedPremiumReward(stage.Stage))
            AppendTo(rewards, stage.PremiumRewards);
    }
    return GetAggregatedRewardsData(rewards);
}

SeasonPassRewards SeasonPassRewardsController::GetPreviewRewards() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return {};
    SeasonPassRewards rewards;
    for (const SeasonPassRewardsConfig& stage : season->Rewards) AppendTo(rewards, stage.PremiumRewards);
    return GetAggregatedRewardsData(rewards);
}

// In the order in which they first appear.
SeasonPassRewards SeasonPassRewardsController::GetAggregatedRewardsData(const SeasonPassRewards& rewards) {
    SeasonPassRewards sums;
    for (const SeasonPassItemRewardData& reward : rewards) {
        if (!reward.CanBeGiven()) continue;
        const std::string item = reward.SpecialItemId.empty() ? reward.ItemId : "";
        const auto sum = std::ranges::find_if(sums, [&](const SeasonPassItemRewardData& one) {
            return one.ItemId == item && one.SpecialItemId == reward.SpecialItemId;
        });
        if (sum == sums.end())
            sums.push_back({.ItemId = item, .SpecialItemId = reward.SpecialItemId, .Amount = reward.Amount});
        else
            sum->Amount = AddWithLimit(sum->Amount, reward.Amount);
    }
    return sums;
}
