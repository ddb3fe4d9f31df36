#include "map/MapTypes.h"

#include "levelplay/LevelPlayTypes.h"
#include "shop/ShopTypes.h"

void RegisterMapTypes() {
    RegisterLevelPlayTypes();
    RegisterShopTypes();
}
