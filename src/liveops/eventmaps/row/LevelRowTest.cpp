#include "liveops/TwoDevices.h"
#include "liveops/eventmaps/EventMapFixture.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/TreasureHunt.h"

namespace {

std::string ConfigurationOf(std::string_view event) {
    return "{\"" + std::string(event) + R"(": {"LevelRequired": 20, "Enabled": true,
        "FeatureNotificationSettings": {"NotificationsEnabled": true, "NotificationTimes": [60]}, "Rewards": [
        {"Type": "Coin", "Amount": 100}, {"Type": "BoosterShield", "Amount": -5}, {"Type": "Coin", "Amount": 15}]}})";
}

struct TreasureHuntTest : EventMapFixture::EventTest<TreasureHuntManager> {
    TreasureHuntTest() : EventTest(ConfigurationOf("TreasureHuntConfig")) {}
};
struct OneLifeChallengeTest : EventMapFixture::EventTest<OneLifeChallengeManager> {
    OneLifeChallengeTest() : EventTest(ConfigurationOf("OneLifeChallengeConfig")) {}
};

}  // namespace

TEST_F(TreasureHuntTest, TheSameHuntHasTheSameLevelsEverywhere) {
    struct {
        const char* id;
        int wanted, set;
    } const cases[]{
        {"treasure-1", 0, 0}, {"treasure-2", 0, 2}, {"treasure-3", 0, 1}, {"treasure-4", 2, 1}, {"treasure-2b", 3, 2}};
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
    event->GetFeatureInstanceCustomData()->IsParticipating = true;  // he has been on its map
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
    EXPECT_TRUE(event->HasPrize());

    // The game was closed before the chest was opened, and the player comes back soon, or when the time is over.
    EXPECT_EQ(Popups(), "TreasureHuntSessionStartPopup TreasureHuntEndPopup ");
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

// The game is closed in front of the open chest.
TEST_F(TreasureHuntTest, RemindsNobodyWhoHasItsChest) {
    Offer("treasure-1", 2);
    event->Start();
    for (int i = 0; i < event->LevelCount(); ++i) event->LevelCompleted(Level(i));
    EXPECT_EQ(notifications->Ids().size(), 1u);
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(event->ClaimReward());
    EXPECT_ANY_THROW(fiber.Step());  // nobody shows it here
    EXPECT_TRUE(notifications->notifications.empty());
    Offer("treasure-1", 2);
    EXPECT_TRUE(notifications->notifications.empty());
}

TEST_F(TreasureHuntTest, OneThatIsOverLeavesAlsoWhenTheEventIsSwitchedOff) {
    Offer("treasure-1", 2);
    event->Start();
    config->Set(Json::Parse(R"({"TreasureHuntConfig": {"Enabled": false}})"));
    EXPECT_EQ(Popups(), "");
    clock->Move(4000);
    features->FadedToBlack();
    EXPECT_EQ(Popups(), "silent ") << "he has never been on its map";
    event->GetFeatureInstanceCustomData()->IsParticipating = true;
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ");
}

TEST_F(TreasureHuntTest, WhoComesBackInTheNextHuntHearsNoMoreOfTheLast) {
    Offer("treasure-1", 2);
    event->Start();
    event->GetFeatureInstanceCustomData()->IsParticipating = true;
    clock->Move(4000);
    features->FadedToBlack();
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ");
    Offer("treasure-2", 2, JsonTable(), 9000);
    EXPECT_EQ(Popups(), "TreasureHuntStartPopup ");

    event->Start();
    event->LevelCompleted(Level(event->LevelCount() - 1));
    clock->Move(4000);
    features->FadedToBlack();
    Offer("treasure-3", 2, JsonTable(), 14000);
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ") << "his prize comes first";
}

TEST_F(TreasureHuntTest, WhoComesBackMonthsLaterHearsNothingOfItsEnd) {
    const auto comeBack = [this] {
        clock->Move(90 * 24 * 60 * 60);
        features->FadedToBlack();
        return Popups();
    };
    Offer("treasure-1", 2);
    event->Start();
    event->GetFeatureInstanceCustomData()->IsParticipating = true;
    EXPECT_EQ(comeBack(), "silent ");
    features->OnReceiveFeaturesFromServer({.reportedRunningFeatureInstances = {"treasure-1"}});
    EXPECT_EQ(Popups(), "silent ") << "its planner has only new ones on his list";
    for (int i = 0; i < event->LevelCount(); ++i) event->LevelCompleted(Level(i));
    EXPECT_EQ(Popups(), "TreasureHuntEndPopup ") << "but he gets his prize";
}

// Another device's settings arrive while the player looks at other news.
TEST_F(TreasureHuntTest, ItsEndHeedsWhatIsHeardBeforeItsTurn) {
    using State = FeatureManagerPersistableState;
    const auto end = MakeMapFeaturePopups(event).back();
    Offer("treasure-1", 2);
    event->Start();
    const Json unseen = Stored();
    event->GetFeatureInstanceCustomData()->IsParticipating = true;
    const int last = event->LevelCount() - 1;
    event->LevelCompleted(Level(last));
    const Json won = Stored();
    event->GetFeatureInstanceCustomData()->farthestCompletedLevel = last - 1;
    clock->Move(4000);
    features->FadedToBlack();
    MapPopupFlow told;
    end->TryShowPopup(-1, told);
    Join(won);
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(told.popups.at(0));
    EXPECT_ANY_THROW(fiber.Step());  // nobody shows it here
    EXPECT_EQ(inventory->Coins(), 115) << "the last level was won there";

    event->End();
    Offer("treasure-2", 2, JsonTable(), 9000);
    event->Start();
    const Json next = Stored();
    settings->GetSettings<State>() = *JsonSerializer::HashtableToObject<State>(unseen);
    MapPopupFlow silent;
    end->TryShowPopup(-1, silent);
    Join(next);
    silent.silentActions.at(0)();
    EXPECT_EQ(event->InstanceId(), "treasure-2") << "he plays it there";
}

TEST_F(TreasureHuntTest, ItsChestIsHadOnceInWhateverOrderTwoDevicesEndIt) {
    const auto claim = [&] {
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(event->ClaimReward());
        try {
            fiber.Step();
        } catch (const std::exception&) {  // nobody shows it here
        }
    };
    const auto copy = [&] { return TwoDevices::Copy(*settings); };
    const auto beginNext = [&] {
        event->End();
        Offer("treasure-2", 2, JsonTable(), 9000);
        event->Start();
        event->LevelCompleted(Level(2));
        return copy();
    };
    Offer("treasure-1", 2, JsonTable(), 9500);
    event->Start();
    const UserSettingsDTO begun = copy();
    event->LevelCompleted(Level(event->LevelCount() - 1));
    const UserSettingsDTO waiting = copy();
    claim();
    const UserSettingsDTO opened = copy(), openedAndNext = beginNext();
    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    event->End();
    const UserSettingsDTO ended = copy(), next = beginNext();

    const std::pair<const char*, const UserSettingsDTO*> others[]{
        {"runs", &begun},  {"waits", &waiting},    {"opened", &opened}, {"opened, and the next one", &openedAndNext},
        {"ended", &ended}, {"the next one", &next}};
    for (const int time : {0, 8550}) {  // later, the first one is over, and the second one, too
        clock->Move(time);
        for (const auto& [what, other] : others) {
            for (const bool isHere : {true, false}) {
                SCOPED_TRACE(fmt::format("{} {} {}", time, what, isHere));
                TwoDevices::Join(*settings, begun, isHere ? waiting : *other, isHere ? *other : waiting);
                claim();
                EXPECT_EQ(inventory->Coins(), 115);
                if (other != &next && other != &openedAndNext) continue;
                EXPECT_EQ(event->InstanceId(), "treasure-2");
                EXPECT_EQ(event->FarthestCompletedLevel(), 2);
            }
        }
    }
}

TEST_F(OneLifeChallengeTest, WhoHasWonAllLevelsLosesNothingOnAnotherDevice) {
    Offer("one-1", 0);
    event->Start();
    const Json begun = Stored();
    event->LevelCompleted(Level(event->LevelCount() - 1));
    const Json won = Stored();
    settings->GetSettings<FeatureManagerPersistableState>() =
        *JsonSerializer::HashtableToObject<FeatureManagerPersistableState>(begun);
    for (int i = 0; i < 3; ++i) event->ResetProgress();
    Join(won);
    EXPECT_TRUE(event->HasPrize());
}

TEST_F(OneLifeChallengeTest, ALostLevelEndsTheRunOnAllDevices) {
    Offer("one-1", 0);
    event->Start();
    for (int i = 0; i < 5; ++i) event->LevelCompleted(Level(i));
    const Json won = Stored();
    event->ResetProgress();
    const Json lost = Stored();
    EXPECT_EQ(event->GetNextLevel().Index(), 0);
    Join(won);
    EXPECT_EQ(event->FarthestCompletedLevel(), -1) << "the older copy brings nothing back";
    event->LevelCompleted(Level(0));
    Join(lost);
    EXPECT_EQ(event->FarthestCompletedLevel(), 0);
}
