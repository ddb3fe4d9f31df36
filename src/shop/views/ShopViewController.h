#pragma once

#include "runtime/Fiber.h"
#include "shop/ShopViewHelper.h"
#include "shop/views/ShopView.h"

// One visit to the shop: what it lists, what a tap buys, and when it closes by itself, which is as soon as the player
// has the coins that he came for.
class ShopViewController final : public IFiberRunnable, public std::enable_shared_from_this<ShopViewController> {
public:
    ShopViewController(std::shared_ptr<const ShopSystem> shop, int neededCoinsForPurchase)
        : shop(std::move(shop)), neededCoinsForPurchase(neededCoinsForPurchase) {}

    Routine Run() override;
    void OnExit() override;

private:
    void Setup();
    bool ShowBundlesFirst() const;
    std::vector<ShopViewItemData> GetShopItemsDataForShopView() const;
    void OnMoreOffersButtonClicked();
    Routine Purchase(Handle<ShopViewItem> row);
    void EvaluateCoinsReceived();

    const ItemAmount* GetRewardForWatchingAd() const;  // null when no video is offered
    Routine RequestVideo();
    Routine WatchVideo();

    std::shared_ptr<const ShopSystem> shop;
    int neededCoinsForPurchase;
    bool showAllItems = true;
    Handle<ShopView> view;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> purchaseFiber = std::make_shared<Fiber>(), requestingVideoFiber = std::make_shared<Fiber>(),
                           watchVideoFiber = std::make_shared<Fiber>();
};
