#include "shop/views/ShopView.h"

#include <ranges>

#include "ads/PretendVideos.h"
#include "base/Log.h"
#include "boot/GameEventsSystemBuilder.h"
#include "engine/audio/AudioDevice.h"
#include "engine/input/Input.h"
#include "inventory/CurrencyOverlay.h"
#include "runtime/FiberCtrl.h"
#include "shop/DeferredPurchasesPopup.h"
#include "shop/ShopFixture.h"
#include "shop/ShopViewHelper.h"
#include "shop/older/OLDBuyShopItemView.h"
#include "shop/older/OLDShopView.h"
#include "shop/older/OLDShopViewItem.h"
#include "shop/views/BuyShopItemView.h"
#include "shop/views/DeferredPurchaseView.h"
#include "ui/Dialogs.h"

using namespace InAppPurchase;

namespace {

// The player is in an experiment.
struct Experiment final : IAbTestModel {
    void RegisterAbTestResponder(const std::shared_ptr<AbTestListener>&) override {}
    Routine RefreshAbTests() override { return {}; }
    void ActivateTest(const AbTest&) override {}
    void DeactivateTest(const AbTest&) override {}
    std::optional<AbTest> GetTestForResponder(const AbTestListener&) const override { return AbTest(); }
    void ReportTestConversionEvent(const AbTest&, const AbTestListener&) override {}
};

struct LongVideos final : PretendVideos {
    Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
        for (int i = 0; i < 60; ++i) co_yield NextFrame{};
        onCompleted(true);
        for (int i = 0; i < 30; ++i) co_yield NextFrame{};  // its last picture
    }
};

struct LateVideos final : PretendVideos {
    bool isThere = false;
    bool CanShowRewardedVideo(AdGroupContext) const override { return isThere; }
};

struct LatePurchases final : IPersistedCompletedDeferredPurchases {
    std::vector<CompletedDeferredPurchase> kept;
    std::vector<CompletedDeferredPurchase> GetCompletedDeferredPurchases() const override { return kept; }
    void SaveCompletedPurchase(const IDeferredPurchaseObserver&, const PurchaseEventData&) override {}
    void DeleteCompletedDeferredPurchase(const CompletedDeferredPurchase& told) override {
        std::erase_if(kept, [&](const auto& purchase) { return purchase.IAPIdentifier == told.IAPIdentifier; });
    }
};

// The game's own shop, with a store that does as it is told.
struct ShopViewTest : ShopFixture {
    std::shared_ptr<ShopSystem> system;
    std::vector<bool> answers;

    ShopViewTest() {
        const auto configuration =
            std::make_shared<ConfigurationRepository>(*Resources::LoadBytes("Configuration/configuration.json"));
        Start({}, configuration);
        repository->Register(shop);
        system = repository->Register(
            std::make_shared<ShopSystem>(ShopSystem{.shopManager = shop,
                                                    .inventory = inventory,
                                                    .store = store,
                                                    .products = store->products,
                                                    .purchaseFlowFactory = store,
                                                    .config = configuration->GetConfig<ShopConfig>(),
                                                    .videos = std::make_shared<PretendVideos>()}));
        repository->Register<IShopViewHelper>(std::make_shared<ShopViewHelper>(system));
        repository->Register<IConfigurationManager>(configuration);
        repository->Register(GameEventsSystemBuilder().Build().gameEventManager);
    }

    template <class T>
    static T* Find() {
        T* view = UIViewManager::Instance().FindView<T>();
        return view && !view->IsClosing() ? view : nullptr;
    }
    // The shelf of an item.
    static SceneObject& Shelf(std::string_view item) {
        for (const auto* shelf : Find<ShopView>()->Owner().GetAllInTree<ShopViewItem>())
            if (shelf->ShopItem().Type == item) return shelf->Owner();
        throw std::runtime_error("no such shelf");
    }
    static std::string Price(std::string_view item) { return Shelf(item).Find("Price/Title")->Need<UILabel>().Text(); }
    static void Tap(SceneObject& object) { object.Send("Clicked"); }
    // Refills a cat for 40 coins.
    void WantARefill() {
        shop->TrySpendCoins(ShopItemIdentifier::FillBlue, {}, [this](bool isBought) { answers.push_back(isBought); });
        Frames(30);
    }
};

}  // namespace

TEST_F(ShopViewTest, SellsCoinsToWhoLacksThemAndGoesOnWithWhatHeWanted) {
    inventory->SetAmount(InventoryItem::Coin, 10, {});
    WantARefill();
    ASSERT_TRUE(Find<ShopView>());
    Find<ShopView>()->Owner().Find("Video/Floor/Banner")->Need<UIButton>().FireEvent();
    Frames(60);
    EXPECT_EQ(inventory->Coins(), 35);
    ASSERT_TRUE(Find<ShopView>()) << "these aren't enough";

    for (int i = 0; i < 12; ++i) Tap(Shelf("ShopItemCoinPack1")), Frames(1);
    EXPECT_EQ(inventory->Coins(), 535);
    Frames(300);
    EXPECT_FALSE(Find<ShopView>());
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(inventory->Coins(), 495);
    EXPECT_EQ(store->bought, std::vector<std::string>{"coinpack1"});
}

TEST_F(ShopViewTest, WaitsForAStoreThatAnswersLate) {
    store->isInReach = false;
    WantARefill();
    EXPECT_EQ(Price("ShopItemCoinPack2"), "-");
    Tap(Shelf("ShopItemCoinPack2"));
    Frames(40);

    store->isInReach = true;
    Fiber::Run(store->UpdateStoreProducts({}));
    Frames(40);
    EXPECT_EQ(Price("ShopItemCoinPack2"), "€ 4.99");
    Find<ShopView>()->Close(0);
    Frames(60);
    EXPECT_EQ(answers, std::vector{false});
}

TEST_F(ShopViewTest, GivesWhatIsPaidAfterTheViewHasGone) {
    store->framesToAnswer = 5;
    WantARefill();
    store->framesToAnswer = 60;
    Tap(Shelf("ShopItemBundlePack1"));
    Frames(5);
    Find<ShopView>()->Close(0);
    Frames(50);
    EXPECT_TRUE(answers.empty());
    Frames(50);
    EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 2);
    EXPECT_EQ(inventory->Coins(), 1160);
    EXPECT_EQ(answers, std::vector{true});
}

TEST_F(ShopViewTest, GivesWhatAVideoBringsAfterTheViewHasGone) {
    int watched = 0;
    const auto told = ManagerRepository::Get<IGameEventManager>()->onGameEvent.Subscribe(
        [&](const GameEvent& event) { watched += event.type == GameEventType::WatchedAdForReward; });
    system->videos = std::make_shared<LongVideos>();
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    const Log::Capture log;
    Find<ShopView>()->VideoButtonClicked.Raise();
    Frames(2);
    Find<ShopView>()->Close(0);
    Frames(100);
    EXPECT_EQ(log.Text(), "") << "nothing touches the view any more";
    EXPECT_EQ(inventory->Coins(), 25);
    EXPECT_EQ(watched, 1);
}

TEST_F(ShopViewTest, CountsTheCoinsOfAVideoWhenTheyHaveFlown) {
    system->videos = std::make_shared<LongVideos>();
    const auto below = DialogViewProvider().ShowMessageBox("", "", "", {});
    const UILabel& amount = *below.View()->ObtainOverlay<CurrencyOverlay>()->Owner().Find("Bar/Amount")->Get<UILabel>();
    for (const bool staysOpen : {true, false}) {
        ShopViewHelper(system).ShowShopView(0);
        Frames(30);
        Find<ShopView>()->VideoButtonClicked.Raise();
        Frames(65);
        EXPECT_EQ(amount.Text(), std::to_string(inventory->Coins() - 25));
        if (!staysOpen) Find<ShopView>()->Close(0);
        Frames(100);
        EXPECT_EQ(amount.Text(), std::to_string(inventory->Coins()));
        if (staysOpen) Find<ShopView>()->Close(0);
        Frames(30);
    }
    EXPECT_EQ(inventory->Coins(), 50);
}

TEST_F(ShopViewTest, ItsShelvesSoundLikeTheirPrices) {
    const AudioDevice device(AudioDevice::Output::Silent);
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    Shelf("ShopItemCoinPack1").Find("Touch")->Need<UIButton>().FireEvent();
    EXPECT_TRUE(scene.Find("ButtonConfirm"));
    Frames(10);
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(ShopViewTest, OffersAVideoAsSoonAsThereIsOne) {
    const auto videos = std::make_shared<LateVideos>();
    system->videos = videos;
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    const auto& button = *Find<ShopView>()->Owner().GetInTree<ShopViewWatchVideoButton>(true);
    for (const bool isThere : {false, true, false, true}) {
        videos->isThere = isThere;
        Frames(30);
        EXPECT_EQ(button.IsDisabled(), !isThere);
    }
    Find<ShopView>()->Close(0);
    Frames(60);
    ShopConfig config = *system->config;
    config.RewardForWatchingAd = {{InventoryItem::Coin, -5}};
    system->config = std::make_shared<ShopConfig>(config);
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    EXPECT_TRUE(Find<ShopView>()->Owner().GetInTree<ShopViewWatchVideoButton>(true)->IsDisabled()) << "it would cost";
}

TEST_F(ShopViewTest, SaysThatTheStoreDoesNotSellIt) {
    FiberCtrl::Pool().Run(ManagerRepository::Get<IShopViewHelper>()->ShowShopViewAndWait(0));
    Frames(30);
    store->products->UpdateFromStoreInfo({{.ProductIdentifier = InAppProductVantrelInfo::FullIdentifier("coinpack2")}});
    Tap(Shelf("ShopItemCoinPack1"));
    Frames(20);
    ASSERT_TRUE(Find<MessageBoxView>());
    Find<MessageBoxView>()->Close(0);
    Frames(30);
    EXPECT_TRUE(store->bought.empty());
    EXPECT_TRUE(Find<ShopView>());
}

TEST_F(ShopViewTest, HasAHeadlineOverEachTier) {
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    std::string headlines;
    for (ShopItemHeader* header : Find<ShopView>()->Owner().Find("List")->GetAllInTree<ShopItemHeader>())
        headlines += header->Owner().GetInTree<UILabel>()->Text() + ", ";
    EXPECT_EQ(headlines, "Kitten Bundles, Treat Bundles, ");
}

TEST_F(ShopViewTest, ShowsABundleFirstAndMoreOnDemand) {
    const auto model = std::make_shared<Experiment>();
    system->bundlesTest = std::make_shared<ShopBundlesABTestListener>(model);
    ShopConfig config = *system->config;
    config.FilteredItems = {"ShopItemCoinPack1", "ShopItemBundlePack2"};
    system->config = std::make_shared<ShopConfig>(config);
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    const auto count = [](auto* type) {
        return Find<ShopView>()->Owner().Find("List")->GetAllInTree<std::remove_pointer_t<decltype(type)>>(true).size();
    };
    constexpr ShopViewItem* shelves = nullptr;
    constexpr ShopItemHeader* headers = nullptr;
    EXPECT_EQ(count(shelves), 2u);
    EXPECT_EQ(count(headers), 1u);
    for (int i = 0; i < 2; ++i) {
        Find<ShopView>()->MoreOffersButtonClicked.Raise();
        Frames(2);
        EXPECT_EQ(count(shelves), 10u);
        EXPECT_EQ(count(headers), 5u);
    }
    Find<ShopView>()->Close(0);
    Frames(30);
    config.FilteredItems = {"ShopItemBundlePack6"};  // isn't for sale, or has boosters that he can't use yet
    system->config = std::make_shared<ShopConfig>(config);
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    EXPECT_EQ(count(shelves), 10u);
}

// What a pack holds besides coins counts as much as it costs in coins. Of two with one price, the one that holds more
// kinds of things is the better one.
TEST_F(ShopViewTest, LargerPacksAreNeverDearer) {
    std::map<std::string, double> worth{{"Coin", 1}};
    for (const ShopItem& item : system->config->ShopItems) {
        if (item.CurrencyPrice > 0 && item.Rewards.size() == 1)
            worth[item.Rewards[0].ItemId.Text()] = item.CalculatePricePerItem(*system->products);
    }
    std::map<std::pair<double, std::size_t>, std::pair<std::string, double>> packs;
    for (const ShopItem& item : shop->ShopItemsWithIAPForItems(InventoryItem::Coin)) {
        const double price = system->products->GetConfigDefinedProduct(item.FullIAPIdentifier())->VantrelInfo.Price;
        double content = 0;
        for (const auto& [thing, amount] : item.Rewards) content += worth[thing.Text()] * amount;
        packs[{price, item.Rewards.size()}] = {item.Type, content / price};
    }
    EXPECT_EQ(packs.size(), 10u);
    for (double most = 0; const auto& [name, forOneDollar] : packs | std::views::values) {
        EXPECT_GE(forOneDollar, most) << name;
        most = forOneDollar;
    }
}

TEST_F(ShopViewTest, TellsOfLatePurchasesOnce) {
    const AudioDevice device(AudioDevice::Output::Silent);
    const auto purchases = std::make_shared<LatePurchases>();
    const auto popup = MakeDeferredPurchasesPopup(purchases);
    MapPopupFlow flow;
    popup->TryShowPopup(-1, flow);
    EXPECT_TRUE(flow.popups.empty());
    purchases->kept = {
        {.IAPIdentifier = "a", .Title = "Handful of coins", .RewardsGiven = {{InventoryItem::Coin, 500}}},
        {.IAPIdentifier = "b", .Title = "Barrel of coins", .RewardsGiven = {{InventoryItem::Coin, 9}}},
        {.IAPIdentifier = "c", .Title = "A present every day"}};
    inventory->SetAmount(InventoryItem::Coin, 609, {});
    popup->TryShowPopup(-1, flow);
    ASSERT_EQ(flow.popups.size(), 1u);
    const auto fiber = Fiber::Run(flow.popups[0]);
    EXPECT_TRUE(scene.Find("PurchaseSuccessful"));
    std::string shown;  // by the bar of coins, before and after each one is taken
    const auto look = [&] {
        const auto* bar = UIViewManager::Instance().FindOverlay<CurrencyOverlay>();
        if (bar) shown += bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text() + " ";
    };
    for (std::size_t left : {2, 1, 0}) {
        Frames(30);
        look();
        auto* view = Find<DeferredPurchaseView>();
        ASSERT_TRUE(view);
        EXPECT_EQ(purchases->kept.size(), left);
        for (int i = 0; i < 2; ++i) view->Owner().Send("OkButton");
        Frames(20);
        look();
        Frames(100);
    }
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(shown, "100 100 600 600 ") << "each counts on from the one before";
}

// ---- Its older faces

TEST_F(ShopViewTest, OlderShopGoesWhenThereAreEnoughCoins) {
    const auto view = UIViewManager::Instance().ShowView<OLDShopView>(300);
    Frames(30);
    const auto packs = view->Owner().GetAllInTree<OLDShopViewItem>();
    ASSERT_EQ(packs.size(), 4u);
    EXPECT_EQ(packs[0]->Owner().Find("Plate/Price")->Need<UILabel>().Text(), "€ 1.99");
    view->Owner().Send("WatchClicked");
    Frames(60);
    EXPECT_EQ(inventory->Coins(), 25);
    ASSERT_TRUE(Find<OLDShopView>()) << "these aren't enough";
    EXPECT_EQ(view->Owner().GetAllInTree<OLDShopViewItem>().size(), 4u);

    for (int i = 0; i < 3; ++i) Tap(packs[0]->Owner()), Frames(1);
    Frames(300);
    EXPECT_EQ(inventory->Coins(), 525);
    EXPECT_FALSE(Find<OLDShopView>());
    EXPECT_EQ(store->bought, std::vector<std::string>{"coinpack1"});
}

TEST_F(ShopViewTest, OlderShopHasAnOfferUntilItIsBought) {
    const auto view = UIViewManager::Instance().ShowView<OLDShopView>(0);
    const auto countPacks = [&] { return view->Owner().GetAllInTree<OLDShopViewItem>().size(); };
    auto& offer = view->InitializeDynamicContent(true, shop->GetShopItem("ShopItemBundlePack1"), false);
    Frames(30);
    EXPECT_EQ(offer.Owner().Find("Buy/Price")->Need<UILabel>().Text(), "€ 3.99");
    EXPECT_EQ(countPacks(), 3u);
    Tap(offer.Owner());
    Frames(400);
    EXPECT_EQ(inventory->Coins(), 1200);
    EXPECT_EQ(countPacks(), 4u);
    EXPECT_FALSE(view->Owner().GetInTree<ShopViewOfferItem>());

    // A player who closes the view while the store is still working gets what he pays for.
    Tap(view->InitializeDynamicContent(false, shop->GetShopItem("ShopItemBundlePack1"), false).Owner());
    view->Close(0);
    Frames(60);
    EXPECT_EQ(inventory->Coins(), 2400);
}

TEST_F(ShopViewTest, SellsNothingToWhoStillTapsOnWhatStoodThereBefore) {
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    ShopViewHelper(system).ShowBuyItemView("ShopItemShield", [this](bool isBought) { answers.push_back(isBought); });
    Frames(20);
    const Handle<BuyShopItemView> view = Find<BuyShopItemView>();
    ASSERT_TRUE(view);
    const auto tap = [&] {
        const Camera& camera = views.GetViewLayerWithView(*view)->ViewCamera();
        Input::MovePointer(camera.WorldToScreen(view->Owner().Find("Buy")->Position()));
        Input::Press(0);
        Input::Release(0);
        for (int frame = 0; frame < 3; ++frame) {
            Input::NextFrame();
            Frames(1);
        }
        return inventory->Coins();
    };
    EXPECT_EQ(tap(), 100);
    EXPECT_EQ(tap(), 100);
    Frames(20);

    // The same goes for the shop that he has visited meanwhile, but now he knows what he wants.
    ShopViewHelper(system).ShowShopView(0);
    Frames(30);
    Find<ShopView>()->Close(0);
    while (views.FindView<ShopView>()) Frames(1);
    EXPECT_EQ(tap(), 100);
    Frames(16);
    EXPECT_EQ(tap(), 10);
}

TEST_F(ShopViewTest, OlderViewSellsAnItemAndGivesItInALesson) {
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    for (const bool isLesson : {true, false}) {
        const auto view =
            UIViewManager::Instance().ShowView<OLDBuyShopItemView>(*shop->GetShopItem("ShopItemShield"), isLesson);
        Frames(30);
        view->Owner().Send("BuyClicked");
        Frames(120);
        EXPECT_EQ(view.ClosingNumber(), OLDBuyShopItemView::SuccessfullyBought);
        EXPECT_EQ(inventory->Coins(), isLesson ? 100 : 10);
        EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), isLesson ? 0 : 3);
    }
}

TEST(ShopItemOrder, StandsInTiersOrBundlesFirst) {
    const auto sort = [](std::vector<std::string> names, bool bundlesFirst, bool all = true,
                         const std::vector<std::string>& filter = {}) {
        std::vector<ShopViewItemData> items;
        for (const std::string& name : names) items.push_back({.ShopItem = {.Type = "ShopItem" + name}});
        std::string order;
        for (const auto& item : ShopItemOrder::Sort(items, bundlesFirst, all, filter))
            order += item.ShopItem.Type.substr(8) + (item.Tier < 0 ? " " : std::to_string(item.Tier) + " ");
        return order;
    };
    const std::vector<std::string> some{"CoinPack5",       "CoinPack1",   "BundlePack1", "CoinPack2",
                                        "NewPackOfCoins5", "BundlePack2", "Vip"};
    EXPECT_EQ(sort(some, true), "BundlePack1 BundlePack2 CoinPack1 CoinPack2 NewPackOfCoins5 ");
    EXPECT_EQ(sort(some, false), "CoinPack10 BundlePack10 CoinPack21 BundlePack21 NewPackOfCoins54 ");
    EXPECT_EQ(sort(some, true, false, {"ShopItemBundlePack2", "ShopItemCoinPack1"}), "BundlePack2 CoinPack1 ");
}
