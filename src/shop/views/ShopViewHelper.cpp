#include "shop/ShopViewHelper.h"

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopViewsSystemBuilder.h"
#include "shop/purchase/PurchaseFlow.h"
#include "shop/views/BuyShopItemView.h"
#include "shop/views/ShopViewController.h"
#include "ui/Dialogs.h"
#include "ui/UISetup.h"

void ShopSystem::AskForPrices() const {
    if (!products->HasStoreReadyProducts())
        Fiber::Run(store->UpdateStoreProducts(EnumeratorResult<InAppPurchase::Result>()));
}

std::string ShopSystem::GetPackSize(const ShopItem& item) const {
    const bool isPack = item.Rewards.size() == 1 && item.Rewards[0].Amount >= 2;
    return isPack ? InventoryDisplayHelper(*inventory).GetFormattedQuantity(item.Rewards[0]) : "";
}

std::shared_ptr<const InAppPurchase::InAppProduct> ShopSystem::FindProduct(const ShopItem& item) const {
    if (!products) return nullptr;
    return products->HasStoreReadyProducts() ? item.GetInAppProduct(*products)
                                             : products->GetConfigDefinedProduct(item.FullIAPIdentifier());
}

Routine ShopSystem::Buy(ShopSystem shop, ShopItem item, EnumeratorResult<InAppPurchase::PurchaseStatus> status) {
    using namespace InAppPurchase;
    status.value = PurchaseStatus::Failed;
    const auto product = shop.FindProduct(item);
    if (!product) {
        co_yield TellWhyNothingCame(std::make_shared<DialogViewProvider>(), status.value);
        co_return;
    }
    const EnumeratorResult<PurchaseResult> result;
    result.value.Item = item;
    co_yield shop.purchaseFlowFactory->CreatePurchaseFlow()->DoPurchase(product, result);
    const auto& [outcome, error, sessionId, transaction, shown] = result.value;
    if (outcome == PurchaseStatus::Succeeded) {
        shop.shopManager->HandleShopItemBought(
            item, PurchaseEventData{product->Identifier(), sessionId, transaction, outcome});
        UISetup::Get().purchaseSuccessful.Play();
    }
    status.value = outcome;
}

void ShopViewHelper::ShowShopView(int neededCoins) { FiberCtrl::Pool().Run(ShowShopViewAndWait(neededCoins), true); }

Routine ShopViewHelper::ShowShopViewAndWait(int neededCoins) {
    if (shop->store)
        co_yield std::make_shared<ShopViewController>(shop, neededCoins);
    else
        co_yield TellWhereCoinsAre(neededCoins - shop->inventory->Coins());
}

Routine ShopViewHelper::TellWhereCoinsAre(int missing) {
    const std::string title = L::Get(missing > 0 ? "Not enough coins" : "Coins");
    const std::string hint = L::Get("The seagull has some. Hit her when she flies by!");
    const std::string text =
        missing > 0 ? Text::Fill(L::Get("You need {0} more."), {L::FormatNumber(missing)}) + " " + hint : hint;
    co_yield UIViewManager::Instance()
        .ShowView<MessageBoxView>(title, text, L::Get("OK"), std::string(), std::string("coin"))
        .WaitForClose();
}

void ShopViewHelper::ShowBuyItemView(ShopItemIdentifier item, std::function<void(bool)> onComplete) {
    FiberCtrl::Pool().Run(ShowBuyItemViewAndWait(item, std::move(onComplete)), true);
}

Routine ShopViewHelper::ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) {
    const auto offered = shop->shopManager->GetShopItem(item);
    const auto metaData = offered ? shop->shopManager->GetMetaDataForShopItem(*offered) : nullptr;
    if (!metaData) {
        onComplete(false);
        co_return;
    }
    const auto state = UIViewManager::Instance().ShowView<BuyShopItemView>();
    state->Initialize(*offered, *metaData, shop->GetPackSize(*offered));

    // Taps are ignored while the shop is working on a purchase, and the caller is told only when that has ended.
    enum class Answer : int { None, Awaited, Yes, No };
    const EnumeratorResult<Answer> answer;
    const Subscription buying =
        state->BuyButtonClicked.Subscribe([shop = shop->shopManager, item, view = Handle(state.View()), answer] {
            if (answer.value != Answer::None || shop->IsSpendingCoins()) return;
            answer.value = Answer::Awaited;
            shop->TrySpendCoins(item, view->BuyButtonPivot(), [view, answer](bool isBought) {
                answer.value = isBought ? Answer::Yes : Answer::No;
                if (view) view->Close(0);
            });
        });
    co_yield state.WaitForClose();
    while (answer.value == Answer::Awaited) co_yield NextFrame{};
    onComplete(answer.value == Answer::Yes);
}

ShopViewsSystem ShopViewsSystemBuilder::Build() {
    const auto& [shopManager, inventory, store, products, purchaseFlows, configuration, videos, abTests, analytics,
                 billing, boosters] = needed;
    const auto bundlesTest = std::make_shared<ShopBundlesABTestListener>(abTests);
    abTests->RegisterAbTestResponder(bundlesTest);
    const auto shop = std::make_shared<ShopSystem>(ShopSystem{.shopManager = shopManager,
                                                              .inventory = inventory,
                                                              .store = store,
                                                              .products = products,
                                                              .purchaseFlowFactory = purchaseFlows,
                                                              .config = configuration->GetConfig<ShopConfig>(),
                                                              .videos = videos,
                                                              .bundlesTest = bundlesTest,
                                                              .analytics = analytics,
                                                              .boosters = boosters,
                                                              .chargesNothing = billing->ChargesNothing()});
    return {shop, std::make_shared<ShopViewHelper>(shop)};
}
template BuilderInfo BuilderOf<ShopViewsSystemBuilder>();
