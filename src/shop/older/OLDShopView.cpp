#include "shop/older/OLDShopView.h"

#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"
#include "shop/PurchaseAcknowledgementView.h"
#include "shop/ShopViewHelper.h"
#include "shop/older/OLDShopViewItem.h"
#include "shop/views/CoinFlight.h"
#include "ui/UICamera.h"

using namespace InAppPurchase;

namespace {

const AdGroupContext rewardVideoPlacement("Shop");

std::shared_ptr<ShopSystem> Shop() { return ManagerRepository::Get<ShopSystem>(); }

}  // namespace

void OLDShopView::Describe(Description<OLDShopView>& type) {
    using View = OLDShopView;
    type.Extends<UIView>().Field("coinElementObject", &View::coinElementObject);
    type.Field("staticContentRoot", &View::staticContentRoot).Field("staticGridLayout", &View::staticGridLayout);
    type.Field("dynamicContentRoot", &View::dynamicContentRoot).Field("gridForShopItems", &View::gridForShopItems);
    type.Field("specialOfferRoot", &View::specialOfferRoot)
        .Field("defaultShopViewOfferItemObject", &View::defaultShopViewOfferItemObject);
    type.Field("anyPurchaseRemovesAdsLabel", &View::anyPurchaseRemovesAdsLabel)
        .Field("watchAdInstantiator", &View::watchAdInstantiator);
    type.Message("WatchClicked", &View::WatchClicked).Message("Close", &UIView::CloseWith<0>);
}

void OLDShopView::ViewLoad(const ViewParameters&) {
    if (const int* needed = Parameter<int>(0)) neededCoinsForPurchase = *needed;
}

void OLDShopView::ViewWillAppear() {
    currencyOverlay = ObtainOverlay<CurrencyOverlay>();
    const auto shop = Shop();
    const auto user = shop->store->User();
    anyPurchaseRemovesAdsLabel->SetActive(!user || !user->IsPayingUser());
    UpdateUI();
    shop->AskForPrices();

    auto* button = watchAdInstantiator->GetInstance<ButtonWithSpinner>();
    const bool isOffered =
        button && !shop->config->RewardForWatchingAd.empty() && shop->videos->IsPlacementEnabled(rewardVideoPlacement);
    watchAdInstantiator->Owner().SetActive(isOffered);
    if (!isOffered) return;
    button->SetPrimaryTitle(L::Get("1 [C] Watch Ad!"));
    Fiber::Run(RequestVideo(button));
}

void OLDShopView::ViewGotFocus() {
    if (currencyOverlay) currencyOverlay->OnCoinButtonClicked = [this] { Close(0); };
}
void OLDShopView::ViewLostFocus() {
    if (currencyOverlay) currencyOverlay->OnCoinButtonClicked = {};
}

// ---- What there is

void OLDShopView::UpdateUI() {
    RemoveOffer();
    dynamicContentRoot->SetActive(false);
    staticContentRoot->SetActive(true);
    if (!staticGridLayout->Owner().Children().empty()) return;
    for (UIElement* pack : MakePacks(SIZE_MAX)) pack->Owner().SetParent(&staticGridLayout->Owner());
    staticGridLayout->DoLayout();
}

ShopViewOfferItem& OLDShopView::InitializeDynamicContent(bool isLimited, std::optional<ShopItem> offer, bool showTime) {
    RemoveOffer();
    dynamicContentRoot->SetActive(true);
    staticContentRoot->SetActive(false);
    SceneObject& row = SceneObject::Clone(defaultShopViewOfferItemObject->Owner(), specialOfferRoot.Get());
    row.SetLayerOfTree(Owner().Layer());
    row.SetActive(true);
    activeShopViewOfferItem = &row.Need<ShopViewOfferItem>();
    activeShopViewOfferItem->Initialize(std::move(offer), showTime);
    activeShopViewOfferItem->OnClick.SubscribeForever([this](ShopViewOfferItem& clicked) {
        if (clicked.GetShopItem()) Buy(*clicked.GetShopItem(), {});
    });

    gridForShopItems->BeginAdding();
    for (UIElement* pack : MakePacks(isLimited ? 3 : SIZE_MAX)) gridForShopItems->AddToContent(*pack);
    gridForShopItems->EndAdding();
    gridForShopItems->Get<BoxCollider>()->SetEnabled(!isLimited);
    return *activeShopViewOfferItem;
}

void OLDShopView::RemoveOffer() {
    if (!activeShopViewOfferItem) return;
    activeShopViewOfferItem->Owner().SetActive(false);
    activeShopViewOfferItem->Owner().Destroy();
    activeShopViewOfferItem = {};
}

std::vector<UIElement*> OLDShopView::MakePacks(std::size_t most) {
    std::vector<UIElement*> packs;
    for (const ShopItem& item : Shop()->shopManager->ShopItemsWithIAPForItems(InventoryItem::Coin)) {
        if (!item.Type.contains("CoinPack") || packs.size() >= most) continue;
        SceneObject& object = SceneObject::Clone(coinElementObject->Owner(), &Owner());
        object.SetLayerOfTree(Owner().Layer());
        object.SetName(std::to_string(packs.size() + 1));
        object.SetActive(true);
        auto& pack = object.Need<OLDShopViewItem>();
        pack.Initialize(item, false);
        pack.OnClick.SubscribeForever([this](OLDShopViewItem& clicked) { Buy(clicked.GetShopItem(), &clicked); });
        packs.push_back(&object.Need<UIElement>());
    }
    return packs;
}

// ---- Buying

void OLDShopView::Buy(const ShopItem& item, Handle<OLDShopViewItem> pack) {
    if (fiber->IsTerminated()) fiber->Start(Purchase(this, item, pack));
}

Routine OLDShopView::Purchase(Handle<OLDShopView> view, ShopItem item, Handle<OLDShopViewItem> pack) {
    const EnumeratorResult<PurchaseStatus> status;
    co_yield Shop()->Buy(item, status);
    if (status != PurchaseStatus::Succeeded || !view || view->IsClosing()) co_return;
    co_yield pack ? view->AnimateCoins(pack->GetCoinSpawnPos(), 5) : view->activeShopViewOfferItem->AnimateRewards();
    co_yield UIViewManager::Instance().ShowView<PurchaseAcknowledgementView>().WaitForClose();
    if (view) view->GoOn();
}

Routine OLDShopView::AnimateCoins(vec3 start, int count) const {
    if (!currencyOverlay) co_return;
    UICamera::DisableInput();
    co_yield OnExit{&UICamera::EnableInput};
    co_yield ShowCoinFlight(currencyOverlay, [=](CoinsAnimator& animator) { animator.GiveCoins(start, count, 0.5f); });
}

void OLDShopView::GoOn() {
    if (IsClosing()) return;
    if (neededCoinsForPurchase > 0 && Shop()->inventory->Coins() >= neededCoinsForPurchase)
        Close(0);
    else
        UpdateUI();
}

// ---- Videos

Routine OLDShopView::RequestVideo(Handle<ButtonWithSpinner> button) {
    const auto videos = Shop()->videos;
    videos->RequestVideo();
    button->SetLoadingTitle(L::Get("Loading..."));
    button->SetDisabled(true);
    button->SetSpinning(true);
    while (videos->IsRequestingVideo()) co_yield NextFrame{};
    if (!button) co_return;
    button->SetSpinning(false);
    button->SetDisabled(!videos->CanShowRewardedVideo(rewardVideoPlacement));
    button->SetLoadingTitle(L::Get("No Video available"));
}

void OLDShopView::WatchClicked() {
    if (fiber->IsTerminated() && Shop()->videos->CanShowRewardedVideo(rewardVideoPlacement))
        fiber->Start(WatchVideo(this));
}

Routine OLDShopView::WatchVideo(Handle<OLDShopView> view) {
    const auto shop = Shop();
    const EnumeratorResult<bool> wasWatched;
    co_yield shop->videos->ShowRewardedVideo({rewardVideoPlacement, InventoryItem::Coin.Text(), 1},
                                             [wasWatched, shop](bool isComplete) {
                                                 wasWatched.value = isComplete;
                                                 if (!isComplete) return;
                                                 for (const auto& [item, amount] : shop->config->RewardForWatchingAd)
                                                     shop->inventory->Add(item, amount, "shopViewVideoAd");
                                             });
    int coins = 0;
    if (wasWatched) {
        for (const auto& [item, amount] : shop->config->RewardForWatchingAd)
            if (item == InventoryItem::Coin) coins += amount;
        ManagerRepository::Get<IGameEventManager>()->Emit(GameEventType::WatchedAdForReward);
    }
    if (!view || view->IsClosing()) co_return;
    Fiber::Run(RequestVideo(view->watchAdInstantiator->GetInstance<ButtonWithSpinner>()));
    if (coins == 0) co_return;
    co_yield view->AnimateCoins(view->watchAdInstantiator->Owner().Position() - vec3(0, 0, 50), coins);
    if (view) view->GoOn();
}
