#pragma once

#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "presentation/ViewsFixture.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/DeferredPurchases.h"
#include "shop/IShop.h"
#include "shop/PretendPurchases.h"
#include "shop/ShopItemPurchasingSystemBuilder.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/purchase/User.h"

// For tests: a player who stands in front of the shop without a window, and may have a file of his own. The store does
// as it is told. Nobody has signed in.
struct ShopFixture : ViewsFixture {
    const Files::Path file = testing::TempDir() + "game/preferences";
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<InventoryManager> inventory;
    std::unique_ptr<ManagerRepository> repository;
    std::shared_ptr<IShopManager> shop;
    std::shared_ptr<InAppPurchase::PretendPurchases> store;
    // Keeps late payments until the test delivers them.
    struct Notifier final : InAppPurchase::IDeferredPurchaseNotifier {
        std::vector<std::shared_ptr<InAppPurchase::IDeferredPurchaseObserver>> observers;
        std::vector<InAppPurchase::CompletedDeferredPurchase> told;  // the purchases that the player would be told of

        void Register(std::shared_ptr<InAppPurchase::IDeferredPurchaseObserver> observer) override {
            observers.push_back(std::move(observer));
        }
        int Deliver(const InAppPurchase::PurchaseEventData& purchase) {  // returns how many observers took it
            int takers = 0;
            for (const auto& observer : observers) {
                if (!observer->IsPurchaseRelevantForObserver(purchase)) continue;
                ++takers;
                if (const auto info = observer->GetCompletedPurchaseInfo(purchase)) told.push_back(*info);
                observer->GivePurchaseRewards(purchase);
            }
            return takers;
        }
    };
    std::shared_ptr<Notifier> notifier;

    ShopFixture() { account->user.reset(); }

    // Signs a player in, and joins the settings of this device with his.
    void SignIn(std::string user) {
        account->user = CloudUser{.cloudId = user};
        settings->SetOwner(user);
        settings->settingsSynced.Raise();
    }
    // The game starts with what was saved; without a file nothing was.
    void Start(const Files::Path& saved, const std::shared_ptr<IConfigurationManager>& configuration) {
        VantrelPlayerPrefs::Open(saved);
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        player = std::make_shared<PresentPlayer>(account, settings);
        inventory = std::make_shared<InventoryManager>(settings);
        repository.reset();  // there is one at a time
        repository = std::make_unique<ManagerRepository>();
        repository->Register<IInventoryManager>(inventory);
        shop = ShopManagerSystemBuilder({std::make_shared<ShopManagerInterface>(), settings, inventory, configuration})
                   .Build()
                   .shopManager;
        store =
            std::make_shared<InAppPurchase::PretendPurchases>(*configuration->GetConfig<InAppPurchase::IAPConfig>());
    }
    // Opens the shop that sells bundles which aren't in the catalogue.
    ShopItemPurchasing::ShopItemPurchasingSystem OpenShop(std::shared_ptr<ISupportedGameItemsRegistry> gameItems,
                                                          std::shared_ptr<IAnalytics> analytics) {
        notifier = std::make_shared<Notifier>();
        return ShopItemPurchasing::ShopItemPurchasingSystemBuilder(
                   {store->products, store, shop, std::move(gameItems), notifier, std::move(analytics), player,
                    std::make_shared<InAppPurchase::User>(settings), settings})
            .Build();
    }
};
