#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "inventory/InventoryManager.h"
#include "levels/MainProgressionManager.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/NewPlayer.h"

namespace {

struct BonusDropTest : NewPlayer {
    BonusDropManager Make(int interval, int required, const std::string& pool) {
        return {
            inventory, BoostersForSagaSystemBuilder({inventory, settings, progression}).Build().boostersForSaga,
            progression, settings,
            std::make_shared<ConfigurationRepository>(fmt::format(
                R"({{"BonusDropConfig": {{"PresentsSpawnIntervalInMoves": {}, "PresentsRequiredForBonus": {}, "RewardPool": [{}]}}}})",
                interval, required, pool))};
    }

    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<InventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<IMainProgression> progression =
        std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
};

constexpr const char *coins = R"({"Type": "Coin", "Amount": 50})",
                     *lockedBooster = R"({"Type": "BoosterShield", "Amount": 1})";

}  // namespace

TEST_F(BonusDropTest, OneHidesAfterSoManyTurnsUntilThereAreEnough) {
    BonusDropManager drops = Make(20, 2, coins);
    for (int i = 0; i < 19; ++i) drops.MarkMove();
    EXPECT_FALSE(drops.CanSpawnItem());
    drops.MarkMove();
    EXPECT_TRUE(drops.CanSpawnItem());
    drops.CollectDrop();
    EXPECT_EQ(drops.GetProgress(), "1/2");
    EXPECT_TRUE(drops.GetMessage().contains(' ')) << "no sentence: " << drops.GetMessage();
    EXPECT_TRUE(drops.CanSpawnItem());
    drops.CollectDrop();
    EXPECT_FALSE(drops.CanSpawnItem());
}

TEST_F(BonusDropTest, ThePrizeTakesWhatItCostsAndNoMore) {
    BonusDropManager drops = Make(20, 10, coins);
    EXPECT_FALSE(drops.ClaimPrize());
    inventory->SetAmount(InventoryItem::BonusDrop, 12, {});
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    MapPopupFlow flow;
    drops.TryShowPopup(-1, flow);
    EXPECT_EQ(flow.popups.size(), 1u);
    EXPECT_FLOAT_EQ(drops.NormalizedPrizeProgress(), 1.2f);
    EXPECT_EQ(drops.ClaimPrize(), (ItemAmount{InventoryItem::Coin, 50}));
    EXPECT_EQ(drops.DropsCollected(), 2);
    EXPECT_FALSE(drops.ClaimPrize());
    EXPECT_EQ(inventory->Coins(), 150);
}

// An older version of the game doesn't know how many prizes were given.
TEST_F(BonusDropTest, EachPrizeIsGivenAlsoWhenTheirCountWasLost) {
    BonusDropManager drops = Make(20, 10, coins);
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    inventory->SetAmount(InventoryItem::BonusDrop, 20, {});
    EXPECT_TRUE(drops.ClaimPrize());
    settings->GetSettings<BonusDropManager::PersistableState>().Prizes = 0;
    EXPECT_TRUE(drops.ClaimPrize());
    EXPECT_EQ(drops.DropsCollected(), 0);
    EXPECT_EQ(inventory->Coins(), 200);
}

TEST_F(BonusDropTest, LockedBoostersAreThePrizeOnlyWhenThereIsNoOther) {
    inventory->SetAmount(InventoryItem::BonusDrop, 1000, {});
    BonusDropManager both = Make(20, 1, std::string(lockedBooster) + "," + coins);
    EXPECT_EQ(both.Prizes().size(), 1u) << "the machine shows only what can be won";
    for (int i = 0; i < 50; ++i) EXPECT_EQ(both.ClaimPrize()->ItemId, InventoryItem::Coin);
    EXPECT_EQ(Make(20, 1, lockedBooster).ClaimPrize()->ItemId, InventoryItem::BoosterShield);
}

// Mistakes in the configuration give nothing away, and take nothing.
TEST_F(BonusDropTest, WithoutAPriceOrAPrizeNothingIsExchanged) {
    inventory->SetAmount(InventoryItem::BonusDrop, 5, {});
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    for (const auto& [required, pool] :
         {std::pair{0, coins}, {-3, coins}, {5, ""}, {5, R"({"Type": "Coin", "Amount": -50})"}}) {
        BonusDropManager drops = Make(20, required, pool);
        EXPECT_FALSE(drops.PrizeAvailable()) << required << pool;
        EXPECT_FALSE(drops.ClaimPrize()) << required << pool;
        EXPECT_EQ(drops.DropsCollected(), 5);
        EXPECT_EQ(inventory->Coins(), 100);
    }
    EXPECT_FALSE(Make(20, 0, coins).ArePresentsEnabled());
    EXPECT_FALSE(Make(0, 5, coins).ArePresentsEnabled());
}
