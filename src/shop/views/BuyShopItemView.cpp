#include "shop/views/BuyShopItemView.h"

#include "base/Text.h"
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
        .Message("CloseButtonPressed", &UIView::CloseWith<0>);
}

void BuyShopItemView::Initialize(const ShopItem& item, const ShopItemMetaData& metaData, std::string quantityText) {
    frame->GetInstance<DialogFrame>()->SetTitle(L::Get(metaData.Title()));
    description->SetText(L::Get(metaData.Description()));
    icon->SetSpriteName(metaData.imageSpriteName);
    quantityPivot->SetActive(!quantityText.empty());
    quantity->SetText(std::move(quantityText));
    // The button itself would write a price without separators.
    auto* button = buyButton->GetInstance<ButtonPurchase>();
    button->SetPrice(0);
    const std::string title = L::Get(metaData.buyButtonText);
    button->SetTitle(
        item.CurrencyPrice < 1 ? title : Text::Fill("{0}   {1} [C]", {title, L::FormatNumber(item.CurrencyPrice)}));
}
