#include "game/samples/ViewSamples.h"

#include <map>

#include "accounts/Authentication.h"
#include "ads/promotion/RewardedVideos.h"
#include "boot/ManagerRepository.h"
#include "game/samples/PromotionSamples.h"
#include "game/samples/SurveyGallery.h"
#include "inventory/RewardView.h"
#include "levelplay/screen/LevelEndViews.h"
#include "liveops/endless/climb/Views.h"
#include "liveops/eventmaps/feature/MapFeatureViews.h"
#include "liveops/leveldash/race/Views.h"
#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"
#include "liveops/surveys/SurveyManager.h"
#include "liveops/tournaments/star/Views.h"
#include "lobby/level/QXDLevelStartView.h"
#include "shop/DeferredPurchases.h"
#include "shop/ShopViewHelper.h"
#include "shop/views/BuyShopItemView.h"
#include "ui/UIViewManager.h"

namespace {

constexpr int players = 20, own = 3, level = 41;

template <class T>
std::shared_ptr<const T> Config() {
    return ManagerRepository::Get<IConfigurationManager>()->GetConfig<T>();
}

ShopItem ShopItemOf(const char* type) {
    return ManagerRepository::Get<ShopSystem>()->shopManager->GetShopItem(type).value_or(ShopItem());
}

std::string IdOf(int player) { return "player " + std::to_string(player); }

LevelDashStandings MakeRace() {
    LevelDashStandings race;
    for (int i = 0; i < players; ++i)
        race.Entries.push_back({.deviceId = IdOf(i), .maxLevel = level + (players - i) / 2});
    race.Entry = race.Entries[own];
    return race;
}

EndlessChallengeStandings MakeClimb() {
    EndlessChallengeStandings climb{.returnCode = ReturnCode::NoError};
    for (int i = 0; i < players; ++i)
        climb.all.push_back({.deviceId = IdOf(i), .rows = 7 * (players - i), .isOwn = i == own});
    return climb;
}

StarTournament::Results MakeStars() {
    StarTournament::Answer answer;
    for (int i = 0; i < players; ++i)
        answer.entries.push_back({.DeviceId = IdOf(i), .Stars = 6 * (players - i), .MaxLevel = level + 13 * i});
    answer.own = answer.entries[own];
    return StarTournament::Results(answer);
}

class PlainContext final : public IPlayFlowContext {
public:
    bool ConsumesNormalLives() const override { return false; }
    Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt>,
                                             EnumeratorResult<PostLevelPlayedAction>) override {
        co_return;
    }
    std::string GetLevelDescriptionForEndUser() const override { return {}; }
};

std::shared_ptr<const FindTheDifferenceMetaData> MakePuzzles() {
    const auto puzzles = std::make_shared<FindTheDifferenceMetaData>();
    for (const char* name : {"Harbour", "Market", "Snow"}) puzzles->Puzzles.push_back({name, 60});
    puzzles->Rewards = Config<FindTheDifferenceConfig>()->LocalGameConfig.Rewards;
    return puzzles;
}

}  // namespace

ViewParameters MakeSampleParameters(const std::string& path) {
    const LevelDash::TimeLeft timeLeft = [] { return "1d 04h"; };
    const std::vector<ItemAmount> prize{
        {InventoryItem::Coin, 500}, {InventoryItem::UnlimitedLives, 7200}, {InventoryItem::BoosterRainbowBubble, 3}};
    const MapFeatureStartView::Input event{prize, timeLeft, false};
    const SurveyMetaData survey = LoadSampleSurvey();
    const auto surveys = std::make_shared<SurveyManager>(std::make_shared<AnalyticsMemory>(),
                                                         ManagerRepository::Get<IInventoryManager>());
    const std::vector<std::string> accountTypes{"facebook"};
    const std::map<std::string, ViewParameters> samples{
        {"CrossPromotion/CrossPromotionInterstitialView", {0, LoadSamplePromotion("Snailoway")}},
        {"CrossPromotion/CrossPromotionVideoView", {0, 0, LoadSamplePromotion("Crumbleduff")}},
        {"CrossPromotion/VantrelHubView", {MakeSampleGames()}},
        {"EndlessChallenge/EndlessChallengeEndPopupView", {57}},
        {"EndlessChallenge/EndlessChallengeEndView", {42, 57}},
        {"EndlessChallenge/EndlessChallengeLeaderboardView", {MakeClimb(), 131}},
        {"EndlessChallenge/EndlessChallengeLockedView", {40}},
        {"EventMaps/OneLifeChallengeStartInfoView", {event}},
        {"EventMaps/SlidesAndLaddersRewardInfoView", {event}},
        {"EventMaps/SlidesAndLaddersWheelRewardView", {prize}},
        {"EventMaps/TreasureHuntRewardInfoView", {event}},
        {"FindTheDifference/Views/FindTheDifferenceFailedView", {MakePuzzles()}},
        {"FindTheDifference/Views/FindTheDifferenceGameView",
         {FindTheDifferenceGameView::FindTheDifferenceGameViewParams{MakePuzzles()}}},
        {"FindTheDifference/Views/FindTheDifferenceRewardView", {prize}},
        {"FindTheDifference/Views/FindTheDifferenceStartView", {MakePuzzles()}},
        {"LevelDash/LevelDashLeaderboardView", {timeLeft, level, MakeRace(), Config<LevelDashConfig>()}},
        {"LevelDash/LevelDashRewardView", {1, prize}},
        {"LevelDash/LevelDashStartView", {timeLeft, level, false}},
        {"LevelRush/LevelRushPresentInfoView", {prize, std::string("Gold")}},
        {"LevelRush/LevelRushRewardView", {prize}},
        {"Map/EventRewardView", {prize}},
        {"PlatformAuthentication/AuthenticationInfoView", {accountTypes}},
        {"PlatformAuthentication/AuthenticationResultView",
         {AuthenticationResult{.Succeeded = true, .ExternalAccountType = "facebook"}}},
        {"PlatformAuthentication/LoginView", {accountTypes}},
        {"PlatformAuthentication/LogoutView", {accountTypes.front()}},
        {"StarTournament/StarTournamentLeaderboardView", {timeLeft}},
        {"StarTournament/StarTournamentRewardView", {2, prize}},
        {"StarTournament/StarTournamentStartView", {timeLeft}},
        {"Support/ClaimEngagementRewardsView", {std::string("You follow us! Take this parcel, it is from all cats.")}},
        {"Support/UserSupportRewardView", {prize}},
        {"Surveys/SurveyIntroView", {survey.Intro, surveys}},
        {"Surveys/SurveyQuestionnaireView", {survey.Groups, surveys}},
        {"Surveys/SurveyRewardView", {survey.Reward.value_or(SurveyRewardData())}},
        {"Tournaments/TicketEarnedView", {TournamentRank::Silver}},
        {"UI/BuyCatPowerView", {ShopItemOf("ShopItemFillRed")}},
        {"UI/DeferredPurchaseView",
         {InAppPurchase::CompletedDeferredPurchase{.Title = "Purchase succeeded", .RewardsGiven = prize}}},
        {"UI/GenericRewardGridView", {prize}},
        {"UI/MessageBoxView",
         {std::string("Mia"), std::string("Shall she have another name?"), std::string("Yes"), std::string("No")}},
        {"UI/OLDBuyShopItemView", {ShopItemOf("ShopItemShield")}},
        {"UI/ReceivedLivesView", {3}},
        {"UI/RewardView", {RewardView::Input{"A present!", prize}}},
        {"UI/XperiaGiftRewardView", {RewardView::Input{"A present!", prize}}},
    };
    const auto sample = samples.find(path);
    return sample == samples.end() ? ViewParameters() : sample->second;
}

void FillLevelStart(QXDLevelStartView& view, int index) {
    PlainContext context;
    view.Initialize(LevelProxy("Main", {index}), false, context);
}

void FillShownView() {
    const UIViewManager& views = UIViewManager::Instance();
    if (auto* ranking = views.FindView<StarTournamentLeaderboardView>())
        ranking->SetResults(MakeStars(), level, *Config<StarTournamentConfig>());
    if (auto* film = views.FindView<RewardedVideoView>()) film->SetVideoEnded();
    if (auto* start = views.FindView<QXDLevelStartView>()) FillLevelStart(*start, 11);
    if (auto* offer = views.FindView<BuyShopItemView>()) {
        const auto shop = ManagerRepository::Get<ShopSystem>();
        const ShopItem item = ShopItemOf("ShopItemShield");
        offer->Initialize(item, *shop->shopManager->GetMetaDataForShopItem(item), shop->GetPackSize(item));
    }
}
