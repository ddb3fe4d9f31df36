#include <gtest/gtest.h>

#include "ads/PretendVideos.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "levelplay/session/LevelTest.h"
#include "levels/LevelIdentity.h"
#include "lobby/LivesViews.h"
#include "lobby/offers/BuyCatPowerView.h"
#include "lobby/offers/DeathTriggered.h"
#include "lobby/offers/OutOfMoves.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendShop.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopViewHelper.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// A consequence that costs a life, and counts how often it was shown.
struct Cost final : IQuitConsequencesPlugin {
    int shown = 0;
    bool WillShowConsequence() const override { return true; }
    QuitConsequencesDisplay& CreateConsequencesDisplay() override {
        ++shown;
        SceneObject& object = SceneObject::Create("Cost");
        object.Add<UIElement>();
        return object.Add<QuitConsequencesDisplay>();
    }
};

// Videos that take as long as the test wants.
struct LongVideos final : PretendVideos {
    std::function<void(bool)> finish;
    int shown = 0;
    Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
        ++shown;
        finish = std::move(onCompleted);
        co_yield OnExit{[this] {
            if (finish) Finish(false);
        }};
        while (finish) co_yield NextFrame{};
    }
    void Finish(bool isCompleted) { std::exchange(finish, {})(isCompleted); }
};

// A level that has come to its end, with the game's own shop beside it.
struct OffersTest : LevelTest {
    std::shared_ptr<InventoryManager> inventory;
    std::optional<LevelRun> run;
    std::shared_ptr<LevelSession> session;
    std::shared_ptr<Cost> cost = std::make_shared<Cost>();
    ManagerRepository repository;
    LevelOfferServices services;
    std::shared_ptr<Fiber> fiber;

    OffersTest() {
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        services.inventory = inventory;
        services.configuration =
            std::make_shared<ConfigurationRepository>(*Resources::LoadBytes("Configuration/configuration.json"));
        services.shop = ShopManagerSystemBuilder(
                            {std::make_shared<ShopManagerInterface>(), settings, inventory, services.configuration})
                            .Build()
                            .shopManager;
        services.consequences->RegisterPlugin(cost);
        repository.Register(services.shop);
        repository.Register<IShopViewHelper>(
            std::make_shared<ShopViewHelper>(std::make_shared<ShopSystem>(ShopSystem{services.shop, inventory})));
        run.emplace(MakeLevel("r R R R R R R R R R R R\nB B B B B B B B B B B"),
                    LevelServices{.isBoosterUnlocked = [](auto, const auto&) { return true; }});
        session = std::shared_ptr<LevelSession>(std::shared_ptr<void>(), &run->Session());
        UIViewManager::CreateInstance();
    }
    ~OffersTest() override {
        if (fiber) fiber->Terminate();
    }

    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Scene::Current().Frame(1.0f / 32);
    }
    void RunOutOfMoves(int coins) {
        inventory->SetAmount(InventoryItem::Coin, coins, {});
        session->BallQueue().SetBallsLeft(0);
        session->SetState(LevelSessionState::NoMoreMoves);
        fiber = Fiber::Run(std::make_shared<OutOfMovesFlow>(services, Handle<GameView>(), session)->Offer());
        Frames(20);
    }
    static void Tap(std::string_view button) {
        if (UIView* view = UIViewManager::Instance().GetTopLayerView()) view->Owner().Send(button);
    }
    static std::string OnTheButton() {
        const SceneObject* place = UIViewManager::Instance().GetTopLayerView()->Owner().Find("Buy");
        return place->Get<UIInstantiator>()->GetInstance()->Find("Face/Title")->Need<UILabel>().Text();
    }
    static bool IsShown(const char* path) {
        return UIViewManager::Instance().GetTopLayerView()->Owner().Find(path)->IsActive();
    }
    LevelSessionState State() const { return session->SessionState(); }
};

}  // namespace

TEST_F(OffersTest, TenBallsAreBoughtOnceHoweverOftenThePlayerTaps) {
    RunOutOfMoves(200);
    EXPECT_EQ(OnTheButton(), "Keep Playing   90[C]");
    for (int i = 0; i < 120; ++i) Tap("BuyButton"), Tap("DismissButton"), Frames(1);
    EXPECT_EQ(State(), LevelSessionState::Playing);
    EXPECT_EQ(session->BallQueue().BallsLeft(), 10);
    EXPECT_EQ(inventory->Coins(), 110);
    EXPECT_EQ(session->Stats().BoosterContinue, 1);
    EXPECT_EQ(cost->shown, 0);
    EXPECT_FALSE(UICamera::InputDisabled());
}

TEST_F(OffersTest, GivingUpTellsOnceWhatItCosts) {
    for (const bool changesMind : {true, false}) {
        SCOPED_TRACE(changesMind);
        cost->shown = 0;
        RunOutOfMoves(90);
        Tap("DismissButton");
        Tap("DismissButton");
        Frames(4);
        EXPECT_FALSE(IsShown("Description"));
        Tap("DismissButton");  // too early: the player can't have read what leaving costs
        Frames(20);
        EXPECT_EQ(State(), LevelSessionState::NoMoreMoves);
        Tap(changesMind ? "BuyButton" : "DismissButton");
        Frames(1);
        Tap("BuyButton");
        Frames(80);
        EXPECT_EQ(cost->shown, 1);
        EXPECT_EQ(State(), changesMind ? LevelSessionState::Playing : LevelSessionState::Failed);
        EXPECT_EQ(inventory->Coins(), changesMind ? 0 : 90);
    }
}

TEST_F(OffersTest, WhoOwnsTheBoosterPaysWithIt) {
    inventory->SetAmount(InventoryItem::BoosterExtraMoves, 2, {});
    RunOutOfMoves(500);
    EXPECT_EQ(OnTheButton(), "Keep Playing");
    EXPECT_FALSE(IsShown("Stage/Special"));
    Tap("BuyButton");
    Frames(80);
    EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterExtraMoves), 1);
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(State(), LevelSessionState::Playing);
}

TEST_F(OffersTest, WhoStrugglesGetsMoreTheFirstTimeAndKeepsWhatHePaidFor) {
    VantrelPlayerPrefs::SetInt("gameSessionLastFailedLevelId", IdentityOf(session->Level()));
    VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", 2);
    RunOutOfMoves(130);
    EXPECT_TRUE(IsShown("Stage/Special"));
    Tap("BuyButton");
    Frames(80);
    EXPECT_EQ(inventory->Coins(), 10);
    EXPECT_EQ(session->Stats().BoosterContinueSpecial, 1);
    RunOutOfMoves(100);
    EXPECT_FALSE(IsShown("Stage/Special")) << "too dear now";
}

TEST_F(OffersTest, NobodyPaysForABoosterThatIsOnAlready) {
    VantrelPlayerPrefs::SetInt("gameSessionLastFailedLevelId", IdentityOf(session->Level()));
    VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", 2);
    session->BallQueue().ActivateTripleQueue();
    session->Cannon()->ActivateSuperAim();
    RunOutOfMoves(160);
    EXPECT_FALSE(IsShown("Stage/Special"));
    EXPECT_EQ(OnTheButton(), "Keep Playing   90[C]");
}

TEST_F(OffersTest, AShopThatNeverAnswersHoldsNobody) {
    const auto shop = std::make_shared<PretendShop>();
    services.shop = shop;
    RunOutOfMoves(100);
    Tap("BuyButton");
    Frames(40);
    EXPECT_EQ(State(), LevelSessionState::NoMoreMoves);
    Tap("DismissButton");
    Frames(30);
    Tap("DismissButton");
    Frames(30);
    EXPECT_EQ(State(), LevelSessionState::Failed);
    EXPECT_FALSE(UIViewManager::Instance().GetTopLayerView());
    shop->answer = {};  // breaks a cycle, because the callback holds what holds the shop
}

TEST_F(OffersTest, AVideoGivesItsBallsFromTheThirdTry) {
    services.videos = std::make_shared<PretendVideos>();
    for (const int failures : {1, 2}) {
        VantrelPlayerPrefs::SetInt("gameSessionLastFailedLevelId", IdentityOf(session->Level()));
        VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", failures);
        RunOutOfMoves(0);
        Tap("WatchAdClicked");
        Frames(30);
        EXPECT_EQ(State(), failures == 2 ? LevelSessionState::Playing : LevelSessionState::NoMoreMoves);
        UIViewManager::Instance().CloseAll();
        Frames(30);
    }
    EXPECT_EQ(session->BallQueue().BallsLeft(), 5);
}

TEST_F(OffersTest, AVideoIsTheDecisionHoweverLongItTakes) {
    const auto videos = std::make_shared<LongVideos>();
    services.videos = videos;
    VantrelPlayerPrefs::SetInt("gameSessionLastFailedLevelId", IdentityOf(session->Level()));
    VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", 2);
    RunOutOfMoves(90);
    // Until the video covers the screen, the player may tap other buttons. However long that takes, it must not start a
    // second video, buy anything, or give up the level.
    for (int second = 0; second < 5; ++second) {
        for (const char* button : {"WatchAdClicked", "WatchAdClicked", "BuyButton", "DismissButton"}) Tap(button);
        Frames(30);
    }
    EXPECT_EQ(videos->shown, 1);
    EXPECT_EQ(inventory->Coins(), 90);
    videos->Finish(true);
    Frames(30);
    EXPECT_EQ(State(), LevelSessionState::Playing);

    VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", 2);
    RunOutOfMoves(0);
    Tap("WatchAdClicked");
    Frames(2);
    ASSERT_TRUE(videos->finish);
    UIViewManager::Instance().CloseAll();
    Frames(30);
    EXPECT_FALSE(videos->finish) << "nobody watches it for nothing";
    EXPECT_EQ(State(), LevelSessionState::Failed);
}

TEST_F(OffersTest, WhoHasPaidGoesOnAlsoWhenTheOfferIsTakenAway) {
    RunOutOfMoves(90);
    Tap("BuyButton");
    Frames(1);
    UIViewManager::Instance().CloseAll();
    Frames(80);
    EXPECT_EQ(inventory->Coins(), 0);
    EXPECT_EQ(State(), LevelSessionState::Playing);
    EXPECT_EQ(session->BallQueue().BallsLeft(), 10);
}

TEST_F(OffersTest, AVideoGivesALifeAlsoToWhoLeaves) {
    const auto videos = std::make_shared<LongVideos>();
    services.videos = videos;
    repository.Register(std::make_shared<LevelOfferServices>(services));
    inventory->SetAmount(InventoryItem::Life, 0, {});
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>();
    Frames(20);
    EXPECT_TRUE(IsShown("Below/Video"));
    for (int i = 0; i < 3; ++i) Tap("WatchVideoGetFreeLives");
    Frames(1);
    EXPECT_EQ(videos->shown, 1);
    videos->Finish(false);
    Frames(1);
    Tap("WatchVideoGetFreeLives");
    Frames(1);
    UIViewManager::Instance().CloseAll();
    videos->Finish(true);
    EXPECT_EQ(inventory->Lives(), 1);
}

TEST_F(OffersTest, WhoHasBoughtLivesReadsNoLongerThatNoneAreLeft) {
    inventory->SetAmount(InventoryItem::Life, 0, {});
    inventory->SetAmount(InventoryItem::Coin, 500, {});
    services.shop->ShopItemBought.SubscribeForever(
        [this](const ShopItem&) { inventory->SetAmount(InventoryItem::Life, 5, {}); });
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>();
    Frames(20);
    const auto* title = offer->Owner().Find("Ribbon/Title")->Get<UILabel>();
    EXPECT_EQ(title->Text(), "Out of lives!");
    Tap("BuyLives");
    Frames(1);
    const auto hearts = offer->Owner().Find("Stage/Hearts")->GetAllInTree<UISprite>();
    EXPECT_EQ(std::ranges::count(hearts, "heart-full", &UISprite::SpriteName), 5);
    EXPECT_EQ(title->Text(), "Back in play!");
}

TEST_F(OffersTest, WhoHasWaitedForALifeNeedsNoCoinsToGoOn) {
    inventory->SetAmount(InventoryItem::Life, 0, {});
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>();
    Frames(20);
    EXPECT_EQ(OnTheButton(), "Refill   90[C]");
    inventory->SetAmount(InventoryItem::Life, 1, {});
    Frames(1);
    EXPECT_EQ(OnTheButton(), "Continue");
    Tap("BuyLives");
    Frames(20);
    EXPECT_EQ(offer.ClosingNumber(), 1);
    EXPECT_FALSE(UIViewManager::Instance().GetTopLayerView()) << "no shop";
}

TEST_F(OffersTest, WhoLacksCoinsForLivesSeesOneThatComesBackMeanwhile) {
    inventory->SetAmount(InventoryItem::Life, 0, {});
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>();
    Frames(20);
    Tap("BuyLives");
    Frames(20);
    ASSERT_TRUE(UIViewManager::Instance().FindView<MessageBoxView>()) << "it tells where coins are";
    inventory->SetAmount(InventoryItem::Life, 1, {});
    Frames(2);
    const auto* bar = UIViewManager::Instance().FindOverlay<LivesOverlay>();
    EXPECT_EQ(bar->lifeBar->Owner().Find("Heart/Amount")->Need<UILabel>().Text(), "1");
}

TEST_F(OffersTest, DeathLeavesWhoBuysTheUmbrella) {
    for (const int balls : {0, 3}) {
        SCOPED_TRACE(balls);
        inventory->SetAmount(InventoryItem::Coin, 90, {});
        session->DeactivateShield();
        session->BallQueue().SetBallsLeft(balls);
        session->SetState(LevelSessionState::DeathTriggered);
        int shotsLoaded = 0;
        const Subscription loaded = session->NextMovePrepared.Subscribe([&] { ++shotsLoaded; });
        fiber = Fiber::Run(std::make_shared<DeathTriggeredFlow>(services, Handle<GameView>(), session)->Offer());
        Frames(20);
        Tap("BuyButton");
        Frames(80);
        EXPECT_EQ(State(), LevelSessionState::Playing);
        EXPECT_TRUE(session->ShieldActive());
        EXPECT_EQ(session->BallQueue().BallsLeft(), balls == 0 ? 10 : 3);
        EXPECT_EQ(shotsLoaded, 1);
    }
    EXPECT_EQ(session->Stats().BoosterContinueAfterDeathWithBooster, 2);
}

TEST_F(OffersTest, ACatIsFullOnceItIsPaidFor) {
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    for (const bool buys : {false, true}) {
        const EnumeratorResult<bool> wasBought;
        fiber = Fiber::Run(BuyCatPowerView::Offer(services, "ShopItemFillBlue", false, wasBought));
        Frames(20);
        for (int i = 0; i < 60; ++i) Tap(buys ? "BuyButtonPressed" : "CloseButtonPressed"), Frames(1);
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_EQ(wasBought.value, buys);
    }
    EXPECT_EQ(inventory->Coins(), 60);
}
