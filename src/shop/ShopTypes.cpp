/*
 * Makes the shop's item texts, views and other described types known to the type registry, as one
 * module named "shop".
 */
#include "shop/ShopTypes.h"

#include "base/TypeRegistry.h"
#include "inventory/InventoryTypes.h"
#include "shop/ButtonPurchase.h"
#include "shop/PurchaseAcknowledgementView.h"
#include "shop/older/OLDBuyShopItemView.h"
#include "shop/older/OLDShopView.h"
#include "shop/older/OLDShopViewItem.h"
#include "shop/purchase/User.h"
#include "shop/views/BuyShopItemView.h"
#include "shop/views/CoinBar.h"
#include "shop/views/DeferredPurchaseView.h"
#include "shop/views/ShopView.h"

// Registers the inventory's types first, so a caller needs no call of its own for them. A new shop
// type has to be added to the list below to become part of the module.
void RegisterShopTypes() {
    RegisterInventoryTypes();
    TypeRegistry::Add(MakeTypeModule<ShopItemMetaData, ButtonPurchase, CoinBar, BuyShopItemView, ShopView, ShopViewItem,
                                     ShopItemHeader, ShopViewWatchVideoButton, DeferredPurchaseView,
                                     PurchaseAcknowledgementView, OLDShopView, OLDShopViewItem, ShopViewOfferItem,
                                     OLDBuyShopItemView, InAppPurchase::PersistableState>("shop"));
}
