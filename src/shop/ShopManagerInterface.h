#pragma once

#include "engine/scene/Handle.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Routine.h"
#include "shop/ShopItem.h"

// What players see while they spend coins.
class IShopManagerInterface {
public:
    virtual ~IShopManagerInterface() = default;
    // Who can't afford it is offered coins; who can sees them fly to the object that is bought with.
    virtual Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) = 0;
};

class ShopManagerInterface final : public IShopManagerInterface {
public:
    Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) override;
};
