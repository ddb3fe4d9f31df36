#include <gmock/gmock.h>

#include "ads/PlacementSystemBuilder.h"
#include "cloud/client/ScriptedWeb.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/ILivesManager.h"
#include "levelplay/flow/PretendPlayFlow.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/FeatureTypes.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/seasonpass/SeasonPassTypes.h"
#include "liveops/seasonpass/model/SeasonPassLifecycle.h"
#include "liveops/seasonpass/model/SeasonPassReports.h"
#include "liveops/seasonpass/views/SeasonPassDialog.h"
#include "liveops/seasonpass/views/SeasonPassMainView.h"
#include "liveops/seasonpass/views/SeasonPassReminders.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "map/MapTypes.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "runtime/SettableClock.h"
#include "shop/ShopFixture.h"
#include "ui/UIButton.h"

namespace {

using enum SeasonPassRewardsCategoryEnum;
using InAppPurchase::PurchaseStatus;

constexpr const char* configurationText = R"({
    "SeasonPassConfig": {"Enabled": true, "LevelRequiredToUnlock": 15, "NumberOfLivesAfterSeasonPassPurchase": 8,
        "PointsPerLevelAttemptForRegularLevels": [{"LevelAttempt": 1, "Points": 50}, {"LevelAttempt": 2, "Points": 40},
                                                  {"LevelAttempt": 3, "Points": 30}],
        "PointsPerLevelAttemptForHardLevels": [{"LevelAttempt": 1, "Points": 100}, {"LevelAttempt": 2, "Points": 80}]},
    "LivesConfig": {"NotLoggedInMaxlives": 5, "LoggedInMaxlives": 6},
    "IAPConfig": {"InAppProducts": [{"Identifier": "pass", "FormattedPrice": "$4.99"},
                                    {"Identifier": "passplus", "FormattedPrice": "$9.99"}]}})";

constexpr const char* springText = R"({"seasonId": "spring", "iap": {"iapIdentifier": "pass"},
    "extraStagesPurchase": {"extraStagesIAPIdentifier": "passplus", "offerFromStage": 1, "offerUntilStage": 2,
                            "extraStagesAmount": 3},
    "rewards": [
        {"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin", "amount": 20}],
                                  "premiumReward": [{"itemId": "BoosterShield", "amount": 1}]},
        {"stage": 2, "points": 100, "premiumReward": [{"itemId": "Coin", "amount": 50},
                                                      {"specialItemId": "SeasonPassRewardsPreview", "amount": 1}]},
        {"stage": 3, "points": 250, "freeReward": [{"itemId": "Coin", "amount": 30}]},
        {"stage": 4, "points": 500, "premiumReward": [{"itemId": "SeasonPassRewardsPreview", "amount": 1,
                                                       "specialItemId": "SeasonPassRewardsPreview"}]},
        {"stage": 5, "points": 800, "freeReward": [{"itemId": "Coin", "amount": 40}]},
        {"stage": 6, "points": 1200, "premiumReward": [{"itemId": "Coin", "amount": 300}]}]})";

FeatureData Season(const std::string& id, int end = 90000, Json settings = Json::Parse(springText)) {
    settings.Set("seasonId", id);
    return {.Id = id + "-1",
            .Type = "season-pass",
            .StartUnixTime = 900,
            .EndUnixTime = end,
            .MetaData = std::move(settings),
            .MetaVersion = 7};
}

struct Levels final : IMainLevels {
    int farthest = 20;
    int MaxAvailableLevel() const override { return 50; }
    int GetFarthestUnlockedLevelIndex() const override { return farthest; }
    int GetHumanNumberFromLevelIndex(int index) const override { return index; }
};
struct Lives final : ILivesManager {
    int maximum = 6;
    int LifeRegenerationMaxCount() const override { return maximum; }
    int GetRegenerationTimeLeft(InventoryItem) const override { return 0; }
    void ChangeMaxLives(int count) override { maximum = std::max(count, 6); }
    int GetTimeLeftForInfiniteLives() const override { return 0; }
    bool IsOutOfLives() const override { return false; }
    void UseLifeIfNotUnlimited(const std::string&) override {}
    void FillAllLives(std::optional<std::string>) override {}
    void SetLoggedIn(bool) override {}
};

// Notes what is opened, and answers like a player who taps each button.
struct Screens final : SeasonPassScreens {
    std::string shown;
    std::function<bool()> claim = [] { return true; };
    bool buysPass = false;

    Routine Show(const char* name) {
        shown += std::string(name) + " ";
        return {};
    }
    Routine ShowIntro(IViewPresenter*) override { return Show("intro"); }
    Routine ShowMainView(IViewPresenter*, EnumeratorResult<bool> didBuy) override {
        didBuy.value = buysPass;
        return Show("track");
    }
    Routine ShowReminderIfDue(IViewPresenter*, EnumeratorResult<bool>) override { return Show("reminder"); }
    Routine ShowEnded(IViewPresenter*, EnumeratorResult<bool> hasClaimed) override {
        hasClaimed.value = claim();
        return Show("ended");
    }
    Routine ShowPurchaseReward(IViewPresenter*) override { return Show("thanks"); }
    Routine ShowBuyPass(EnumeratorResult<bool>) override { return Show("buy"); }
    Routine ShowInfo() override { return Show("info"); }
    Routine ShowPointsInfo() override { return Show("points"); }
    Routine ShowUpdateToPlay() override { return Show("update"); }
};

// ---- Levels

struct Game final : IPlayLevel {
    LevelInformation GetLevelInformation() const override { return {}; }
    void Initialize(LevelProxy) override {}
    std::shared_ptr<LevelStartInfo> CreateLevelStartInfo() override { return {}; }
    std::vector<BoosterInfo> GetBoosterInfo() const override { return {}; }
    Routine ShowOutOfLivesView(EnumeratorResult<bool>) override { return {}; }
    void CreateViews(std::shared_ptr<const LevelStartInfo>) override {}
    void DestroyViews() override {}
    LevelAttemptInfo StartAttempt() override { return {}; }
    Routine PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult>) override { return {}; }
    PlayedLevelResult ConcludeAttemptAndGetStats() override { return {}; }
    PlayedLevelResult GetStats() const override { return {}; }
    Routine RunContinueFlow(EnumeratorResult<bool>) override { return {}; }
};
// A player with a file of his own, on whose schedule seasons stand.
struct SeasonPassTest : ShopFixture {
    SeasonPassTest() {
        RegisterMapTypes();
        RegisterFeatureTypes();
        RegisterSeasonPassTypes();
        LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/Main"));
        Start();
    }

    // The game begins with what was saved.
    void Start() {
        life.reset(), tickets.reset(), notifier.reset(), store.reset();  // they know the season
        season = {};
        features.reset();
        const auto configuration = std::make_shared<ConfigurationRepository>(configurationText);
        ShopFixture::Start(file, configuration);
        Fiber::Run(store->UpdateStoreProducts(EnumeratorResult<InAppPurchase::Result>()));
        Frames(12);
        const auto gameItems = GameItemsSystemBuilder(analytics).Build().supportedGameItemsRegistry;
        features = MakeFeatureManager(settings, TimeTrackingSystemBuilder(lifeCycle).Build(clock).timeTracker, clock,
                                      analytics);
        season = MakeSeasonPass({.features = features,
                                 .settings = settings,
                                 .inventory = inventory,
                                 .levels = levels,
                                 .shop = OpenShop(gameItems, analytics).shop,
                                 .products = store->products,
                                 .configuration = configuration,
                                 .lives = lives},
                                playFlows);
        tickets = std::make_shared<SeasonPassSupportedGameItems>(season.handler, season.activation, season.progression);
        gameItems->RegisterSupportedGameItems(tickets);
        life = std::make_shared<SeasonPassLifecycleController>(season, tickets, screens, *settings);
        ReportSeasonPass(analytics, season.activation, season.progression, *season.playLevel, *season.rewards);
        features->RegisterFeatureHandlers({});
        features->ServerTimeUpdated(now);
        Plan(planned);
    }
    void Restart() {
        VantrelPlayerPrefs::Save();
        Start();
    }
    void Plan(std::vector<FeatureData> seasons) {
        planned = seasons;
        features->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = std::move(seasons)});
    }
    void PassTime(int seconds) {
        clock->Move(seconds);
        features->ServerTimeUpdated(now += seconds);
    }
    // The map comes. What is opened then.
    std::string Come() {
        screens->shown.clear();
        Fiber::Run(life->Run(nullptr));
        Frames(60);
        return screens->shown;
    }
    void Begin() {
        Plan({Season("spring")});
        Come();
        ASSERT_TRUE(season.activation->IsSeasonRunning());
        season.handler->GetFeatureInstanceCustomData()->HasSeenIntroView = true;
    }
    // Who hasn't been shown around.
    void ForgetTour() {
        struct NoTours final : ITutorialPersistence {
            bool HasCompletedTutorial(const std::string&) const override { return false; }
            void AddCompletedTutorial(const std::string&) override {}
            void RemoveCompletedTutorial(const std::string&) override {}
        };
        season.tutorial = std::make_shared<SeasonPassTutorialStatusQuerier>(
            season.handler, season.activation, season.progression,
            std::make_shared<ConfigurationRepository>(R"({"SeasonPassConfig": {"TutorialEnabled": true}})"),
            std::make_shared<NoTours>());
    }
    void PayLate(const std::string& session, const std::string& payment, const char* product = "pass") const {
        const InAppPurchase::PurchaseEventData paid{InAppPurchase::InAppProductVantrelInfo::FullIdentifier(product),
                                                    session,
                                                    {.Id = payment},
                                                    PurchaseStatus::Succeeded};
        notifier->Deliver(paid);
    }

    struct Played {
        std::shared_ptr<PretendPlayFlow> flow;
        std::shared_ptr<PretendAttempt> attempt;
    };
    Played BeginLevel(int index, const char* map = "Main") {
        const LevelProxy level(map, {index});
        const Played played{std::make_shared<PretendPlayFlow>(level), std::make_shared<PretendAttempt>(level)};
        played.attempt->game = std::make_shared<Game>();
        playFlows.PlayFlowCreated.Raise(played.flow);
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(played.flow->LevelStartedHook.InvokeAll(played.attempt));
        fiber.StepUntilTerminated();
        return played;
    }
    void Shoot(const Played& played) { played.attempt->game->MovesUsed.Raise(1); }
    int Win(const Played& played, bool wasWonBefore = false) {  // the points that it gives
        const int before = season.progression->GetPoints();
        played.attempt->end = LevelEndState::Completed;
        played.attempt->wasWonBefore = wasWonBefore;
        played.flow->LevelWon.Raise(played.attempt);
        return season.progression->GetPoints() - before;
    }

    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Levels> levels = std::make_shared<Levels>();
    std::shared_ptr<Lives> lives = std::make_shared<Lives>();
    std::shared_ptr<Screens> screens = std::make_shared<Screens>();
    std::shared_ptr<FeatureManager> features;
    IPlayFlowEvents playFlows;
    SeasonPassServices season;
    std::shared_ptr<SeasonPassSupportedGameItems> tickets;
    std::shared_ptr<SeasonPassLifecycleController> life;
    std::vector<FeatureData> planned;
    int now = 1000;
};

}  // namespace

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

TEST_F(SeasonPassTest, AttemptsCountFromTheirFirstShotOn) {
    Begin();
    Played level = BeginLevel(20);
    EXPECT_FALSE(season.playLevel->WillWorsePointsBeObtained()) << "who leaves now loses nothing";
    Shoot(level);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromCurrentLevelAttempt(), 50);
    EXPECT_EQ(season.playLevel->GetPointsToBeGainedFromNextLevelAttempt(), 40);
    BeginLevel(20);  // and left at once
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

TEST_F(SeasonPassTest, PointsBeginWithTheIntroAndGoWithTheVictory) {
    Begin();
    season.handler->GetFeatureInstanceCustomData()->HasSeenIntroView = false;
    EXPECT_EQ(Win(BeginLevel(20)), 0);
    season.handler->GetFeatureInstanceCustomData()->HasSeenIntroView = true;
    EXPECT_EQ(Win(BeginLevel(21)), 50);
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

    // Each payment opens one season.
    PassTime(1000000);
    Come();
    EXPECT_EQ(lives->maximum, 6);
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
    levels->farthest = 14;
    Plan({Season("spring")});
    Come();
    EXPECT_FALSE(season.activation->IsSeasonRunning()) << "he hasn't come far enough";
    levels->farthest = 15;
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

TEST_F(SeasonPassTest, DoesNotBeginWithSettingsThatWouldTakeSomethingAway) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"itemId": "Coin"}]}])"));
    Plan({Season("spring", 90000, settings)});
    Come();
    EXPECT_FALSE(season.activation->HasActiveFeature());

    // One that runs takes over new settings unasked.
    Begin();
    season.progression->OnPointsAdded(300);
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    Plan({Season("spring", 90000, settings)});
    EXPECT_FALSE(season.rewards->TryClaimRewards(Free, 1));
    EXPECT_EQ(inventory->Coins(), 100);
    settings.Set("rewards", Json(Json::List()));
    Plan({Season("spring", 90000, settings)});
    EXPECT_EQ(season.progression->GetStage(), 0);
    EXPECT_EQ(season.progression->GetPointsRemainingForStage(3), 0);
    EXPECT_EQ(Win(BeginLevel(20)), 0);
    EXPECT_FALSE(season.gameItems->GetSeasonPassWithExtraStages());
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [{"specialItemId": "Crown"}]}])"));
    Plan({Season("spring", 90000, settings)});
    EXPECT_TRUE(season.activation->SeasonPassRequiresClientUpdate());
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
    type->Tickets = {{"used", {.OpenedSeason = "spring-1"}}, {"waits", {}}, {"phone", {.OpenedSeason = "winter-1"}}};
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
    EXPECT_EQ(data->AccumulatedPoints, 120);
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
}

TEST_F(SeasonPassTest, TwoDevicesGiveARewardOnce) {
    using State = InventoryManager::PersistableState;
    Begin();
    season.progression->OnPointsAdded(260);
    auto& here = settings->GetSettings<State>();
    const State before = here;
    ASSERT_TRUE(season.rewards->TryClaimRewards(Free, 1));
    const State there = here;
    here = before;  // neither has heard of the other
    season.handler->GetFeatureInstanceCustomData()->FreeRewardsStagesCollected.clear();
    ASSERT_TRUE(season.rewards->TryClaimAllRewards());
    EXPECT_EQ(inventory->Coins(), 50);
    here.MergeFromOther(there, &before);
    EXPECT_EQ(inventory->Coins(), 50);
}

// ---- What opens by itself

TEST_F(SeasonPassTest, TheTrackOpensWithTheSeasonAndWithEachNewStage) {
    account->profile.reset();
    season.account = account;
    const auto runnable = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(
        MakeSeasonPassMainViewRunnable(season, screens, playFlows));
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

    screens->claim = [] { return false; };
    PassTime(100000);
    Come();
    EXPECT_EQ(visitMap(), "") << "it only waits for its end";
    screens->claim = [] { return true; };
    Plan({Season("summer", 900000)});
    Come();
    EXPECT_EQ(visitMap(), "intro track bought") << "in the same run of the game";
}

TEST_F(SeasonPassTest, WhoLeftTheTourIsLedBackToIt) {
    Begin();
    season.handler->GetFeatureInstanceCustomData()->MainViewShownForCurrentFeatureInstance = true;
    ForgetTour();
    const auto runnable = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(
        MakeSeasonPassMainViewRunnable(season, screens, playFlows));
    screens->shown.clear();
    Fiber::Run(runnable->Run(nullptr, {}));
    EXPECT_EQ(screens->shown, "track reminder ") << "levels give nothing before it";
    ASSERT_TRUE(season.rewards->TryClaimRewards(Free, 1));
    screens->shown.clear();
    Fiber::Run(runnable->Run(nullptr, {}));
    EXPECT_EQ(screens->shown, "reminder ");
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

    std::shared_ptr<SeasonPassViews> dialogs = std::make_shared<SeasonPassViews>(season);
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
    settings.Set("rewards", Json(Json::List()));
    Plan({Season("spring", 90000, settings)});
    Show(dialogs->ShowMainView(nullptr, {}));
    EXPECT_TRUE(views.FindView<SeasonPassMainView>());
}

TEST_F(SeasonPassDialogTest, TheTourTakesTheFirstPresentAlsoFromItsChest) {
    Json settings = Json::Parse(springText);
    settings.Set("rewards", Json::Parse(R"([{"stage": 1, "points": 0, "freeReward": [
        {"itemId": "Coin", "amount": 20}, {"itemId": "BoosterShield", "amount": 1}]}])"));
    Plan({Season("spring", 90000, settings)});
    for (const bool isTour : {false, true}) {
        if (isTour) ForgetTour();
        Show(std::make_shared<SeasonPassViews>(season)->ShowMainView(nullptr, {}));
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
    season.handler->GetFeatureInstanceCustomData()->SeasonPassPurchased = true;  // on another device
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
    features->DeactivateFeature(*season.handler);
    Frames(40);
    EXPECT_TRUE(fiber->IsTerminated()) << "a dialog goes with its season";
}

TEST_F(SeasonPassDialogTest, NewPointsFlyToTheButtonBesideTheMapOnce) {
    season.account = account;
    const auto buttons = SideMapButtonsSystemBuilder().Build();
    const auto placements = PlacementSystemBuilder(season.configuration, analytics).Build();
    const auto tokens =
        JoinSeasonPassMapButton(season, std::make_shared<SeasonPassFlow>(season.activation, screens), *buttons.Registry,
                                *buttons.LifecycleHandler, *placements.placementRunnableRegistry);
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
    EXPECT_FALSE(controller->VisibilityChecker({})) << "nobody has told of the new season yet";
    season.handler->GetFeatureInstanceCustomData()->HasSeenIntroView = true;
    EXPECT_TRUE(controller->VisibilityChecker({}));
    Win(BeginLevel(21));
    EXPECT_EQ(fly(), "x50") << "counted from its beginning";
}

TEST_F(SeasonPassDialogTest, RemindsAtChosenStagesAndBeforeTheEnd) {
    constexpr int day = 86400;
    Json settings = Json::Parse(springText);
    std::string stages;
    for (int i = 0; i < 12; ++i)
        stages += fmt::format(R"({}{{"stage": {}, "points": {}}})", i ? "," : "", i + 1, i * 10);
    settings.Set("rewards", Json::Parse("[" + stages + "]"));
    settings.Set("targetedStagesReminder", Json::Parse(R"({"targetStagesToShowReminder": [5, 10]})"));
    settings.Set("aboutToEndReminder", Json::Parse(R"({"minimumStage": 3, "maximumTimes": 2, "minimumHoursGap": 20,
                                                       "daysBeforeEndToStartShowingView": 1})"));
    Plan({Season("spring", now + 3 * day, settings)});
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

// Settings come from outside: nothing may be taken away, and each stage has to be reached after the one before.
TEST(SeasonPassSettings, MustBeSoundForASeasonToBegin) {
    const auto sound = [](std::vector<SeasonPassRewardsConfig> stages) {
        SeasonPassMetadata season;
        season.SeasonId = "spring";
        season.Rewards = std::move(stages);
        return season.IsSound();
    };
    EXPECT_TRUE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 100}}));
    EXPECT_FALSE(sound({}));
    EXPECT_FALSE(sound({{.Stage = 0, .Points = 0}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 50}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 3, .Points = 100}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 0}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0, .FreeRewards = {{.ItemId = "Coin"}}}})) << "no amount is -1";
}
