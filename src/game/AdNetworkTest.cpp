// Videos and interstitials of the advertising network, as the game starts it.
#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoPresenter.h"
#include "game/OnlineTest.h"
#include "runtime/FiberCtrl.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct AdNetworkTest : OnlineTest {
    QuietGame Start(const std::string& script) const {
        Files::Write(folder / "constants.txt", "AD_NETWORK pretended\n");
        Files::Write(folder / "device/ads.json", script);
        return {folder / "device", folder / "constants.txt"};
    }
};

}  // namespace

TEST_F(AdNetworkTest, EveryVideoLeadsBackToTheGame) {
    QuietGame game = Start(R"({"next": ["watch", "leave", "no show", "silent", "silent"]})");
    const auto videos = game.Get<IRewardedVideoPresenter>();
    const int views = UIViewManager::Instance().StackCount();
    const struct {
        const char* what;
        const char* player;  // does this meanwhile
        bool isCompleted;
    } cases[] = {{"watched", "", true},
                 {"left", "", false},
                 {"broken", "tap MessageBoxView/Button0\nframes 30", false},
                 {"lost", "tap Waiting\nframes 5\ntap Over/Exit", true},
                 {"lost", "key escape\nframes 5\nkey escape", true}};
    for (const auto& [what, player, isCompleted] : cases) {
        videos->RequestVideo();
        EXPECT_TRUE(videos->IsRequestingVideo()) << what;
        ASSERT_TRUE(game.Await([&] { return videos->CanShowRewardedVideo("OutOfMoves"); })) << what;
        std::vector<bool> answers;
        // Asks for a video at a placement without a cooldown.
        FiberCtrl::Pool().Run(videos->ShowRewardedVideo(
            {"Debug", "Continue", 5}, [&answers](bool isCompleted) { answers.push_back(isCompleted); }));
        game.Frames(45);  // the reward may come after the end
        if (*player) {
            EXPECT_TRUE(answers.empty()) << what;
            EXPECT_TRUE(game.Play(player)) << what;
            game.Frames(10);
        }
        EXPECT_EQ(answers, std::vector{isCompleted}) << what;
        EXPECT_EQ(UIViewManager::Instance().StackCount(), views) << what;
        EXPECT_FALSE(UICamera::InputDisabled()) << what;
    }
}

TEST_F(AdNetworkTest, TheGameMayEndInTheMiddleOfAVideo) {
    for (int i = 0; i < 2; ++i) {
        QuietGame game = Start(R"({"next": ["silent"]})");
        const auto videos = game.Get<IRewardedVideoPresenter>();
        videos->RequestVideo();
        ASSERT_TRUE(game.Await([&] { return videos->CanShowRewardedVideo("OutOfMoves"); }));
        FiberCtrl::Pool().Run(videos->ShowRewardedVideo({"OutOfMoves", "Continue", 5}, [](bool) { FAIL(); }));
        game.Frames(30);
        EXPECT_FALSE(videos->IsInCooldown("OutOfMoves"));
    }
}

TEST_F(AdNetworkTest, ANewTryFollowsWhereNoVideoWas) {
    QuietGame game = Start(R"({"next": ["no load", "watch"]})");
    const auto videos = game.Get<IRewardedVideoPresenter>();
    EXPECT_TRUE(videos->IsPlacementEnabled("OutOfMoves"));
    const Log::Capture log;
    for (const bool isThere : {false, true}) {
        videos->RequestVideo();
        ASSERT_TRUE(game.Await([&] { return !videos->IsRequestingVideo(); }));
        EXPECT_EQ(videos->CanShowRewardedVideo("OutOfMoves"), isThere);
    }
}

TEST_F(AdNetworkTest, ANewTryFollowsWhereTheNetworkWasSilent) {
    QuietGame game = Start(R"({"delay": 10000})");
    const auto videos = game.Get<IRewardedVideoPresenter>();
    videos->RequestVideo();
    EXPECT_TRUE(game.Await([&] { return !videos->IsRequestingVideo(); }));
    videos->RequestVideo();
    EXPECT_TRUE(videos->IsRequestingVideo());
}

TEST_F(AdNetworkTest, NewPlayersSeeNoInterstitial) {
    QuietGame game = Start(R"({"next": ["watch"]})");
    const auto interstitials = game.Get<IInterstitialPresenter>();
    interstitials->RequestInterstitial();
    game.Frames(10);
    game.Run(interstitials->ShowInterstitial());
    EXPECT_EQ(interstitials->TotalInterstitialsShown(), 0);
}
