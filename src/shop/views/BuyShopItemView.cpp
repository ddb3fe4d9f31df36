#include "shop/views/BuyShopItemView.h"

#include "platform/L.h"
#include "shop/ButtonPurchase.h"
#include "ui/Dialogs.h"

void BuyShopItemView::Describe(Description<BuyShopItemView>& type) {
    type.Extends<UIView>()
        .Field("frame", &BuyShopItemView::frame)
        .Field("buyButton", &BuyShopItemView::buyButton)
        .Field("icon", &BuyShopItemView::icon)
        .Field("description", &BuyShopItemView::description)
        .Field("quantity", &BuyShopItemView::quantity)
        .Field("quantityPivot", &BuyShopItemView::quantityPivot)
        .Message("BuyButtonPressed", &BuyShopItemView::BuyButtonPressed)
        .Message("CloseButtonPressed", &BuyShopItemView::CloseButtonPressed);
}

void BuyShopItemView::Initialize(const ShopItem& item, const ShopItemMetaData& metaData, std::string quantityText) {
    frame->GetInstance<DialogFrame>()->SetTitle(L::Get(metaData.Title()));
    description->SetText(L::Get(metaData.Description()));
    icon->SetSpriteName(metaData.imageSpriteName);
    quantityPivot->SetActive(!quantityText.empty());
    quantity->SetText(std::move(quantityText));
    auto* button = buyButton->GetInstance<ButtonPurchase>();
    button->SetTitle(L::Get(metaData.buyButtonText));
    button->SetPrice(item.CurrencyPrice);
}
