#include "lobby/offers/BuyCatPowerView.h"

#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "shop/ButtonPurchase.h"
#include "ui/Dialogs.h"

void BuyCatPowerView::Describe(Description<BuyCatPowerView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &BuyCatPowerView::dialog)
        .Field("buyButton", &BuyCatPowerView::buyButton)
        .Field("description", &BuyCatPowerView::description)
        .Field("cat", &BuyCatPowerView::cat)
        .Message("BuyButtonPressed", &BuyCatPowerView::BuyButtonPressed)
        .Message("CloseButtonPressed", &BuyCatPowerView::CloseButtonPressed);
}

void BuyCatPowerView::ViewLoad(const ViewParameters&) {
    const auto* item = Parameter<ShopItem>(0);
    if (!item) return;
    const bool isFree = Parameter<bool>(1) && *Parameter<bool>(1);
    const auto metaData = ManagerRepository::Get<IShopManager>()->GetMetaDataForShopItem(*item);
    dialog->GetInstance<DialogFrame>()->SetTitle(L::Get(metaData->Title()));
    description->SetText(L::Get(metaData->Description()));
    if (item->Type.starts_with("ShopItemFill")) cat->SetSkinName(item->Type.substr(12));
    auto* button = buyButton->GetInstance<ButtonPurchase>();
    button->SetTitle(L::Get(isFree ? "Free" : metaData->buyButtonText));
    button->SetPrice(isFree ? 0 : item->CurrencyPrice);
}

Routine BuyCatPowerView::Offer(LevelOfferServices services, std::string shopItem, bool isFree,
                               EnumeratorResult<bool> wasBought) {
    const auto item = services.shop->GetShopItem(shopItem);
    if (!item) co_return;
    const auto state = UIViewManager::Instance().ShowView<BuyCatPowerView>(*item, isFree);
    const Subscription paid = services.shop->ShopItemBought.Subscribe([=](const ShopItem& bought) {
        if (bought.Type == shopItem) wasBought.value = true;
    });
    const EnumeratorResult<bool> isBuying;
    const Subscription buying = state->BuyButtonClicked.Subscribe([=, view = Handle(state.View())] {
        if (std::exchange(isBuying.value, true)) return;
        const auto finish = [=](bool isBought) {
            isBuying.value = false;
            if (isBought && view) view->Close(static_cast<int>(Result::SuccessfullyBought));
        };
        if (!isFree)
            return services.SpendCoins(shopItem, &view->buyButton->Owner(), finish,
                                       [view] { return !view || view->IsClosing(); });
        wasBought.value = true;
        ManagerRepository::Get<IGameEventManager>()->Emit(GameEventType::FreePowerClaimed);
        finish(true);
    });
    co_yield state.WaitForClose();
}
