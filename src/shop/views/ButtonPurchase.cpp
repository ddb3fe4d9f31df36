#include "shop/ButtonPurchase.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "shop/IShopManager.h"

void ButtonPurchase::Describe(Description<ButtonPurchase>& type) {
    type.Extends<AnimatedButton>()
        .Field("label", &ButtonPurchase::label)
        .Property("Price", &ButtonPurchase::SetPrice, &ButtonPurchase::Price)
        .Property("Title", &ButtonPurchase::SetTitle, &ButtonPurchase::Title)
        .Localizable();
}

void ButtonPurchase::SetPrice(int newPrice) {
    price = newPrice;
    ReflectState();
}
void ButtonPurchase::SetTitle(std::string newTitle) {
    title = std::move(newTitle);
    ReflectState();
}

void ButtonPurchase::SetByShopItemIdentifier(ShopItemIdentifier item, Callback onBought,
                                             std::function<bool()> isObsolete) {
    shopItem = item;
    purchaseSuccess = std::move(onBought);
    obsolete = std::move(isObsolete);
    const auto shop = ManagerRepository::Get<IShopManager>();
    const auto offered = shop->GetShopItem(item);
    const auto metaData = offered ? shop->GetMetaDataForShopItem(*offered) : nullptr;
    if (!metaData) return;
    title = L::Get(metaData->buyButtonText);
    SetPrice(offered->CurrencyPrice);
}

void ButtonPurchase::ReflectState() {
    AnimatedButton::ReflectState();
    if (!label) return;
    label->SetText(price < 1 ? title : Text::Fill("{0}   {1}[C]", {title, std::to_string(price)}));
}

void ButtonPurchase::HandleButtonClicked() {
    AnimatedButton::HandleButtonClicked();
    if (!purchaseSuccess) return;
    ManagerRepository::Get<IShopManager>()->TrySpendCoins(
        shopItem, &Owner(),
        [bought = purchaseSuccess](bool isBought) {
            if (isBought) bought();
        },
        obsolete);
}
