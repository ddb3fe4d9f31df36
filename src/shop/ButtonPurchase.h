#pragma once

#include "shop/ShopItem.h"
#include "ui/AnimatedButton.h"

// A button that says what something costs. Bound to an item of the shop it also buys it; otherwise its owner does.
class ButtonPurchase final : public AnimatedButton {
public:
    static void Describe(Description<ButtonPurchase>& type);

    int Price() const { return price; }
    void SetPrice(int newPrice);  // below 1 the title stands alone
    const std::string& Title() const { return title; }
    void SetTitle(std::string newTitle);
    // Makes the button buy this item. `isObsolete` is called before the coins are spent, and tells whether there is no
    // longer a reason to buy. When that is so at the tap already, the button does what follows a purchase.
    void SetByShopItemIdentifier(ShopItemIdentifier item, Callback onBought, std::function<bool()> isObsolete = {});
    void AskBefore(std::string newQuestion) { question = std::move(newQuestion); }  // with {0} for the price

protected:
    void HandleButtonClicked() override;
    void ReflectState() override;

private:
    void Buy();
    static Routine Ask(Handle<ButtonPurchase> self);

    Handle<UILabel> label;
    int price = 70;
    std::string title, question;
    ShopItemIdentifier shopItem;
    Callback purchaseSuccess;
    std::function<bool()> obsolete;
};
