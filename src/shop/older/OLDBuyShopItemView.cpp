#include "shop/older/OLDBuyShopItemView.h"

#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "shop/ButtonPurchase.h"
#include "shop/ShopViewHelper.h"
#include "ui/Dialogs.h"

void OLDBuyShopItemView::Describe(Description<OLDBuyShopItemView>& type) {
    type.Extends<UIView>().Field("dialog", &OLDBuyShopItemView::dialog).Field("icon", &OLDBuyShopItemView::icon);
    type.Field("description", &OLDBuyShopItemView::description)
        .Field("quantityLabel", &OLDBuyShopItemView::quantityLabel)
        .Field("buyButton", &OLDBuyShopItemView::buyButton);
    type.Message("BuyClicked", &OLDBuyShopItemView::BuyClicked).Message("Close", &OLDBuyShopItemView::CloseClicked);
}

void OLDBuyShopItemView::ViewLoad(const ViewParameters&) {
    const auto* given = Parameter<ShopItem>(0);
    const auto metaData = given ? ManagerRepository::Get<IShopManager>()->GetMetaDataForShopItem(*given) : nullptr;
    if (!metaData) return;
    item = *given;
    if (const bool* isLesson = Parameter<bool>(1)) isTutorial = *isLesson;
    dialog->GetInstance<DialogFrame>()->SetTitle(L::Get(metaData->Title()));
    description->SetText(L::Get(metaData->Description()));
    icon->SetSpriteName(metaData->imageSpriteName);
    quantityLabel->SetText(ManagerRepository::Get<ShopSystem>()->GetPackSize(item));
    auto* button = buyButton->GetInstance<ButtonPurchase>();
    button->SetTitle(L::Get(isTutorial ? "Free" : metaData->buyButtonText));
    button->SetPrice(isTutorial ? 0 : item.CurrencyPrice);
}

void OLDBuyShopItemView::BuyClicked() {
    if (isTutorial) return Close(static_cast<int>(SuccessfullyBought));
    ManagerRepository::Get<IShopManager>()->TrySpendCoins(item.Type, &buyButton->Owner(),
                                                          [view = Handle(this)](bool isBought) {
                                                              if (isBought && view)
                                                                  view->Close(static_cast<int>(SuccessfullyBought));
                                                          });
}
