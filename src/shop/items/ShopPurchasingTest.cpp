#include "inventory/GameItemsSystemBuilder.h"
#include "shop/IShop.h"
#include "shop/ShopFixture.h"
#include "shop/ShopItemPurchasingSystemBuilder.h"
#include "shop/items/BundleReports.h"

using namespace InAppPurchase;
using namespace ShopItemPurchasing;

namespace {

constexpr const char* bundleForSale = R"({
    "IAPConfig": {"InAppProducts": [{"Identifier": "pack", "Title": "A pack", "FormattedPrice": "$1.99"}]},
    "ShopConfig": {"ShopItems": [
        {"Identifier": "ShopItemPack", "IAPIdentifier": "pack", "InventoryItems": [{"Type": "Coin", "Amount": 500}]}]}})";

// Modules that sell bundles.
struct ShopPurchasingTest : ShopFixture {
    const std::string pack = InAppProductVantrelInfo::FullIdentifier("pack");
    std::shared_ptr<AnalyticsMemory> analytics;
    ShopItemPurchasingSystem system;
    int ended = 0;
    const char* catalogue = bundleForSale;

    ShopPurchasingTest() { Start(); }

    void Start() {
        const auto configuration = std::make_shared<ConfigurationRepository>(catalogue);
        ShopFixture::Start(file, configuration);
        Fiber::Run(store->UpdateStoreProducts(EnumeratorResult<Result>()));
        Frames(20);
        analytics = std::make_shared<AnalyticsMemory>();
        system = OpenShop(GameItemsSystemBuilder({analytics}).Build().supportedGameItemsRegistry, analytics);
    }
    void Restart() {
        VantrelPlayerPrefs::Save();
        Start();
    }
    void Buy(std::string product, int coinPrice, int shields) {
        system.shop->Purchase({.iapIdentifier = std::move(product),
                               .coinPrice = coinPrice,
                               .gameItems = {{"Inventory", "BoosterShield", shields}}},
                              "offer", [this] { ++ended; });
    }
    int Shields() const { return inventory->GetAmount(InventoryItem::BoosterShield); }
    PurchaseEventData Late(std::string session, std::string buyer = {}) const {
        return {pack, std::move(session), {.Id = "payment"}, PurchaseStatus::Succeeded, std::move(buyer)};
    }
};

}  // namespace

TEST_F(ShopPurchasingTest, KeepsWhatWasPaidUntilItIsGivenOut) {
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    Buy(pack, 0, 3);
    Buy(pack, 0, 100);  // refused while the first purchase is running
    Frames(20);
    Buy({}, 40, 5);
    Frames(60);
    Buy({}, 0, 7);  // for nothing
    Frames(60);
    EXPECT_EQ(ended, 3);
    EXPECT_EQ(store->bought.size(), 1u);
    EXPECT_EQ(inventory->Coins(), 60);
    EXPECT_EQ(Shields(), 0);

    Restart();
    EXPECT_EQ(system.completedPurchases->GetAll().size(), 3u);
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 15);
    Restart();
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 15);
}

TEST_F(ShopPurchasingTest, GivesALateBundleInPlaceOfWhatTheCatalogueHas) {
    store->answer = PurchaseStatus::Deferred;  // the player leaves the store before it has answered
    Buy(pack, 0, 1);
    Frames(20);
    store->answer = PurchaseStatus::Failed;  // the store's answer is lost
    Buy(pack, 0, 4);
    Frames(20);
    const auto sessions = store->sessions;
    Restart();
    EXPECT_EQ(notifier->Deliver(Late("other")), 1) << "bought as a pack of coins";
    EXPECT_EQ(inventory->Coins(), 500);
    ASSERT_EQ(notifier->told.size(), 1u);
    EXPECT_EQ(notifier->told[0].Title, "A pack");

    EXPECT_EQ(notifier->Deliver(Late(sessions[1])), 1);
    EXPECT_EQ(notifier->told.size(), 1u) << "who sold it shows it";
    Restart();
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 4);
    EXPECT_EQ(notifier->Deliver(Late("")), 1) << "the store doesn't say which";
    EXPECT_EQ(notifier->Deliver(Late("")), 1);
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 5);
    EXPECT_EQ(inventory->Coins(), 1000) << "without a bundle it is a pack";
}

TEST_F(ShopPurchasingTest, GivesBothWhenAnOlderPaymentArrivesDuringAPurchase) {
    store->answer = PurchaseStatus::Deferred;
    Buy(pack, 0, 3);
    Frames(20);
    store->answer = PurchaseStatus::Succeeded;
    Buy(pack, 0, 10);
    Frames(3);
    EXPECT_EQ(notifier->Deliver(Late(store->sessions[0])), 1);
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 3) << "what was bought then";
    Frames(20);
    EXPECT_EQ(ended, 2);
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields(), 13);
}

TEST_F(ShopPurchasingTest, KeepsForEachPlayerWhatHeHasPaidFor) {
    store->answer = PurchaseStatus::Deferred;
    Buy(pack, 0, 5);
    Frames(60);
    const std::string session = store->sessions.at(0);
    SignIn("ann");
    Buy({}, 0, 3);
    Frames(60);
    Restart();
    SignIn("bob");
    EXPECT_EQ(notifier->Deliver(Late(session, "ann")), 1);
    EXPECT_EQ(notifier->Deliver(Late("other", "ann")), 1) << "a pack of coins";
    EXPECT_TRUE(notifier->told.empty()) << "bob has nothing to do with it";
    system.shop->DistributeCompletedPurchases();
    EXPECT_EQ(Shields() + inventory->Coins(), 0);

    catalogue = "{}";  // meanwhile the shop has given up all packs
    Restart();
    SignIn("ann");
    EXPECT_EQ(Shields(), 8);
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_TRUE(InAppPurchase::User(settings).IsPayingUser());
    SignIn("ann");
    EXPECT_EQ(inventory->Coins(), 500);
}

// Bob wanted a bundle, and Ann has paid for the same product on another device. The store doesn't say who has paid.
TEST_F(ShopPurchasingTest, GivesNobodyWhatAnotherPlayerHasPaidFor) {
    SignIn("bob");
    store->answer = PurchaseStatus::Failed;
    Buy(pack, 0, 3);
    Frames(60);
    SignIn("ann");
    EXPECT_EQ(notifier->Deliver(Late("")), 1);
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(ShopPurchasingTest, ForgetsABundleThatWasNotBought) {
    for (const auto answer : {PurchaseStatus::Cancelled, PurchaseStatus::AnotherPurchaseInProgress}) {
        store->answer = answer;
        Buy(pack, 0, 3);
        Frames(20);
    }
    Buy("unknown", 0, 3);
    EXPECT_EQ(ended, 3);
    notifier->Deliver(Late(""));
    EXPECT_TRUE(system.completedPurchases->GetAll().empty());
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST(ShopPurchaseEvents, NameWhatIsBought) {
    const auto analytics = std::make_shared<AnalyticsMemory>();
    ShopItemPurchasing::BundleReports(analytics).LogPurchaseCompleted(
        "offer", {{"Inventory", "Coin", 100}, {"Inventory", "Life", 2}}, "", 90, false);
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "shopPurchaseCompleted");
    EXPECT_EQ(
        analytics->events[0].parameters["Reward"].AsText() ? *analytics->events[0].parameters["Reward"].AsText() : "",
        "Coinx100,Lifex2");
    EXPECT_EQ(analytics->events[0].parameters["CoinPrice"].AsInteger(), 90);
}
