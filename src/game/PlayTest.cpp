// Plays the game as a person does: through its window, with taps.
#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "boot/RequestSwitch.h"
#include "cloud/sync/Leaderboards.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterButton.h"
#include "levelplay/flow/UncompletedLevelAttempts.h"
#include "levelplay/screen/GameView.h"
#include "levels/IMainProgression.h"
#include "levels/LevelAsset.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "lobby/Achievements.h"
#include "lobby/LevelResultView.h"
#include "lobby/level/QXDLevelStartView.h"
#include "lobby/offers/OutOfMoves.h"
#include "map/GateManager.h"
#include "map/MainMapFlow.h"
#include "map/SagaMapView.h"
#include "map/gates/GateViews.h"
#include "runtime/LocalStorage.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"

namespace {

struct PlayTest : RestartedGame<MapBoot> {
    PlayTest() {
        const auto levels = std::make_shared<MainLevelDatabase>();
        for (const int moves : {3, 1}) levels->levelStubs.emplace_back(MakeSmallLevel(moves));
        const auto gate = std::make_shared<GateAsset>();
        gate->levelStubs.emplace_back(MakeSmallLevel(1));
        gate->Loaded();
        levels->levelStubs.emplace_back(gate);
        levels->levelStubs.emplace_back(MakeSmallLevel(3));
        levels->weekOneMaxAvailableHumanLevel = levels->maxSupportedHumanLevel = 3;
        levels->Loaded();
        LevelDatabaseCollection::Instance().Add(levels);
        size = {270, 480};
        paintsEachFrame = true;  // so that the sanitizers check that, too
        MakeBoot();
        KeepFriend();
        boot->Start();
    }
    // Mia, who has won the second level. The game finds her in what it kept.
    void KeepFriend() const {
        VantrelPlayerPrefs::Open(folder / "preferences");
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        PlayerPrefsSignedString("UserSettings", "FriendData")
            .Save(R"({"friendsUsers": [{"_id": "mia", "externalId": "1", "displayName": "Mia"}],
                      "friendsSettings": [{"_id": "mia", "publicSettings": {"lePublic": {"at": 1}}}]})");
        VantrelPlayerPrefs::Save();
    }
    // From the map, through the view before the level.
    void BeginLevel() {
        // News may hold the map for a while, and the button comes back after it.
        for (int i = 0; i < 60 && (i < 2 || UICamera::InputDisabled()); ++i) Play("frames 30");
        Play(
            "frames 30\nshot build/test/pictures/Map.png\ntap Deck/Play\nawait LevelStartView\nframes 60\nshot "
            "build/test/pictures/Start.png");
        ASSERT_TRUE(Find<QXDLevelStartView>());
        // The goal is told, with an offer.
        Play("tap LevelStartDialog_instance/Play\nframes 120\nshot build/test/pictures/Goal.png\nframes 310");
        ASSERT_TRUE(Find<GameView>());
        EXPECT_FALSE(Find<SagaMapView>());
    }
    template <class T>
    T* Find() const {
        return UIViewManager::Instance().FindView<T>();
    }
};

}  // namespace

TEST_F(PlayTest, FromTheMapThroughLevelsAndBack) {
    Play("frames 30");
    std::string told;
    const Subscription events = Get<IGameEventManager>()->onGameEvent.Subscribe([&](const GameEvent& event) {
        if (event.type == GameEventType::LevelStarted) told += fmt::format("+{}", *event.context.As<int>());
        if (event.type == GameEventType::LevelEnded) told += fmt::format("-{}", *event.context.As<int>());
    });
    BeginLevel();
    Play("press 0 100\nframes 14\nrelease\nframes 90");
    EXPECT_TRUE(RequestSwitch::AreRequestsBlocked());
    const auto won = Find<GameView>()->SharedSession();
    EXPECT_EQ(won->GetGoalPiecesRemaining(), 0);
    EXPECT_EQ(won->SessionState(), LevelSessionState::ReadyForAftermath);
    const int points = 30 + 2 * 20 + 2 * 500;  // three bubbles, the cat that fell after them, two balls
    EXPECT_EQ(LevelProxy("Main", {0}).Points(), points) << "as soon as it is certain";
    // What is left is paid out, the cat lands, and the result comes up by itself.
    Play("frames 700\nshot build/test/pictures/Won.png");
    ASSERT_TRUE(Find<LevelResultView>());
    EXPECT_EQ(won->Points(), points);
    EXPECT_EQ(LevelProxy("Main", {0}).Points(), points);
    EXPECT_EQ(Get<ILeaderboards>()->GetBestScore(0), won->Points());

    // The player goes on to the next level and loses it. That costs him a life, and he is back at the view before the
    // level.
    Play("tap 0 -477\nframes 240\nshot build/test/pictures/Next.png");
    ASSERT_TRUE(Find<QXDLevelStartView>());
    ASSERT_TRUE(Find<SagaMapView>());
    application->quitting.Raise();
    EXPECT_FALSE(LevelProxy("Main", {1}).IsCompleted()) << "he has won the one before";
    Play(
        "tap LevelStartDialog_instance/Play\nframes 430\npress 150 300\nframes 14\nrelease\nframes 200\nshot "
        "build/test/pictures/Lost.png");
    ASSERT_TRUE(Find<OutOfMovesView>());
    Play("tap GiveUp\nframes 60\nshot build/test/pictures/GivingUp.png\ntap GiveUp\nawait LevelStartView\nframes 30");
    EXPECT_TRUE(Find<QXDLevelStartView>());
    EXPECT_EQ(Get<IInventoryManager>()->Lives(), 4);
    EXPECT_EQ(told, "+0-0+1-1");
}

TEST_F(PlayTest, AWonLevelStaysWonWhoeverCutsItsCelebrationShort) {
    BeginLevel();
    // The stored file contains both the won level and its part of the streak, or neither.
    const auto streak = ManagerRepository::Get<HotStreakManager>();
    streak->ActivateHotStreak(true);
    const auto achievements = ManagerRepository::Get<IAchievementsManager>();
    int pointsForAchievement = 0;
    const Subscription saved = Get<IUserSettings>()->settingsSaved.Subscribe([&] {
        EXPECT_EQ(streak->Progress(), LevelProxy("Main", {0}).IsCompleted() ? 1 : 0);
        pointsForAchievement = achievements->GetAchievementProgress(*achievements->GetMetaData("Points30000"));
    });
    Play("press 0 100\nframes 14\nrelease\nframes 90");
    const auto session = Find<GameView>()->SharedSession();
    ASSERT_EQ(session->SessionState(), LevelSessionState::ReadyForAftermath);
    const auto result = ManagerRepository::Get<IMainProgression>()->GetLevelData(true, session->Level());
    EXPECT_EQ(result->Stars, 3);
    EXPECT_EQ(pointsForAchievement, result->Points);
    EXPECT_EQ(streak->Progress(), 1);
    LocalStorageJSONObject<UncompletedLevelAttemptData> attempt("UncompletedLevelAttempts", "UncompletedLevelAttempt");
    EXPECT_TRUE(attempt.Load().LevelAttemptEnded) << "whoever is stopped now has left no level";
    UIViewManager::Instance().CloseAll();
    Play("frames 10");
    EXPECT_EQ(session->SessionState(), LevelSessionState::Completed);
    EXPECT_EQ(session->Points(), result->Points);
    EXPECT_EQ(streak->Progress(), 1);
}

TEST_F(PlayTest, AStreakThatRunsOutBeforeTheTapOnPlayStillGivesWhatWasShown) {
    Play("frames 30");
    const auto streak = ManagerRepository::Get<HotStreakManager>();
    streak->ActivateHotStreak(true);
    streak->GetActivatedFeature()->GetCustomInstanceData<HotStreakInstanceCustomData>().Progress = 2;
    const std::vector<ItemAmount> bonus = streak->CurrentTierBonus();
    ASSERT_EQ(bonus.size(), 1u);
    Play("frames 60\ntap Deck/Play\nframes 60\nshot build/test/pictures/StreakBefore.png");
    ASSERT_TRUE(Find<QXDLevelStartView>());
    streak->DeactivateFeature();
    Play("tap LevelStartDialog_instance/Play\nframes 120");
    ASSERT_TRUE(Find<GameView>());
    EXPECT_EQ(Find<GameView>()->Session().StreakBoosters(), std::vector{bonus[0].ItemId});
}

// The player hears of another device's streak when he has chosen his boosters.
TEST_F(PlayTest, AStreakThatComesBeforeTheTapOnPlayTakesNoBoosterAway) {
    Play("frames 90\ntap Deck/Play\nframes 60");
    const auto* const view = Find<QXDLevelStartView>();
    ASSERT_TRUE(view);
    const auto streak = ManagerRepository::Get<HotStreakManager>();
    streak->ActivateHotStreak(true);
    streak->GetActivatedFeature()->GetCustomInstanceData<HotStreakInstanceCustomData>().Progress = 2;
    const std::string booster = streak->CurrentTierBonus().at(0).ItemId.Text();
    for (auto* button : view->Owner().GetAllInTree<BoosterButton>())
        if (button->BoosterId().Text() == booster) button->SetSelected(true);
    Get<IUserSettings>()->settingsSynced.Raise();
    Play("tap LevelStartDialog_instance/Play\nframes 120");
    ASSERT_TRUE(Find<GameView>());
    const LevelSession& session = Find<GameView>()->Session();
    EXPECT_TRUE(session.StreakBoosters().empty());
    ASSERT_EQ(session.PregameBoosters.size(), 1u);
    EXPECT_EQ(session.PregameBoosters[0].id, booster);
}

TEST_F(PlayTest, FranticTappingChangesNoScore) {
    BeginLevel();
    std::string taps = "press 0 100\nframes 14\nrelease\n";
    for (int i = 0; i < 50; ++i)
        taps += fmt::format("press {} {}\nframes {}\nrelease\nframes 1\n", i * 73 % 600 - 300, i * 131 % 800 - 400,
                            1 + i % 3);
    Play(taps + "frames 300");
    EXPECT_EQ(LevelProxy("Main", {0}).Points(), 1070);
}

TEST_F(PlayTest, ALevelOfAGateBringsAKey) {
    Play("frames 60");
    Get<IMainProgression>()->Developer_CompleteLevels(1, 1, true);
    const auto gates = Get<GateManager>();
    const auto streak = ManagerRepository::Get<HotStreakManager>();
    streak->ActivateHotStreak(true);
    Play("frames 60");
    UIViewManager::Instance().ShowView<SagaGateView>();
    Play("frames 30\ntap Buttons/Play\nframes 90\nshot build/test/pictures/GateLevel.png");
    ASSERT_TRUE(Find<QXDLevelStartView>());
    Play(
        "tap LevelStartDialog_instance/Play\nframes 430\npress 0 100\nframes 14\nrelease\nframes 700\nshot "
        "build/test/pictures/GateKey.png");
    EXPECT_EQ(gates->CurrentGateKeys(), 1);
    EXPECT_EQ(streak->Progress(), 1);
    ASSERT_TRUE(Find<MessageBoxView>());
    Play("tap MessageBoxView/Button0\nframes 240\nshot build/test/pictures/GateOneKey.png");
    EXPECT_TRUE(Find<SagaGateView>());
    EXPECT_TRUE(Find<SagaMapView>());
    EXPECT_FALSE(gates->NextPlayReady());
    Play("tap SagaGateView/Close\nframes 60");
    EXPECT_FALSE(Find<SagaGateView>());
}

// The keys come while something lies over the map, and the player's face follows once it is seen again.
TEST_F(PlayTest, FriendsOpenAGate) {
    Play("frames 60");
    const auto progression = Get<IMainProgression>();
    progression->Developer_CompleteLevels(1, 1, true);
    Play("frames 60");
    const auto map = Get<IFlowStack>()->Find<MainMapFlow>();
    const SagaAvatarController& faces = map->MapContent().Avatars();
    const auto friends = map->CreateFriendsAvatarInfos();
    ASSERT_EQ(friends.size(), 1u);
    EXPECT_EQ(friends[0].second.dotIndex, 1);
    for (const char* from : {"mia", "leo", "ben"}) EXPECT_TRUE(Get<GateManager>()->AddKey(from));
    EXPECT_TRUE(faces.AnyAvatarsNeedMoving());
    UIViewManager::Instance().ShowView<SagaGateView>();
    Play("frames 260\nshot build/test/pictures/Friends.png");
    EXPECT_FALSE(Find<SagaGateView>()) << "the third key leads on by itself";
    Play("tap GateUnlockedView/Claim\nframes 300");
    EXPECT_FALSE(faces.AnyAvatarsNeedMoving());
}

TEST_F(PlayTest, AGateOpensWithItsRewardAndLeadsOn) {
    Play("frames 60");
    const auto progression = Get<IMainProgression>();
    const auto inventory = Get<IInventoryManager>();
    progression->Developer_CompleteLevels(1, 1, true);
    ASSERT_EQ(progression->GetFarthestUnlockedLevelIndex(), 2);
    const int coins = inventory->Coins();
    Play(
        "frames 60\nshot build/test/pictures/Gate.png\ntap Deck/Play\nframes 120\nshot "
        "build/test/pictures/GateOpen.png");
    EXPECT_GT(inventory->Coins(), coins) << "the reward is there before it is shown";
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 3);
    ASSERT_TRUE(Find<GateRewardView>());
    Play("tap GateRewardView/Claim\nframes 300\nshot build/test/pictures/BehindTheGate.png");
    EXPECT_FALSE(Find<GateRewardView>());
    EXPECT_TRUE(Find<QXDLevelStartView>());
}
