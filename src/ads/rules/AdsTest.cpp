#include <gtest/gtest.h>

#include "ads/AdsSystemBuilder.h"
#include "ads/devtools/AdTesterView.h"
#include "ads/rules/InterstitialPresenter.h"
#include "ads/rules/RewardedVideoPresenter.h"
#include "ads/unused/MainMapViewInterstitialController.h"
#include "ads/unused/RewardedVideoPlacementDisplayedEvent.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "cloud/sync/PretendAccount.h"
#include "engine/scene/Scene.h"
#include "levels/PretendProgression.h"
#include "runtime/FiberCtrl.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* document = R"({"AdConfig": {
    "Default": {
        "RewardedVideoConfiguration": {"RewardedVideoContextConfiguration": [
            {"RewardedVideoContext": "Shop", "IsActive": true, "CoolDownInSeconds": 90, "LevelRequired": 10},
            {"RewardedVideoContext": "OutOfMoves", "IsActive": true},
            {"RewardedVideoContext": "OutOfLives", "IsActive": false}]},
        "InterstitialConfiguration": {"LevelRequiredForInterstitials": 10, "MinimumSecondsBetweenInterstitials": 600}},
    "Custom": [
        {"ID": "a", "AquisitionChannels": [{"Network": "gulls", "Campaign": "spring"}]},
        {"ID": "b", "AquisitionChannels": [{"Network": "gulls"}], "Countries": {"CountryCodes": ["NO"]}},
        {"ID": "c", "Countries": {"CountryCodes": ["DE", "NO"]}}]}})";

std::string diary;

struct Music final : IMusicControlProvider {
    void PauseMusic() override { diary += "pause "; }
    void ResumeMusic() override { diary += "resume "; }
};
struct Payer final : IPayingUserProvider {
    bool isPaying = false;
    bool IsPayingUser() const override { return isPaying; }
};
struct Installed final : IInstallTime {
    int seconds = 86400;
    int GetSecondsSinceFirstInstall() const override { return seconds; }
};
struct Origin final : IPersistableAttributionCache {
    PersistableAttribution attribution;
    const PersistableAttribution& GetAttribution() const override { return attribution; }
    void SetAttribution(PersistableAttribution given) override {
        attribution = std::move(given);
        attributionChanged.Raise();
    }
};

// Ends its videos as it is told: "watched", "left", "silent", "endless", or never after its "last picture".
struct Film final : IRewardedVideoProvider {
    std::string name;
    int priority;
    std::string ending = "watched";
    bool isEnabled = true, isThere = true;

    Film(std::string name, int priority) : name(std::move(name)), priority(priority) {}
    bool AreVideosEnabled() const override { return isEnabled; }
    int Priority() const override { return priority; }
    std::string AdProviderDisplayName() const override { return name; }
    bool IsVideoAvailableForContext(AdGroupContext) const override { return isThere; }
    bool IsPreparingVideoForContext(AdGroupContext) const override { return !isThere; }
    void RequestVideo() override { diary += name + "? "; }
    Routine ShowVideo(AdGroupContext, std::function<void()> started, std::function<void()> earned,
                      std::function<void(VideoCompletedParameters)> completed) override {
        diary += name + " ";
        if (ending == "silent") co_return;
        started();
        co_yield NextFrame{};
        for (int i = 0; i < 2 && (ending == "watched" || ending == "last picture"); ++i) earned();  // twice, by mistake
        while (ending == "endless" || ending == "last picture") co_yield NextFrame{};
        completed({.didComplete = ending == "watched"});
    }
};

struct Picture final : IInterstitialProvider {
    bool isClosed = true;
    int Priority() const override { return 0; }
    std::string AdProviderDisplayName() const override { return "pictures"; }
    bool IsInterstitialAvailable() const override { return true; }
    void RequestInterstitial() override {}
    Routine ShowInterstitial(std::function<void()> started,
                             std::function<void(InterstitialCompletedParameters)> completed) override {
        started();
        if (isClosed) completed({});
        co_return;
    }
};

struct AdsTest : testing::Test {
    Scene scene;
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(document);
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<Origin> origin = std::make_shared<Origin>();
    std::shared_ptr<PretendProgression> progression = std::make_shared<PretendProgression>();
    std::shared_ptr<Payer> payer = std::make_shared<Payer>();
    std::shared_ptr<Installed> installed = std::make_shared<Installed>();

    AdsTest() { diary.clear(); }

    std::shared_ptr<AdConfigurationProvider> Rules() {
        return std::make_shared<AdConfigurationProvider>(configuration, origin, account);
    }
    std::shared_ptr<RewardedVideoPresenter> Videos() {
        return std::make_shared<RewardedVideoPresenter>(
            std::make_shared<Music>(), std::make_shared<RewardedVideoCoolDowns>(Rules(), clock), analytics);
    }
    AdsSystem Boot() {
        const AdsSystem ads =
            AdsSystemBuilder({std::make_shared<Music>(), analytics, configuration, account, installed, payer, origin})
                .Build();
        AdManagerSystemBuilder(
            {ads.adConfigurationProvider, progression, ads.rewardedVideoRegistry, ads.interstitialPresenter})
            .Build();
        return ads;
    }
    std::string TakeEvents() {
        std::string names;
        for (const auto& event : std::exchange(analytics->events, {})) names += event.name + " ";
        return names;
    }
};

std::function<void(bool)> Answer() {
    return [](bool isCompleted) { diary += isCompleted ? "yes " : "no "; };
}

}  // namespace

TEST_F(AdsTest, EachVideoIsAnsweredOnceHoweverItEnds) {
    const auto videos = Videos();
    const auto ours = std::make_shared<Film>("ours", 1), others = std::make_shared<Film>("others", 0);
    videos->RegisterRewardedVideoProvider(others);
    videos->RegisterRewardedVideoProvider(ours);
    EXPECT_THROW(videos->RegisterRewardedVideoProvider(ours), Error);

    const struct {
        const char* ending;
        const char* diary;
        const char* events;
    } cases[] = {{"left", "pause ours resume no ", "rewardedVideoImpression "},
                 {"silent", "pause ours resume no ", ""},
                 {"endless", "pause ours resume no ", "rewardedVideoImpression "},
                 {"watched", "pause ours yes resume ", "rewardedVideoImpression rewardedVideoCompleted "}};
    for (const auto& [ending, expected, events] : cases) {
        ours->ending = ending;
        EXPECT_TRUE(videos->CanShowRewardedVideo("Shop")) << ending;
        const auto fiber = Fiber::Run(videos->ShowRewardedVideo({"Shop", "Coin", 25}, Answer()));
        for (int i = 0; i < 5; ++i) scene.Frame(0.1f);
        fiber->Terminate();  // as somebody does who closes his view in the middle
        EXPECT_EQ(std::exchange(diary, {}), expected) << ending;
        EXPECT_EQ(TakeEvents(), events) << ending;
    }
    EXPECT_FALSE(videos->CanShowRewardedVideo("Shop")) << "it has to rest";
    EXPECT_TRUE(videos->CanShowRewardedVideo("OutOfMoves"));

    // Whoever closes the game on the last picture has his reward already.
    ours->ending = "last picture";
    const auto fiber = Fiber::Run(videos->ShowRewardedVideo({"OutOfMoves", "Continue", 5}, Answer()));
    scene.Frame(0.1f);
    EXPECT_EQ(std::exchange(diary, {}), "pause ours yes ");
    fiber->Terminate();
    EXPECT_EQ(std::exchange(diary, {}), "resume ");

    ours->isThere = false;
    Fiber::Run(videos->ShowRewardedVideo({"OutOfMoves", "Continue", 5}, Answer()));
    EXPECT_EQ(std::exchange(diary, {}), "pause others ");
    {
        const Log::Capture log;
        Fiber::Run(videos->ShowRewardedVideo({"OutOfMoves", "Continue", 5}, Answer()));
        EXPECT_EQ(std::exchange(diary, {}), "no ") << "one at a time";
    }
    scene.Frame(0.1f);
    EXPECT_EQ(std::exchange(diary, {}), "yes resume ");

    EXPECT_FALSE(videos->IsRequestingVideo()) << "there is one";
    others->isEnabled = false;
    EXPECT_TRUE(videos->IsRequestingVideo());
    videos->RequestVideo();
    EXPECT_EQ(std::exchange(diary, {}), "ours? ");
    ours->isEnabled = false;
    EXPECT_FALSE(videos->IsPlacementEnabled("Shop")) << "nobody is left who brings any";
}

TEST_F(AdsTest, APlacementRestsAfterAVideo) {
    RewardedVideoCoolDowns coolDowns(Rules(), clock);
    EXPECT_EQ(coolDowns.GetTimeLeftString("Shop"), "");
    const DateTime watched = clock->now;
    coolDowns.VideoWasCompleted("Shop");
    const std::pair<double, const char*> cases[] = {{0, "01:30"}, {30.5, "00:59"}, {89, "00:01"}, {90, ""}};
    for (const auto& [seconds, text] : cases) {
        clock->now = watched + TimeSpan::FromSeconds(seconds);
        EXPECT_EQ(coolDowns.GetTimeLeftString("Shop"), text) << seconds;
        EXPECT_EQ(coolDowns.IsInCooldown("Shop"), *text != 0) << seconds;
    }
    // The clock is put back by a year.
    clock->now = watched - TimeSpan::FromDays(365);
    EXPECT_EQ(coolDowns.GetTimeLeftString("Shop"), "01:30");
    clock->now = clock->now + TimeSpan::FromSeconds(91);
    EXPECT_FALSE(coolDowns.IsInCooldown("Shop"));

    coolDowns.VideoWasCompleted("Shop");
    configuration->Set(
        Json::Parse(Text::Replace(document, "\"CoolDownInSeconds\": 90,", "\"CoolDownInSeconds\": 90000,")));
    EXPECT_EQ(RewardedVideoCoolDowns(Rules(), clock).GetTimeLeftString("Shop"), "25:00:00");
    EXPECT_FALSE(coolDowns.IsPlacementEnabled("OutOfLives"));
    EXPECT_FALSE(coolDowns.IsPlacementEnabled("Nowhere"));
}

TEST_F(AdsTest, TheRulesFitOriginAndCountry) {
    const struct {
        PersistableAttribution origin;
        const char* country;
        const char* expected;
    } cases[] = {{{}, "", ""},
                 {{.network = "gulls", .campaign = "spring"}, "DE", "a"},
                 {{.network = "gulls", .campaign = "autumn"}, "DE", "b"},
                 {{.network = "crows"}, "NO", "b"},
                 {{}, "DE", "c"},
                 {{}, "FR", ""}};
    for (const auto& [attribution, country, expected] : cases) {
        origin->attribution = attribution;
        account->device->countryCode = country;
        EXPECT_EQ(Rules()->ActiveConfiguration().id, expected) << country;
    }
    const auto rules = Rules();
    EXPECT_TRUE(rules->GetRewardedVideoPlacementConfig("Shop"));
    origin->SetAttribution({.network = "gulls"});
    EXPECT_EQ(rules->ActiveConfiguration().id, "b");
    EXPECT_FALSE(rules->GetRewardedVideoPlacementConfig("Shop"));
    configuration->Set(Json::Parse("{}"));
    EXPECT_EQ(rules->ActiveConfiguration().id, "b") << "until another one fits";
}

TEST_F(AdsTest, InterstitialsSpareNewPlayersAndThoseWhoHavePaid) {
    const struct {
        int level, installed, lastOne;  // seconds ago
        bool isPaying, isShown;
    } cases[] = {{11, 86400, 600, false, true},  {10, 86400, 600, false, false}, {11, 86399, 600, false, false},
                 {11, 86400, 590, false, false}, {11, 86400, 600, true, false},  {11, 86400, -86400, false, false},
                 {11, 86400, 86400, false, true}};
    for (const auto& [level, seconds, lastOne, isPaying, isShown] : cases) {
        progression->level = level;
        installed->seconds = seconds;
        payer->isPaying = isPaying;
        Stored<InterstitialProviderManagerData>("Interstitial", "ProviderManagerData")
            .Set({DateTime::UtcNow() - TimeSpan::FromSeconds(lastOne), 3});
        const auto interstitials = Boot().interstitialPresenter;
        interstitials->Register(std::make_shared<Picture>());
        Fiber::Run(interstitials->ShowInterstitial());
        EXPECT_EQ(interstitials->TotalInterstitialsShown(), isShown ? 4 : 3)
            << level << " " << seconds << " " << lastOne;
        EXPECT_EQ(TakeEvents(), isShown ? "interstitialImpression interstitialCompleted " : "");
    }
}

TEST_F(AdsTest, AnInterstitialCountsOnceItWasClosed) {
    const auto picture = std::make_shared<Picture>();
    const auto interstitials = std::make_shared<InterstitialPresenter>(clock, analytics);
    interstitials->Register(picture);
    picture->isClosed = false;
    Fiber::Run(interstitials->ShowInterstitial());
    EXPECT_EQ(interstitials->TotalInterstitialsShown(), 0);
    picture->isClosed = true;
    Fiber::Run(interstitials->ShowInterstitial());
    EXPECT_EQ(InterstitialPresenter(clock, analytics).TotalInterstitialsShown(), 1) << "also after a start";
}

TEST_F(AdsTest, VideosWaitForTheNumberOfTheLevel) {
    const AdsSystem ads = Boot();
    ads.rewardedVideoRegistry->RegisterRewardedVideoProvider(std::make_shared<Film>("ours", 1));
    for (const int level : {9, 10}) {
        progression->level = level;
        EXPECT_EQ(ads.rewardedVideoPresenter->CanShowRewardedVideo("Shop"), level == 10);
    }
    EXPECT_FALSE(ads.rewardedVideoPresenter->MeetsRequirements("Nowhere"));
}

TEST_F(AdsTest, AVideoIsFetchedFirstWhereNoneIsReady) {
    const auto videos = Videos();
    const auto film = std::make_shared<Film>("gulls", 0);
    videos->RegisterRewardedVideoProvider(film);
    film->isThere = false;
    std::vector<bool> told;
    const auto tell = [&told](bool isCompleted) { told.push_back(isCompleted); };
    Fiber::Run(FetchAndShowRewardedVideo(videos, {"Debug", {}, 0}, tell, 0));
    const auto patient = Fiber::Run(FetchAndShowRewardedVideo(videos, {"Debug", {}, 0}, tell));
    for (int i = 0; i < 3; ++i) scene.Frame();
    EXPECT_TRUE(told.empty());
    film->isThere = true;
    for (int i = 0; i < 5; ++i) scene.Frame();
    EXPECT_EQ(told, std::vector{true});
    EXPECT_EQ(diary, "gulls? gulls? pause gulls resume ");
}

TEST_F(AdsTest, WhatTheGameDoesWithoutWorks) {
    struct Test final : IInterstitialAvailabilityProvider {
        bool areEnabled = false;
        bool AreInterstitialsEnabled() const override { return areEnabled; }
    };
    const auto test = std::make_shared<Test>();
    const MainMapViewInterstitialController interstitials(Boot().interstitialPresenter, test);
    EXPECT_FALSE(interstitials.CanShowInterstitial());
    test->areEnabled = true;
    EXPECT_TRUE(interstitials.CanShowInterstitial());
    analytics->LogEvent(RewardedVideoPlacementDisplayedEvent{{}, "Shop"});
    EXPECT_EQ(analytics->events.back().parameters["Location"].ToText(), "Shop");
}
