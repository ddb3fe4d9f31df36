#include <gtest/gtest.h>

#include "ads/PretendVideos.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "levelplay/session/LevelTest.h"
#include "lobby/level/LevelObjectiveView.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendShop.h"
#include "ui/UIViewManager.h"

namespace {

struct LevelObjectiveTest : LevelTest {
    LevelObjectiveTest() {
        account->user.reset();
        shop = std::make_shared<PretendShop>();
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        offers = std::make_shared<LevelOfferServices>(
            LevelOfferServices{.shop = shop,
                               .player = std::make_shared<PresentPlayer>(
                                   account, std::shared_ptr<IUserSettings>(std::shared_ptr<void>(), &settings))});
        repository.Register(offers);
    }

    void Show(bool isAnythingGiven = true) {
        VantrelPlayerPrefs::DeleteAll();
        ShowAgain(isAnythingGiven);
    }
    void ShowAgain(bool isAnythingGiven = true) {
        LevelServices services;
        if (isAnythingGiven) services.steps.gift = [](Handle<GameView>, bool) { return Routine(); };
        run.emplace(MakeLevel("r R R R R R R R R R R R"), services);  // in a scene of its own
        UIViewManager::CreateInstance();
        view.emplace(UIViewManager::Instance().ShowView<LevelObjectiveView>(
            std::shared_ptr<LevelSession>(std::shared_ptr<void>(), &run->Session())));
        Seconds(0.5f);
    }
    static void Seconds(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) Scene::Current().Frame(1.0f / 32);
    }
    void Tap(std::string_view button) const { view->View()->Owner().Send(button); }
    // How the view was closed; nothing while it is open.
    std::optional<ObjectiveResult> Result() const {
        const auto* result = std::any_cast<ObjectiveResult>(&view->ClosingResult());
        return result ? std::optional(*result) : std::nullopt;
    }

    std::shared_ptr<PretendShop> shop;
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    UserSettingsManager settings{0, nullptr, nullptr};
    std::shared_ptr<LevelOfferServices> offers;
    ManagerRepository repository;
    std::optional<LevelRun> run;
    std::optional<UIViewStateGeneric<LevelObjectiveView>> view;
};

}  // namespace

TEST_F(LevelObjectiveTest, GoesByItselfOrWithATap) {
    Show();
    Seconds(4);
    EXPECT_FALSE(Result());
    Seconds(1);
    EXPECT_EQ(Result(), ObjectiveResult::NoFreeBeeObtained);
    Show();
    Tap("DismissClicked");
    Seconds(0.5f);
    EXPECT_EQ(Result(), ObjectiveResult::NoFreeBeeObtained);
}

TEST_F(LevelObjectiveTest, WaitsForTheShopAndGoesWithWhatWasBought) {
    Show();
    EXPECT_TRUE(view->View()->blockOtherViews);
    const SceneObject* button = view->View()->Owner().Find("SlideIn/Offer/Buy");
    EXPECT_FALSE(button->GetInTree<UILabel>()->mApplyEffectsToEmbeddedSprites) << "the coin has an edge already";
    const auto* buy = button->GetInTree<BoxCollider>();
    EXPECT_FALSE(buy->IsEnabled()) << "who still taps to see the cannon sooner would pay";
    Seconds(1);
    EXPECT_TRUE(buy->IsEnabled());
    Tap("OnBuyButtonClick");
    Tap("DismissClicked");
    Seconds(10);
    EXPECT_FALSE(Result());
    shop->answer(true);
    Seconds(0.5f);
    EXPECT_EQ(Result(), ObjectiveResult::FreebieBought);

    // The player has too few coins, and can choose again.
    Show();
    Tap("OnBuyButtonClick");
    shop->answer(false);
    Seconds(2.5f);
    EXPECT_FALSE(Result());
    Seconds(1);
    EXPECT_EQ(Result(), ObjectiveResult::NoFreeBeeObtained);
}

TEST_F(LevelObjectiveTest, GivesOnceWhatWasWatchedForBeforeTheGameWasClosed) {
    struct LastPicture final : PretendVideos {  // nobody closes it
        Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
            onCompleted(true);
            while (true) co_yield NextFrame{};
        }
    };
    offers->videos = std::make_shared<LastPicture>();
    Show();
    Tap("OnWatchAdButtonClick");
    Seconds(8);
    EXPECT_FALSE(Result());
    UIViewManager::Instance().CloseAll();
    const auto next = [this] {
        ShowAgain();
        Seconds(6);
        return Result();
    };
    EXPECT_EQ(next(), ObjectiveResult::FreebieFromAd) << "his from before he signed in";
    EXPECT_EQ(next(), ObjectiveResult::NoFreeBeeObtained);

    const auto signIn = [this](const char* id) {
        account->user = CloudUser{.cloudId = id};
        settings.SetOwner(id);
    };
    signIn("ida");
    ShowAgain();
    Tap("OnWatchAdButtonClick");
    UIViewManager::Instance().CloseAll();
    signIn("tom");
    EXPECT_EQ(next(), ObjectiveResult::NoFreeBeeObtained) << "another player's";
    signIn("ida");
    EXPECT_EQ(next(), ObjectiveResult::FreebieFromAd);
    EXPECT_EQ(next(), ObjectiveResult::NoFreeBeeObtained);
}

TEST_F(LevelObjectiveTest, OffersTheNextVideoToWhoHasLeftOne) {
    struct LeftOnce final : PretendVideos {
        bool isThere = false, wasLeft = false;
        bool CanShowRewardedVideo(AdGroupContext) const override { return isThere; }
        void RequestVideo() override { isThere = true; }
        Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
            isThere = false;
            onCompleted(std::exchange(wasLeft, true));
            return {};
        }
    };
    offers->videos = std::make_shared<LeftOnce>();
    Show();
    Tap("OnWatchAdButtonClick");
    Seconds(1);
    EXPECT_FALSE(Result());
    Tap("OnWatchAdButtonClick");
    Seconds(0.5f);
    EXPECT_EQ(Result(), ObjectiveResult::FreebieFromAd);
}

TEST_F(LevelObjectiveTest, KeepsNobodyFromPlayingWhereNothingIsOffered) {
    Show(false);
    EXPECT_FALSE(view->View()->blockOtherViews);
    EXPECT_FALSE(view->View()->Owner().Find("SlideIn/Offer")->IsActive());
}
