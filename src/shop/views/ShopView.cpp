#include "shop/views/ShopView.h"

#include <algorithm>

#include "inventory/CoinsAnimator.h"
#include "inventory/RewardView.h"
#include "platform/L.h"
#include "shop/views/CoinFlight.h"
#include "ui/HeldInput.h"

void ShopView::Describe(Description<ShopView>& type) {
    type.Extends<UIView>()
        .Field("coinElementObject", &ShopView::coinElementObject)
        .Field("bundleItem", &ShopView::bundleItem)
        .Field("customShopItemObjects", &ShopView::customShopItemObjects)
        .Field("shopItemHeader", &ShopView::shopItemHeader)
        .Field("shopItemsList", &ShopView::shopItemsList)
        .Field("moreOffersButton", &ShopView::moreOffersButton)
        .Field("videoButton", &ShopView::videoButton)
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("MoreOffersButton", &ShopView::MoreOffersButton);
}

void ShopView::ViewLoad(const ViewParameters&) {
    videoButton->SetDisabled(true);
    videoClicked = videoButton->OnClick.Subscribe([this] { VideoButtonClicked.Raise(); });
}

void ShopView::ViewWillAppear() {
    currencyOverlay = ObtainOverlay<CurrencyOverlay>();
    ObtainOverlay<LivesOverlay>();
}

// ---- The list

void ShopView::UpdateList(const std::vector<ShopViewItemData>& items, bool showAllItems) {
    // These objects are moved out of the list first, because clearing it destroys everything in it.
    for (const auto& row : shopViewItems) Keep(row->Owner());
    Keep(moreOffersButton->Owner());

    shopItemsList->BeginAdding();
    const auto add = [this](SceneObject& content) {
        content.SetActive(true);
        shopItemsList->AddToContent(content.Need<UIElement>());
    };
    const auto addHeader = [&](const auto&... content) {
        SceneObject& header = SceneObject::Clone(shopItemHeader->Owner(), &Owner());
        header.Need<ShopItemHeader>().SetHeader(content...);
        add(header);
    };
    int headline = -1, bundles = 0;
    for (const ShopViewItemData& item : items) {
        if (item.Tier != headline)
            addHeader(headline = item.Tier);
        else if (headline < 0 && item.Type == ShopItemType::BundlePack && item.MetaData)
            addHeader(bundles++, L::Get(item.MetaData->Title()));
        add(GetRow(item).Owner());
    }
    if (!showAllItems) add(moreOffersButton->Owner());
    shopItemsList->EndAdding();
}

void ShopView::Keep(SceneObject& content) {
    content.SetParent(&Owner());
    content.SetActive(false);
}

ShopViewItem& ShopView::GetRow(const ShopViewItemData& item) {
    const auto isOfItem = [&](const auto& row) { return row->ShopItem().Type == item.ShopItem.Type; };
    if (const auto found = std::ranges::find_if(shopViewItems, isOfItem); found != shopViewItems.end()) {
        (*found)->SetPrice(item);
        return **found;
    }
    const auto own = std::ranges::find(customShopItemObjects, item.ShopItem.Type,
                                       [](const auto& shelf) { return shelf->Owner().Name(); });
    const auto& original = own != customShopItemObjects.end()    ? *own
                           : item.Type == ShopItemType::CoinPack ? coinElementObject
                                                                 : bundleItem;
    SceneObject& object = SceneObject::Clone(original->Owner(), &Owner());
    object.SetName(item.ShopItem.Type);
    object.SetActive(true);
    auto& row = object.Need<ShopViewItem>();
    row.Initialize(item);
    row.OnClick.SubscribeForever([this](ShopViewItem& clicked) { ShopItemClicked.Raise(clicked); });
    shopViewItems.emplace_back(&row);
    return row;
}

void ShopView::UpdatePrices(const std::vector<ShopViewItemData>& items) {
    for (const ShopViewItemData& item : items)
        for (const auto& row : shopViewItems)
            if (row->ShopItem().Type == item.ShopItem.Type) row->SetPrice(item);
}

void ShopView::UpdateVideoButton(bool adAvailable, bool isAwaited) {
    const bool isShown = adAvailable || (isAwaited && !videoButton->IsDisabled());
    if (isShown == videoButton->IsDisabled()) {
        videoButton->SetDisabled(!isShown);
        // The button lies in front of the lower end of the list, which makes room for it.
        const float height = GetElementSize(videoButton->Owner()).y * (isShown ? 1.0f : -1.0f);
        SceneObject& list = shopItemsList->Owner();
        list.SetLocalPosition(list.LocalPosition() + vec3(0, height / 2, 0));
        shopItemsList->SetSize(shopItemsList->Size() - vec2(0, height));
    }
    videoButton->SetState(adAvailable ? ShopViewWatchVideoButton::State::Ready
                                      : ShopViewWatchVideoButton::State::Loading);
}

// ---- What the player has got

Routine ShopView::OnPurchaseCompleted(std::vector<ItemAmount> rewards) {
    const HeldInput held;
    co_yield UIViewManager::Instance()
        .ShowView<RewardView>(RewardView::Input{L::Get("Purchase successful"), std::move(rewards)})
        .WaitForClose();
}

Routine ShopView::OnRewardedVideoCompleted(int coins) {
    return ShowCoinFlight(currencyOverlay, [from = videoButton->Owner().Position(), coins](CoinsAnimator& animator) {
        animator.GiveCoins(from, coins, 0.5f);
    });
}
