// For tests of the season: a game that has a shop and levels, and the schedule on which seasons stand.
#pragma once

#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/PretendLives.h"
#include "levelplay/flow/PretendPlayFlow.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/PretendProgression.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/ScheduleFixture.h"
#include "liveops/seasonpass/model/SeasonPassLifecycle.h"
#include "liveops/seasonpass/model/SeasonPassReports.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"
#include "runtime/RunToEnd.h"
#include "shop/ShopFixture.h"

namespace SeasonPassFixture {

using enum SeasonPassRewardsCategoryEnum;
using InAppPurchase::PurchaseStatus;

inline constexpr const char* configurationText = R"({
    "SeasonPassConfig": {"Enabled": true, "LevelRequiredToUnlock": 15, "NumberOfLivesAfterSeasonPassPurchase": 8,
        "PointsPerLevelAttemptForRegularLevels": [{"LevelAttempt": 1, "Points": 50}, {"LevelAttempt": 2, "Points": 40},
                                                  {"LevelAttempt": 3, "Points": 30}],
        "PointsPerLevelAttemptForHardLevels": [{"LevelAttempt": 1, "Points": 100}, {"LevelAttempt": 2, "Points": 80}]},
    "LivesConfig": {"NotLoggedInMaxlives": 5, "LoggedInMaxlives": 6},
    "IAPConfig": {"InAppProducts": [{"Identifier": "pass", "FormattedPrice": "$4.99"},
                                    {"Identifier": "passplus", "FormattedPrice": "$9.99"}]}})";

inline constexpr const char* springText = R"({"seasonId": "spring", "iap": {"iapIdentifier": "pass"},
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

inline FeatureData Season(const std::string& id, int end = 90000, Json settings = Json::Parse(springText)) {
    settings.Set("seasonId", id);
    return {.Id = id + "-1",
            .Type = "season-pass",
            .StartUnixTime = 900,
            .EndUnixTime = end,
            .MetaData = std::move(settings),
            .MetaVersion = 7};
}

// Notes which screens are opened, and answers like a player who taps their buttons.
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
struct SeasonPassTest : ShopFixture, ScheduleFixture {
    SeasonPassTest() {
        LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/Main"));
        levels->level = 20;
        Start();
    }

    // The game begins with what was saved.
    void Start() {
        life.reset(), tickets.reset(), notifier.reset(), store.reset();  // these hold the season
        season = {};
        features.reset();
        configuration = std::make_shared<ConfigurationRepository>(configurationText);
        ShopFixture::Start(file, configuration);
        Fiber::Run(store->UpdateStoreProducts(EnumeratorResult<InAppPurchase::Result>()));
        Frames(12);
        const auto gameItems = GameItemsSystemBuilder({analytics}).Build().supportedGameItemsRegistry;
        StartFeatures(settings);
        season = MakeSeasonPass({.features = features,
                                 .settings = settings,
                                 .inventory = inventory,
                                 .levels = levels,
                                 .shop = OpenShop(gameItems, analytics).shop,
                                 .products = store->products,
                                 .configuration = configuration},
                                playFlows);
        tickets = std::make_shared<SeasonPassSupportedGameItems>(season.handler, season.activation, season.progression);
        gameItems->RegisterSupportedGameItems(tickets);
        life =
            std::make_shared<SeasonPassLifecycleController>(season, tickets, screens, *settings, configuration, lives);
        ReportSeasonPass(analytics, season.activation, season.progression, *season.playLevel, *season.rewards);
        features->RegisterFeatureHandlers({});
        features->ServerTimeUpdated(serverTime);
        Plan(planned);
    }
    void Restart() {
        VantrelPlayerPrefs::Save();
        Start();
    }
    // Comes to the map, and returns the screens that open there.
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
    // From now on the player hasn't seen the guided tour.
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
        RunToEnd(played.flow->LevelStartedHook.InvokeAll(played.attempt));
        return played;
    }
    void Shoot(const Played& played) { played.attempt->game->MovesUsed.Raise(1); }
    int Win(const Played& played, bool wasWonBefore = false) {  // returns the points that the player gets
        const int before = season.progression->GetPoints();
        played.attempt->end = LevelEndState::Completed;
        played.attempt->wasWonBefore = wasWonBefore;
        played.flow->LevelWon.Raise(played.attempt);
        return season.progression->GetPoints() - before;
    }

    std::shared_ptr<PretendProgression> levels = std::make_shared<PretendProgression>();
    std::shared_ptr<PretendLives> lives = std::make_shared<PretendLives>();
    std::shared_ptr<Screens> screens = std::make_shared<Screens>();
    std::shared_ptr<ConfigurationRepository> configuration;
    IPlayFlowEvents playFlows;
    SeasonPassModel season;
    std::shared_ptr<SeasonPassSupportedGameItems> tickets;
    std::shared_ptr<SeasonPassLifecycleController> life;
};

}  // namespace SeasonPassFixture
