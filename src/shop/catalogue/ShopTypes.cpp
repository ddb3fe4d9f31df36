#include "shop/ShopTypes.h"

#include "base/TypeRegistry.h"
#include "shop/ButtonPurchase.h"
#include "shop/CoinBar.h"
#include "shop/purchase/DeferredPurchaseView.h"
#include "shop/purchase/User.h"
#include "shop/views/BuyShopItemView.h"

void RegisterShopTypes() {
    TypeRegistry::Add(MakeTypeModule<ShopItemMetaData, ButtonPurchase, CoinBar, BuyShopItemView,
                                     InAppPurchase::DeferredPurchaseView, InAppPurchase::PersistableState>("shop"));
}
