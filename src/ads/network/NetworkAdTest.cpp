#include "ads/AdNetworkSystemBuilder.h"
#include "ads/network/AdTransitionView.h"
#include "ads/rules/InterstitialPresenter.h"
#include "base/Log.h"
#include "presentation/ViewsFixture.h"
#include "runtime/Fiber.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"
#include "ui/UISetup.h"

namespace {

struct PretendNetworkAd final : IAdNetworkAd {
    bool isLoaded = false;
    void Load() override {}
    bool IsLoaded() const override { return isLoaded; }
    void Show() override { isLoaded = false; }
};
struct PretendNetwork final : IAdNetwork {
    std::shared_ptr<PretendNetworkAd> last;
    bool IsAvailable() const override { return true; }
    void Start(bool) override {}
    std::shared_ptr<IAdNetworkAd> Make(AdSources, const std::string&) override {
        return last = std::make_shared<PretendNetworkAd>();
    }
};
struct Videos final : IRewardedVideoRegistry {
    std::shared_ptr<IRewardedVideoProvider> provider;
    void RegisterRewardedVideoProvider(std::shared_ptr<IRewardedVideoProvider> given) override {
        provider = std::move(given);
    }
    void RegisterRequirement(std::shared_ptr<IRewardedVideoRequirement>) override {}
};
struct AdUnits final : IAdUnitIDsProvider {
    std::string GetAdUnitId() const override { return "pictures"; }
};

struct NetworkAdTest : ViewsFixture {
    NetworkAdTest() {
        const Log::Capture complaints;  // of what only rooms above know: how rewards look
        UISetup::Get();
        AdNetworkSystemBuilder(
            {network, videos, interstitials, analytics, std::make_shared<ConfigurationRepository>(),
             std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{{"AD_NETWORK_VIDEO_UNIT", "films"}}),
             std::make_shared<AdUnits>()})
            .Build();
    }

    const std::shared_ptr<PretendNetwork> network = std::make_shared<PretendNetwork>();
    const std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    const std::shared_ptr<Videos> videos = std::make_shared<Videos>();
    const std::shared_ptr<InterstitialPresenter> interstitials =
        std::make_shared<InterstitialPresenter>(std::make_shared<VantrelDateTime>(), analytics);
};

}  // namespace

TEST_F(NetworkAdTest, AnInterstitialThatNobodySawDoesNotCountAndAVideoIsMissed) {
    for (const bool isSeen : {false, true}) {
        interstitials->RequestInterstitial();
        const auto ad = network->last;
        ad->isLoaded = true;
        ad->loaded.Raise();
        const auto shown = Fiber::Run(interstitials->ShowInterstitial());
        Frames(2);
        EXPECT_FALSE(shown->IsTerminated());
        if (isSeen) {
            ad->opening.Raise();
            ad->closed.Raise();
        } else {
            ad->failedToShow.Raise("it is broken");
        }
        Frames(2);
        EXPECT_TRUE(shown->IsTerminated());
        EXPECT_EQ(interstitials->TotalInterstitialsShown(), isSeen ? 1 : 0);
        EXPECT_EQ(analytics->events.size(), isSeen ? 2u : 0u) << "seen, and closed";
    }

    videos->provider->RequestVideo();
    network->last->isLoaded = true;
    network->last->loaded.Raise();
    const auto watched = Fiber::Run(videos->provider->ShowVideo("Shop", [] {}, [] {}, [](const auto&) {}));
    Frames(2);
    network->last->failedToShow.Raise("it is broken");
    Frames(60);
    ASSERT_TRUE(views.FindView<MessageBoxView>()) << "he wanted to watch it, and hears nothing";
    views.CloseAll();
    Frames(60);
    EXPECT_TRUE(watched->IsTerminated());
}

TEST_F(NetworkAdTest, ARewardCountsAlthoughItIsToldAfterTheEnd) {
    const auto leave = [this] { views.FindView<AdTransitionView>()->ExitButtonClicked.Raise(); };
    const struct {
        const char* what;
        std::function<void(PretendNetworkAd&)> end, afterwards;
        bool isEarned, isForced;
    } cases[] = {
        {"late", [](auto& ad) { ad.closed.Raise(); }, [](auto& ad) { ad.rewarded.Raise(); }, true, false},
        {"too late", [](auto& ad) { ad.closed.Raise(); }, [](auto&) {}, false, false},
        {"he has left it, and taps at once",
         [&](auto& ad) {
             ad.closed.Raise();
             leave();
         },
         [](auto&) {}, false, false},
        {"it hangs", [&](auto&) { leave(); }, [](auto&) {}, true, true},
        {"something has closed all views", [this](auto&) { views.CloseAll(); }, [](auto& ad) { ad.rewarded.Raise(); },
         true, false},
    };
    for (const auto& [what, end, afterwards, isEarned, isForced] : cases) {
        videos->provider->RequestVideo();
        const auto ad = network->last;
        ad->isLoaded = true;
        ad->loaded.Raise();
        int rewards = 0;
        std::vector<VideoCompletedParameters> results;
        const auto watched = Fiber::Run(videos->provider->ShowVideo(
            "Shop", [] {}, [&] { ++rewards; }, [&](const auto& result) { results.push_back(result); }));
        Frames(2);
        ad->opening.Raise();
        end(*ad);
        Frames(5);
        EXPECT_FALSE(views.FindView<AdTransitionView>()) << what;
        EXPECT_NE(watched->IsTerminated(), UICamera::InputDisabled()) << what;
        if (!watched->IsTerminated()) afterwards(*ad);
        Frames(35);
        EXPECT_TRUE(watched->IsTerminated()) << what;
        EXPECT_EQ(rewards, isEarned) << what;
        ASSERT_EQ(results.size(), 1u) << what;
        EXPECT_EQ(results[0].didComplete, isEarned) << what;
        EXPECT_EQ(!results[0].forceCloseReason.empty(), isForced) << what;
        EXPECT_FALSE(UICamera::InputDisabled()) << what;
    }
}
