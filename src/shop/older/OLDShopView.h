#pragma once

#include "inventory/CurrencyOverlay.h"
#include "runtime/Fiber.h"
#include "shop/ShopViewOfferItem.h"
#include "ui/AnimatedButton.h"
#include "ui/UIListPanels.h"

class OLDShopViewItem;

// The shop with an older face: packs of coins alone, a video, and a special offer if somebody has one. Shown with the
// number of coins that the player needs, it closes when he has them:
//
//   const auto shop = UIViewManager::Instance().ShowView<OLDShopView>(90);
//   shop->InitializeDynamicContent(true, offer, false);
class OLDShopView final : public UIView {
public:
    static void Describe(Description<OLDShopView>& type);

    // The offer stands above the packs until it is bought. Limited, there are three of them, and nothing to scroll.
    ShopViewOfferItem& InitializeDynamicContent(bool isLimited, std::optional<ShopItem> offer, bool showTime);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewWillAppear() override;
    void ViewGotFocus() override;
    void ViewLostFocus() override;

private:
    void UpdateUI();
    void RemoveOffer();
    std::vector<UIElement*> MakePacks(std::size_t most);
    void Buy(const ShopItem& item, Handle<OLDShopViewItem> pack);
    static Routine Purchase(Handle<OLDShopView> view, ShopItem item, Handle<OLDShopViewItem> pack);
    Routine AnimateCoins(vec3 start, int count) const;
    void GoOn();

    static Routine RequestVideo(Handle<ButtonWithSpinner> button);
    static Routine WatchVideo(Handle<OLDShopView> view);
    void WatchClicked();

    Handle<OLDShopViewItem> coinElementObject;
    Handle<ShopViewOfferItem> defaultShopViewOfferItemObject, activeShopViewOfferItem;
    Handle<SceneObject> anyPurchaseRemovesAdsLabel, staticContentRoot, dynamicContentRoot, specialOfferRoot;
    Handle<UIListPanelBase> gridForShopItems;
    Handle<UIElement> staticGridLayout;
    Handle<UIInstantiator> watchAdInstantiator;
    Handle<CurrencyOverlay> currencyOverlay;
    int neededCoinsForPurchase = 0;
    // This fiber outlives the view, so that the player gets what he has paid for or earned with a video.
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
