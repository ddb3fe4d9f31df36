#include "boot/BuilderOf.h"
#include "runtime/Fiber.h"
#include "runtime/Random.h"
#include "shop/IShop.h"
#include "shop/ShopItemPurchasingSystemBuilder.h"
#include "shop/items/BundleReports.h"
#include "shop/items/DeferredPurchaseObservers.h"
#include "shop/items/InventorySupportedGameItems.h"
#include "shop/items/PersistedPurchases.h"

namespace ShopItemPurchasing {

using namespace InAppPurchase;

namespace {

class Shop final : public IShop, public std::enable_shared_from_this<Shop> {
public:
    Shop(std::shared_ptr<IProducts> products, std::shared_ptr<IPurchaseFlowFactory> purchaseFlows,
         std::shared_ptr<IShopManager> shopManager, std::shared_ptr<ISupportedGameItemsRegistry> gameItems,
         std::shared_ptr<PersistedPurchases> purchases, std::shared_ptr<BundleReports> reporter,
         std::shared_ptr<PresentPlayer> player, std::shared_ptr<IUser> user, IUserSettings& settings)
        : products(std::move(products)),
          purchaseFlows(std::move(purchaseFlows)),
          shopManager(std::move(shopManager)),
          gameItems(std::move(gameItems)),
          purchases(std::move(purchases)),
          reporter(std::move(reporter)),
          player(std::move(player)),
          user(std::move(user)) {
        // A player may be back for whom something was kept.
        settingsSynced = settings.settingsSynced.Subscribe([this] { DistributeCompletedPurchases(); });
    }

    bool Purchase(PurchaseDTO purchase, std::string tag, Callback done) override {
        if (!fiber->IsTerminated()) return false;
        fiber->Start(Buy(std::move(purchase), std::move(tag), std::move(done)));
        return true;
    }

    void DistributeCompletedPurchases() override {
        while (const auto purchase = purchases->TakeFirstCompleted()) {
            const auto& [items, info, buyer] = *purchase;
            PurchaseInfoDto told{.AnalyticsTag = info.AnalyticsTag, .SessionId = info.SessionId.value_or("")};
            if (info.TransactionId) told.Transaction = TransactionData{.Id = *info.TransactionId};
            gameItems->GiveItems(items, told);
            // Another player may have been here when the payment arrived, so this one is marked as paying now.
            if (info.TransactionId && !user->IsPayingUser()) user->MarkAsPayingUser();
        }
    }

private:
    Routine Buy(PurchaseDTO purchase, std::string tag, Callback done) {
        reporter->LogPurchaseStarted(tag, purchase.gameItems, purchase.iapIdentifier, purchase.coinPrice);
        co_yield purchase.iapIdentifier.empty() ? BuyForCoins(purchase, tag) : BuyForMoney(purchase, tag);
        done();
    }

    Routine BuyForCoins(PurchaseDTO purchase, std::string tag) {
        const EnumeratorResult<bool> wasBought;
        const auto give = [self = shared_from_this(), items = purchase.gameItems, price = purchase.coinPrice, tag] {
            self->purchases->Complete({items, {tag}, self->player->Mark()});
            self->reporter->LogPurchaseCompleted(tag, items, {}, price, false);
        };
        co_yield shopManager->PurchaseForCoins({.Type = tag, .CurrencyPrice = purchase.coinPrice},
                                               purchase.coinAnimationTarget, give, wasBought);
    }

    Routine BuyForMoney(PurchaseDTO purchase, std::string tag) {
        const std::string& identifier = purchase.iapIdentifier;
        const auto product = products->GetProductFromIdentifier(identifier);
        if (!product) co_return;
        // The purchase is noted first. So it is known what was bought, however long the store takes to answer.
        const std::string sessionId = MakeGuid();
        const std::string buyer = player->Mark();
        purchases->AddPending({tag, identifier, sessionId, purchase.gameItems, buyer});
        const EnumeratorResult<PurchaseResult> result;
        result.value.SessionId = sessionId;
        co_yield purchaseFlows->CreatePurchaseFlow()->DoPurchase(product, result);
        switch (const std::string& transaction = result.value.TransactionData.Id; result.value.Status) {
            case PurchaseStatus::Succeeded:
                purchases->Complete({purchase.gameItems, {tag, sessionId, transaction}, buyer});
                reporter->LogPurchaseCompleted(tag, purchase.gameItems, identifier, 0, false, sessionId, transaction);
                break;
            case PurchaseStatus::Initiated:
            case PurchaseStatus::Deferred:
            case PurchaseStatus::Failed:  // may still be paid, because the store's answer can have been lost
                break;
            case PurchaseStatus::Cancelled:
            case PurchaseStatus::AnotherPurchaseInProgress:
                purchases->RemovePending(sessionId);
                break;
        }
    }

    std::shared_ptr<IProducts> products;
    std::shared_ptr<IPurchaseFlowFactory> purchaseFlows;
    std::shared_ptr<IShopManager> shopManager;
    std::shared_ptr<ISupportedGameItemsRegistry> gameItems;
    std::shared_ptr<PersistedPurchases> purchases;
    std::shared_ptr<BundleReports> reporter;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<IUser> user;
    Subscription settingsSynced;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace

ShopItemPurchasingSystem ShopItemPurchasingSystemBuilder::Build() {
    const auto& [products, purchaseFlows, shopManager, gameItems, deferredPurchases, analytics, player, user,
                 settings] = needed;
    const auto purchases = std::make_shared<PersistedPurchases>(player);
    const auto reporter = std::make_shared<BundleReports>(analytics);
    gameItems->RegisterSupportedGameItems(std::make_shared<InventorySupportedGameItems>(shopManager));
    // The catalogue's observer is registered first, because it must see whether the bundle is still pending. Afterwards
    // it isn't.
    deferredPurchases->Register(
        std::make_shared<ShopDeferredPurchaseObserver>(shopManager, products, purchases, player));
    deferredPurchases->Register(std::make_shared<DeferredIapPurchases>(purchases, reporter));
    return {std::make_shared<Shop>(products, purchaseFlows, shopManager, gameItems, purchases, reporter, player, user,
                                   *settings),
            purchases};
}

}  // namespace ShopItemPurchasing
template BuilderInfo BuilderOf<ShopItemPurchasing::ShopItemPurchasingSystemBuilder>();
