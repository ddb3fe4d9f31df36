#include "game/samples/OlderShopGallery.h"

#include "boot/ManagerRepository.h"
#include "shop/IShopManager.h"
#include "shop/older/OLDBuyShopItemView.h"
#include "shop/older/OLDShopView.h"

namespace {

ShopItem Find(const char* item) { return *ManagerRepository::Get<IShopManager>()->GetShopItem(item); }

}  // namespace

void OlderShopGallery::Describe(Description<OlderShopGallery>& type) {
    type.Extends<UIView>()
        .Message("ShowPacks", &OlderShopGallery::ShowPacks)
        .Message("ShowOffer", &OlderShopGallery::ShowOffer)
        .Message("ShowItem", &OlderShopGallery::ShowItem)
        .Message("ShowLesson", &OlderShopGallery::ShowLesson);
}

void OlderShopGallery::ShowPacks() { UIViewManager::Instance().ShowView<OLDShopView>(0); }

void OlderShopGallery::ShowOffer() {
    ShopItem offer = Find("ShopItemBundlePack2");
    offer.CustomTag = "unlimitedLives";
    const auto shop = UIViewManager::Instance().ShowView<OLDShopView>(0);
    shop->InitializeDynamicContent(true, offer, true).timeRemainingDurationLabel->SetText("11:59");
}

void OlderShopGallery::ShowItem() { UIViewManager::Instance().ShowView<OLDBuyShopItemView>(Find("ShopItemShield")); }
void OlderShopGallery::ShowLesson() {
    UIViewManager::Instance().ShowView<OLDBuyShopItemView>(Find("ShopItemRainbow"), true);
}
