#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/BoosterUnlocked.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "inventory/InventoryManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "ui/UIViewManager.h"

namespace {

// The game's own boosters, on a map of thirty levels.
struct BoostersForSagaTest : testing::Test {
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<MainProgressionManager> progression;
    std::shared_ptr<IBoostersForSaga> boosters;

    BoostersForSagaTest() {
        const auto database = std::make_shared<MainLevelDatabase>();
        for (int number = 1; number <= 30; ++number) database->levelStubs.emplace_back().humanNumber = number;
        database->weekOneMaxAvailableHumanLevel = database->maxSupportedHumanLevel = 30;
        Resources::SetFolders({});  // without the levels of the game
        LevelDatabaseCollection::Instance().Add(database);
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        Start();
    }
    void Start() {
        const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        progression.reset();
        progression =
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
        boosters = BoostersForSagaSystemBuilder({inventory, settings, progression}).Build().boostersForSaga;
    }
    int UnlockLevelOf(InventoryItem booster) {
        return inventory->GetMetaData<BoosterMetaData>(booster)->unlockAtLevelIndex;
    }
};

using Items = std::vector<InventoryItem>;

}  // namespace

TEST_F(BoostersForSagaTest, AreUnlockedAlongTheWay) {
    const InventoryItem first = InventoryItem::BoosterRainbowBubble, second = InventoryItem::BoosterSuperQueue;
    ASSERT_LT(UnlockLevelOf(first), UnlockLevelOf(second));
    EXPECT_TRUE(boosters->GetUnlockedBoosters().empty());
    EXPECT_FALSE(boosters->GetRandomUnlockedBoosterType());
    EXPECT_EQ(boosters->GetUnlockedBoostersFromWantedList({second, first}, 2), (Items{second, second}));

    progression->Developer_CompleteLevels(UnlockLevelOf(first) - 1, 1, false);
    ASSERT_EQ(progression->GetFarthestUnlockedLevelIndex(), UnlockLevelOf(first));
    EXPECT_EQ(boosters->GetUnlockedBoosters(), Items{first});
    EXPECT_EQ(boosters->GetRandomUnlockedBoosterType()->Id(), first);
    EXPECT_TRUE(boosters->IsBoosterUnlocked(first));
    EXPECT_FALSE(boosters->IsBoosterUnlocked(second));
    EXPECT_TRUE(boosters->IsBoosterUnlocked(second, UnlockLevelOf(second)));
    EXPECT_TRUE(boosters->IsBoosterUnlockedAtLevelIndex(first, UnlockLevelOf(first)));
    EXPECT_EQ(boosters->GetBoosterUnlockingAt(UnlockLevelOf(second))->Id(), second);
    EXPECT_FALSE(boosters->GetBoosterUnlockingAt(1));
    EXPECT_EQ(boosters->GetUnlockedBoostersFromWantedList({second, first}, 3), (Items{first, first, first}));
    EXPECT_TRUE(boosters->GetUnlockedBoostersFromWantedList({}, 3).empty());

    for (const InventoryItem item : {InventoryItem::Coin, InventoryItem("FromTheFuture"), InventoryItem()}) {
        EXPECT_FALSE(boosters->IsInventoryItemABooster(item));
        EXPECT_FALSE(boosters->IsBoosterUnlocked(item));
        EXPECT_EQ(boosters->GetNumberOfBoosters(item), 0);
    }
}

TEST_F(BoostersForSagaTest, KeepTheirMarksOnAllDevices) {
    boosters->MarkBoosterToGetAttention("BoosterShield", true);
    boosters->MarkBoosterToGetAttention("BoosterRainbow", true);
    boosters->MarkBoosterToGetAttention("BoosterRainbow", false);
    Start();
    EXPECT_TRUE(boosters->IsBoosterNeedingAttention("BoosterShield"));
    EXPECT_FALSE(boosters->IsBoosterNeedingAttention("BoosterRainbow"));
}

// ---- The popup that presents them

namespace {

const InventoryItem rainbow = InventoryItem::BoosterRainbowBubble;

struct BoosterUnlockedTest : BoostersForSagaTest {
    BoosterUnlockedTest() {
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        UIViewManager::CreateInstance();
    }

    // Up to the entry.
    void WinLevels(int last) {
        for (int level = 0; level <= last; ++level) progression->SaveLevelAccomplishments({"Main", {level}}, 100);
    }
    // What it wants to show on the map.
    std::vector<Routine> Ask(std::string_view configuration) {
        MapPopupFlow flow;
        std::make_shared<BoosterUnlockedPopup>(boosters, std::make_shared<ConfigurationRepository>(configuration),
                                               inventory)
            ->TryShowPopup(-1, flow);
        return std::move(flow.popups);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }

    static constexpr std::string_view three =
        R"({"BoosterConfig":{"UnlockAmounts":[{"BoosterId":"BoosterRainbow","Amount":3}]}})";
    Scene scene;
};

}  // namespace

TEST_F(BoosterUnlockedTest, GivesTheFirstOfThemOnce) {
    WinLevels(UnlockLevelOf(rainbow) - 2);
    EXPECT_TRUE(Ask(three).empty());
    WinLevels(UnlockLevelOf(rainbow) - 1);
    auto asked = Ask(three), askedAgain = Ask(three);
    const auto popup = Fiber::Run(std::move(asked.at(0)));
    EXPECT_EQ(inventory->GetAmount(rainbow), 3);  // before anything flies
    EXPECT_TRUE(Fiber::Run(std::move(askedAgain.at(0)))->IsTerminated());
    EXPECT_TRUE(boosters->IsBoosterNeedingAttention(rainbow));
    Frames(20);
    for (int taps = 0; taps < 3; ++taps)
        UIViewManager::Instance().FindView<BoosterUnlockedView>()->Owner().Send("ContinueClicked");
    Frames(5);
    EXPECT_FALSE(popup->IsTerminated());  // they are on their way
    Frames(150);
    EXPECT_TRUE(popup->IsTerminated());
    EXPECT_EQ(inventory->GetAmount(rainbow), 3);
    boosters->MarkBoosterToGetAttention(rainbow, false);
    Start();
    EXPECT_TRUE(Ask(three).empty()) << "he has got them";
}

// He won the level, and closed the game before he saw the map.
TEST_F(BoosterUnlockedTest, GivesAtTheNextStartWhatWasWonBefore) {
    WinLevels(UnlockLevelOf(InventoryItem::BoosterSuperQueue));
    Start();
    EXPECT_EQ(Ask(three).size(), 1u) << "of those that have an amount";
}

TEST_F(BoosterUnlockedTest, HoldsNobodyUpWhenItsViewIsTakenAwayOrThereIsNothingToGive) {
    WinLevels(UnlockLevelOf(rainbow) - 1);
    const auto popup = Fiber::Run(std::move(Ask(three).at(0)));
    Frames(20);
    UIViewManager::Instance().CloseAll();
    Frames(5);
    EXPECT_TRUE(popup->IsTerminated());
    WinLevels(29);
    EXPECT_TRUE(Ask("{}").empty());
}
