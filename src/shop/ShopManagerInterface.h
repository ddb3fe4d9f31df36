#pragma once

#include "engine/scene/Handle.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Routine.h"
#include "shop/ShopItem.h"

// What players see while they spend coins.
class IShopManagerInterface {
public:
    virtual ~IShopManagerInterface() = default;
    // Lets the coins fly to the object with which the player buys. If he has too few, he is offered some.
    virtual Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) = 0;
};

class ShopManagerInterface final : public IShopManagerInterface {
public:
    Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) override;
};
