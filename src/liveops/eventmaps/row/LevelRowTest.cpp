#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "liveops/eventmaps/EventMapTypes.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/FeatureTypes.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/features/PuzzleGame.h"
#include "map/MapTypes.h"
#include "platform/L.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Player final : PuzzleGame::IPuzzleGame, PuzzleGame::IPlayerState {
    const IPlayerState& PlayerState() const override { return *this; }
    IDialogViewProvider& DialogViews() override { Fail("nobody is asked"); }
    PuzzleGame::IUserSettings& UserSettings() override { Fail("the settings aren't asked for"); }
    int FarthestUnlockedLevelIndex() const override { return level - 1; }
    int FarthestUnlockedLevelHumanNumber() const override { return level; }
    bool IsPayingUser() const override { return false; }
    bool IsVIP() const override { return false; }
    int Lives() const override { return 5; }

    int level = 20;
};

struct NewPlayer : testing::Test {
    NewPlayer() {
        RegisterMapTypes();
        RegisterFeatureTypes();
        RegisterEventMapTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        VantrelPlayerPrefs::DeleteAll();
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }
};

constexpr const char* configuration = R"({"{}": {"LevelRequired": 20, "Enabled": true, "Rewards": [
    {"Type": "Coin", "Amount": 100}, {"Type": "BoosterShield", "Amount": -5}, {"Type": "Coin", "Amount": 15}]}})";

template <class Manager>
struct EventTest : NewPlayer {
    explicit EventTest(std::string_view configName) {
        std::string text = configuration;
        text.replace(text.find("{}"), 2, configName);
        PuzzleGame::Initialize(player);
        features = MakeFeatureManager(settings, TimeTrackingSystemBuilder(lifeCycle).Build(clock).timeTracker, clock,
                                      std::make_shared<AnalyticsMemory>());
        config = std::make_shared<ConfigurationRepository>(text);
        event = std::make_shared<Manager>(MapFeatureServices{features, config, inventory, nullptr});
        features->RegisterFeatureHandlers({event});
        features->ServerTimeUpdated(1000);
        LevelDatabaseCollection::Instance().SetProgress(event->Map(), event);
    }
    ~EventTest() override { PuzzleGame::Initialize(nullptr); }

    void Offer(const std::string& id, int metaVersion, Json metaData = JsonTable()) {
        features->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = {{.Id = id,
                                                                           .Type = std::string(event->FeatureType()),
                                                                           .StartUnixTime = 900,
                                                                           .EndUnixTime = 4600,
                                                                           .MetaData = std::move(metaData),
                                                                           .MetaVersion = metaVersion}}});
    }
    LevelProxy Level(int index) const {
        return LevelDatabaseCollection::Instance().GetLevelDatabase(event->Map())->GetLevel(index);
    }
    std::string Popups() const {
        std::string names;
        for (const auto& popup : MakeMapFeaturePopups(event)) {
            MapPopupFlow flow;
            popup->TryShowPopup(-1, flow);
            if (!flow.popups.empty()) names += std::string(popup->Name()) + " ";
            if (!flow.silentActions.empty()) names += "silent ";
        }
        return names;
    }

    Scene scene;
    std::shared_ptr<Player> player = std::make_shared<Player>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<InventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<FeatureManager> features;
    std::shared_ptr<ConfigurationRepository> config;
    std::shared_ptr<Manager> event;
};

struct TreasureHuntTest : EventTest<TreasureHuntManager> {
    TreasureHuntTest() : EventTest("TreasureHuntConfig") {}
};
struct OneLifeChallengeTest : EventTest<OneLifeChallengeManager> {
    OneLifeChallengeTest() : EventTest("OneLifeChallengeConfig") {}
};

}  // namespace

TEST_F(TreasureHuntTest, TheSameHuntHasTheSameLevelsEverywhere) {
    struct {
        const char* id;
        int wanted, set;
    } const cases[]{{"treasure-1", 0, 0}, {"treasure-2", 0, 2}, {"treasure-3", 0, 1},
                    {"treasure-4", 2, 1}, {"treasure-2b", 3, 2}};
    for (const auto& [id, wanted, set] : cases) {
        Offer(id, 2, JsonTable{{"levelSetOverrideIndex", wanted}});
        event->Start();
        ASSERT_TRUE(event->IsRunning()) << id;
        EXPECT_EQ(event->LevelSet(3), set) << id;
        event->End();
    }
    Offer("treasure-2", 2, JsonTable{{"levelSetOverrideIndex", 4}});
    EXPECT_FALSE(event->CanStart()) << "it has ended already";
}

TEST_F(TreasureHuntTest, EndsWithItsChestAndPaysOnce) {
    player->level = 19;
    Offer("treasure-1", 1, JsonTable{{"old", true}});
    EXPECT_EQ(Popups(), "");
    player->level = 20;
    EXPECT_EQ(Popups(), "TreasureHuntStartPopup ");
    event->Start();
    EXPECT_EQ(Popups(), "TreasureHuntSessionStartPopup ");
    EXPECT_EQ(event->Rewards(), (std::vector<ItemAmount>{{InventoryItem::Coin, 115}})) << "nothing is taken away";

    const int count = event->LevelCount();
    ASSERT_GE(count, 5);
    for (int i = 0; i < count; ++i) {
        EXPECT_EQ(event->GetNextLevel().Index(), i);
        EXPECT_TRUE(Level(i).IsUnlocked());
        EXPECT_FALSE(Level(i + 1).IsUnlocked());
        event->LevelCompleted(Level(i));
    }
    EXPECT_FALSE(event->GetNextLevel().IsValid()) << "a chest isn't played";
    EXPECT_TRUE(event->AreAllWon());

    // The game was closed before the chest, and comes back too late.
    clock->Move(4000);
    features->FadedToBlack();
    EXPECT_TRUE(event->IsRunning());
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ");
    const int before = inventory->Coins();
    for (int i = 0; i < 2; ++i) {
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(event->ClaimReward());
        try {
            fiber.Step();
        } catch (const std::exception&) {  // nobody shows it here
        }
        EXPECT_EQ(inventory->Coins(), before + 115);
    }
    EXPECT_EQ(Popups(), "silent ");
    features->FadedToBlack();
    EXPECT_FALSE(event->IsRunning()) << "it makes room for the next one";
}

TEST_F(TreasureHuntTest, OneThatIsOverLeavesAlsoWhenTheEventIsSwitchedOff) {
    Offer("treasure-1", 2);
    event->Start();
    config->Set(Json::Parse(R"({"TreasureHuntConfig": {"Enabled": false}})"));
    EXPECT_EQ(Popups(), "");
    clock->Move(4000);
    features->FadedToBlack();
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ");
}

TEST_F(OneLifeChallengeTest, ALostLevelEndsTheRunOnAllDevices) {
    using State = FeatureManagerPersistableState;
    const auto stored = [&] { return JsonSerializer::ObjectToHashtable(settings->GetSettings<State>()); };
    const auto join = [&](const Json& other) {
        settings->GetSettings<State>().MergeFromOther(*JsonSerializer::HashtableToObject<State>(other), nullptr);
    };
    Offer("one-1", 0);
    event->Start();
    for (int i = 0; i < 5; ++i) event->LevelCompleted(Level(i));
    const Json won = stored();
    event->ResetProgress();
    const Json lost = stored();
    EXPECT_EQ(event->GetNextLevel().Index(), 0);
    join(won);
    EXPECT_EQ(event->FarthestCompletedLevel(), -1) << "the older copy brings nothing back";
    event->LevelCompleted(Level(0));
    join(lost);
    EXPECT_EQ(event->FarthestCompletedLevel(), 0);
}
