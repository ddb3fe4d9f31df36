#pragma once

#include "shop/ShopItem.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

struct ShopConfig;

// A pack of coins in the older shop, with what the configuration wants to be said about it.
class OLDShopViewItem final : public Component {
public:
    static void Describe(Description<OLDShopViewItem>& type);

    void Initialize(ShopItem item, bool isBestOffer);
    const ShopItem& GetShopItem() const { return shopItem; }
    vec3 GetCoinSpawnPos() const { return coinSpawnPos->Position() - vec3(0, 0, 40); }

    Event<OLDShopViewItem&> OnClick;

private:
    void ShowUnlimitedLives(const ShopConfig& config);
    void RefreshPrice();
    void Clicked() { OnClick.Raise(*this); }

    ShopItem shopItem;
    Handle<UILabel> amount, saveTitle, saveAmount, price, unlimitedLivesDurationLabel;
    Handle<UISprite> coinSprite;
    Handle<SceneObject> bestOfferSticker, mostPopularOfferSticker, unlimitedLivesBanner, coinSpawnPos;
    Subscription pricesChanged;
};
