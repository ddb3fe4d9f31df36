#pragma once

#include "ui/UIView.h"

// The older faces of the shop, which nothing in the game opens by itself: `./play --show Gallery/OlderShop`.
class OlderShopGallery final : public UIView {
public:
    static void Describe(Description<OlderShopGallery>& type);

private:
    void ShowPacks();
    void ShowOffer();
    void ShowItem();
    void ShowLesson();
};
