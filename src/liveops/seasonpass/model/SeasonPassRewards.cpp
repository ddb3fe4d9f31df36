#include "liveops/seasonpass/model/SeasonPassRewards.h"

#include <algorithm>
#include <map>

#include "base/Lists.h"
#include "inventory/IInventoryManager.h"
#include "inventory/RewardView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

using enum SeasonPassRewardsCategoryEnum;

namespace {

std::vector<ItemAmount> ItemsOf(const SeasonPassRewards& rewards) {
    std::vector<ItemAmount> items;
    for (const SeasonPassItemRewardData& reward : rewards) {
        if (reward.CanBeGiven() && reward.SpecialItemId.empty())
            items.push_back({InventoryItem(reward.ItemId), reward.Amount});
    }
    return items;
}

}  // namespace

std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::TryClaimRewards(Category category,
                                                                                    int stageNumber) {
    const auto season = handler->GetFeatureInstanceMetaData();
    const SeasonPassRewardsConfig* stage = season ? season->FindStage(stageNumber) : nullptr;
    if (!stage || !progression->CanClaim(category, *stage)) return {};
    const std::vector<int> stages{stageNumber}, none;
    auto given = Claim(*season, category == Free ? stages : none, category == Free ? none : stages);
    if (given) RewardsClaimed.Raise(category, stageNumber);
    return given;
}

std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::TryClaimAllRewards() {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return {};
    std::vector<int> freeStages, premiumStages;
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        if (progression->CanClaim(Free, stage)) freeStages.push_back(stage.Stage);
        if (progression->CanClaim(Premium, stage)) premiumStages.push_back(stage.Stage);
    }
    if (freeStages.empty() && premiumStages.empty()) return {};
    return Claim(*season, std::move(freeStages), std::move(premiumStages));
}

// The rewards are given and marked as claimed in the same step, so the player has both or neither, whenever the game
// ends. Another device may give the same rewards without a connection, which then count once.
std::optional<std::vector<ItemAmount>> SeasonPassRewardsController::Claim(const SeasonPassMetadata& season,
                                                                          std::vector<int> freeStages,
                                                                          std::vector<int> premiumStages) {
    SeasonPassRewards rewards;
    std::map<std::string, std::vector<ItemAmount>> presents;
    for (const Category category : {Free, Premium}) {
        for (const int number : category == Free ? freeStages : premiumStages) {
            const SeasonPassRewards& ofStage = season.FindStage(number)->Rewards(category);
            AppendTo(rewards, ofStage);
            presents[season.PresentId(category, number)] = ItemsOf(ofStage);
        }
    }
    rewards = GetAggregatedRewardsData(rewards);
    const bool isGiven = gameItems->Purchase(rewards, [=, progression = progression, inventory = inventory] {
        for (const auto& [id, items] : presents) inventory->NotePresent(id, items);
        progression->OnRewardsClaimed(freeStages, premiumStages);
    });
    return isGiven ? std::optional(ItemsOf(rewards)) : std::nullopt;
}

// Two devices are being joined, and the shop may be busy, so the inventory gets the rewards without it.
void SeasonPassRewardsController::GiveWhatWaits() {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return;
    std::map<Category, std::vector<int>> given;
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        for (const Category category : {Free, Premium}) {
            if (!progression->CanClaim(category, stage)) continue;
            inventory->AddPresent(season->PresentId(category, stage.Stage), ItemsOf(stage.Rewards(category)),
                                  "ClaimSeasonPassReward");
            given[category].push_back(stage.Stage);
        }
    }
    progression->OnRewardsClaimed(given[Free], given[Premium]);
}

Routine SeasonPassRewardsController::ShowRewards(std::vector<ItemAmount> rewards) {
    if (rewards.empty()) co_return;
    co_yield UIViewManager::Instance()
        .ShowView<RewardView>(RewardView::Input{L::Get("Your presents"), std::move(rewards)})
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
