#pragma once

#include "shop/ShopItem.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// Sells one item for coins: what it is, how many, and for how much.
class BuyShopItemView final : public UIView {
public:
    static void Describe(Description<BuyShopItemView>& type);

    void Initialize(const ShopItem& item, const ShopItemMetaData& metaData, std::string quantityText);
    Handle<SceneObject> BuyButtonPivot() const { return &buyButton->Owner(); }

    Event<> BuyButtonClicked;

private:
    void BuyButtonPressed() { BuyButtonClicked.Raise(); }

    Handle<UIInstantiator> frame, buyButton;
    Handle<UISprite> icon;
    Handle<UILabel> description, quantity;
    Handle<SceneObject> quantityPivot;
};
