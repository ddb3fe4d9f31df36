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
          inventory(std::move(inventory)) {}

    GuardedEvent<Category, int> RewardsClaimed;  // and the stage's number

    // Gives what a stage has in one row, and marks it as claimed. What the player has got now: show it with
    // ShowRewards. Nothing, and nothing has changed, when it can't be claimed or another purchase runs.
    std::optional<std::vector<ItemAmount>> TryClaimRewards(Category category, int stageNumber);
    // The same with all that can be claimed, for the end of a season.
    std::optional<std::vector<ItemAmount>> TryClaimAllRewards();
    // Lets rewards that the player has got already fly to where he keeps them. Ends when they have arrived.
    static Routine ShowRewards(std::vector<ItemAmount> rewards);

    // Lists for the screens: each item once, with the sum of its amounts. Empty without a season.
    SeasonPassRewards GetAllUnclaimedRewardsForCurrentPassAggregated() const;
    // What a player who buys the pass now can claim at once.
    SeasonPassRewards GetAllImmediatelyClaimablePremiumRewardsOnBuyingSeasonPass() const;
    SeasonPassRewards GetPreviewRewards() const;  // all of the pass
    static SeasonPassRewards GetAggregatedRewardsData(const SeasonPassRewards& rewards);

private:
    std::optional<std::vector<ItemAmount>> Claim(const SeasonPassMetadata& season, std::vector<int> freeStages,
                                                 std::vector<int> premiumStages);

    std::shared_ptr<SeasonPassFeatureHandler> handler;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<SeasonPassGameItemsHandler> gameItems;
    std::shared_ptr<IInventoryManager> inventory;
};
