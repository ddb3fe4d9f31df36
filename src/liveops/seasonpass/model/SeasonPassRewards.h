// Which rewards the player can have, and how he gets them.
#pragma once

#include "liveops/seasonpass/model/SeasonPassPurchases.h"

class IInventoryManager;

class SeasonPassRewardsController final {
public:
    using Category = SeasonPassRewardsCategoryEnum;

    SeasonPassRewardsController(std::shared_ptr<SeasonPassFeatureHandler> handler,
                                std::shared_ptr<SeasonPassProgression> progression,
                                std::shared_ptr<SeasonPassGameItemsHandler> gameItems,
                                std::shared_ptr<IInventoryManager> inventory)
        : handler(std::move(handler)),
          progression(std::move(progression)),
          gameItems(std::move(gameItems)),
          inventory(std::move(inventory)) {
        leaving = this->handler->Leaving.Subscribe([this] { GiveWhatWaits(); });
    }

    GuardedEvent<Category, int> RewardsClaimed;  // and the stage's number

    // Claims the reward of a stage in one row, and returns the items, which the player owns from then on. Show them
    // with ShowRewards. When the reward can't be claimed or another purchase is running, this returns nothing and
    // changes nothing.
    std::optional<std::vector<ItemAmount>> TryClaimRewards(Category category, int stageNumber);
    // Claims everything that can be claimed, at the end of a season.
    std::optional<std::vector<ItemAmount>> TryClaimAllRewards();
    // Lets rewards that the player has got already fly to where he keeps them. Ends when they have arrived.
    static Routine ShowRewards(std::vector<ItemAmount> rewards);

    // Lists for the screens: each item once, with the sum of its amounts. Empty without a season.
    SeasonPassRewards GetAllUnclaimedRewardsForCurrentPassAggregated() const;
    // What a player could claim at once if he bought the pass now.
    SeasonPassRewards GetAllImmediatelyClaimablePremiumRewardsOnBuyingSeasonPass() const;
    SeasonPassRewards GetPreviewRewards() const;  // all of the pass
    static SeasonPassRewards GetAggregatedRewardsData(const SeasonPassRewards& rewards);

private:
    std::optional<std::vector<ItemAmount>> Claim(const SeasonPassMetadata& season, std::vector<int> freeStages,
                                                 std::vector<int> premiumStages);
    void GiveWhatWaits();

    std::shared_ptr<SeasonPassFeatureHandler> handler;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<SeasonPassGameItemsHandler> gameItems;
    std::shared_ptr<IInventoryManager> inventory;
    Subscription leaving;
};
