#pragma once

#include <vector>

#include "platform/Configuration.h"
#include "shop/ShopItem.h"

struct ShopConfig {
    std::vector<ShopItem> ShopItems;  // in the order in which the shop shows them

    static void Describe(auto& type) {
        type.With(ConfigProvider{"ShopConfig"}).Json("ShopItems", &ShopConfig::ShopItems);
    }
};
