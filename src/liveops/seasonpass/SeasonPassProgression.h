#pragma once

#include "base/GuardedEvent.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/seasonpass/SeasonPassActivation.h"

// How far the player is in the season that runs. It keeps nothing itself: each answer is looked up, since another
// device or new settings can change it at any time. Without a season it answers 0 and false, and changes nothing.
//
// Stages have a number (`SeasonPassRewardsConfig::Stage`; the first one is 1 or 0) and a position (the first one is 0).
// The track, its rewards and what is claimed go by numbers; `GetStage` and what players read are positions.
class SeasonPassProgression final : public IAmountOutsideInventory {
public:
    using Category = SeasonPassRewardsCategoryEnum;

    SeasonPassProgression(std::shared_ptr<IFeatureManager> features, std::shared_ptr<SeasonPassFeatureHandler> handler)
        : features(std::move(features)), handler(std::move(handler)) {}

    // Both are raised after the change was stored.
    GuardedEvent<> SeasonPassPurchased, SeasonPassPointsAdded;

    int GetPoints() const {
        const FeatureInstance season = handler->GetActivatedFeature();
        return season ? handler->GetPoints(*season) : 0;
    }
    std::optional<int> GetAmount(InventoryItem item) const override {
        return item == InventoryItem::SeasonPassPoints ? std::optional(GetPoints()) : std::nullopt;
    }
    int GetStage() const;                                // the position of the last one that is reached
    int GetPointsRemainingForStage(int position) const;  // 0 for one that there isn't
    bool HasReached(const SeasonPassRewardsConfig& stage) const { return GetPoints() >= stage.Points; }
    bool HasPurchasedSeasonPass() const;
    bool HasCollected(Category category, int stageNumber) const;
    bool HasCollectedFreeReward(int stageNumber) const { return HasCollected(Category::Free, stageNumber); }
    bool HasCollectedPremiumReward(int stageNumber) const { return HasCollected(Category::Premium, stageNumber); }
    // Whether the player can claim the reward of a stage in one row. That is so if the stage is reached, has something
    // to give in this row, wasn't claimed yet, and the row is open. The claim buttons ask this, as well as everybody
    // who wants to know where the track opens or whether something waits.
    bool CanClaim(Category category, const SeasonPassRewardsConfig& stage) const;

    void OnPointsAdded(int points);
    void OnSeasonPassPurchased();
    void OnRewardsClaimed(const std::vector<int>& freeStages, const std::vector<int>& premiumStages);  // their numbers

    DateTime GetAboutToEndViewShownTimestamp() const;  // 1970: never
    int GetNumberOfTimesAboutToEndViewShown() const;
    void OnAboutToEndViewShown(DateTime now);

    // Notes what waits to be claimed, and saves.
    void Store();

private:
    // The record also exists after the season was switched off, because the player may still claim what he has earned.
    SeasonPassInstanceCustomData* Data() const { return handler->GetFeatureInstanceCustomData(); }

    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SeasonPassFeatureHandler> handler;
};
