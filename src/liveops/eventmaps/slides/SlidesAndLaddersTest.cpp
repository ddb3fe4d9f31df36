#include "liveops/eventmaps/SlidesAndLadders.h"

#include "engine/assets/Resources.h"
#include "liveops/TwoDevices.h"
#include "liveops/eventmaps/EventMapFixture.h"
#include "platform/SystemInfo.h"
#include "runtime/Random.h"
#include "shop/ShopConfig.h"

namespace {

// The way that is authored: 1 and 6 are ladders, 6, 9 and 14 slides, 4 and 10 have chests, and 19 is the end.
struct SlidesAndLaddersTest : EventMapFixture::EventTest<SlidesAndLaddersHandler> {
    using InstanceData = SlidesAndLaddersInstanceCustomData;

    SlidesAndLaddersTest()
        : EventTest(R"({"SlidesAndLaddersConfig": {"LevelRequired": 19,
            "LevelRewards": [{"Type": "BoosterShield", "Amount": 2}, {"Type": "Coin", "Amount": -50}],
            "SlidesRewards": [{"Type": "Coin", "Amount": 10}]}})") {
        GlobalRandom::Seed(7);
        Offer("slides-1", 1, Json::Parse(R"({"Rewards": [{"Type": "Coin", "Amount": 100}, {"Type": "Life", "Amount": 1},
                                          {"Type": "BoosterShield", "Amount": -5}]})"));
        player->level = 19;
        EXPECT_FALSE(event->CanStart()) << "the level isn't won";
        player->isAtGate = true;
        EXPECT_TRUE(event->CanStart()) << "a gate behind the level keeps nobody out";
        event->Start();
    }
    InstanceData& Record() const { return *event->GetFeatureInstanceCustomData(); }
    void Stand(int dot, bool canSpin) {
        Record().FarthestUnlockedLevelIndex = Record().CurrentLevelIndex = dot;
        Record().CanSpinWheel = canSpin;
    }
    int Claim() {
        const int before = inventory->Coins();
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(event->ClaimReward());
        try {
            fiber.Step();
        } catch (const std::exception&) {  // nobody shows it here
        }
        return inventory->Coins() - before;
    }
};

}  // namespace

TEST_F(SlidesAndLaddersTest, NobodyClimbsForAMistypedPrize) {
    const Log::Capture log;
    const auto isSound = [&](const char* rewards) {
        return event->IsSound({.Id = "slides-2", .MetaData = Json::Parse(rewards)});
    };
    EXPECT_TRUE(isSound(R"({"Rewards": [{"Type": "Coin", "Amount": 100}]})"));
    EXPECT_FALSE(isSound(R"({"Rewards": [{"Type": "Coins", "Amount": 100}, {"Type": "Coin", "Amount": -100}]})"));
    EXPECT_EQ(log.Text(), "warning: there is no item 'Coins'\n");
}

TEST_F(SlidesAndLaddersTest, TheWheelMovesThePlayerOnlyWhenItMay) {
    EXPECT_EQ(event->DotCount(), 20);
    int items = 0;
    for (int i = 0; i < 200; ++i) {
        Stand(0, true);
        Record().NumberOfCurrentWheelSpins = i % 2;
        const auto spin = event->SpinWheel();
        ASSERT_TRUE(spin);
        EXPECT_EQ(spin->to, spin->slot.stepsToAdd);
        EXPECT_EQ(event->Position(), spin->to) << "it is stored before it is shown";
        EXPECT_EQ(event->CanSpinWheel(), spin->slot.IsReward());
        if (i % 2) EXPECT_FALSE(spin->slot.IsReward()) << "only the first spin after a level wins an item";
        items += spin->slot.IsReward();
    }
    EXPECT_GT(items, 5);
    EXPECT_EQ(Record().SpinCount, 200);
    EXPECT_TRUE(event->Lessons().HasShownTutorial);

    Stand(3, false);
    EXPECT_FALSE(event->SpinWheel()) << "there is a level to play first";
    Stand(18, true);
    Record().NumberOfCurrentWheelSpins = 1;
    EXPECT_EQ(event->SpinWheel()->to, 19) << "the way ends there";
    EXPECT_FALSE(event->CanSpinWheel());
    EXPECT_FALSE(event->IsReadyToPlay(19)) << "a chest isn't played";

    for (int dot = 0; dot < 19; ++dot) Record().CompletedLevels.push_back(dot);
    Stand(3, true);
    event->SpinWheel();
    EXPECT_TRUE(event->CanSpinWheel()) << "who comes to a level that he has won goes on";
}

TEST_F(SlidesAndLaddersTest, AResultBringsAllItHasToOnce) {
    struct {
        int dot;
        bool isWon;
        int reached;
        bool canSpin;
    } const cases[]{{1, true, 8, true},  {1, false, 1, false}, {2, true, 2, true},
                    {6, true, 13, true}, {6, false, 2, true},  {14, false, 3, true}};
    for (const auto& [dot, isWon, reached, canSpin] : cases) {
        Stand(dot, false);
        event->LevelStarted(dot);
        const auto result = event->LevelEnded(dot, isWon, "session");
        ASSERT_TRUE(result);
        EXPECT_EQ(result->reached, reached);
        EXPECT_EQ(event->Position(), reached);
        EXPECT_EQ(event->CanSpinWheel(), canSpin) << dot;
        EXPECT_FALSE(event->EndInterruptedLevel());
        EXPECT_FALSE(canSpin && event->LevelEnded(dot, isWon, "session")) << "it doesn't count twice";
    }
    EXPECT_EQ(event->Rewards(), (std::vector<ItemAmount>{{InventoryItem::Coin, 120}, {InventoryItem::Life, 1}}))
        << "both slides have added something, and nothing is taken away";

    for (int i = 0; i < 2; ++i) {
        Stand(10, false);
        EXPECT_EQ(event->LevelEnded(10, true, "session")->chest.size(), i == 0);
        EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 2);
    }
    EXPECT_EQ(analytics->events.back().name, "snlPlayed");
    event->DotTapped(event->DotCount() - 1);
    EXPECT_EQ(analytics->events.back().name, "mapPlayClicked") << "also the chest";
    EXPECT_EQ(event->ChestRank(10), 2);
}

// Each lost level may lead down a slide, and the player can buy lives as often as he likes.
TEST_F(SlidesAndLaddersTest, LivesCostMoreThanSlidesBring) {
    ConfigurationRepository game(*Resources::LoadBytes("Configuration/configuration.json"));
    const auto items = game.GetConfig<ShopConfig>()->ShopItems;
    const auto refill = std::ranges::find(items, ShopItemIdentifier::ExtraLives.Text(), &ShopItem::Type);
    ASSERT_NE(refill, items.end());
    constexpr int lives = 8;  // with the golden pass
    for (const ItemAmount& present : game.GetConfig<SlidesAndLaddersConfig>()->SlidesRewards) {
        EXPECT_EQ(present.ItemId, InventoryItem::Coin) << "a booster is worth more";
        EXPECT_LT(lives * present.Amount, refill->CurrencyPrice);
    }
}

TEST_F(SlidesAndLaddersTest, WhoClosesTheGameInALevelHasLostIt) {
    Stand(14, false);
    event->LevelStarted(14);
    event->LevelLeft(14, "session");
    EXPECT_EQ(analytics->events.back().name, "snlPlayed");
    EXPECT_FALSE(event->EndInterruptedLevel()) << "he left without a shot";
    event->LevelStarted(14);
    EXPECT_EQ(event->EndInterruptedLevel()->reached, 3);
    EXPECT_FALSE(event->EndInterruptedLevel());
    EXPECT_EQ(Record().AddedChestRewards.size(), 1);
}

TEST_F(SlidesAndLaddersTest, OnlyTheDeviceThatPlaysALevelTakesItForLost) {
    const auto continueOn = [](const char* device) { SystemInfoHelper::SetFacts({.deviceId = device}); };
    continueOn("phone");
    Stand(14, false);
    event->LevelStarted(14);
    continueOn("tablet");
    EXPECT_FALSE(event->EndInterruptedLevel());
    EXPECT_TRUE(event->IsReadyToPlay(14));
    continueOn("phone");
    EXPECT_TRUE(event->EndInterruptedLevel());
    SystemInfoHelper::SetFacts({});
}

TEST_F(SlidesAndLaddersTest, TheLastChestIsPaidOnceAlsoWhenTimeIsOver) {
    Stand(19, false);
    clock->Move(4000);
    features->FadedToBlack();
    Record().IsParticipating = true;
    EXPECT_EQ(Popups(), "SlidesAndLaddersEndPopup ");
    EXPECT_EQ(Claim(), 100);
    EXPECT_EQ(Claim(), 0);
    EXPECT_EQ(Popups(), "silent ");
    features->FadedToBlack();
    EXPECT_FALSE(event->IsRunning()) << "it makes room for the next one";
    EXPECT_FALSE(event->SpinWheel());
    EXPECT_FALSE(event->LevelEnded(3, true, "session"));
}

TEST_F(SlidesAndLaddersTest, TheLastChestIsHadOnceWhateverAnotherDeviceDoes) {
    const UserSettingsDTO begun = TwoDevices::Copy(*settings);
    Stand(19, false);
    const UserSettingsDTO waiting = TwoDevices::Copy(*settings);
    Claim();
    event->End();
    const UserSettingsDTO claimed = TwoDevices::Copy(*settings);
    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    Record().RewardsClaimed = {4, 10};
    Record().Revision = 9;
    const UserSettingsDTO playing = TwoDevices::Copy(*settings);
    event->End();
    const UserSettingsDTO ended = TwoDevices::Copy(*settings);
    for (const UserSettingsDTO* other : {&claimed, &playing, &ended}) {
        for (const bool isHere : {true, false}) {
            TwoDevices::Join(*settings, begun, isHere ? waiting : *other, isHere ? *other : waiting);
            Claim();
            EXPECT_EQ(inventory->Coins(), 100) << (other - &claimed) << isHere;
        }
    }
}

TEST_F(SlidesAndLaddersTest, TwoDevicesKeepWhatThePlayerHasReached) {
    Stand(14, false);
    event->LevelStarted(14);
    const Json before = Stored();
    event->LevelEnded(14, false, "session");
    Join(before);
    EXPECT_EQ(event->Position(), 3) << "an older copy doesn't lift him up the slide again";
    EXPECT_FALSE(event->EndInterruptedLevel());
    EXPECT_EQ(Record().AddedChestRewards.size(), 1);

    Record().CompletedLevels = {1, 3, 7};
    Record().CompletedFeature = true;
    Record().SpinCount = 12;
    Record().RewardsClaimed = {7};
    const Json finished = Stored();
    Join(finished);
    EXPECT_EQ(Stored().ToText(), finished.ToText());

    Record().CompletedLevels = {2};
    Record().CompletedFeature = false;
    Record().RewardsClaimed = {4, 10};
    Record().Revision = 0;
    Join(finished);
    EXPECT_EQ(Record().RewardsClaimed, (std::vector{4, 10, 7})) << "more chests count more, and none is full again";
    EXPECT_EQ(Record().CompletedLevels, (std::vector{2, 1, 3, 7}));
    EXPECT_TRUE(Record().CompletedFeature);
}
