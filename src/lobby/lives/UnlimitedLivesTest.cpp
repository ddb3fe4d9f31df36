#include "lobby/lives/UnlimitedLives.h"

#include <limits>

#include "base/SystemClock.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "inventory/LivesConfig.h"
#include "inventory/PretendLives.h"
#include "levels/MainProgressionManager.h"
#include "platform/Configuration.h"
#include "presentation/ViewsFixture.h"
#include "runtime/Fiber.h"
#include "shop/IShopManager.h"
#include "shop/ShopConfig.h"

namespace {

struct UnlimitedLivesTest : ViewsFixture {
    UnlimitedLivesTest() {
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        Restart();
    }
    void Restart() {
        popup = std::make_shared<UnlimitedLivesPopup>(
            lives,
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>()),
            configuration, std::make_shared<MapNews>(configuration));
    }
    // Whether the popup wants to be shown on the map.
    bool IsOffered() {
        MapPopupFlow flow;
        popup->TryShowPopup(-1, flow);
        if (flow.popups.empty()) return false;
        Fiber::Run(flow.popups[0]);
        UIViewManager::Instance().CloseAll();
        Frames(40);
        return true;
    }

    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<PretendLives> lives = std::make_shared<PretendLives>();
    std::shared_ptr<UnlimitedLivesPopup> popup;
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(R"({
        "LivesConfig": {"InfiniteLivesDurationInSeconds": 7200, "InfiniteLivesPopupInterval": 86400},
        "PopupConfig": {"hoursBetweenInvitations": 20},
        "ShopConfig": {"ShopItems": [{"Identifier": "ShopItemBundlePack1", "IAPIdentifier": "pack", "InventoryItems":
            [{"Type": "Coin", "Amount": 500}, {"Type": "UnlimitedLives", "Amount": 7200}]}]}})");
};

}  // namespace

// "Buy {0} or more coins and receive {1} hours of Unlimited Lives!"
TEST_F(UnlimitedLivesTest, ComeWithEachPackThatHoldsAsManyCoins) {
    ConfigurationRepository game(*Resources::LoadBytes("Configuration/configuration.json"));
    const int seconds = game.GetConfig<LivesConfig>()->InfiniteLivesDurationInSeconds;
    const auto items = game.GetConfig<ShopConfig>()->ShopItems;
    int least = std::numeric_limits<int>::max();
    for (const ShopItem& item : items)
        if (item.Amount(InventoryItem::UnlimitedLives) == seconds)
            least = std::min(least, item.Amount(InventoryItem::Coin));
    for (const ShopItem& item : items)
        if (item.Amount(InventoryItem::Coin) >= least)
            EXPECT_GE(item.Amount(InventoryItem::UnlimitedLives), seconds) << item.Type;
}

TEST_F(UnlimitedLivesTest, AreOfferedWhileNoneRunAndOnceInAWhile) {
    lives->secondsOfUnlimited = 600;
    EXPECT_FALSE(IsOffered());
    lives->secondsOfUnlimited = 0;
    EXPECT_TRUE(IsOffered());
    SystemClock::LetPass(std::chrono::hours(23));
    EXPECT_FALSE(IsOffered());
    Restart();
    EXPECT_FALSE(IsOffered()) << "a start of the game is no reason";
    SystemClock::LetPass(std::chrono::hours(1));
    EXPECT_TRUE(IsOffered());
    MapNews(configuration).Invites();
    Restart();
    SystemClock::LetPass(std::chrono::hours(30));
    EXPECT_FALSE(IsOffered()) << "a season has its day, too";
    SystemClock::LetPass(std::chrono::hours(12));
    EXPECT_TRUE(IsOffered());
}

TEST_F(UnlimitedLivesTest, HoldUpWhatFollowsUntilTheShopIsLeft) {
    struct Shop final : IShopViewHelper {
        bool isOpen = false;
        void ShowShopView(int) override { isOpen = true; }
        Routine ShowShopViewAndWait(int) override {
            for (isOpen = true; isOpen;) co_yield NextFrame{};
        }
        void ShowBuyItemView(ShopItemIdentifier, std::function<void(bool)>) override {}
        Routine ShowBuyItemViewAndWait(ShopItemIdentifier, std::function<void(bool)>) override { return {}; }
    };
    ManagerRepository repository;
    const auto shop = std::make_shared<Shop>();
    repository.Register<IShopViewHelper>(shop);
    MapPopupFlow flow;
    popup->TryShowPopup(-1, flow);
    const auto fiber = Fiber::Run(flow.popups.at(0));
    Frames(40);
    views.GetTopLayerView()->Owner().Send("ContinueClicked");
    Frames(40);
    EXPECT_TRUE(shop->isOpen);
    EXPECT_FALSE(fiber->IsTerminated());
    shop->isOpen = false;
    Frames(2);
    EXPECT_TRUE(fiber->IsTerminated());
}
