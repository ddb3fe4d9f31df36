#include "ads/promotion/RewardedVideos.h"

#include <fstream>

#include "base/Log.h"
#include "engine/input/Input.h"
#include "engine/video/VideoPlayer.h"
#include "film/FilmWriter.h"
#include "presentation/ViewsFixture.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"
#include "ui/UISetup.h"

namespace {

struct PretendPromotion final : ICrossPromotionAd {
    CrossPromotionAdCreative video;
    std::filesystem::path file;
    std::string reports;

    void EnsureIsCached() override {}
    bool IsCached() const override { return true; }
    void DeleteFiles() override { reports += "deleted "; }
    bool HasExpired() override { return false; }
    bool CanShowInThisSession() const override { return true; }
    Routine GetImage(EnumeratorResult<std::shared_ptr<Texture>> image) const override {
        image.value = std::make_shared<Texture>(9, 16);
        return {};
    }
    std::filesystem::path GetVideoPath() const override { return file; }
    const CrossPromotionAdCreative& GetVideoCreative() const override { return video; }
    void ReportAsShown(AdGroupContext) override { reports += "shown "; }
    void ReportAsClicked(AdGroupContext) override { reports += "clicked "; }
    void ReportAsCompletedWatching(AdGroupContext) override { reports += "watched "; }
    void ReportAsClosed(AdGroupContext) override { reports += "closed "; }
    void ReportAsFrozen(int) override { reports += "frozen "; }
    void SendToStoreOrLaunchGame(AdGroupContext, Callback onComplete) override { onComplete(); }
};

struct PretendChannel final : ICrossPromotionAdRetriever {
    std::shared_ptr<ICrossPromotionAd> ad;
    int updates = 0;
    std::shared_ptr<ICrossPromotionAd> GetPromotion() const override { return ad; }
    std::shared_ptr<ICrossPromotionAd> GetPresentablePromotion() const override { return ad; }
    bool IsRequesting() const override { return false; }
    void RequestNewPromotion() override { ad = nullptr; }
    void UpdateCrossPromotionAd() override { ++updates; }
};

struct RewardedVideosTest : ViewsFixture {
    RewardedVideosTest() {
        const Log::Capture complaints;  // of what only rooms above know: how rewards look
        UISetup::Get();
        ad->file = testing::TempDir() + "film.mp4";
    }
    ~RewardedVideosTest() override { fiber->Terminate(); }

    // A film of some seconds, of which the server says something else.
    void Begin(float seconds, float promisedSeconds, float secondsToOpen = 0) {
        FilmWriter writer(ad->file, 16, 32, 30, 44100);
        const std::vector<std::uint8_t> pixels(16 * 32 * 4, 99);
        for (int i = 0; i < static_cast<int>(seconds * 30); ++i) writer.AddPicture(pixels);
        writer.Finish();
        Show(promisedSeconds, secondsToOpen);
    }
    void Show(float promisedSeconds, float secondsToOpen = 0) {
        ad->video.duration = static_cast<int>(promisedSeconds * 1000);
        channel->ad = ad;
        fiber->Start(provider->ShowVideo(
            "OutOfMoves", [this] { ++starts; }, [this] { verdicts += "earned "; },
            [this](const VideoCompletedParameters& video) {
                verdicts += fmt::format("{}{} ", video.didComplete, video.forceCloseReason);
            }));
        fiber->Step();
        scene.Frame(secondsToOpen);
        Seconds(0.5f);  // until it has come
    }
    void Seconds(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) {
            Input::NextFrame();
            fiber->Step();
            scene.Frame(1.0f / 32);
        }
    }
    void PressBack() {
        Input::Press(Key::Escape);
        Seconds(0.1f);
        Input::Release(Key::Escape);
        Seconds(1);
    }
    bool IsFilmPlaying() const {
        const auto* view = views.FindView<RewardedVideoView>();
        const auto* player = view ? view->Owner().GetInTree<VideoPlayer>() : nullptr;
        return player && player->IsPlaying();
    }
    SceneObject* Find(const char* path) const {
        auto* view = views.FindView<RewardedVideoView>();
        SceneObject* found = view ? view->Owner().Find(path) : nullptr;
        return found && found->IsActive() ? found : nullptr;
    }

    std::shared_ptr<PretendPromotion> ad = std::make_shared<PretendPromotion>();
    std::shared_ptr<PretendChannel> channel = std::make_shared<PretendChannel>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<RewardedVideoProvider> provider = std::make_shared<RewardedVideoProvider>(
        channel, analytics, std::make_shared<ICrossPromotionAdAvailabilityProvider>());
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>(FiberBucket::Manual);
    int starts = 0;
    std::string verdicts;
};

}  // namespace

TEST_F(RewardedVideosTest, RewardsWhoHasWatchedBeforeTheEndCardIsClosed) {
    Begin(8, 8);
    EXPECT_TRUE(IsFilmPlaying());
    EXPECT_TRUE(UICamera::InputDisabled());
    EXPECT_FALSE(Find("Stage/Card/End"));
    ASSERT_TRUE(Find("Stage/Card/CountDown"));
    EXPECT_EQ(Find("Stage/Card/CountDown/Seconds")->Need<UILabel>().Text(), "8");
    EXPECT_FALSE(channel->ad);  // the next one is on its way
    Seconds(8);
    EXPECT_FALSE(IsFilmPlaying());
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(Find("Stage/Card/End"));
    EXPECT_FALSE(Find("Stage/Card/CountDown"));
    EXPECT_EQ(verdicts, "earned ");
    PressBack();
    EXPECT_EQ(verdicts, "earned true ");
    EXPECT_EQ(ad->reports, "shown watched closed ");
    EXPECT_TRUE(fiber->IsTerminated());
}

TEST_F(RewardedVideosTest, AsksWhoHasStoppedItWhetherToWatchAgain) {
    Begin(8, 8);
    Seconds(1);
    PressBack();
    ASSERT_TRUE(views.FindView<MessageBoxView>());
    views.FindView<MessageBoxView>()->Close(1);
    Seconds(1);
    EXPECT_TRUE(IsFilmPlaying());
    PressBack();
    PressBack();  // the question
    EXPECT_FALSE(IsFilmPlaying());
    EXPECT_EQ(verdicts, "");
    PressBack();  // the end card
    EXPECT_EQ(verdicts, "false ");
    EXPECT_EQ(starts, 2);
    EXPECT_EQ(ad->reports, "shown shown closed ");
}

// This also holds when the film should have been so short that the player needn't see any of it.
TEST_F(RewardedVideosTest, RewardsNothingForAFilmThatCannotBePlayed) {
    std::ofstream(ad->file) << "This is no film.";
    Show(4);
    Seconds(1);
    const auto* told = views.FindView<MessageBoxView>();
    ASSERT_TRUE(told);
    int buttons = 0;
    for (UIButton* button : told->Owner().GetAllInTree<UIButton>()) buttons += button->Owner().IsActive();
    EXPECT_EQ(buttons, 1) << "nothing is left to be watched again";
    PressBack();
    PressBack();
    EXPECT_EQ(verdicts, "false ");
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "rewardedVideoPlayerErrorEvent");
    EXPECT_EQ(ad->reports, "shown deleted closed ") << "the next one may come whole";
}

TEST_F(RewardedVideosTest, CountsAFilmThatWasShortAndTheTimeInWhichItOpened) {
    Begin(2, 10);
    Seconds(2);
    EXPECT_EQ(verdicts, "earned ") << "it was shorter than the server has said";
    PressBack();
    verdicts.clear();

    Begin(8, 8, 6);
    PressBack();
    EXPECT_EQ(verdicts, "earned ") << "it took six seconds to open";
}

TEST_F(RewardedVideosTest, EndsAFilmThatGoesOnForTooLong) {
    Begin(14, 1);
    Seconds(11.5f);
    EXPECT_FALSE(IsFilmPlaying());
    PressBack();
    EXPECT_EQ(verdicts, "earned truexpromo-auto ");
    EXPECT_EQ(ad->reports, "shown frozen watched closed ");
}

TEST_F(RewardedVideosTest, EndsWithItsViewAndWithWhoWaitsForIt) {
    Begin(8, 8);
    views.CloseAll();
    Seconds(0.5f);
    EXPECT_EQ(verdicts, "false ");
    EXPECT_FALSE(UICamera::InputDisabled());

    Show(8);
    EXPECT_TRUE(IsFilmPlaying());
    fiber->Terminate();
    EXPECT_FALSE(UICamera::InputDisabled());
    Seconds(1);
    EXPECT_FALSE(views.FindView<RewardedVideoView>());
    EXPECT_EQ(verdicts, "false ");

    channel->ad = nullptr;
    fiber->Start(provider->ShowVideo("OutOfMoves", {}, {}, {}));
    Seconds(0.1f);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(channel->updates, 1);
}
