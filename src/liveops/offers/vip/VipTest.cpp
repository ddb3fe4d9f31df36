#include <gtest/gtest.h>

#include "cloud/sync/CloudTypes.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "liveops/offers/NewPlayer.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/unused/VipPopups.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendShop.h"

namespace {

std::string Config(const std::string& startReward, const std::string& dailyRewards) {
    return fmt::format(
        R"({{"VipProgramConfig": {{"LevelRequiredForVip": 5, "StartReward": {{"Rewards": [{}]}}, "DailyRewards": [{}]}}}})",
        startReward, dailyRewards);
}
// Daily rewards for a week, each with a different amount.
std::string Week() {
    std::string days;
    for (int i = 0; i < 7; ++i)
        days += fmt::format(R"({}{{"Rewards": [{{"Type": "Coin", "Amount": {}}}]}})", i ? "," : "", i + 1);
    return days;
}
constexpr const char* shield = R"({"Type": "BoosterShield", "Amount": 1})";

struct VipTest : NewPlayer {
    std::shared_ptr<VipManager> Make(const std::string& config) {
        return std::make_shared<VipManager>(settings, std::make_shared<ConfigurationRepository>(config), progression,
                                            inventory, shop, clock);
    }
    void BuyVip() { shop.ShopItemBought.Raise(ShopItem{.Type = "ShopItemVip"}); }
    void PassDays(int days) { clock->now = clock->now + TimeSpan::FromDays(days); }
    std::vector<int> Take() {
        std::vector<int> amounts;
        for (const ItemAmount& reward : vip->GivePendingBonus()) amounts.push_back(reward.Amount);
        return amounts;
    }
    void Restart() {
        vip.reset();
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        vip = Make(Config(shield, Week()));
    }

    Scene scene;
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<IInventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<IMainProgression> progression =
        std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
    std::shared_ptr<SettableClock> clock =
        std::make_shared<SettableClock>(DateTime::Of(2026, 5, 4, 18, 30, 0, DateTime::Kind::Local).ToUtc());
    PretendShop shop;
    std::shared_ptr<VipManager> vip = Make(Config(shield, Week()));
};

}  // namespace

TEST_F(VipTest, PresentsOfDaysWithoutTheGameWait) {
    EXPECT_FALSE(vip->UserIsVip());
    EXPECT_FALSE(vip->IsBonusPending());
    shop.ShopItemBought.Raise(ShopItem{.Type = "ShopItemContinue"});
    EXPECT_FALSE(vip->UserIsVip());
    BuyVip();
    EXPECT_TRUE(settings->GetSettings<PublicUserSettings>().userIsVip);
    EXPECT_EQ(vip->GetNumberOfPendingBonuses(), 1);
    EXPECT_EQ(vip->GetDaysLeft(), 30);

    PassDays(3);
    EXPECT_EQ(vip->GetNumberOfPendingBonuses(), 4);
    EXPECT_EQ(Take(), (std::vector{1, 1, 2, 3}));
    EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 1);
    EXPECT_EQ(inventory->Coins(), 6);
    EXPECT_EQ(vip->GetDaysLeft(), 27);
    EXPECT_EQ(Take(), std::vector<int>());
}

TEST_F(VipTest, TheNextPresentComesAtMidnight) {
    BuyVip();
    Take();
    EXPECT_EQ(vip->GetSecondsLeftUntilNextBonusStr(), "05:30:00");
    clock->now = clock->now + TimeSpan::FromSeconds(5.5 * 3600 - 1);
    EXPECT_FALSE(vip->IsBonusPending());
    clock->now = clock->now + TimeSpan::FromSeconds(1);
    EXPECT_TRUE(vip->IsBonusPending());
    PassDays(-2);  // the clock was set back
    EXPECT_FALSE(vip->IsBonusPending());
    EXPECT_EQ(vip->GetSecondsLeftUntilNextBonusStr(), "02:00:00:00");
}

TEST_F(VipTest, BoughtByAClockThatWasAheadItBeginsWhenThatIsSetRight) {
    PassDays(100);
    BuyVip();
    Take();
    PassDays(1);
    Take();
    PassDays(-101);
    EXPECT_FALSE(vip->IsBonusPending());
    EXPECT_EQ(vip->GetDaysLeft(), 29);
    PassDays(1);
    EXPECT_EQ(vip->GetNumberOfPendingBonuses(), 1);
    PassDays(28);
    Take();
    EXPECT_FALSE(vip->UserIsVip());
}

TEST_F(VipTest, TheLastPresentEndsIt) {
    BuyVip();
    Take();
    PassDays(40);
    const auto bonus = Take();
    EXPECT_EQ(bonus.size(), 30u);
    EXPECT_EQ(bonus.back(), 2);
    EXPECT_FALSE(vip->UserIsVip());
    EXPECT_FALSE(settings->GetSettings<PublicUserSettings>().userIsVip);
    PassDays(1);
    EXPECT_FALSE(vip->IsBonusPending());
}

// The store reports a first payment after the player has bought a second subscription.
TEST_F(VipTest, ASecondSubscriptionFollowsTheFirst) {
    BuyVip();
    Take();
    BuyVip();
    EXPECT_EQ(vip->GetDaysLeft(), 60);
    EXPECT_FALSE(vip->IsBonusPending());
    PassDays(100);
    EXPECT_EQ(Take().size(), 61u);
    EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 2);
    EXPECT_FALSE(vip->UserIsVip());
}

TEST_F(VipTest, ANewSubscriptionBeginsAtOnceWhateverTheClockSaidBefore) {
    BuyVip();
    PassDays(40);
    EXPECT_EQ(Take().size(), 31u);
    PassDays(-40);
    for (int day = 0; day < 2; ++day) {
        if (day == 0) BuyVip();
        EXPECT_EQ(Take(), std::vector{1}) << day;
        PassDays(1);
    }
}

// An older version of the game doesn't know how many gifts were given.
TEST_F(VipTest, EachGiftComesAlsoWhenTheirCountWasLost) {
    BuyVip();
    PassDays(2);
    EXPECT_EQ(Take().size(), 3u);
    settings->GetSettings<VipState>().GiftsGiven = 0;
    PassDays(1);
    EXPECT_EQ(Take(), std::vector{3});
}

TEST_F(VipTest, TheFirstPresentSurvivesARestart) {
    BuyVip();
    Restart();
    EXPECT_EQ(Take(), std::vector{1});
}

// Friends can see who is a VIP. The settings of another device may still say so after the subscription has ended here.
TEST_F(VipTest, MergingTellsFriendsTheTruth) {
    settings->GetSettings<PublicUserSettings>().userIsVip = true;
    settings->settingsSynced.Raise();
    EXPECT_FALSE(settings->GetSettings<PublicUserSettings>().userIsVip);
}

TEST_F(VipTest, IsOfferedAtCertainLevels) {
    const auto database = std::make_shared<MainLevelDatabase>();
    for (int i = 1; i <= 180; ++i) database->levelStubs.emplace_back().humanNumber = i;
    LevelDatabaseCollection::Instance().Add(database);
    database->weekOneMaxAvailableHumanLevel = database->maxSupportedHumanLevel = 180;
    const auto popups = MakeVipPopups(vip);
    // The offers that come at these levels. The player may have won each of the levels on another device.
    const auto offered = [&](std::vector<int> levels) {
        std::string told;
        settings->GetSettings<VipNews>() = {};
        for (const int level : levels) {
            progression->Developer_CompleteLevels(level - 2, 1, false);
            for (const auto& popup : popups) {
                MapPopupFlow flow;
                popup->TryShowPopup(-1, flow);
                if (flow.popups.empty()) continue;
                told += fmt::format("{} at {}, ", popup->Name(), level);
                vip->NewsWereTold();
            }
        }
        return told;
    };
    EXPECT_EQ(offered({1, 4, 5, 5, 6, 69, 70, 71, 119, 125, 169, 170}),
              "VipUnlockedPopup at 5, VipReminderPopup at 70, VipReminderPopup at 125, VipReminderPopup at 170, ");
    EXPECT_EQ(offered({100, 100}), "VipUnlockedPopup at 100, ");
    BuyVip();
    EXPECT_EQ(offered({5, 70}), "VipUnlockedPopup at 5, ");
}

// A mistake in the configuration must not take anything from the player, nor keep him in the view.
TEST_F(VipTest, ADayWithoutAPresentIsOverAllTheSame) {
    vip = Make(Config(R"({"Type": "Coin", "Amount": -500})", ""));
    BuyVip();
    PassDays(2);
    EXPECT_EQ(Take(), std::vector<int>());
    EXPECT_FALSE(vip->IsBonusPending());
}
