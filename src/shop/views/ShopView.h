#pragma once

#include "inventory/CurrencyOverlay.h"
#include "inventory/LivesOverlay.h"
#include "shop/views/ShopViewItem.h"
#include "shop/views/ShopViewWatchVideoButton.h"
#include "ui/UIListPanels.h"
#include "ui/UIView.h"

// The shop: shelves with coins and bundles that are sold for money. It shows what its controller tells, and raises what
// the player does.
class ShopView final : public UIView {
public:
    static void Describe(Description<ShopView>& type);

    Event<ShopViewItem&> ShopItemClicked;
    Event<> MoreOffersButtonClicked, VideoButtonClicked;

    // Updates the shelves. Those that are listed already only get their new prices. If not all items are shown, there
    // is a button for more.
    void UpdateList(const std::vector<ShopViewItemData>& items, bool showAllItems);
    void UpdatePrices(const std::vector<ShopViewItemData>& items);
    // Sets how many coins a video brings.
    void OfferVideo(int coins) { videoButton->SetReward(coins); }
    // Shows the offer when the first video is available, and hides it when no further one can be expected.
    void UpdateVideoButton(bool adAvailable, bool isAwaited);

    // Both show what the player has just got, and end when it has arrived.
    Routine OnPurchaseCompleted(std::vector<ItemAmount> rewards);
    Routine OnRewardedVideoCompleted(int coins);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewWillAppear() override;

private:
    ShopViewItem& GetRow(const ShopViewItemData& item);
    void Keep(SceneObject& content);
    void MoreOffersButton() { MoreOffersButtonClicked.Raise(); }

    Handle<ShopViewItem> coinElementObject, bundleItem;       // the templates of the shelves
    std::vector<Handle<ShopViewItem>> customShopItemObjects;  // templates for single items, named like them
    Handle<ShopItemHeader> shopItemHeader;
    Handle<UIListPanelBase> shopItemsList;
    Handle<UIElement> moreOffersButton;
    Handle<ShopViewWatchVideoButton> videoButton;
    std::vector<Handle<ShopViewItem>> shopViewItems;
    Handle<CurrencyOverlay> currencyOverlay;
    Subscription videoClicked;
};
