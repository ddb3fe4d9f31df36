#include "lobby/lives/UnlimitedLives.h"

#include <limits>

#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "inventory/ILivesManager.h"
#include "inventory/LivesConfig.h"
#include "levels/MainProgressionManager.h"
#include "lobby/LobbyTypes.h"
#include "platform/Configuration.h"
#include "presentation/ViewsFixture.h"
#include "runtime/Fiber.h"
#include "runtime/SettableClock.h"
#include "shop/ShopConfig.h"

namespace {

struct Lives final : ILivesManager {
    int left = 0;
    int LifeRegenerationMaxCount() const override { return 5; }
    int GetRegenerationTimeLeft(InventoryItem) const override { return 0; }
    void ChangeMaxLives(int) override {}
    int GetTimeLeftForInfiniteLives() const override { return 0; }
    bool IsOutOfLives() const override { return left == 0; }
    void UseLifeIfNotUnlimited(const std::string&) override {}
    void FillAllLives(std::optional<std::string>) override {}
    void SetLoggedIn(bool) override {}
};

struct UnlimitedLivesTest : ViewsFixture {
    UnlimitedLivesTest() : ViewsFixture(RegisterLobbyTypes) {
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    }
    // Restarts the game, and tells whether the popup wants to be shown on the map.
    bool IsOffered() {
        const auto popup = std::make_shared<UnlimitedLivesPopup>(
            lives,
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>()),
            configuration, clock);
        MapPopupFlow flow;
        popup->TryShowPopup(-1, flow);
        if (flow.popups.empty()) return false;
        Fiber::Run(flow.popups[0]);
        UIViewManager::Instance().CloseAll();
        Frames(40);
        return true;
    }

    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<Lives> lives = std::make_shared<Lives>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(R"({
        "LivesConfig": {"InfiniteLivesDurationInSeconds": 7200, "InfiniteLivesPopupInterval": 86400},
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

TEST_F(UnlimitedLivesTest, AreOfferedAfterTheLastLifeAndOnceADay) {
    lives->left = 1;
    EXPECT_FALSE(IsOffered());
    lives->left = 0;
    EXPECT_TRUE(IsOffered());
    clock->Move(86000);
    EXPECT_FALSE(IsOffered());
    clock->Move(400);
    EXPECT_TRUE(IsOffered());
    clock->Move(-100000);
    EXPECT_TRUE(IsOffered()) << "a clock that was set ahead once holds nothing back";
}
