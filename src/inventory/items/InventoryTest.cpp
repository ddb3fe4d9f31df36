#include <gtest/gtest.h>

#include "analytics/GameAnalytics.h"
#include "base/Log.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "inventory/GameItems.h"
#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/InventoryManager.h"
#include "inventory/InventorySystemBuilder.h"
#include "inventory/RewardRecords.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/SettableClock.h"

namespace {

using StoredItems = std::map<std::string, int>;

struct Tracked final : IExternalAnalyticsListener {
    std::string text;
    void Track(std::string_view name, AnyReference value) override {
        text += fmt::format("{} {}; ", name, *value.As<int>());
    }
};

// The inventory as the game has it, without a window.
struct InventoryTest : testing::Test {
    std::shared_ptr<Tracked> tracked = std::make_shared<Tracked>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    Event<> resumed;
    std::shared_ptr<IApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<UserSettingsManager> settings;
    InventorySystem system;
    std::vector<std::string> changes;

    InventoryTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        Start();
    }

    // As after a start of the game.
    void Start() {
        system = {};
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        const auto timeTracker = TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker;
        const auto outside = std::make_shared<ExternalAnalytics>();
        outside->RegisterListener(tracked);
        system = InventorySystemBuilder({settings, analytics, outside, std::make_shared<AnalyticsContext>(),
                                         timeTracker, std::make_shared<UnlimitedItemsProvider>()})
                     .Build();
        Inventory().inventoryChanged.SubscribeForever([this](const ItemChangeInfo& change) {
            changes.push_back(change.Item.Text() + " " + std::to_string(change.ChangeByAmount));
        });
    }

    IInventoryManager& Inventory() { return *system.inventoryManager; }
    StoredItems& Stored() { return settings->GetSettings<InventoryManager::PersistableState>().items; }
    std::string Logged() {
        std::string text;
        for (const auto& [name, parameters] : std::exchange(analytics->events, {}))
            text += name + " " + parameters["ShopItemProduct"].ToText() + "; ";
        return text;
    }
};

}  // namespace

TEST_F(InventoryTest, KeepsAmountsAndReportsWhatReallyChanged) {
    const Log::Capture complaints;
    Inventory().Add(InventoryItem::Coin, 100, "achievements");
    Inventory().Consume(InventoryItem::Coin, 300, "BoosterBar");
    Inventory().Consume(InventoryItem::Life, 1, "nothing there");
    Inventory().Add(InventoryItem::Life, 2, {});
    Inventory().Add(InventoryItem::Life, 0, "nothing");
    Inventory().Add(InventoryItem::None, 5, "no item");
    Inventory().SetAmount("Newer", 4, "cheat");
    EXPECT_EQ(changes, (std::vector<std::string>{"Coin 100", "Coin -100", "Life 0", "Life 2", "Newer 4"}));

    ASSERT_EQ(analytics->events.size(), 3u);
    const Json &received = analytics->events[0].parameters, &used = analytics->events[1].parameters;
    EXPECT_EQ(received["AmountReceived"].AsInteger(), 100);
    EXPECT_EQ(received["TotalAmount"].AsInteger(), 100);
    EXPECT_EQ(used["AmountUsed"].AsInteger(), 100);
    EXPECT_EQ(used["TotalAmount"].AsInteger(), 0);
    EXPECT_EQ(Logged(), "coinsReceived achievements; coinsUsed BoosterBar; itemsReceived cheat; ");
    EXPECT_EQ(tracked->text, "coins_used -100; ");

    Start();
    EXPECT_EQ(Stored(), (StoredItems{{"Coin", 0}, {"Life", 2}, {"Newer", 4}}));
}

TEST_F(InventoryTest, GivesAWholeBundleWhenAListenerFails) {
    const Log::Capture log;
    StoredItems seen;
    Inventory().inventoryChanged.SubscribeForever([&](const ItemChangeInfo&) {
        if (seen.empty()) seen = Stored();
        Fail("a mistake");
    });
    int told = 0;
    Inventory().inventoryChanged.SubscribeForever([&](const ItemChangeInfo&) { ++told; });
    Inventory().Add({{InventoryItem::Coin, 500}, {InventoryItem::BoosterShield, 2}, {InventoryItem::Coin, 1}}, "pack");
    EXPECT_EQ(seen, (StoredItems{{"Coin", 501}, {"BoosterShield", 2}})) << "nobody hears of half a bundle";
    EXPECT_EQ(told, 3);
    EXPECT_TRUE(log.Text().contains("a mistake"));
    Start();
    EXPECT_EQ(Stored(), seen);
}

TEST_F(InventoryTest, StopsAtTheLimits) {
    constexpr int most = std::numeric_limits<int>::max();
    Inventory().AddCoins(2'147'483'000, "x");
    Inventory().AddCoins(1'000, "x");
    EXPECT_EQ(Inventory().Coins(), most);
    EXPECT_EQ(changes.back(), "Coin 647");
    Inventory().AddCoins(std::numeric_limits<int>::min(), "a configuration");
    EXPECT_EQ(Inventory().Coins(), 0);
    EXPECT_EQ(changes.back(), "Coin -2147483647");
    Stored()["Coin"] = -7;  // a damaged document
    EXPECT_EQ(Inventory().Coins(), 0);
    Inventory().AddCoins(3, "x");
    EXPECT_EQ(Inventory().Coins(), 3);
}

TEST_F(InventoryTest, MergesWhatTwoDevicesWonAndSpent) {
    struct Case {
        const char* item;
        int local, cloud;
        std::optional<int> last;
        int merged;
    };
    for (const Case& c :
         {Case{"Coin", 100, 90, {}, 100}, Case{"Coin", 100, 90, 80, 110}, Case{"Coin", 10, 0, 50, 0},
          Case{"Coin", 40, 40, 100, 0}, Case{"Coin", 2'000'000'000, 2'000'000'000, 0, 2'147'483'647},
          Case{"Life", 3, 5, 4, 5}, Case{"TournamentLife", 5, 5, 2, 5}, Case{"TournamentLife", 3, 4, 5, 2}}) {
        Stored() = {{c.item, c.local}, {"Key", 3}};
        changes.clear();
        const InventoryManager::PersistableState newest{{{c.item, c.cloud}}},
            last{{{c.item, c.last.value_or(0)}, {"Key", 3}}};
        settings->GetSettings<InventoryManager::PersistableState>().MergeFromOther(newest, c.last ? &last : nullptr);
        EXPECT_EQ(Stored(), (StoredItems{{c.item, c.merged}, {"Key", 3}})) << c.item << c.local << " " << c.cloud;
        std::vector<std::string> told;
        if (c.merged != c.local) told.push_back(std::string(c.item) + " " + std::to_string(c.merged - c.local));
        EXPECT_EQ(changes, told);
    }
}

TEST_F(InventoryTest, CountsAPresentOnceThatTwoDevicesGave) {
    using State = InventoryManager::PersistableState;
    auto& here = settings->GetSettings<State>();
    Inventory().AddCoins(100, "level");
    const State before = here;

    InventoryManager::Instance().AddPresent("hunt-1", {{InventoryItem::Coin, 50}, {"Key", 1}}, "Treasure");
    const State there = here;  // the other device has opened the same chest
    InventoryManager::Instance().AddPresent("hunt-2", {{InventoryItem::Coin, 7}}, "Treasure");
    Inventory().ConsumeCoins(20, "x");
    here.MergeFromOther(there, &before);
    EXPECT_EQ(Inventory().Coins(), 137);
    EXPECT_EQ(Inventory().GetAmount("Key"), 1);

    const State known = here;
    State next = here;
    next.items["Coin"] += 50;
    next.presents.push_back({"hunt-3", {{"Coin", 50}}});
    here.MergeFromOther(next, &known);
    EXPECT_EQ(Inventory().Coins(), 187) << "both know of the others";
    for (int i = 0; i < 250; ++i) InventoryManager::Instance().AddPresent(std::to_string(i), {{"Key", 1}}, "x");
    EXPECT_EQ(here.presents.size(), 200u);
    EXPECT_EQ(here.presents.back().id, "249");
    here.MergeFromOther(known, &known);
    EXPECT_EQ(here.presents.size(), 200u) << "those that made room stay away";
}

TEST_F(InventoryTest, CountsThePresentOfTheAccountWhereADeviceHasDrawnOrPaidAnother) {
    using State = InventoryManager::PersistableState;
    auto& here = settings->GetSettings<State>();
    Inventory().Add({{InventoryItem::Coin, 100}, {"Cookie", 12}}, "level");
    const State before = here;
    Inventory().AddPresent("machine-0", {{InventoryItem::Coin, 50}, {"Cookie", -10}}, "machine");
    Inventory().Add("Cookie", 1, "level");
    const State there = here;
    here = before;
    Inventory().AddPresent("machine-0", {{"Shield", 1}, {"Cookie", -8}}, "machine");
    EXPECT_EQ(Stored(), (StoredItems{{"Coin", 100}, {"Cookie", 4}, {"Shield", 1}}));
    here.MergeFromOther(there, &before);
    EXPECT_EQ(Stored(), (StoredItems{{"Coin", 150}, {"Cookie", 3}, {"Shield", 0}}));
}

// Three devices have opened the piggy bank since they last met, and then put one coin into it.
TEST_F(InventoryTest, CountsTheCoinsOfThePiggyBankForEachPaymentAndOnceForAllGifts) {
    using State = InventoryManager::PersistableState;
    const State before{{{"Coin", 100}, {"PiggyBankCoin", 40}}};
    for (int paid = 0; paid < 8; ++paid) {
        SCOPED_TRACE(paid);
        State account = before;
        for (int device = 0; device < 3; ++device) {
            const bool isPaid = paid >> device & 1;
            State state{{{"Coin", 140}, {"PiggyBankCoin", 1}, {isPaid ? "PiggyBankPurchase" : "PiggyBankGift", 1}}};
            state.MergeFromOther(account, &before);
            account = state;
        }
        EXPECT_EQ(account.items["Coin"], 100 + 40 * (std::popcount(unsigned(paid)) + (paid < 7)));
        EXPECT_EQ(account.items["PiggyBankCoin"], 3);
    }
}

// Each new game begins with presents, which two devices must not add up. What was paid for is another matter.
TEST_F(InventoryTest, AddsOnlyWhatWasPaidForWhenDevicesHaveNoCommonPast) {
    using State = InventoryManager::PersistableState;
    const auto join = [&](const State& cloud) {
        settings->GetSettings<State>().MergeFromOther(cloud, nullptr);
        return Inventory().Coins();
    };
    const State cloud{{{"Coin", 900}}, {{"phone", {{"Coin", 2000}}}}};
    Inventory().AddCoins(100, "present");
    EXPECT_EQ(join(cloud), 900);
    for (const auto& [spent, merged] : {std::pair{0, 1400}, {550, 950}, {600, 900}}) {
        SCOPED_TRACE(spent);
        settings->ResetSettings<State>();
        Inventory().AddCoins(100, "present");
        Inventory().Add({{InventoryItem::Coin, 500}}, "CoinPack1", "session", "transaction");
        Inventory().ConsumeCoins(spent, "BoosterBar");
        EXPECT_EQ(join(cloud), merged);
        EXPECT_EQ(join(settings->GetSettings<State>()), merged) << "once";
    }
}

TEST_F(InventoryTest, ReservesWithoutGoingBelowNothing) {
    auto& store = InventoryManager::Instance();
    Inventory().Add("Key", 10, {});
    store.Reserve("Key", 2);
    EXPECT_EQ(Inventory().GetAmount("Key"), 8);
    Inventory().Consume("Key", 1, {});
    EXPECT_EQ(Inventory().GetAmount("Key"), 8);
    Inventory().Consume("Key", 5, {});
    store.Unreserve("Key", 9);
    EXPECT_EQ(Inventory().GetAmount("Key"), 4);
    store.Reserve("Key", 9);
    EXPECT_EQ(Inventory().GetAmount("Key"), 0);
    store.ClearReservations();
    EXPECT_EQ(Inventory().GetAmount("Key"), 4);
}

TEST_F(InventoryTest, UnlimitedItemsBecomeTimeThatAddsUp) {
    const IUnlimitedItems& unlimited = *system.unlimitedItems;
    Inventory().Add(InventoryItem::BoosterShield_Unlimited, 1000, {});
    analytics->events.clear();
    changes.clear();
    Inventory().Add(InventoryItem::BoosterShield_Unlimited, 1800, "gift");
    EXPECT_EQ(unlimited.GetTimeLeftInSeconds(InventoryItem::BoosterShield), 2800);
    EXPECT_FALSE(unlimited.HasUnlimitedTime(InventoryItem::BoosterShield_Unlimited));
    EXPECT_EQ(Inventory().GetAmount(InventoryItem::BoosterShield_Unlimited), 0);
    EXPECT_EQ(changes, (std::vector<std::string>{"BoosterShield_Unlimited -1800", "BoosterShield_Unlimited 1800"}));
    const Json activated = analytics->events.at(1).parameters;
    EXPECT_EQ(activated["TimeUnlimited"].AsInteger(), 1800);
    EXPECT_EQ(activated["CurrentlyActive"].ToText(), "true");
    EXPECT_EQ(activated["TotalTimeUnlimited"].AsInteger(), 2800);
    EXPECT_EQ(Logged(), "itemsReceived gift; unlimitedItemActivated gift; itemsUsed gift; ");

    clock->Move(2000);  // meanwhile the game is closed
    Start();
    EXPECT_EQ(system.unlimitedItems->GetTimeLeftInSeconds(InventoryItem::BoosterShield), 800);
    Inventory().Add(InventoryItem::BoosterShield_Unlimited, std::numeric_limits<int>::max(), {});
    EXPECT_EQ(system.unlimitedItems->GetTimeLeftInSeconds(InventoryItem::BoosterShield), 2'147'483'647);
}

// They lie in the settings before there is an inventory.
TEST_F(InventoryTest, UnlimitedItemsOfANewPlayerBecomeTime) {
    Stored()[InventoryItem::BoosterShield_Unlimited.Text()] = 1800;
    settings->SaveLocalSettings();
    Start();
    EXPECT_EQ(system.unlimitedItems->GetTimeLeftInSeconds(InventoryItem::BoosterShield), 1800);
    EXPECT_EQ(Inventory().GetAmount(InventoryItem::BoosterShield_Unlimited), 0);
}

TEST_F(InventoryTest, EveryNamedItemIsDescribedAndUnknownOnesAreShownPlainly) {
    const Log::Capture complaints;
    for (const InventoryItem& item : InventoryItem::All()) {
        const auto metaData = Inventory().GetMetaData(item);
        ASSERT_TRUE(metaData) << item.Text();
        EXPECT_TRUE(metaData->iconAtlas && metaData->iconAtlas->GetSprite(metaData->iconSpriteName)) << item.Text();
    }
    const InventoryDisplayHelper display(Inventory());
    const auto text = [&](InventoryItem item, int amount) { return display.GetFormattedQuantity({item, amount}); };
    EXPECT_EQ(text(InventoryItem::Coin, -3), "x-3");
    EXPECT_EQ(text(InventoryItem::Coin, 0), "");
    EXPECT_EQ(text("Newer", 5), "x5");
    const std::pair<int, const char*> durations[] = {{90'061, "25h1m1s"}, {3600, "1h"}, {90, "1m30s"}, {-60, ""}};
    for (const auto& [seconds, expected] : durations) EXPECT_EQ(text(InventoryItem::UnlimitedLives, seconds), expected);
}

TEST(ItemAmount, IsReadWithTheOldKeyToo) {
    const auto amount = JsonSerializer::Decode<ItemAmount>(R"({"ItemId":"Life","Amount":2})");
    ASSERT_TRUE(amount);
    EXPECT_EQ(*amount, (ItemAmount{InventoryItem::Life, 2}));
    EXPECT_EQ(JsonSerializer::Encode(*amount), R"({"Amount":2,"ItemId":"Life","Type":"Life"})");
    const std::vector<ItemAmount> lines{{"Coin", 5}, {"Life", 1}, {"Coin", 7}};
    EXPECT_EQ(ItemPackageExtensions::GetAmount(lines, "Coin"), 5);
    EXPECT_EQ(ItemPackageExtensions::GetMergedItems(lines), (std::vector<ItemAmount>{{"Coin", 12}, {"Life", 1}}));
}

TEST(GameItems, AreGivenByAllWhoSupportThemAndOthersAreReported) {
    struct Pass final : ISupportedGameItems {
        int given = 0;
        bool IsItemSupported(const GameItem& item) const override { return item.ItemType == "season-pass"; }
        void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>&) override {
            given += static_cast<int>(std::ranges::count(items, "season-pass", &GameItem::ItemType));
        }
    };
    const auto analytics = std::make_shared<AnalyticsMemory>();
    const auto registry = GameItemsSystemBuilder({analytics}).Build().supportedGameItemsRegistry;
    const auto pass = std::make_shared<Pass>();
    registry->RegisterSupportedGameItems(pass);
    registry->GiveItems({{"Unknown", "x", 1}, {"season-pass", "season-pass", 1}}, {});
    EXPECT_EQ(pass->given, 1);
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].parameters["data0"].ToText(),
              "GameItem With Type=Unknown and Id=x is not supported.");
}
