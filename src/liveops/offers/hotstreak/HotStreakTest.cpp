#include <gmock/gmock.h>

#include "cloud/client/ScriptedWeb.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "levelplay/flow/PretendPlayFlow.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/PretendPlayer.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/ScheduleFixture.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/NewPlayer.h"
#include "platform/L.h"
#include "runtime/RunToEnd.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct PlayFlows final : IPlayFlowEvents {};

std::string Config(bool isEnabled) {
    return fmt::format(
        R"({{"HotStreakConfig": {{"FeatureEnabled": {}, "LevelRequiredGlobal": 20, "LevelRequiredLocal": 10,
        "MaxPlayTimeDurationLocal": 3600, "Tiers": [
            {{"RequiredWins": 2, "Bonuses": [{{"Type": "BoosterSuperAim", "Amount": 1}}]}},
            {{"RequiredWins": 4, "Bonuses": [{{"Type": "BoosterShield", "Amount": 1}}]}},
            {{"RequiredWins": 6, "Bonuses": [{{"Type": "BoosterRainbow", "Amount": 1}}]}}]}}}})",
        isEnabled);
}

struct HotStreakTest : NewPlayer, ScheduleFixture {
    explicit HotStreakTest(bool isEnabled = true) {
        PuzzleGame::Initialize(player);
        StartFeatures(settings);
        streak = std::make_shared<HotStreakManager>(
            features, playFlows, std::make_shared<ConfigurationRepository>(Config(isEnabled)), analytics);
        features->RegisterFeatureHandlers({streak});
        features->ServerTimeUpdated(serverTime);
    }
    ~HotStreakTest() override { PuzzleGame::Initialize(nullptr); }

    void Play(LevelEndState end, int moves = 5, bool wasWonBefore = false, const char* map = "Main") {
        const auto flow = std::make_shared<PretendPlayFlow>();
        playFlows.PlayFlowCreated.Raise(flow);
        const auto played = std::make_shared<PretendAttempt>(LevelProxy(map, {7}), end, moves, wasWonBefore);
        if (played->Completed()) flow->LevelWon.Raise(played);
        RunToEnd(flow->LevelEndedHook.InvokeAll(played));
    }
    void Win(int times = 1) {
        for (int i = 0; i < times; ++i) Play(LevelEndState::Completed);
    }
    std::string Events() {  // "tier reached: 1", "lost 3: 1"
        std::string told;
        for (const auto& [name, parameters] : analytics->events) {
            if (name == "hotStreakTierReached") told += "tier " + parameters["TierReached"].ToText() + " ";
            if (name == "hotStreakLost")
                told +=
                    "lost " + parameters["StreakLength"].ToText() + " of " + parameters["TierReached"].ToText() + " ";
        }
        analytics->events.clear();
        return told;
    }
    std::string Popups() const {  // which ones want to be shown
        std::string names;
        for (const auto& popup : MakeHotStreakPopups(streak)) {
            MapPopupFlow flow;
            popup->TryShowPopup(-1, flow);
            if (!flow.popups.empty()) names += std::string(popup->Name()) + " ";
        }
        return names;
    }

    Scene scene;
    std::shared_ptr<PretendPlayer> player = std::make_shared<PretendPlayer>();
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    PlayFlows playFlows;
    std::shared_ptr<HotStreakManager> streak;
};
struct SwitchedOffHotStreakTest : HotStreakTest {
    SwitchedOffHotStreakTest() : HotStreakTest(false) {}
};

}  // namespace

TEST_F(HotStreakTest, FirstWinsInARowMakeIt) {
    Win();
    EXPECT_EQ(streak->Progress(), 0) << "none runs yet";
    streak->ActivateHotStreak(true);
    Win(3);
    EXPECT_EQ(streak->Progress(), 3);
    EXPECT_EQ(streak->CurrentTierBonus().at(0).ItemId, InventoryItem::BoosterSuperAim);

    // Won again, left before the first shot, and levels of other maps.
    Play(LevelEndState::Completed, 5, true);
    Play(LevelEndState::Abandoned, 0);
    Play(LevelEndState::Completed, 5, false, "Daily");
    Play(LevelEndState::Failed, 5, false, "Daily");
    EXPECT_EQ(streak->Progress(), 3);
    EXPECT_EQ(Events(), "tier 0 tier 1 tier 1 ");

    Play(LevelEndState::Abandoned, 1);
    EXPECT_EQ(streak->Progress(), 0);
    EXPECT_TRUE(streak->CurrentTierBonus().empty());
    Play(LevelEndState::Failed);
    EXPECT_EQ(Events(), "lost 3 of 1 lost 0 of 0 ");
}

TEST_F(HotStreakTest, WinsBeyondTheLastTierAreNoNews) {
    streak->ActivateHotStreak(true);
    EXPECT_EQ(Popups(), "HotStreakSessionPopup ");
    streak->GetFeatureInstanceCustomData()->Progress = 6;
    Win();
    EXPECT_EQ(streak->Progress(), 7);
    EXPECT_EQ(Popups(), "HotStreakSessionPopup ");
    Play(LevelEndState::Failed);
    EXPECT_EQ(Popups(), "HotStreakProgressPopup HotStreakSessionPopup ");
}

TEST_F(HotStreakTest, EverybodysOwnComesFirstAndOnce) {
    const auto offer = [&](Json::List tiers) {
        Plan({{.Id = "weekend",
               .Type = "hot-streak",
               .StartUnixTime = 900,
               .EndUnixTime = 90000,
               .MetaData = JsonTable{{"Tiers", std::move(tiers)}},
               .MetaVersion = 2}});
    };
    offer({JsonTable{{"RequiredWins", 3}}});
    EXPECT_FALSE(streak->ShouldActivateHotStreak());
    player->level = 9;
    EXPECT_EQ(Popups(), "");
    player->level = 10;
    EXPECT_TRUE(streak->ShouldActivateLocalHotStreak());
    EXPECT_EQ(Popups(), "HotStreakStartPopup ");
    streak->ActivateHotStreak(true);
    EXPECT_EQ(streak->SecondsLeft(), 3600);

    clock->Move(3601);
    streak->FadeToBlack();
    EXPECT_FALSE(streak->IsHotStreakActive());
    EXPECT_EQ(Popups(), "") << "planned ones need level 20";
    player->level = 20;
    EXPECT_FALSE(streak->ShouldActivateLocalHotStreak());
    streak->ActivateHotStreak(false);
    EXPECT_EQ(streak->MaxWins(), 3);
    offer({});
    EXPECT_EQ(streak->MaxWins(), 3) << "a streak without tiers is none";
}

TEST_F(HotStreakTest, IsGoneWhenThePlayerComesBackToTheMapTooLate) {
    streak->ActivateHotStreak(true);
    clock->Move(3601);
    EXPECT_EQ(Popups(), "");
    EXPECT_FALSE(streak->IsHotStreakActive());
}

// A streak was about to begin when the settings of another device brought one.
TEST_F(HotStreakTest, NoSecondOneBeginsWhileOneRuns) {
    MapPopupFlow flow;
    MakeHotStreakPopups(streak).front()->TryShowPopup(-1, flow);
    ASSERT_EQ(flow.popups.size(), 1u);
    streak->ActivateHotStreak(true);
    clock->Move(1);
    RunToEnd(std::move(flow.popups.front()));
    EXPECT_EQ(features->GetActivatedFeatures(*streak).size(), 1u);
}

TEST_F(HotStreakTest, TwoDevicesKeepTheLongerOne) {
    using State = FeatureManagerPersistableState;
    streak->ActivateHotStreak(true);
    Win(2);
    const Json here = JsonSerializer::ObjectToHashtable(settings->GetSettings<State>());
    Win(3);
    settings->GetSettings<State>().MergeFromOther(*JsonSerializer::HashtableToObject<State>(here), nullptr);
    EXPECT_EQ(streak->Progress(), 5);
    EXPECT_FALSE(streak->ShouldActivateLocalHotStreak());
}

TEST_F(SwitchedOffHotStreakTest, IsAsIfThereWereNone) {
    streak->ActivateHotStreak(true);
    streak->GetFeatureInstanceCustomData()->Progress = 2;
    Win();
    EXPECT_FALSE(streak->IsHotStreakActive());
    EXPECT_EQ(streak->Progress(), 0);
    EXPECT_EQ(streak->MaxWins(), 0);
    EXPECT_TRUE(streak->CurrentTierBonus().empty());
}

TEST_F(HotStreakTest, RemindersTellAllHours) {
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    EXPECT_EQ(streak->GetNotificationText(TimeSpan::FromSeconds(30 * 3600), nullptr),
              "Only 30 hours left till Hot Streaks fizzles out!");
}

TEST(HotStreakStandingTest, EachTierIsAsLongAsTheOthers) {
    HotStreakStanding standing{0, {{2}, {4}, {8}}};
    const float expected[]{0, 1 / 6.0f, 1 / 3.0f, 0.5f, 2 / 3.0f, 0.75f, 5 / 6.0f, 11 / 12.0f, 1, 1};
    for (const float fill : expected) {
        EXPECT_FLOAT_EQ(standing.CalculateProgressAsPercentage(), fill) << standing.wins;
        ++standing.wins;
    }
    EXPECT_EQ(HotStreakStanding().CalculateProgressAsPercentage(), 0);
    EXPECT_EQ(HotStreakStanding().CurrentTierIndex(), -1);
}
