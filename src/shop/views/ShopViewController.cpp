#include "shop/views/ShopViewController.h"

#include "analytics/BasicEvent.h"
#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "runtime/FiberHelper.h"

using namespace InAppPurchase;

namespace {

const AdGroupContext videoPlacement("Shop");

struct MoreOffersButtonClickedEvent : BasicEvent {
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"moreOffersButtonClicked"});
    }
};

}  // namespace

Routine ShopViewController::Run() {
    const auto state = UIViewManager::Instance().ShowView<ShopView>();
    view = state.View();
    Setup();
    co_yield state.WaitForClose();
    // The routine goes on after the view was closed, until the player has got what he has paid for or earned.
    while (!purchaseFiber->IsTerminated() || !watchVideoFiber->IsTerminated()) co_yield NextFrame{};
}

void ShopViewController::OnExit() {
    subscriptions.clear();
    for (const auto& fiber : {purchaseFiber, requestingVideoFiber, watchVideoFiber}) fiber->Terminate();
}

void ShopViewController::Setup() {
    showAllItems = shop->config->FilteredItems.empty() || !ShowBundlesFirst();
    if (GetShopItemsDataForShopView().empty()) showAllItems = true;  // he can't use those that come first yet
    subscriptions.push_back(view->ShopItemClicked.Subscribe([this](ShopViewItem& row) {
        if (purchaseFiber->IsTerminated()) purchaseFiber->Start(Purchase(&row));
    }));
    subscriptions.push_back(view->MoreOffersButtonClicked.Subscribe([this] { OnMoreOffersButtonClicked(); }));
    subscriptions.push_back(view->VideoButtonClicked.Subscribe([this] {
        if (watchVideoFiber->IsTerminated()) watchVideoFiber->Start(WatchVideo());
    }));
    subscriptions.push_back(shop->products->StoreProductsUpdated.Subscribe([this] {
        if (view) view->UpdatePrices(GetShopItemsDataForShopView());
    }));
    view->UpdateList(GetShopItemsDataForShopView(), showAllItems);
    shop->AskForPrices();
    if (!GetRewardForWatchingAd() || !shop->videos->IsPlacementEnabled(videoPlacement)) return;
    view->OfferVideo(GetRewardForWatchingAd()->Amount);
    requestingVideoFiber->Start(RequestVideo());
}

// ---- The list

bool ShopViewController::ShowBundlesFirst() const {
    return shop->bundlesTest && shop->bundlesTest->BundlesFirstLayout();
}

std::vector<ShopViewItemData> ShopViewController::GetShopItemsDataForShopView() const {
    std::vector<ShopViewItemData> items;
    for (const ShopItem& item : shop->shopManager->ShopItemsWithIAPForItems(InventoryItem::Coin)) {
        if (shop->boosters && shop->boosters->HasBoosterTooSoon(item.Rewards)) continue;
        items.push_back({.ShopItem = item,
                         .MetaData = shop->shopManager->GetMetaDataForShopItem(item),
                         .Type = ShopItemOrder::IsCoinPack(item) ? ShopItemType::CoinPack : ShopItemType::BundlePack,
                         .FormattedPrice = item.FormattedPricePreferIAP(*shop->products),
                         .IsForSale = item.GetInAppProduct(*shop->products) != nullptr,
                         .CostsNothing = shop->chargesNothing,
                         .IsMostPopular = item.Type == shop->config->PopularBundle,
                         .IsBestValue = item.Type == shop->config->BestValueBundle});
    }
    return ShopItemOrder::Sort(std::move(items), ShowBundlesFirst(), showAllItems, shop->config->FilteredItems);
}

void ShopViewController::OnMoreOffersButtonClicked() {
    if (shop->analytics) shop->analytics->LogEvent(MoreOffersButtonClickedEvent());
    showAllItems = true;
    view->UpdateList(GetShopItemsDataForShopView(), true);
}

// ---- Buying

Routine ShopViewController::Purchase(Handle<ShopViewItem> row) {
    const ShopItem item = row->ShopItem();
    const EnumeratorResult<PurchaseStatus> status;
    co_yield shop->Buy(item, status);
    if (status == PurchaseStatus::Succeeded && view) co_yield view->OnPurchaseCompleted(item.Rewards);
    EvaluateCoinsReceived();
}

void ShopViewController::EvaluateCoinsReceived() {
    if (view && neededCoinsForPurchase > 0 && shop->inventory->Coins() >= neededCoinsForPurchase) view->Close(0);
}

// ---- Videos

const ItemAmount* ShopViewController::GetRewardForWatchingAd() const {
    const auto& rewards = shop->config->RewardForWatchingAd;
    return rewards.empty() || rewards.front().Amount < 1 ? nullptr : &rewards.front();
}

// Looks for videos while the player is in the shop. One may become available, or its cooldown may end.
Routine ShopViewController::RequestVideo() {
    shop->videos->RequestVideo();
    while (view) {
        view->UpdateVideoButton(shop->videos->CanShowRewardedVideo(videoPlacement),
                                shop->videos->IsRequestingVideo() && !shop->videos->IsInCooldown(videoPlacement));
        co_yield FiberHelper::Wait(0.1f);
    }
}

Routine ShopViewController::WatchVideo() {
    const ItemAmount reward = *GetRewardForWatchingAd();
    const EnumeratorResult<bool> wasWatched;
    // The coins are counted when they have arrived. The bar may outlast the shop.
    const auto hold = [bar = Handle(UIViewManager::Instance().FindOverlay<CurrencyOverlay>())](bool isHeld) {
        if (bar) bar->coinButton->PauseRefreshingCoins(isHeld);
    };
    co_yield ::OnExit{[hold] { hold(false); }};
    co_yield shop->videos->ShowRewardedVideo({videoPlacement, reward.ItemId.Text(), reward.Amount},
                                             [wasWatched, reward, hold, inventory = shop->inventory](bool isComplete) {
                                                 wasWatched.value = isComplete;
                                                 if (!isComplete) return;
                                                 hold(true);
                                                 inventory->Add(reward.ItemId, reward.Amount, "shopViewVideoAd");
                                             });
    requestingVideoFiber->Start(RequestVideo());
    if (!wasWatched.value) co_return;
    ManagerRepository::Get<IGameEventManager>()->Emit(GameEventType::WatchedAdForReward);
    if (view) co_yield view->OnRewardedVideoCompleted(reward.Amount);
    EvaluateCoinsReceived();
}
