#include "ads/promotion/Interstitials.h"
#include "analytics/Analytics.h"
#include "base/Log.h"
#include "boot/RequestSwitch.h"
#include "cloud/client/ScriptedWeb.h"
#include "platform/PretendDevice.h"
#include "presentation/ViewsFixture.h"
#include "runtime/SettableClock.h"
#include "ui/UIButton.h"
#include "ui/UISetup.h"

namespace {

// Files arrive at once, unless the web is away.
struct FileCache final : IUrlCacher {
    std::set<std::string> files;
    bool isOnline = true;
    std::function<void()> asked;
    const std::filesystem::path folder = testing::TempDir();

    Routine Cache(std::string url, EnumeratorResult<bool> isSuccessful) override {
        if (asked) asked();
        isSuccessful.value = isOnline;
        if (isOnline) files.insert(GetCachePath(url));
        return {};
    }
    bool IsCached(const std::string& url) const override { return files.contains(GetCachePath(url)); }
    std::filesystem::path GetCachePath(const std::string& url) const override {
        return folder / url.substr(url.rfind('/') + 1);
    }
    std::vector<std::filesystem::path> GetAllCached() const override { return {files.begin(), files.end()}; }
    void Delete(const std::filesystem::path& path) override { files.erase(path); }
    std::shared_ptr<Texture> LoadTextureFromCache(const std::string&) const override { return nullptr; }
    std::string Names() const {
        std::string names;
        for (const std::filesystem::path file : files) names += file.stem().string();
        return names;
    }
};

struct HighTier final : IDeviceTier {
    const Tier tier;
    const Tier& GetTier() override { return tier; }
    void SetTierAndQuit(Tier::TierType) override {}
};
struct Sessions final : IGameSessionManager {
    bool HasPendingSessionForRecipient(const void*) const override { return false; }
    void ConsumeSessionForRecipient(const void*) override {}
};
struct Progress final : IUserProgressProvider {
    int GetUserProgress() const override { return 12; }
};
struct Launcher final : IPromotedGameLauncher {
    bool IsGameInstalled(const std::string& package) const override { return package == "com.us.old"; }
    void SendToStoreOrLaunchGame(const PromotedGame&, const AdvertisingInfo&, Callback onComplete) override {
        onComplete();
    }
    void LogCrossPromotionImpression(const PromotedGame&, const AdvertisingInfo&) override {}
};

struct PromotionTest : ViewsFixture {
    PromotionTest() {
        const Log::Capture complaints;  // of what only rooms above know: how rewards look
        UISetup::Get();
        web->respond = [this](ScriptedWebRequest& request) {
            if (request.request.url.ends_with("config-v3"))
                request.Answer(configuration);
            else if (answer.empty())
                request.Break("no connection");
            else
                request.Answer(answer);
        };
        generalData->RequestGeneralData();
        Frames(8);
        web->requests.clear();
    }

    std::shared_ptr<ICrossPromotionAdRetriever> Start(AdType type = AdType::Interstitial) {
        return MakePromotionChannel(type, std::make_shared<const PromotionServices>(PromotionServices{
                                              .server = server,
                                              .generalData = generalData,
                                              .pictures = std::make_shared<LimitedUrlCacher>(pictures, 5, "T", clock),
                                              .videos = std::make_shared<LimitedUrlCacher>(videos, 2, "V", clock),
                                              .launcher = launcher,
                                              .userProgress = std::make_shared<Progress>(),
                                              .sessions = sessions,
                                              .analytics = analytics,
                                              .clock = clock}));
    }
    // How often the server was asked.
    std::size_t Update(const std::shared_ptr<ICrossPromotionAdRetriever>& channel) {
        channel->UpdateCrossPromotionAd();
        Frames(8);
        return std::exchange(web->requests, {}).size();
    }
    std::string Events() const {
        std::string names;
        for (const auto& event : analytics->events) names += event.name + " ";
        return names;
    }

    std::string configuration =
        R"({"returnCode": 0, "clientConfiguration": {"maxAdAge": 100, "maxInterstitialAdsPerSession": 1,
            "maxRewardedAdsPerSession": 1}, "availableApps": [{"packageName": "com.us.old"}, {"packageName": "com.us.new"}]})";
    const std::string picture =
        R"({"returnCode": 0, "requestId": "r", "campaignId": "c", "packageName": "com.us.new", "assetImage":
            {"portrait": {"id": "i", "url": "https://x/a.png", "name": "a.png", "resolution": {"width": 1080, "height": 1920}}}})";
    std::string answer = picture;

    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<FileCache> pictures = std::make_shared<FileCache>(), videos = std::make_shared<FileCache>();
    std::shared_ptr<Sessions> sessions = std::make_shared<Sessions>();
    std::shared_ptr<Launcher> launcher = std::make_shared<Launcher>();
    std::shared_ptr<AdServer> server = std::make_shared<AdServer>(
        AdServer::Address{"https://ads", "secret"},
        std::make_shared<VantrelRequest>(
            web, VantrelRequestConfiguration{.pauseRequests = RequestSwitch::AreRequestsBlocked}),
        std::make_shared<HighTier>(), std::make_shared<PretendDevice>(), analytics);
    std::shared_ptr<GeneralDataRetriever> generalData =
        std::make_shared<GeneralDataRetriever>(server, pictures, launcher);
};

}  // namespace

TEST(AdServer, SignsThePathWithTheBody) {
    const std::string secret = "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";
    EXPECT_EQ(AdServer::Sign(secret, "/api/ad/config-v3",
                             R"({"deviceId":"d","packageName":"com.vantrelgames.dabbleroo","versionCode":"1",)"
                             R"("versionName":"1.0.0","platform":"Android"})"),
              "243c0d79c02b61bdba157457b4b8dd2ebaa9cad6c4cb3eb611c6a68ba251a76f");
}

TEST_F(PromotionTest, OneIsReadyFromItsLastFileUntilItIsTooOld) {
    pictures->isOnline = false;
    const auto channel = Start();
    channel->UpdateCrossPromotionAd();
    Frames(8);
    ASSERT_EQ(web->requests.size(), 1);
    const Json asked = web->requests[0]->Body();
    EXPECT_EQ(asked["installedApps"].Write(), R"(["com.us.old"])");
    EXPECT_EQ(asked["userProgress"].AsInteger(), 12);
    EXPECT_EQ(asked["performanceTier"].ToText(), "High");
    EXPECT_EQ(web->requests[0]->SentHeader("x-vantrel-signature"),
              AdServer::Sign("secret", "/api/ad/interstitial/request-v3", *web->requests[0]->request.text));
    web->requests.clear();

    EXPECT_FALSE(channel->GetPresentablePromotion());
    pictures->isOnline = true;
    EXPECT_EQ(Update(channel), 0);
    EXPECT_TRUE(channel->GetPresentablePromotion());
    clock->Move(100);
    EXPECT_TRUE(channel->GetPresentablePromotion());
    EXPECT_TRUE(Start()->GetPresentablePromotion()) << "at the next start";
    clock->Move(0.1);
    EXPECT_FALSE(channel->GetPresentablePromotion());
    EXPECT_EQ(Update(channel), 1);
    EXPECT_TRUE(channel->GetPresentablePromotion());

    clock->Move(-1e6);  // somebody has put back the clock
    EXPECT_TRUE(channel->GetPresentablePromotion());
    clock->Move(101);
    EXPECT_FALSE(channel->GetPresentablePromotion());
    EXPECT_TRUE(Start()->GetPresentablePromotion()) << "a start begins anew";
    clock->Move(101);
    EXPECT_FALSE(Start()->GetPresentablePromotion()) << "once";
}

TEST_F(PromotionTest, AServerWithoutAnythingIsLeftAloneForAWhileAndABrokenOneIsNot) {
    const auto channel = Start();
    answer = "";
    EXPECT_EQ(Update(channel), 1);
    EXPECT_EQ(Update(channel), 1);
    EXPECT_EQ(Events(), "") << "no connection is nobody's mistake";
    answer = R"({"returnCode": 0})";
    EXPECT_EQ(Update(channel), 1);
    EXPECT_EQ(Update(channel), 0);
    clock->Move(99.9);
    EXPECT_EQ(Update(channel), 0);
    clock->Move(0.1);
    EXPECT_EQ(Update(channel), 1);
    clock->Move(-1e6);
    EXPECT_EQ(Update(channel), 0);
    clock->Move(100);
    EXPECT_EQ(Update(channel), 1);
    EXPECT_EQ(Events(), "");

    // Also when it has given one a moment ago, which was shown since then.
    answer = picture;
    clock->Move(100);
    EXPECT_EQ(Update(channel), 1);
    answer = "";
    channel->RequestNewPromotion();
    Frames(8);
    web->requests.clear();
    answer = picture;
    EXPECT_EQ(Update(channel), 1);
    EXPECT_TRUE(channel->GetPresentablePromotion());
}

TEST_F(PromotionTest, AClockThatWasAheadHoldsUpNothingHoweverShortTheVisitsAre) {
    answer = R"({"returnCode": 0})";
    EXPECT_EQ(Update(Start()), 1);
    clock->Move(-1e6);
    std::size_t questions = 0;
    for (int start = 0; start < 4; ++start) {
        questions += Update(Start());
        clock->Move(40);
    }
    EXPECT_EQ(questions, 1);
}

TEST_F(PromotionTest, WhatIsNoAdvertisementIsReportedAndNotShown) {
    for (const std::string nonsense :
         {R"(<html>)", R"([1])", R"({"requestId": "r"})", R"({"returnCode": -10, "errorInfo": "no"})",
          R"({"returnCode": 0, "packageName": "com.us.new"})",
          R"({"returnCode": 0, "packageName": "../../x?y", "assetImage": {"portrait": {"url": "https://x/a.png"}}})"}) {
        const Log::Capture complaints;
        const auto channel = Start();
        analytics->events.clear();
        answer = nonsense;
        channel->RequestNewPromotion();
        Frames(8);
        EXPECT_FALSE(channel->GetPromotion()) << nonsense;
        ASSERT_EQ(Events(), "clientError ") << nonsense;
        EXPECT_TRUE(analytics->events[0].parameters["data0"].ToText().starts_with("{")) << nonsense;
    }
    const auto channel = Start(AdType::Rewarded);
    answer = picture;  // it has no film
    channel->RequestNewPromotion();
    Frames(8);
    EXPECT_FALSE(channel->GetPromotion());
}

TEST_F(PromotionTest, NobodySaysThatItLoadsWhileALevelKeepsTheAnswerAway) {
    const auto channel = Start();
    web->respond = nullptr;
    channel->UpdateCrossPromotionAd();
    Frames(2);
    EXPECT_TRUE(channel->IsRequesting());
    RequestSwitch::Block();
    EXPECT_FALSE(channel->IsRequesting());
    web->requests[0]->Answer(answer);
    Frames(8);
    EXPECT_FALSE(channel->GetPromotion());
    RequestSwitch::Release();
    Frames(8);
    EXPECT_TRUE(channel->GetPromotion());
}

TEST_F(PromotionTest, AGameWithAnOddNameHoldsUpNoOther) {
    configuration = R"({"returnCode": 0, "clientConfiguration": {"maxAdAge": 7},
        "availableApps": [{"packageName": "com.us.snail-oway"}, {"packageName": "com.us.old"}],
        "hub": [{"packageName": "", "iconUrl": "https://x/a.png"}, {"packageName": "com.us.new", "name": "New",
                 "iconUrl": "https://x/b.png"}]})";
    generalData->RequestGeneralData();
    Frames(8);
    EXPECT_EQ(generalData->GetClientConfiguration().maxAdAge, 7);
    EXPECT_EQ(generalData->GetAllInstalledGames(), std::vector<std::string>{"com.us.old"});
    EXPECT_EQ(pictures->Names(), "b");
}

TEST_F(PromotionTest, TheIconGoesWithItsGame) {
    for (const std::string game : {"a", "b"}) {
        configuration =
            R"({"returnCode": 0, "hub": [{"packageName": "com.us.new", "iconUrl": "https://x/)" + game + R"(.png"}]})";
        generalData->RequestGeneralData();
        Frames(8);
        EXPECT_TRUE(pictures->Names().ends_with(game));
    }
    generalData->RequestGeneralData();  // at the next start
    Frames(8);
    EXPECT_EQ(pictures->Names(), "b");
}

TEST_F(PromotionTest, TheHubStaysWhileItsIconsComeAnew) {
    std::size_t games = 0, downloads = 0;
    for (const std::string signature : {"1", "2"}) {
        configuration = R"({"returnCode": 0, "hub": [{"packageName": "com.us.new", "iconUrl": "https://x/a.png?)" +
                        signature + R"("}]})";
        pictures->asked = [&] { ++downloads, games = generalData->GetAllCachedHubGames().size(); };
        generalData->RequestGeneralData();
        Frames(8);
    }
    EXPECT_EQ(downloads, 2);
    EXPECT_EQ(games, 1);
    EXPECT_EQ(generalData->GetAllCachedHubGames().size(), 1);
}

// Of two games whose icons have new addresses, only some come. The third was taken from the list.
TEST_F(PromotionTest, AGameStaysInTheHubWhenItsIconDoesNotComeAnew) {
    const auto hear = [&](const std::string& games, const std::string& signature) {
        Json::List hub;
        for (const char game : games)
            hub.push_back(JsonTable{{"packageName", fmt::format("com.us.{}", game)},
                                    {"iconUrl", fmt::format("https://x/{}.png?{}", game, signature)}});
        configuration = Json(JsonTable{{"returnCode", 0}, {"hub", hub}}).Write();
        generalData->RequestGeneralData();
        Frames(8);
    };
    for (int arriving : {0, 1}) {
        pictures->asked = nullptr;
        pictures->isOnline = true;
        hear("abc", fmt::format("before{}", arriving));
        pictures->asked = [&] { pictures->isOnline = arriving-- > 0; };
        hear("ab", fmt::format("after{}", arriving));
        EXPECT_EQ(generalData->GetAllCachedHubGames().size(), 2);
    }
}

TEST_F(PromotionTest, AFilmIsKeptWithTheFilmsAlsoWhenItsAddressIsSigned) {
    answer = R"({"returnCode": 0, "packageName": "com.us.new",
        "assetImage": {"portrait": {"url": "https://x/a.png?s=/b"}},
        "assetVideo": {"portrait": {"url": "https://x/a.mp4?s=/c"}}})";
    const auto channel = Start(AdType::Rewarded);
    Update(channel);
    EXPECT_EQ(pictures->Names(), "b");
    EXPECT_EQ(videos->Names(), "c");
}

TEST_F(PromotionTest, TheFileThatWasUsedLongestAgoMakesRoom) {
    const auto cacher = std::make_shared<LimitedUrlCacher>(videos, 2, "V", clock);
    std::string seen;
    for (const std::string name : {"a", "b", "a", "c", "b"}) {
        clock->Move(1);
        cacher->EnsureAssetIsCached("https://x/" + name + ".mp4");
        Frames(2);
        seen += videos->Names() + " ";
    }
    EXPECT_EQ(seen, "a ab ab ac bc ");
    clock->Move(-1e6);
    for (const std::string name : {"d", "e"}) {
        clock->Move(1);
        cacher->EnsureAssetIsCached("https://x/" + name + ".mp4");
        Frames(2);
    }
    EXPECT_EQ(videos->Names(), "de");
}

TEST_F(PromotionTest, ADamagedPictureIsDownloadedAnew) {
    configuration = R"({"returnCode": 0, "hub": [{"packageName": "com.us.new", "iconUrl": "https://x/icon.png"}]})";
    for (const bool isWhole : {false, true}) {
        if (isWhole) Texture(9, 9).Save(pictures->folder / "icon.png");
        generalData->RequestGeneralData();
        Frames(8);
        const auto games = generalData->GetAllCachedHubGames();
        ASSERT_EQ(games.size(), 1);
        const auto isRead = [&] {
            return isWhole ? games[0]->GetIconTexture()->Width() == 9 : pictures->files.empty();
        };
        const Log::Capture complaints;
        Frames(8);
        EXPECT_TRUE(isRead());
        EXPECT_EQ(generalData->GetAllCachedHubGames().size(), isWhole);
    }
}

TEST_F(PromotionTest, AnInterstitialEndsWithItsViewWhateverClosesThat) {
    const auto original = std::make_shared<Texture>(9, 16);
    original->Save(pictures->folder / "a.png");
    const auto provider = std::make_shared<InterstitialProvider>(Start());
    std::string told;
    const auto show = [&] {
        return Fiber::Run(provider->ShowInterstitial([&] { told += "begun "; }, [&](auto) { told += "closed "; }));
    };
    const auto await = [&](const std::function<bool()>& isSo) {
        for (int i = 0; i < 100 && !isSo(); ++i) Frames(1);
        return isSo();
    };
    EXPECT_TRUE(show()->IsTerminated()) << "there is none";
    Frames(8);
    EXPECT_EQ(told, "");

    const std::function<void()> ways[] = {
        [&] { views.FindView<CrossPromotionInterstitialView>()->Owner().Find("Close")->Need<UIButton>().FireEvent(); },
        [&] { views.CloseAll(); },
    };
    for (const auto& close : ways) {
        ASSERT_TRUE(provider->IsInterstitialAvailable());
        const auto shown = show();
        ASSERT_TRUE(await([&] { return views.FindView<CrossPromotionInterstitialView>() != nullptr; }));
        EXPECT_EQ(std::exchange(told, ""), "begun ");
        Frames(60);
        EXPECT_FALSE(shown->IsTerminated());
        close();
        EXPECT_TRUE(await([&] { return shown->IsTerminated(); }));
        EXPECT_EQ(std::exchange(told, ""), "closed ");
    }
    EXPECT_EQ(Events(), "crossPromotionImpression crossPromotionClosed crossPromotionImpression crossPromotionClosed ");
    EXPECT_EQ(analytics->events[0].parameters["CrossPromotionGame"].ToText(), "new");
    EXPECT_EQ(analytics->events[0].parameters["ImageResolution"].ToText(), "1080x1920");

    // Whoever waited for it has gone.
    const auto shown = show();
    ASSERT_TRUE(await([&] { return views.FindView<CrossPromotionInterstitialView>() != nullptr; }));
    shown->Terminate();
    EXPECT_TRUE(await([&] { return !views.FindView<CrossPromotionInterstitialView>(); }));
}

// He looks at "Please wait" for as long.
TEST_F(PromotionTest, ASilentPartnerDoesNotKeepThePlayerFromTheStore) {
    struct Partner final : IMobileMeasurementPartner {
        std::string_view Name() const override { return "attribution"; }
        std::optional<std::string> GetClickTrackingUrl(const std::string&, const std::string&,
                                                       const AdvertisingInfo&) const override {
            return "https://partner/click";
        }
        std::optional<std::string> GetImpressionTrackingUrl(const std::string&, const std::string&,
                                                            const AdvertisingInfo&) const override {
            return {};
        }
    };
    struct Partners final : IMobileMeasurementPartnerRegistry {
        std::vector<std::shared_ptr<IMobileMeasurementPartner>> all{std::make_shared<Partner>(),
                                                                    std::make_shared<Partner>()};
        void Register(std::shared_ptr<IMobileMeasurementPartner>) override {}
        const std::vector<std::shared_ptr<IMobileMeasurementPartner>>& GetMeasurementPartners() const override {
            return all;
        }
    };
    std::string opened;
    const auto before = URLHelper::SetOpener([&](const std::string& url) { opened += url + " "; });
    web->respond = nullptr;
    PromotedGameLauncher way("us", std::make_shared<DesktopAccess>(),
                             std::make_shared<StorePage>("https://store", "https://store/"),
                             std::make_shared<Partners>(), web);
    const auto open = [&] { way.SendToStoreOrLaunchGame({"com.us.new", "t"}, {}, [&] { opened += "free "; }); };
    const auto pass = [&](float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) scene.Frame(1.0f / 32);
    };

    open();
    pass(1.9f);
    EXPECT_EQ(opened, "");
    pass(0.2f);
    EXPECT_EQ(std::exchange(opened, ""), "free https://store/com.us.new ");
    web->requests.back()->Answer("");
    pass(0.1f);
    EXPECT_EQ(web->requests.size(), 2) << "the other one hears of it, too";

    web->respond = [](ScriptedWebRequest& request) { request.Answer(""); };
    open();
    pass(0.2f);
    EXPECT_EQ(opened, "free https://store/com.us.new ");
    URLHelper::SetOpener(before);
}

TEST(PromotedGames, AStoreIsOnlyAskedForNamesOfPackages) {
    std::string opened;
    const auto before = URLHelper::SetOpener([&](const std::string& url) { opened += url + " "; });
    StorePage store("https://store", "https://store/");
    for (const std::string name : {"com.us.new_2", "", "x/../../evil", "a?b", "a b"}) store.OpenStoreForGameId(name);
    URLHelper::SetOpener(before);
    EXPECT_EQ(opened, "https://store/com.us.new_2 ");
}
