#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "runtime/LocalStorage.h"

namespace InAppPurchase {

struct CurrentActivePurchases {
    std::vector<std::string> Purchases;

    static void Describe(auto& type) { type.Json("CurrentActivePurchases", &CurrentActivePurchases::Purchases); }
};

// The products that the store was asked to sell and whose purchase isn't settled. The list survives a restart.
class ActivePurchases {
public:
    bool HasActivePurchase(const std::string& product) const {
        return std::ranges::count(current.Purchases, product) > 0;
    }
    void Add(const std::string& product) {
        if (HasActivePurchase(product)) return;
        current.Purchases.push_back(product);
        storage.Save(current);
    }
    void Remove(const std::string& product) {
        if (std::erase(current.Purchases, product) > 0) storage.Save(current);
    }

private:
    LocalStorageJSONObject<CurrentActivePurchases> storage{"VantrelModules.InAppPurchase.Data",
                                                           "CurrentActivePurchases"};
    CurrentActivePurchases current = storage.Load();
};

}  // namespace InAppPurchase
