#include "map/GateManager.h"

#include <gtest/gtest.h>

#include "cloud/client/ScriptedWeb.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "levelplay/session/LevelEvents.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "map/GateSystemBuilder.h"
#include "runtime/SettableClock.h"

namespace {

// Two levels, a gate, one level, another gate, one level.
struct GateManagerTest : testing::Test {
    GateManagerTest() {
        const auto database = std::make_shared<MainLevelDatabase>();
        int levels = 0, gateCount = 0;
        for (const char entry : std::string_view("LLGLGL")) {
            LevelStub& stub = database->levelStubs.emplace_back();
            stub.starThresholds = {100, 200, 300};
            stub.humanNumber = entry == 'G' ? levels : ++levels;
            if (entry == 'L') continue;
            stub.metaClassType = "GateMetaData";
            stub.metaDataAsJson = fmt::format(R"({{"gateIndex":{}}})", gateCount++);
        }
        database->weekOneMaxAvailableHumanLevel = database->maxSupportedHumanLevel = 4;
        LevelDatabaseCollection::Instance().Add(database);
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        progression =
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
        gates = std::make_shared<GateManager>(
            progression, std::make_shared<ConfigurationRepository>(R"({"GateConfig": {"QuestRegenerationTime": 3725,
                "GateRewards": [{"Rewards": [{"Type": "Coin", "Amount": 10}, {"Type": "Coin", "Amount": -5}]}]}})"),
            settings, inventory, clock);
        progression->SetGateManager(gates);
        reached = gates->GateReached.Subscribe(
            [this](const LevelProxy& gate) { news += fmt::format("at {} ", gate.Index()); });
        unlocked = gates->GateUnlocked.Subscribe(
            [this](const LevelProxy& gate) { news += fmt::format("through {} ", gate.Index()); });
    }
    int GateNumberOfEvents() {
        struct Analytics final : IAnalytics {
            std::function<void(void*)> decorate;
            void Log(const TypeInfo&, void*, Moment) override {}
            void AddDecorator(const TypeInfo&, std::function<void(void*)> decorator) override { decorate = decorator; }
        };
        const auto analytics = std::make_shared<Analytics>();
        const auto system = GateSystemBuilder({progression, std::make_shared<ConfigurationRepository>("{}"), settings,
                                               inventory, analytics, std::make_shared<ExternalAnalytics>()})
                                .Build();
        progression->SetGateManager(gates);
        BasicMissionEventBase event;
        analytics->decorate(&event);
        return event.gateNumber.value_or(-1);
    }
    void Win(int entry) { progression->SaveLevelAccomplishments(progression->GetDatabase()->GetLevel(entry), 100); }

    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<MainProgressionManager> progression;
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<GateManager> gates;
    std::string news;
    Subscription reached, unlocked;
};

}  // namespace

TEST_F(GateManagerTest, ThreeFriendsOpenOneGateAndNotTheNext) {
    EXPECT_FALSE(gates->AddKey("ann")) << "no gate is near";
    EXPECT_THROW(gates->CurrentGateLevel(), std::exception);
    Win(0);
    Win(1);
    EXPECT_EQ(gates->GetCurrentGateIndex(), 0);
    for (const auto& [friendId, counts] : {std::pair{"ann", true}, {"ann", false}, {"bob", true}, {"", true}})
        EXPECT_EQ(gates->AddKey(friendId), counts) << friendId;
    EXPECT_EQ(news, "at 2 through 2 ");
    EXPECT_FALSE(gates->PlayerOnGate());
    EXPECT_EQ(gates->CurrentGateKeys(), 3) << "which somebody is about to show";
    EXPECT_EQ(inventory->Coins(), 10) << "its reward comes in the same step";
    EXPECT_EQ(gates->TakeNewRewards().size(), 1u);
    EXPECT_FALSE(gates->AddKey("cid")) << "it is open";
    gates->UnlockGate();
    EXPECT_EQ(inventory->Coins(), 10);

    Win(3);
    EXPECT_EQ(gates->GetCurrentGateIndex(), 1);
    EXPECT_EQ(gates->CurrentGateKeys(), 0);
    EXPECT_TRUE(gates->AddKey("ann")) << "a friend helps at each gate";
    EXPECT_EQ(news, "at 2 through 2 at 4 ");
}

TEST_F(GateManagerTest, OpensThoughAListenerFails) {
    const Log::Capture log;
    gates->GateUnlocked.SubscribeForever([](const LevelProxy&) { Fail("broken"); });
    Win(0);
    Win(1);
    for (const char* from : {"ann", "ben", "mia"}) EXPECT_TRUE(gates->AddKey(from));
    EXPECT_FALSE(gates->PlayerOnGate());
}

// The map ends behind a gate, so the player stays at it after it was opened.
TEST_F(GateManagerTest, AGateThatEndsTheMapOpensOnce) {
    progression->GetDatabase()->levelStubs.resize(3);
    Win(0);
    Win(1);
    for (int i = 0; i < 2; ++i) gates->UnlockGate();
    EXPECT_EQ(inventory->Coins(), 10);
    EXPECT_FALSE(gates->PlayerOnGate());
}

// The player comes to a gate through progress from another device, without winning a level here.
TEST_F(GateManagerTest, AKeyThatComesBeforeTheNextLevelStays) {
    progression->Developer_CompleteLevels(1, 3, false);
    ASSERT_TRUE(gates->PlayerOnGate());
    EXPECT_TRUE(gates->AddKey("ann"));
    Win(0);
    EXPECT_EQ(gates->CurrentGateKeys(), 1);
}

TEST_F(GateManagerTest, TellsWhenItsLevelsCanBePlayedAgain) {
    gates->ResetTimer();
    EXPECT_EQ(gates->GetFormattedTimeUntilNextPlay(), "01:02:05");
    clock->Move(-86400);
    EXPECT_EQ(gates->GetFormattedTimeUntilNextPlay(), "01:02:05");
    clock->Move(3725);
    EXPECT_FALSE(gates->NextPlayReady());
    clock->Move(1);
    EXPECT_TRUE(gates->NextPlayReady());
}

TEST_F(GateManagerTest, WhatLiesBehindIsOnceThereThoughTwoDevicesOpenIt) {
    Win(0);
    Win(1);
    const auto before = inventory->GetState();
    gates->UnlockGate();
    EXPECT_EQ(inventory->Coins(), 10);
    const auto otherDevice = inventory->GetState();
    inventory->GetState().MergeFromOther(otherDevice, &before);
    EXPECT_EQ(inventory->Coins(), 10);
}

TEST_F(GateManagerTest, TwoDevicesJoinTheirKeys) {
    using State = GateManager::PersistableState;
    struct Case {
        State here, there;
        int gate, keys;
    };
    for (const Case& c : {Case{{{"ann"}, 1, {}, 3}, {{"ben"}, 2, {}, 3}, 3, 3},
                          {{{"ann"}, 1, {}, 3}, {{"ann", "ben"}, 2, {}, 3}, 3, 2},
                          {{{}, 0, {}, 4}, {{"ann", "ben"}, 2, {}, 3}, 4, 0},
                          {{{"ann"}, 3, {}, 3}, {{}, 1, {}, 4}, 4, 1}}) {
        State merged = c.here;
        merged.MergeFromOther(c.there, nullptr);
        EXPECT_EQ(std::pair(merged.GateIdentifier, merged.NumberOfKeys), std::pair(c.gate, c.keys));
    }
}

TEST_F(GateManagerTest, ServicesOutsideHearOfTheFirstGate) {
    struct Listener final : IExternalAnalyticsListener {
        std::string heard;
        void Track(std::string_view name, AnyReference) override { heard += fmt::format("{} ", name); }
    };
    const auto listener = std::make_shared<Listener>();
    const auto external = std::make_shared<ExternalAnalytics>();
    external->RegisterListener(listener);
    const auto system = GateSystemBuilder({progression, std::make_shared<ConfigurationRepository>("{}"), settings,
                                           inventory, std::make_shared<AnalyticsMemory>(), external})
                            .Build();
    for (const int level : {0, 1, 3}) {
        Win(level);
        system.gateManager->UnlockGate();
    }
    EXPECT_EQ(listener->heard, "gate_1_unlocked ");
}

TEST(GateConfigTest, RewardsComeInTurnBehindTheFirstGates) {
    const auto info = [](int coins) { return GateConfig::GateRewardsInfo{0, {{InventoryItem::Coin, coins}}}; };
    GateConfig config;
    EXPECT_EQ(config.RewardsOf(3)[0].Amount, 10);
    config.GateRewards = {info(1), info(2)};
    EXPECT_EQ(config.RewardsOf(2)[0].Amount, 10) << "an empty cycle";
    config.RewardsCycle = {info(3), info(4), info(5)};
    for (const auto& [gate, coins] : {std::pair{1, 2}, {2, 3}, {6, 4}})
        EXPECT_EQ(config.RewardsOf(gate)[0].Amount, coins) << gate;
}

TEST_F(GateManagerTest, EventsOfLevelsTellHowFarItsGateIs) {
    EXPECT_EQ(GateNumberOfEvents(), 0);
    Win(0);
    Win(1);
    EXPECT_EQ(GateNumberOfEvents(), 1);
    gates->AddKey("ann");
    EXPECT_EQ(GateNumberOfEvents(), 2);
}
