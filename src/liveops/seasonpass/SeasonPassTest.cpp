#include <gmock/gmock.h>

#include <ranges>

#include "ads/PlacementSystemBuilder.h"
#include "cloud/client/ScriptedWeb.h"
#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "liveops/TwoDevices.h"
#include "liveops/seasonpass/SeasonPassFixture.h"
#include "liveops/seasonpass/unused/SeasonPassGameBoardWidget.h"
#include "liveops/seasonpass/views/SeasonPassDialog.h"
#include "liveops/seasonpass/views/SeasonPassMainView.h"
#include "liveops/seasonpass/views/SeasonPassReminders.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "ui/SafeArea.h"
#include "ui/UIButton.h"

using namespace SeasonPassFixture;

// ---- Points and stages

TEST_F(SeasonPassTest, StagesAreReachedWithTheirPoints) {
    Begin();
    const std::pair<int, int> stages[]{{0, 0}, {99, 0}, {100, 1}, {249, 1}, {250, 2}, {1199, 4}, {1200, 5}, {5000, 5}};
    for (const auto& [points, stage] : stages) {
        season.handler->GetFeatureInstanceCustomData()->AccumulatedPoints = points;
        EXPECT_EQ(season.progression->GetStage(), stage) << points;
    }
    season.progression->OnPointsAdded(std::numeric_limits<int>::max());
    EXPECT_EQ(season.progression->GetPoints(), std::numeric_limits<int>::max()) << "the support may send as many";
    EXPECT_EQ(Win(BeginLevel(20)), 0) << "all stages are reached";
}

// Somebody wins five levels an evening, each at the first attempt or at the second.
TEST_F(SeasonPassTest, EachEveningOfASeasonBringsSomethingUntilItsLastWeek) {
    const Json levels = Json::Parse(*Resources::LoadBytes("Configuration/configuration.json"))["SeasonPassConfig"];
    for (const char* file : {"assets/Resources/Configuration/calendar.json", "tools/peer/month.json"}) {
        const Json events = Json::Parse(*Files::Read(file));
        const Json season =
            *std::ranges::find(*events.AsList(), Json("season-pass"), [](const Json& event) { return event["type"]; });
        const auto days = season["days"].AsInteger().value_or(season["endsIn"].AsInteger().value_or(0) / 86400);
        const Json::List& stages = *season["meta"]["rewards"].AsList();
        for (const int attempt : {0, 1}) {
            const Json& points = (*levels["PointsPerLevelAttemptForRegularLevels"].AsList())[attempt]["Points"];
            std::ptrdiff_t evening = 0, reached = 1;
            while (reached < std::ssize(stages)) {
                const auto sum = ++evening * 5 * *points.AsInteger();
                const auto before = std::exchange(reached, std::ranges::count_if(stages, [&](const Json& stage) {
                                                      return stage["points"].AsInteger() <= sum;
                                                  }));
                ASSERT_GT(reached, before) << file << ", evening " << evening;
            }
            EXPECT_LE(evening, days) << file;
            EXPECT_GT(evening, days - 7) << file;
        }
    }
}

TEST_F(SeasonPassTest, AttemptsCountFromTheirFirstShotOn) {
    Begin();
    Played level = BeginLevel(20);
    EXPECT_FALSE(season.playLevel->WillWorsePointsBeObtained()) << "who leaves now loses nothing";
    Shoot(level);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromCurrentLevelAttempt(), 50);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromNextLevelAttempt(), 40);
    BeginLevel(20);  // the player leaves this one without a shot
    level = BeginLevel(20);
    Shoot(level);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromCurrentLevelAttempt(), 40);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromNextLevelAttempt(), 30);
    EXPECT_EQ(Win(level), 40);
    const auto& report = analytics->events.back();
    EXPECT_EQ(report.name, "seasonPassReceivePoints");
    EXPECT_EQ(report.parameters["FeatureInstanceId"].ToText(), "spring-1");
    EXPECT_EQ(report.parameters["TotalPoints"].AsInteger(), 40);
    for (int i = 0; i < 9; ++i) Shoot(BeginLevel(21));
    level = BeginLevel(21);
    Shoot(level);
    EXPECT_EQ(Win(level), 30);
    EXPECT_EQ(Win(BeginLevel(22), true), 0) << "it was won before";
}

TEST_F(SeasonPassTest, TheScreenOfALevelMayTellWhatItGives) {
    Begin();
    auto& object = Resources::Clone("SeasonPass/SeasonPassGameBoardWidget");
    auto& widget = object.Need<SeasonPassGameBoardWidget>();
    Shoot(BeginLevel(20));
    widget.Show(*season.playLevel, LevelProxy("Main", {20}));
    EXPECT_EQ(object.Find("Points/Label")->Need<UILabel>().Text(), "40") << "for the second attempt";
    season.progression->OnPointsAdded(1200);
    widget.Show(*season.playLevel, LevelProxy("Main", {20}));
    EXPECT_FALSE(object.Find("Points")->IsActive()) << "he has all stages";
}

TEST_F(SeasonPassTest, PointsBeginWithTheSeasonAndGoWithTheVictory) {
    Begin();
    ForgetTour();
    season.handler->GetFeatureInstanceCustomData()->HasSeenIntroView = false;
    EXPECT_EQ(Win(BeginLevel(20)), 50) << "he may have closed the intro, or the tour";
    Restart();
    EXPECT_EQ(season.progression->GetPoints(), 50) << "before the level was celebrated";
}

// ---- Rewards

TEST_F(SeasonPassTest, RewardsAreGivenOnceAndTogetherWithTheirMark) {
    Begin();
    season.progression->OnPointsAdded(260);
    const auto& rewards = *season.rewards;
    EXPECT_FALSE(season.rewards->TryClaimRewards(Premium, 1)) << "without the pass";
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 2)) << "there is none";
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 5)) << "not reached";
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 99));
    EXPECT_EQ(rewards.GetAllUnclaimedRewardsForCurrentPassAggregated(),
              SeasonPassRewards({{.ItemId = "Coin", .Amount = 50}}));

    // Another purchase runs.
    season.gameItems->BuySeasonPass();
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 1));
    EXPECT_FALSE(season.progression->HasCollectedFreeReward(1));
    Frames(20);
    ASSERT_TRUE(season.progression->HasPurchasedSeasonPass());

    EXPECT_EQ(season.rewards->TryClaimRewards(Free, 1), (std::vector<ItemAmount>{{InventoryItem::Coin, 20}}));
    EXPECT_EQ(inventory->Coins(), 20) << "in the same step";
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 1));
    EXPECT_EQ(season.rewards->TryClaimRewards(Premium, 2), (std::vector<ItemAmount>{{InventoryItem::Coin, 50}}))
        << "without the picture";
    Restart();
    EXPECT_EQ(inventory->Coins(), 70);
    EXPECT_TRUE(season.progression->HasCollectedFreeReward(1));
    const auto& kept = season.handler->GetFeatureTypeCustomData()->UnclaimedRewardsPerSeason.at("spring");
    EXPECT_EQ(kept.UnclaimedFreeRewards, SeasonPassRewards({{.ItemId = "Coin", .Amount = 30}}));
    EXPECT_EQ(kept.UnclaimedPremiumRewards, SeasonPassRewards({{.ItemId = "BoosterShield", .Amount = 1}}));
}

// ---- The pass

TEST_F(SeasonPassTest, SellsOnlyWhatTheStoreHas) {
    Begin();
    EXPECT_EQ(season.gameItems->GetSeasonPass()->FormattedPrice(), "€ 4.99");
    Json without = Json::Parse(springText);
    without.Set("iap", Json());
    Plan({Season("spring", 90000, without)});
    EXPECT_FALSE(season.gameItems->GetSeasonPass());
    EXPECT_FALSE(season.gameItems->BuySeasonPass());
    Frames(20);
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass()) << "nobody gets it for nothing";
    Json free = Json::Parse(springText);
    free.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin", "amount": 1}]}])"));
    Plan({Season("spring", 90000, free)});
    EXPECT_FALSE(season.gameItems->GetSeasonPass()) << "it would bring no rewards";
}

TEST_F(SeasonPassTest, ExtraStagesComeWithTheirPoints) {
    Begin();
    EXPECT_FALSE(season.gameItems->GetSeasonPassWithExtraStages()) << "from the second stage on";
    season.progression->OnPointsAdded(260);
    EXPECT_TRUE(season.gameItems->BuySeasonPassWithExtraStages());
    Frames(20);
    EXPECT_EQ(season.progression->GetPoints(), 1200);
    EXPECT_EQ(season.progression->GetStage(), 5);
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_FALSE(season.gameItems->GetSeasonPass()) << "it can't be had twice";
    EXPECT_EQ(lives->maximum, 8);
    EXPECT_EQ(screens->shown, "thanks track ");
}

TEST_F(SeasonPassTest, PaidLateItIsThereWhenTheTrackOpens) {
    Begin();
    store->answer = PurchaseStatus::Deferred;
    season.gameItems->BuySeasonPass();
    Frames(20);
    PayLate(store->sessions.front(), "late");
    Fiber::Run(std::make_shared<SeasonPassFlow>(season, screens)->Run());
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
}

TEST_F(SeasonPassTest, PaidLateItIsNotSoldAgain) {
    Begin();
    store->answer = PurchaseStatus::Deferred;
    season.gameItems->BuySeasonPass();
    Frames(20);
    PayLate(store->sessions.front(), "late");
    EXPECT_TRUE(season.gameItems->BuySeasonPass());
    Frames(20);
    EXPECT_EQ(store->sessions.size(), 1u) << "the store isn't asked";
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(screens->shown, "thanks track ");
}

TEST_F(SeasonPassTest, PaidAfterTheEndItOpensTheNextSeason) {
    Begin();
    store->answer = PurchaseStatus::Deferred;
    season.gameItems->BuySeasonPass();
    Frames(20);
    const std::string session = store->sessions.front();
    PassTime(100000);
    Plan({});
    EXPECT_EQ(Come(), "ended ");
    ASSERT_FALSE(season.activation->HasActiveFeature());
    Restart();
    PayLate(session, "late");
    Come();
    Restart();
    Plan({Season("summer", 900000)});
    EXPECT_EQ(Come(), "thanks ") << "the intro leads to the track";
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(lives->maximum, 8);

    // The player has two payments, and each opens one season.
    PassTime(1000000);
    Come();
    EXPECT_EQ(lives->maximum, 5);
    Plan({Season("autumn", 9000000)});
    EXPECT_EQ(Come(), "");
    EXPECT_TRUE(season.activation->IsSeasonRunning());
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
}

TEST_F(SeasonPassTest, PaidBetweenTwoSeasonsItBringsTheStagesOfTheNext) {
    tickets->GiveItems(season.gameItems->ItemsOf(InAppPurchase::InAppProductVantrelInfo::FullIdentifier("passplus")),
                       PurchaseInfoDto{.Transaction = TransactionData{.Id = "late"}});
    Restart();
    Begin();
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(season.progression->GetStage(), 3);
    Come();
    EXPECT_EQ(season.progression->GetPoints(), 500) << "once";
}

TEST_F(SeasonPassTest, PaidLateItWaitsForASeasonInWhichItHasRewards) {
    Json free = Json::Parse(springText);
    free.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin", "amount": 1}]}])"));
    const std::vector<GameItem> ticket{{"season-pass", "pass", 1}};
    tickets->GiveItems(ticket, PurchaseInfoDto{.Transaction = TransactionData{.Id = "before"}});
    Plan({Season("spring", 90000, free)});
    EXPECT_EQ(Come(), "");
    tickets->GiveItems(ticket, PurchaseInfoDto{.Transaction = TransactionData{.Id = "meanwhile"}});
    ASSERT_TRUE(season.activation->IsSeasonRunning());
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
    PassTime(100000);
    for (const char* next : {"summer", "autumn"}) {
        Plan({Season(next, serverTime + 90000)});
        EXPECT_THAT(Come(), testing::EndsWith("thanks "));
        EXPECT_TRUE(season.progression->HasPurchasedSeasonPass()) << next;
        PassTime(100000);
    }
}

TEST_F(SeasonPassTest, PaidTwiceItOpensTwoSeasons) {
    Begin();
    const std::vector<GameItem> ticket{{"season-pass", "pass", 1}};
    for (const char* payment : {"one", "two", "two"})
        tickets->GiveItems(ticket, PurchaseInfoDto{.Transaction = TransactionData{.Id = payment}});
    tickets->GiveItems(ticket, {});  // nobody has paid this one
    PassTime(100000);
    Plan({Season("summer", 200000)});
    Come();
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    PassTime(100000);
    Plan({Season("autumn", 900000)});
    Come();
    EXPECT_TRUE(season.activation->IsSeasonRunning());
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
}

TEST_F(SeasonPassTest, PaidBeforeItsLastViewItOpensTheSeasonThatIsOver) {
    Begin();
    PassTime(100000);
    Plan({Season("summer", 900000)});
    tickets->GiveItems({{"season-pass", "pass", 1}}, PurchaseInfoDto{.Transaction = TransactionData{.Id = "late"}});
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass()) << "for what the player has reached in it";
    EXPECT_EQ(Come(), "ended ") << "the next one has no pass to give thanks for";
    EXPECT_EQ(season.activation->FeatureID(), "summer-1");
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
}

// ---- Beginning and end

TEST_F(SeasonPassTest, EndsWhenItsRewardsHaveReachedThePlayer) {
    levels->level = 14;
    Plan({Season("spring")});
    Come();
    EXPECT_FALSE(season.activation->IsSeasonRunning()) << "he hasn't come far enough";
    levels->level = 15;
    Begin();
    PassTime(100000);
    screens->claim = [] { return false; };  // the view was closed by somebody else
    EXPECT_EQ(Come(), "ended ");
    EXPECT_TRUE(season.activation->HasActiveFeature());
    Restart();
    screens->claim = [this] { return season.rewards->TryClaimAllRewards().has_value(); };
    Plan({Season("spring"), Season("summer", 900000)});
    EXPECT_EQ(Come(), "ended ");
    EXPECT_EQ(inventory->Coins(), 20);
    EXPECT_EQ(season.activation->FeatureID(), "summer-1") << "the next one begins at once";
    EXPECT_EQ(season.progression->GetPoints(), 0);
}

TEST_F(SeasonPassTest, ComesAgainInItsTimeIfAWrongClockHadBegunIt) {
    FeatureData summer = Season("summer", 9'000'000);
    summer.StartUnixTime = 8'000'000;
    const auto come = [&](int time, const FeatureData& planned) {
        features->ServerTimeUpdated(time);
        Plan({planned});
        Come();
        return season.activation->FeatureID();
    };
    ASSERT_EQ(come(8'100'000, summer), "summer-1");
    season.rewards->TryClaimRewards(Free, 1);
    EXPECT_EQ(inventory->Coins(), 20);
    tickets->GiveItems({{"season-pass", "pass", 1}}, PurchaseInfoDto{.Transaction = TransactionData{.Id = "paid"}});
    EXPECT_EQ(come(1000, Season("spring")), "spring-1");
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(come(8'100'000, summer), "summer-1");
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    season.rewards->TryClaimRewards(Free, 1);
    EXPECT_EQ(inventory->Coins(), 20);
}

TEST_F(SeasonPassTest, DoesNotBeginWithSettingsThatWouldTakeSomethingAway) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin"}]}])"));
    Plan({Season("spring", 90000, settings)});
    Come();
    EXPECT_FALSE(season.activation->HasActiveFeature());

    // A season that is running goes on with those that it has.
    Begin();
    season.progression->OnPointsAdded(300);
    for (const Json& rewards : {settings["rewards"], Json(Json::List())}) {
        settings.Set("rewards", rewards);
        Plan({Season("spring", 80000, settings)});
        EXPECT_EQ(season.progression->GetStage(), 2);
        EXPECT_EQ(season.handler->GetActivatedFeature()->GetFeatureData().EndUnixTime, 80000);
    }
    EXPECT_TRUE(season.rewards->TryClaimRewards(Free, 1));
    EXPECT_EQ(inventory->Coins(), 20);

    // Nor does it lose a stage that he has reached.
    settings.Set(
        "rewards",
        Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"specialItemId": "Crown", "amount": 1}]}])"));
    for (const Json& changed : {settings, Json::Parse(Text::Replace(springText, "250", "400"))}) {
        Plan({Season("spring", 90000, changed)});
        EXPECT_EQ(season.progression->GetStage(), 2);
    }
    season.handler->GetFeatureInstanceCustomData()->AccumulatedPoints = 0;
    Plan({Season("spring", 90000, settings)});
    EXPECT_TRUE(season.activation->SeasonPassRequiresClientUpdate());
    EXPECT_EQ(season.progression->GetPointsRemainingForStage(3), 0);
    EXPECT_EQ(Win(BeginLevel(20)), 0);
    EXPECT_FALSE(season.gameItems->GetSeasonPassWithExtraStages());
}

TEST_F(SeasonPassTest, UnderANewIdItGoesOnWithItsPassAndItsStage) {
    Begin();
    season.progression->OnPointsAdded(300);
    tickets->GiveItems({{"season-pass", "pass", 1}}, PurchaseInfoDto{.Transaction = TransactionData{.Id = "paid"}});
    season.rewards->TryClaimAllRewards();
    FeatureData renamed = Season("spring");
    renamed.Id = "spring-2";
    features->OnReceiveFeaturesFromServer(
        {.reportedRunningFeatureInstances = {"spring-1"}, .cloudAvailableFeatures = {renamed}});
    Come();
    ASSERT_EQ(season.activation->FeatureID(), "spring-2");
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(season.progression->GetStage(), 2);
    EXPECT_TRUE(season.rewards->GetAllUnclaimedRewardsForCurrentPassAggregated().empty()) << "he has had them";
}

TEST_F(SeasonPassTest, UnderANewIdItKeepsAPassThatHasBroughtNothingYet) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0},
        {"stage": 2, "points": 100, "premiumReward": [{"itemId": "Coin", "amount": 50}]}])"));
    FeatureData planned = Season("spring", 90000, settings);
    Plan({planned});
    Come();
    tickets->GiveItems({{"season-pass", "pass", 1}}, PurchaseInfoDto{.Transaction = TransactionData{.Id = "paid"}});
    planned.Id = "spring-2";
    features->OnReceiveFeaturesFromServer(
        {.reportedRunningFeatureInstances = {"spring-1"}, .cloudAvailableFeatures = {planned}});
    Come();
    ASSERT_EQ(season.activation->FeatureID(), "spring-2");
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(lives->maximum, 8);
}

// ---- Two devices

TEST_F(SeasonPassTest, TwoDevicesKeepWhatEitherHasReached) {
    using State = FeatureManagerPersistableState;
    Begin();
    auto* data = season.handler->GetFeatureInstanceCustomData();
    data->FreeRewardsStagesCollected = {1, 2};
    data->SeasonPassPurchased = true;
    data->HighestStageReminderShownFor = 10;
    data->AccumulatedPoints = 90;
    auto* type = season.handler->GetFeatureTypeCustomData();
    type->UnclaimedRewardsPerSeason["winter"].UnclaimedFreeRewards = {{.ItemId = "Coin", .Amount = 5}};
    type->Tickets = {
        {"used", {.OpenedSeason = "spring-1", .Points = 300}}, {"waits", {}}, {"phone", {.OpenedSeason = "winter-1"}}};
    const Json there = JsonSerializer::ObjectToHashtable(settings->GetSettings<State>());
    data->FreeRewardsStagesCollected = {3};
    data->SeasonPassPurchased = false;
    data->HighestStageReminderShownFor = 5;
    data->AccumulatedPoints = 120;
    type->UnclaimedRewardsPerSeason = {{"autumn", {}}};
    type->Tickets = {{"used", {}}, {"tablet", {.OpenedSeason = "winter-1"}}};

    settings->GetSettings<State>().MergeFromOther(*JsonSerializer::HashtableToObject<State>(there), nullptr);
    data = season.handler->GetFeatureInstanceCustomData();
    EXPECT_EQ(data->FreeRewardsStagesCollected, (std::vector{3, 1, 2}));
    EXPECT_EQ(season.progression->GetPoints(), 420) << "what was won on one, and what was bought on the other";
    EXPECT_EQ(data->HighestStageReminderShownFor, 10);
    EXPECT_TRUE(data->SeasonPassPurchased);
    type = season.handler->GetFeatureTypeCustomData();
    EXPECT_EQ(type->UnclaimedRewardsPerSeason.size(), 2u);
    EXPECT_EQ(type->UnclaimedRewardsPerSeason["winter"].UnclaimedFreeRewards.size(), 1u);
    EXPECT_EQ(type->Tickets.size(), 4u);
    EXPECT_NE(type->Tickets["phone"].OpenedSeason, type->Tickets["tablet"].OpenedSeason)
        << "one was bought on each device: the other is for the next season";
    EXPECT_EQ(type->Tickets["used"].OpenedSeason, "spring-1") << "it opens no second season";
    settings->settingsSynced.Raise();
    EXPECT_EQ(lives->maximum, 8);
    settings->GetSettings<State>().LeavePaid();  // for another player
    EXPECT_FALSE(season.progression->HasPurchasedSeasonPass());
    EXPECT_EQ(season.progression->GetPoints(), 120);
}

// The season was made shorter after he had come far on one device. The other one has the new settings.
TEST_F(SeasonPassTest, TwoDevicesKeepAStageThatIsNoLongerPlanned) {
    using State = FeatureManagerPersistableState;
    const auto copy = [&] { return JsonSerializer::ObjectToHashtable(settings->GetSettings<State>()); };
    const auto take = [&](const Json& state) {
        settings->GetSettings<State>() = *JsonSerializer::HashtableToObject<State>(state);
    };
    const Json fresh = copy();
    Begin();
    const Json begun = copy();
    season.progression->OnPointsAdded(300);
    const Json far = copy();
    Json shorter = Json::Parse(springText);
    shorter.Set("rewards",
                Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin", "amount": 1}]}])"));
    take(begun);
    Plan({Season("spring", 90000, shorter)});
    ASSERT_EQ(season.handler->GetFeatureInstanceMetaData()->Rewards.size(), 1u);
    const Json behind = copy();
    for (const auto& [here, there] : {std::pair(fresh, far), std::pair(behind, far), std::pair(far, behind)}) {
        take(here);
        Plan({Season("spring", 90000, shorter)});
        settings->GetSettings<State>().MergeFromOther(*JsonSerializer::HashtableToObject<State>(there), nullptr);
        EXPECT_EQ(season.progression->GetStage(), 2);
        Plan({Season("spring", 90000, shorter)});
        EXPECT_EQ(season.progression->GetStage(), 2);
    }
}

TEST_F(SeasonPassTest, TwoDevicesGiveARewardOnce) {
    using State = InventoryManager::PersistableState;
    Begin();
    season.progression->OnPointsAdded(260);
    auto& here = settings->GetSettings<State>();
    const State before = here;
    ASSERT_TRUE(season.rewards->TryClaimRewards(Free, 1));
    const State there = here;
    here = before;  // the other device hasn't heard of the claim
    season.handler->GetFeatureInstanceCustomData()->FreeRewardsStagesCollected.clear();
    ASSERT_TRUE(season.rewards->TryClaimAllRewards());
    EXPECT_EQ(inventory->Coins(), 50);
    here.MergeFromOther(there, &before);
    EXPECT_EQ(inventory->Coins(), 50);
}

// He has won more on the one, and the other one ends the season, or begins the next.
TEST_F(SeasonPassTest, WhatWasReachedOnOneDeviceIsGivenWhenAnotherHasEndedTheSeason) {
    const auto copy = [&] { return TwoDevices::Copy(*settings); };
    Begin();
    const UserSettingsDTO begun = copy();
    season.handler->GetFeatureTypeCustomData()->Tickets = {{"paid", {.OpenedSeason = "spring-1", .Points = 150}}};
    season.progression->OnSeasonPassPurchased();
    season.progression->OnPointsAdded(110);
    const UserSettingsDTO waiting = copy();
    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    ASSERT_TRUE(season.rewards->TryClaimAllRewards());
    EXPECT_EQ(inventory->Coins(), 20);
    PassTime(90000);
    season.activation->DeactivateFeature();
    const UserSettingsDTO ended = copy();
    Plan({Season("summer", 200000)});
    Come();
    const UserSettingsDTO next = copy();
    for (const UserSettingsDTO* other : {&ended, &next}) {
        for (const bool isHere : {true, false}) {
            TwoDevices::Join(*settings, begun, isHere ? waiting : *other, isHere ? *other : waiting);
            EXPECT_EQ(inventory->Coins(), 100);
            EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 1);
            EXPECT_EQ(season.activation->FeatureID(), other == &next ? "summer-1" : "");
            EXPECT_EQ(season.progression->GetPoints(), 0);
        }
    }
}

// Ben has bought the pass and fetched its rewards. Ida begins with a copy of his game, and buys it too.
TEST_F(SeasonPassTest, TheNextPlayerGetsAllRewardsOfHisOwnPass) {
    using State = InventoryManager::PersistableState;
    Begin();
    season.progression->OnPointsAdded(260);
    auto& here = settings->GetSettings<State>();
    const auto buy = [&] {
        season.gameItems->BuySeasonPass();
        Frames(20);
    };
    const auto claim = [&] { return season.rewards->TryClaimRewards(Premium, 2); };
    buy();
    ASSERT_TRUE(claim());
    settings->GetSettings<FeatureManagerPersistableState>().LeavePaid();
    buy();
    const int coins = inventory->Coins();
    const State before = here;
    ASSERT_TRUE(claim());
    const State there = here;
    here = before;  // her other device gives it too
    season.handler->GetFeatureInstanceCustomData()->PremiumRewardsStagesCollected.clear();
    ASSERT_TRUE(claim());
    here.MergeFromOther(there, &before);
    EXPECT_EQ(inventory->Coins(), coins + 50);
}

// ---- What opens by itself

TEST_F(SeasonPassTest, TheMapWaitsOnlyAMomentForTheBackend) {
    struct SlowAccount final : PretendAccount {
        bool isSilent = true;
        Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) override {
            while (isSilent) co_yield NextFrame{};
            co_yield PretendAccount::EnsureProfileExists(result);
        }
    };
    const auto slow = std::make_shared<SlowAccount>();
    const auto runnable = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(MakeSeasonPassMainViewRunnable(
        season, std::make_shared<SeasonPassFlow>(season, screens), screens,
        std::make_shared<MapNews>(std::make_shared<ConfigurationRepository>()), slow, playFlows));
    Plan({Season("spring")});
    Come();
    const auto visitMap = [&](double seconds) {
        screens->shown.clear();
        const auto visit = Fiber::Run(runnable->Run(nullptr, {}));
        for (const double end = Time::RealTime() + seconds; Time::RealTime() < end;) Frames(1);
        EXPECT_TRUE(visit->IsTerminated());
        return screens->shown;
    };
    EXPECT_EQ(visitMap(6), "");
    EXPECT_EQ(visitMap(0.1), "") << "it is still awaited";
    slow->isSilent = false;
    Frames(2);
    EXPECT_EQ(visitMap(0.1), "intro track reminder ");
}

TEST_F(SeasonPassTest, TheTrackOpensWithTheSeasonAndWithEachNewStage) {
    account->profile.reset();
    const auto pauses = std::make_shared<ConfigurationRepository>();
    const auto news = std::make_shared<MapNews>(pauses);
    const auto flow = std::make_shared<SeasonPassFlow>(season, screens);
    const auto runnable = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(
        MakeSeasonPassMainViewRunnable(season, flow, screens, news, account, playFlows));
    const auto visitMap = [&] {
        screens->shown.clear();
        const EnumeratorResult<bool> isBroken;
        Fiber::Run(runnable->Run(nullptr, isBroken));
        Frames(10);
        return screens->shown + (isBroken.value ? "bought" : "");
    };
    EXPECT_EQ(visitMap(), "") << "no season";
    Plan({Season("spring")});
    Come();
    EXPECT_EQ(visitMap(), "intro track reminder ");
    EXPECT_TRUE(account->HasValidProfile());
    account->profile.reset();
    EXPECT_EQ(visitMap(), "reminder ");
    Win(BeginLevel(20));
    EXPECT_EQ(visitMap(), "reminder ") << "on the way to a stage";
    EXPECT_FALSE(account->HasValidProfile()) << "nobody asks for it while nothing is due";
    Win(BeginLevel(21));
    screens->buysPass = true;
    EXPECT_EQ(visitMap(), "track bought");
    EXPECT_EQ(visitMap(), "reminder ");
    screens->buysPass = false;

    // Sets the pause between invitations, after something else has just invited the player.
    const auto invite = [&](int hours) {
        pauses->Set(Json::Parse(fmt::format(R"({{"PopupConfig": {{"hoursBetweenInvitations": {}}}}})", hours)));
        news->Invites();
    };
    invite(20);
    EXPECT_EQ(visitMap(), "");
    EXPECT_FALSE(news->Has("SeasonPassMapButton")) << "it has no news";
    season.progression->OnPointsAdded(200);
    EXPECT_EQ(visitMap(), "");
    EXPECT_TRUE(news->Has("SeasonPassMapButton"));
    screens->shown.clear();
    Fiber::Run(flow->Run());
    Frames(10);
    EXPECT_EQ(screens->shown, "track ");
    invite(0);
    EXPECT_EQ(visitMap(), "reminder ") << "he has seen it";
    EXPECT_TRUE(season.gameItems->BuySeasonPassWithExtraStages());
    Frames(20);
    EXPECT_EQ(visitMap(), "reminder ") << "the thanks have shown him the new stages";
    season.progression->OnPointsAdded(250);
    account->userChanged.Raise(account->user);
    EXPECT_EQ(visitMap(), "reminder ") << "somebody else has reached that stage";

    screens->claim = [] { return false; };
    PassTime(100000);
    Come();
    EXPECT_EQ(visitMap(), "") << "it only waits for its end";
    screens->claim = [] { return true; };
    Plan({Season("summer", 900000)});
    Come();
    EXPECT_EQ(visitMap(), "intro track reminder ") << "in the same run of the game";

    invite(20);
    news->SetLastInvitation(0);
    season.progression->OnPointsAdded(1000);
    EXPECT_EQ(visitMap(), "track ");
    EXPECT_FALSE(news->MayInvite());
    EXPECT_TRUE(news->MayInviteToEvents()) << "the track comes on most evenings";
}

TEST_F(SeasonPassTest, WhoLeftTheTourGetsHisPoints) {
    Begin();
    ForgetTour();
    EXPECT_EQ(Win(BeginLevel(20)), 50);
}

TEST_F(SeasonPassTest, AnEndThatNobodyHasConfirmedHidesItFromAllButWhoHasPaid) {
    for (const bool hasPaid : {false, true}) {
        SCOPED_TRACE(hasPaid);
        Begin();
        if (hasPaid) season.gameItems->BuySeasonPass();
        Frames(20);
        features->ApplicationWillEnterForeground();
        clock->Move(100000);
        Come();
        EXPECT_EQ(season.activation->IsSeasonRunning(), hasPaid);
        EXPECT_EQ(lives->maximum, hasPaid ? 8 : 5);
        clock->Move(-100000);
        EXPECT_TRUE(season.activation->IsSeasonRunning());
        features->ServerTimeUpdated(serverTime);
    }
}

TEST_F(SeasonPassTest, WhoCannotBeShownAroundKnowsTheTrack) {
    Begin();
    EXPECT_TRUE(season.tutorial->HasSeenTutorial()) << "the tour is switched off";
}

// ---- Dialogs

// The real ones, and a player who taps their buttons.
struct SeasonPassDialogTest : SeasonPassTest {
    SeasonPassDialogTest() { Begin(); }
    ~SeasonPassDialogTest() override { fiber->Terminate(); }

    void PlanStages(int count) {  // ten points apart
        Json settings = Json::Parse(springText);
        std::string stages;
        for (int i = 0; i < count; ++i)
            stages += fmt::format(R"({}{{"stage": {}, "points": {}}})", i ? "," : "", i, i * 10);
        settings.Set("rewards", Json::Parse("[" + stages + "]"));
        Plan({Season("spring", 90000, settings)});
    }
    void Show(const Routine& showing) {
        fiber->Start(showing);
        Frames(20);
    }
    SceneObject* Button(const char* path) const {
        const auto* dialog = views.FindView<SeasonPassDialog>();
        SceneObject* button = dialog ? dialog->Owner().Find(path) : nullptr;
        return button && button->IsActive() ? button : nullptr;
    }
    void Tap(const char* path) {
        ASSERT_TRUE(Button(path)) << path;
        Button(path)->GetAllInTree<UIButton>().at(0)->FireEvent();
        Frames(40);
    }

    std::shared_ptr<SeasonPassViews> dialogs =
        std::make_shared<SeasonPassViews>(season, configuration, SeasonPassViews::Services{.account = account});
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    const EnumeratorResult<bool> result;
};

TEST_F(SeasonPassDialogTest, EachEndsWithItsView) {
    season.progression->OnPointsAdded(260);
    const std::pair<const char*, std::function<Routine()>> all[]{
        {"SeasonPassIntroView", [&] { return dialogs->ShowIntro(nullptr); }},
        {"SeasonPassInfoView", [&] { return dialogs->ShowInfo(); }},
        {"SeasonPassPointsInfoView", [&] { return dialogs->ShowPointsInfo(); }},
        {"SeasonPassBuyPassView", [&] { return dialogs->ShowBuyPass({}); }},
        {"SeasonPassEndedView", [&] { return dialogs->ShowEnded(nullptr, {}); }},
        {"SeasonPassPurchaseRewardView", [&] { return dialogs->ShowPurchaseReward(nullptr); }},
        {"SeasonPassUpdateToPlayView", [&] { return dialogs->ShowUpdateToPlay(); }}};
    for (const auto& [name, show] : all) {
        Show(show());
        ASSERT_TRUE(views.FindView<SeasonPassDialog>()) << name;
        EXPECT_EQ(views.FindView<SeasonPassDialog>()->Owner().Name(), name);
        EXPECT_FALSE(fiber->IsTerminated()) << name;
        views.CloseAll();
        Frames(40);
        EXPECT_TRUE(fiber->IsTerminated()) << name;
    }
}

TEST_F(SeasonPassDialogTest, TheTrackBearsThatNewSettingsTakeItsStages) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0}])"));
    Plan({Season("spring", 90000, settings)});
    Show(dialogs->ShowMainView(nullptr, {}));
    EXPECT_TRUE(views.FindView<SeasonPassMainView>());
}

TEST_F(SeasonPassDialogTest, TheTrackTellsHowManyDaysAndHoursAreLeft) {
    Plan({Season("spring", 100000)});
    Show(dialogs->ShowMainView(nullptr, {}));
    SceneObject& track = views.FindView<SeasonPassMainView>()->Owner();
    EXPECT_EQ(track.Find("Time/Left")->Need<UILabel>().Text(), "1d 3h");
    EXPECT_TRUE(track.Find("Buy")->IsActive());
    PassTime(200000);
    Frames(80);
    EXPECT_FALSE(track.Find("Buy")->IsActive()) << "nothing is sold after the end";
}

TEST_F(SeasonPassDialogTest, TheTrackOpensWithTheNamesOfItsRowsWholeOrOutOfSight) {
    PlanStages(40);
    for (int stage = 1; stage < 12; ++stage) {
        season.progression->OnPointsAdded(10);
        for (const int margin : {0, 400}) {
            Screen::SetSize(640, 960, 160, margin);
            Show(dialogs->ShowMainView(nullptr, {}));
            Frames(40);
            const auto& view = *views.FindView<SeasonPassMainView>();
            const SceneObject& header = *view.Owner().GetInTree<UIListPanel>()->ScrollRoot().Children().front();
            const Rect names = header.Need<UIElement>().GetRectInWorldPos();
            const float left = -view.Element().Size().x / 2 * GetWindowInScreens().x;
            EXPECT_TRUE(names.x > left - 1 || names.Right() < left + 1) << stage << ", " << margin << ": " << names.x;
            views.CloseAll();
            Frames(40);
        }
    }
}

TEST_F(SeasonPassDialogTest, EachStageOfTheTrackHasOneColumnHoweverItIsScrolled) {
    PlanStages(40);
    Show(dialogs->ShowMainView(nullptr, {}));
    auto& list = *views.FindView<SeasonPassMainView>()->Owner().GetInTree<UIListPanel>();
    for (const int stage : {20, 22, 18, 39, 30, 20, 5, 21, 0}) {
        list.SetScrollToItem(stage);
        Frames(2);
        for (const auto& cell : list.ScrollRoot().Children() | std::views::drop(1)) {
            if (cell->IsActive()) EXPECT_EQ(cell->Children().size(), 1u) << stage << ": " << cell->Name();
        }
    }
}

TEST_F(SeasonPassDialogTest, TheTourTakesTheFirstPresentAlsoFromItsChest) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [
        {"itemId": "Coin", "amount": 20}, {"itemId": "BoosterShield", "amount": 1}]}])"));
    Plan({Season("spring", 90000, settings)});
    for (const bool isTour : {false, true}) {
        if (isTour) ForgetTour();
        Show(std::make_shared<SeasonPassViews>(season, configuration, SeasonPassViews::Services{.account = account})
                 ->ShowMainView(nullptr, {}));
        ASSERT_TRUE(views.FindView<SeasonPassMainView>());
        for (const auto* reward :
             views.FindView<SeasonPassMainView>()->Owner().GetAllInTree<SeasonPassMainViewRewardElement>()) {
            if (reward->Stage() == 1 && reward->Category() == Free) reward->Card().Need<UIButton>().FireEvent();
        }
        EXPECT_EQ(season.progression->HasCollectedFreeReward(1), isTour) << "otherwise it shows what is in it";
        views.CloseAll();
        Frames(40);
    }
}

TEST_F(SeasonPassDialogTest, TheLastOneGivesWhatWasEarnedOnceItIsClaimed) {
    season.progression->OnPointsAdded(260);
    Show(dialogs->ShowEnded(nullptr, result));
    views.CloseAll();
    Frames(40);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_FALSE(result.value);
    EXPECT_EQ(inventory->Coins(), 0) << "it comes again";

    Show(dialogs->ShowEnded(nullptr, result));
    store->framesToAnswer = 60;
    ASSERT_TRUE(season.gameItems->BuySeasonPass());
    Tap("Claim");
    EXPECT_FALSE(result.value) << "another purchase runs";
    Frames(60);
    Tap("Claim");
    EXPECT_TRUE(result.value);
    EXPECT_EQ(inventory->Coins(), 100) << "with those of the pass, which has come meanwhile";
}

TEST_F(SeasonPassDialogTest, ThePassIsOfferedForAsLongAsItCanBeBought) {
    Show(dialogs->ShowBuyPass(result));
    EXPECT_TRUE(Button("Buttons/Buy"));
    EXPECT_FALSE(Button("Buttons/More")) << "stages are offered from the second one on";
    season.handler->GetFeatureInstanceCustomData()->SeasonPassPurchased = true;  // another device has bought the pass
    Frames(40);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_FALSE(result.value);

    *season.handler->GetFeatureInstanceCustomData() = {};
    season.progression->OnPointsAdded(120);
    Show(dialogs->ShowBuyPass(result));
    Tap("Buttons/More");
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_TRUE(result.value);
    EXPECT_TRUE(season.progression->HasPurchasedSeasonPass());
    Show(dialogs->ShowBuyPass(result));
    EXPECT_TRUE(fiber->IsTerminated()) << "it can't be had twice";

    Show(dialogs->ShowInfo());
    Plan({Season("summer")});
    season.handler->DeactivateFeature();
    Frames(40);
    EXPECT_TRUE(fiber->IsTerminated()) << "a dialog goes with its season";
}

TEST_F(SeasonPassDialogTest, NewPointsFlyToTheButtonBesideTheMapOnce) {
    const auto buttons = SideMapButtonsSystemBuilder().Build();
    const auto placements = PlacementSystemBuilder({configuration, analytics}).Build();
    const auto tokens =
        JoinSeasonPassMapButton(season, std::make_shared<SeasonPassFlow>(season, screens), *settings, account.get(),
                                *buttons.Registry, *buttons.LifecycleHandler, *placements.placementRunnableRegistry);
    const auto controller = buttons.Registry->Providers().at(0)->CreateButtonControllers().at(0);
    buttons.LifecycleHandler->SideMapButtonControllerCreated.Raise(*controller);
    const SceneObject& badge = *controller->GetSideMapButtonInstance().Owner().Find("Points");
    const auto fly = [&] {
        Show(std::dynamic_pointer_cast<IPlacementRunnableNoBreak>(tokens)->Run(nullptr));
        const std::string points = badge.IsActive() ? badge.GetInTree<UILabel>()->Text() : "";
        Frames(60);
        return points;
    };
    Win(BeginLevel(20));
    EXPECT_EQ(fly(), "x50");
    EXPECT_EQ(fly(), "");
    season.progression->OnPointsAdded(10);
    tokens->UpdateLastKnownPoints();
    EXPECT_EQ(fly(), "") << "a gift of the support";
    account->userChanged.Raise(account->user);
    season.progression->OnPointsAdded(300);
    settings->settingsSynced.Raise();
    EXPECT_EQ(fly(), "") << "somebody else has signed in, and has them for long";

    EXPECT_TRUE(controller->VisibilityChecker({}));
    PassTime(100000);
    EXPECT_FALSE(controller->VisibilityChecker({}));
    screens->claim = [] { return true; };
    Plan({Season("summer", 900000)});
    Come();
    EXPECT_TRUE(controller->VisibilityChecker({})) << "it leads to the intro";
    Win(BeginLevel(21));
    EXPECT_EQ(fly(), "x50") << "counted from its beginning";
}

TEST_F(SeasonPassDialogTest, RemindsAtChosenStagesAndBeforeTheEnd) {
    constexpr int day = 86400;
    Json settings = Json::Parse(springText);
    std::string stages;
    for (int i = 0; i < 12; ++i) stages += fmt::format(R"({}{{"stage": {}, "points": {}}})", i ? "," : "", i, i * 10);
    settings.Set("rewards", Json::Parse("[" + stages + "]"));
    settings.Set("targetedStagesReminder", Json::Parse(R"({"targetStagesToShowReminder": [5, 10]})"));
    settings.Set("aboutToEndReminder", Json::Parse(R"({"minimumStage": 3, "maximumTimes": 2, "minimumHoursGap": 20,
                                                       "daysBeforeEndToStartShowingView": 1})"));
    Plan({Season("spring", serverTime + 3 * day, settings)});
    std::string reminded;
    for (int stage = 0; stage < 12; ++stage) {
        season.handler->GetFeatureInstanceCustomData()->AccumulatedPoints = stage * 10;
        if (RemindOfSeasonPass(season)) reminded += std::to_string(stage) + " ";
    }
    EXPECT_EQ(reminded, "4 9 ");

    auto* data = season.handler->GetFeatureInstanceCustomData();
    PassTime(2 * day);
    EXPECT_FALSE(RemindOfSeasonPass(season)) << "24 hours are more than a day that has begun";
    PassTime(3600);
    data->AccumulatedPoints = 20;
    EXPECT_FALSE(RemindOfSeasonPass(season)) << "not far enough";
    data->AccumulatedPoints = 110;
    EXPECT_TRUE(RemindOfSeasonPass(season));
    PassTime(19 * 3600);
    EXPECT_FALSE(RemindOfSeasonPass(season)) << "too soon";
    PassTime(3600);
    EXPECT_TRUE(RemindOfSeasonPass(season));
    data->AboutToEndViewShownTimestamp = DateTime::FromUnixSeconds(1);
    EXPECT_FALSE(RemindOfSeasonPass(season)) << "often enough";
}

TEST_F(SeasonPassDialogTest, RemindsNobodyWhoMayHavePaid) {
    Json settings = Json::Parse(springText);
    settings.Set("targetedStagesReminder", Json::Parse(R"({"targetStagesToShowReminder": [1, 2]})"));
    Plan({Season("spring", 90000, settings)});
    Show(dialogs->ShowReminderIfDue(nullptr, result));
    store->answer = PurchaseStatus::Deferred;
    Tap("Buttons/Buy");
    season.progression->OnPointsAdded(120);
    Show(dialogs->ShowReminderIfDue(nullptr, result));
    EXPECT_FALSE(Button("Buttons/Buy"));
}

TEST(SeasonPassAttempts, AreJoinedMapByMap) {
    using State = MapAttemptsProviderPersistableState;
    State here{{{"Main", {.MapInstanceId = "no_instances", .LatestLevelHumanNumber = 7, .LatestLevelAttempts = 3}},
                {"Tournament", {.MapInstanceId = "1", .LatestLevelHumanNumber = 2, .LatestLevelAttempts = 9}}}};
    const State there{
        {{"Main", {.MapInstanceId = "no_instances", .LatestLevelHumanNumber = 8, .LatestLevelAttempts = 1}},
         {"Tournament", {.MapInstanceId = "2", .LatestLevelHumanNumber = 1, .LatestLevelAttempts = 2}},
         {"Daily", {.LatestLevelHumanNumber = 4}}}};
    here.MergeFromOther(there, nullptr);
    EXPECT_EQ(here.Data["Main"].LatestLevelHumanNumber, 8);
    EXPECT_EQ(here.Data["Main"].LatestLevelAttempts, 1);
    EXPECT_EQ(here.Data["Tournament"].LatestLevelAttempts, 2);
    EXPECT_EQ(here.Data["Daily"].LatestLevelHumanNumber, 4);
}

// The settings come from the backend. They must not take anything away from the player, and each stage must be reached
// after the one before it.
TEST(SeasonPassSettings, MustBeSoundForASeasonToBegin) {
    const auto sound = [](std::vector<SeasonPassRewardsConfig> stages) {
        SeasonPassMetadata season;
        season.SeasonId = "spring";
        season.Rewards = std::move(stages);
        return season.IsSound();
    };
    EXPECT_TRUE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 100}}));
    EXPECT_FALSE(sound({}));
    EXPECT_TRUE(sound({{.Stage = 0, .Points = 0}, {.Stage = 1, .Points = 100}}));
    EXPECT_FALSE(sound({{.Stage = 2, .Points = 0}, {.Stage = 3, .Points = 100}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 50}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 3, .Points = 100}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 0}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0, .FreeRewards = {{.ItemId = "Coin"}}}})) << "no amount is -1";
}
