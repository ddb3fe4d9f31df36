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
    EXPECT_TRUE(event->AreAllWon());

    // The game was closed before the chest was opened, and the player comes back when the time is over.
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
