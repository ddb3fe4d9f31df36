#include "shop/ButtonPurchase.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "shop/IShopManager.h"
#include "ui/Dialogs.h"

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
    if (question.empty())
        Buy();
    else
        FiberCtrl::Pool().Run(Ask(this));
}

Routine ButtonPurchase::Ask(Handle<ButtonPurchase> self) {
    const UIViewState answer = DialogViewProvider().ShowMessageBox(
        self->title, Text::Fill(self->question, {std::to_string(self->price)}), L::Get("Yes"), L::Get("No"));
    co_yield answer.WaitForClose();
    if (self && answer.ClosingNumber() == 0) self->Buy();
}

void ButtonPurchase::Buy() {
    const auto shop = ManagerRepository::Get<IShopManager>();
    // Another device of the player has brought it meanwhile.
    if (obsolete && obsolete() && !shop->IsSpendingCoins()) return purchaseSuccess();
    shop->TrySpendCoins(
        shopItem, &Owner(),
        [bought = purchaseSuccess](bool isBought) {
            if (isBought) bought();
        },
        obsolete);
}
