#include "shop/ShopTypes.h"

#include "base/TypeRegistry.h"
#include "shop/ShopItem.h"

void RegisterShopTypes() { TypeRegistry::Add(MakeTypeModule<ShopItemMetaData>("shop")); }
