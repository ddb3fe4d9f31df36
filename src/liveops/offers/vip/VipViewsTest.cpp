// The way of a VIP through the views: he pays, and takes his presents until the last one.
#include "cloud/sync/CloudTypes.h"
#include "inventory/CurrencyOverlay.h"
#include "levels/MainProgressionManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/vip/VipViews.h"
#include "runtime/SettableClock.h"
#include "shop/PurchaseAcknowledgementView.h"
#include "shop/ShopFixture.h"
#include "shop/ShopViewHelper.h"

namespace {

struct VipViewsTest : ShopFixture {
    VipViewsTest() {
        RegisterCloudTypes();
        const auto configuration = std::make_shared<ConfigurationRepository>(R"({
            "IAPConfig": {"InAppProducts": [{"Identifier": "vip", "Price": 9.99, "FormattedPrice": "$9.99"}]},
            "ShopConfig": {"ShopItems": [{"Identifier": "ShopItemVip", "IAPIdentifier": "vip"}]},
            "VipProgramConfig": {"LevelRequiredForVip": 1,
                "StartReward": {"Rewards": [{"Type": "Coin", "Amount": 500}]},
                "DailyRewards": [{"Rewards": [{"Type": "Coin", "Amount": 10}]}]}})");
        Start({}, configuration);
        repository->Register(std::make_shared<ShopSystem>(ShopSystem{.shopManager = shop,
                                                                     .inventory = inventory,
                                                                     .store = store,
                                                                     .products = store->products,
                                                                     .purchaseFlowFactory = store}));
        vip = repository->Register(std::make_shared<VipManager>(
            settings, configuration,
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>()),
            inventory, *shop, clock));
    }
    template <class T>
    static T* Find() {
        T* view = UIViewManager::Instance().FindView<T>();
        return view && !view->IsClosing() ? view : nullptr;
    }
    template <class View>
    static void Tap(std::string_view button) {
        Find<View>()->Owner().Send(button);
    }
    // What the bar of coins shows while a present is taken.
    std::vector<int> Claim() {
        const auto* bar = Find<VipProgramSubscriberView>()->ObtainOverlay<CurrencyOverlay>();
        Frames(1);
        Tap<VipProgramSubscriberView>("ButtonClaimClicked");
        Tap<VipProgramSubscriberView>("ButtonClaimClicked");
        std::vector<int> shown;
        for (int i = 0; i < 250; ++i) {
            Frames(1);
            shown.push_back(std::stoi(bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text()));
        }
        EXPECT_FALSE(UICamera::InputDisabled());
        return shown;
    }

    std::shared_ptr<SettableClock> clock =
        std::make_shared<SettableClock>(DateTime::Of(2026, 5, 4, 18, 30, 0, DateTime::Kind::Local).ToUtc());
    std::shared_ptr<VipManager> vip;
};

}  // namespace

TEST_F(VipViewsTest, FromTheOfferToTheLastPresent) {
    vip->ShowProgram();
    Frames(30);
    store->answer = InAppPurchase::PurchaseStatus::Cancelled;
    Tap<VipProgramNotSubscriberView>("ButtonBuyClicked");
    Tap<VipProgramNotSubscriberView>("ButtonCloseClicked");
    Frames(60);
    ASSERT_TRUE(Find<VipProgramNotSubscriberView>()) << "it stays while the store is asked, and after a refusal";
    EXPECT_FALSE(vip->UserIsVip());

    store->answer = InAppPurchase::PurchaseStatus::Succeeded;
    for (int i = 0; i < 2; ++i) Tap<VipProgramNotSubscriberView>("ButtonBuyClicked");
    Frames(30);
    ASSERT_TRUE(Find<PurchaseAcknowledgementView>());
    Find<PurchaseAcknowledgementView>()->Close(0);
    Frames(60);
    EXPECT_EQ(store->bought.size(), 2u);
    EXPECT_FALSE(Find<VipProgramNotSubscriberView>());
    ASSERT_TRUE(Find<VipProgramSubscriberView>());

    std::vector<int> shown = Claim();
    EXPECT_TRUE(std::ranges::is_sorted(shown)) << "the coins are counted before they arrive";
    EXPECT_EQ(shown.front(), 0);
    EXPECT_EQ(shown.back(), 500);
    ASSERT_TRUE(Find<VipProgramSubscriberView>()) << "it tells when the next one comes";

    clock->now = clock->now + TimeSpan::FromDays(29);
    Frames(30);
    shown = Claim();
    EXPECT_EQ(shown.front(), 500);
    ASSERT_TRUE(Find<VipProgramSubscriberView>());
    SceneObject& calendar = *Find<VipProgramSubscriberView>()->Owner().Find("Stage/Calendar");
    EXPECT_EQ(calendar.Find("Days")->Need<UILabel>().Text(), "1");
    EXPECT_EQ(calendar.Find("Unit")->Need<UILabel>().Text(), "day");

    clock->now = clock->now + TimeSpan::FromDays(11);
    Frames(30);
    Claim();
    EXPECT_EQ(inventory->Coins(), 800);
    EXPECT_FALSE(Find<VipProgramSubscriberView>());
    EXPECT_FALSE(vip->UserIsVip());
}
