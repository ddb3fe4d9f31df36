#pragma once

#include "shop/ShopItem.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// Sells one item for coins by itself: shown with a ShopItem, and whether it is a lesson, in which it costs nothing.
class OLDBuyShopItemView final : public UIView {
public:
    enum Result : int { SuccessfullyBought = 0, FailedToBuy = 1 };  // the view closes with one of these

    static void Describe(Description<OLDBuyShopItemView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;

private:
    void BuyClicked();
    void CloseClicked() { Close(static_cast<int>(FailedToBuy)); }

    ShopItem item;
    bool isTutorial = false;
    Handle<UIInstantiator> dialog, buyButton;
    Handle<UILabel> description, quantityLabel;
    Handle<UISprite> icon;
};
