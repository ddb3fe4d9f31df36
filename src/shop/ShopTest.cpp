/*
 * Plays whole coin purchases against a small catalogue and checks what the player owns afterwards.
 * The fixture starts a game from a save file and registers the shop, so a test can start again
 * from any copy of that file. Purchases run on fibers, so a test starts one, lets frames pass, and
 * then compares the answers that the Remember callbacks have collected in order. An empty list of
 * answers means that the purchase is still waiting.
 */
#include "base/Log.h"
#include "inventory/CurrencyOverlay.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopFixture.h"
#include "shop/ShopViewHelper.h"
#include "ui/Dialogs.h"

namespace {

// Only the first two can be sold as they stand. "Broken" has a price below zero, and the last
// three each hold a part that can't be given: an unknown name, no amount, or null.
constexpr const char* catalogue = R"({"ShopConfig": {"ShopItems": [
    {"Identifier": "ShopItemShield", "CurrencyPrice": 90, "InventoryItems": [{"Type": "BoosterShield", "Amount": 3}]},
    {"Identifier": "ShopItemExtraLives", "CurrencyPrice": 60},
    {"Identifier": "Broken", "CurrencyPrice": -50},
    {"Identifier": "Misspelt", "CurrencyPrice": 90, "InventoryItems": [{"Type": "BoosterSheild", "Amount": 3}]},
    {"Identifier": "Uncounted", "CurrencyPrice": 90, "InventoryItems": [{"Type": "BoosterShield"}]},
    {"Identifier": "Half", "IAPIdentifier": "half", "Tag": "halves",
     "InventoryItems": [{"Type": "Coin", "Amount": 5}, null]}]}})";

struct ShopTest : ShopFixture {
    std::vector<bool> answers;

    ShopTest() { Start(file); }

    // Runs once for each test, and again for each save that a test wants to look into. It replaces
    // the shop and inventory that the test uses.
    void Start(const Files::Path& saved) {
        ShopFixture::Start(saved, std::make_shared<ConfigurationRepository>(catalogue));
        repository->Register(shop);
        // Only the first two members are set, so the store and its products stay null and nothing
        // is sold for money.
        repository->Register<IShopViewHelper>(
            std::make_shared<ShopViewHelper>(std::make_shared<ShopSystem>(ShopSystem{shop, inventory})));
    }
    auto Remember() {
        return [this](bool isBought) { answers.push_back(isBought); };
    }
    static void Tap(std::string_view message) { UIViewManager::Instance().GetTopLayerView()->Owner().Send(message); }
};

}  // namespace

TEST_F(ShopTest, PaysAndGivesInOneStepWheneverTheGameIsKilled) {
    inventory->SetAmount(InventoryItem::Coin, 100, {});
    VantrelPlayerPrefs::Save();
    SceneObject& object = SceneObject::Create("Screen");
    object.Add<UIElement>().SetSize({640, 960});
    UIView& screen = object.Add<UIView>();
    UIViewManager::Instance().ShowViewInstance(screen);
    screen.ObtainOverlay<CurrencyOverlay>();

    std::vector<Files::Path> copies;
    // Saves first, so that each copy holds the state of this very moment, as if the game were
    // killed now.
    const auto copy = [&] {
        VantrelPlayerPrefs::Save();
        copies.push_back(file.parent_path() / std::to_string(copies.size()));
        std::filesystem::copy_file(file, copies.back());
    };
    copy();
    shop->TrySpendCoins("ShopItemShield", &screen.Owner(), Remember());
    // Copies before each frame until the answer comes, for 64 frames at most, so that a purchase
    // that hangs fails the test instead of blocking it.
    for (int i = 0; i < 64 && answers.empty(); ++i) copy(), Frames(1);
    copy();
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_GT(copies.size(), 20u) << "the coins fly for a while";

    int bought = 0;
    for (const auto& saved : copies) {
        Start(saved);
        const int coins = inventory->Coins(), shields = inventory->GetAmount(InventoryItem::BoosterShield);
        // Either nothing has happened, or 90 of the 100 coins are gone and 3 shields are there.
        // Any other pair means that a save caught half a purchase.
        EXPECT_TRUE((coins == 100 && shields == 0) || (coins == 10 && shields == 3)) << coins << ", " << shields;
        bought += shields == 3;
    }
    // Only the copy from before the call lacks the shields: TrySpendCoins pays before it returns,
    // and the coins fly afterwards.
    EXPECT_EQ(bought, static_cast<int>(copies.size()) - 1);
}

TEST_F(ShopTest, AlwaysAnswersAndSellsOnlyWhatIsPaidFor) {
    inventory->SetAmount(InventoryItem::Coin, 160, {});
    std::vector<std::string> sold;
    shop->ShopItemBought.SubscribeForever([&](const ShopItem& item) {
        sold.push_back(item.Type);
        shop->TrySpendCoins("ShopItemShield", {}, Remember());  // refused while the first purchase is running
    });
    Log::Capture log;
    shop->TrySpendCoins("Nonsense", {}, Remember());
    // The player could pay 60 of his 160 coins, but the last argument says that the purchase is
    // obsolete, so it ends with false.
    shop->TrySpendCoins("ShopItemExtraLives", {}, Remember(), [] { return true; });
    EXPECT_EQ(answers, (std::vector{false, false}));
    EXPECT_EQ(inventory->Coins(), 160);

    shop->TrySpendCoins("ShopItemExtraLives", {}, Remember());
    shop->TrySpendCoins("Broken", {}, Remember());
    // The first two are the refusals from above. Then each sale adds a false, from the purchase
    // that the listener tries, and a true of its own, which comes later because listeners are
    // called before the purchase ends.
    EXPECT_EQ(answers, (std::vector{false, false, false, true, false, true}));
    EXPECT_EQ(sold, (std::vector<std::string>{"ShopItemExtraLives", "Broken"}));
    EXPECT_EQ(inventory->Coins(), 100) << "a price below nothing pays nothing out";
}

TEST_F(ShopTest, OffersNoBundleWithAnUnreadableItem) {
    const Log::Capture log;
    for (const char* item : {"Half", "Misspelt", "Uncounted"}) EXPECT_FALSE(shop->GetShopItem(item)) << item;
    // The log names the unknown item, so that a typing error in the catalogue can be found.
    EXPECT_TRUE(log.Text().contains("'BoosterSheild'"));
    EXPECT_TRUE(shop->ShopItemsWithIAPForItems(InventoryItem::Coin).empty());
    EXPECT_TRUE(shop->ShopItemsWithCustomTag("halves").empty());
    const std::string product = InAppPurchase::InAppProductVantrelInfo::FullIdentifier("half");
    EXPECT_TRUE(shop->GetShopItemFromFullIapIdentifier(product)) << "somebody may have paid for it before";
}

TEST_F(ShopTest, TellsWhoLacksCoinsAndSellsNothing) {
    inventory->SetAmount(InventoryItem::Coin, 50, {});
    shop->TrySpendCoins("ShopItemShield", {}, Remember());
    Frames(20);
    const auto* message = UIViewManager::Instance().FindView<MessageBoxView>();
    ASSERT_TRUE(message);
    // The price is 90 and the player has 50, so 40 are missing.
    EXPECT_TRUE(message->Owner().Find("Message")->Need<UILabel>().Text().starts_with("You need 40 more."));
    // No answer may come while the message is open, because the purchase can still succeed.
    EXPECT_TRUE(answers.empty());
    // More came meanwhile.
    inventory->AddCoins(40, {});
    // Closing the message lets the purchase go on. It counts the coins again, finds 90, and sells.
    UIViewManager::Instance().GetTopLayerView()->Close(0);
    Frames(40);
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterShield), 3);
}

TEST_F(ShopTest, SellsOnceHoweverOftenTheButtonIsTapped) {
    inventory->SetAmount(InventoryItem::Coin, 500, {});
    const EnumeratorResult<bool> wasBought;
    // With 500 coins against a price of 1000 this stops at the message and keeps the shop busy.
    // The callback that gives the goods can be empty because it is never reached.
    const auto other = Fiber::Run(shop->PurchaseForCoins({.Type = "offer", .CurrencyPrice = 1000}, {}, {}, wasBought));
    Frames(20);
    // Taken before the next view opens, since that one will then be on top.
    UIView& message = *UIViewManager::Instance().GetTopLayerView();
    ManagerRepository::Get<IShopViewHelper>()->ShowBuyItemView("ShopItemShield", Remember());
    Frames(20);
    Tap("BuyButtonPressed");
    Frames(40);
    EXPECT_TRUE(answers.empty()) << "it waits until the other purchase has ended";
    message.Close(0);
    Frames(20);
    ASSERT_TRUE(other->IsTerminated());
    auto& view = *UIViewManager::Instance().GetTopLayerView();
    EXPECT_EQ(view.Owner().Find("Quantity/Label")->Need<UILabel>().Text(), "x3");
    // Taps in each frame, also while the coins fly and the view closes. One sale leaves 500 - 90 =
    // 410 coins.
    for (int i = 0; i < 60; ++i) {
        if (UIViewManager::Instance().GetTopLayerView()) Tap("BuyButtonPressed");
        Frames(1);
    }
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(inventory->Coins(), 410);
}
