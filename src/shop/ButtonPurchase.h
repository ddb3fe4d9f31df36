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
    void SetByShopItemIdentifier(ShopItemIdentifier item, Callback onBought);

protected:
    void HandleButtonClicked() override;
    void ReflectState() override;

private:
    Handle<UILabel> label;
    int price = 70;
    std::string title;
    ShopItemIdentifier shopItem;
    Callback purchaseSuccess;
};
