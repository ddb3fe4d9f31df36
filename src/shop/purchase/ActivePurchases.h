#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "runtime/LocalStorage.h"

namespace InAppPurchase {

struct CurrentActivePurchases {
    std::vector<std::string> Purchases;
    std::map<std::string, std::string> Buyers;  // by product

    static void Describe(auto& type) {
        type.Json("CurrentActivePurchases", &CurrentActivePurchases::Purchases);
        type.Json("Buyers", &CurrentActivePurchases::Buyers);
    }
};

// The products that the store was asked to sell and whose purchase isn't settled. The list survives a restart.
class ActivePurchases {
public:
    bool HasActivePurchase(const std::string& product) const {
        return std::ranges::count(current.Purchases, product) > 0;
    }
    std::string BuyerOf(const std::string& product) const {
        const auto found = current.Buyers.find(product);
        return found == current.Buyers.end() ? "" : found->second;
    }
    void Add(const std::string& product, std::string buyer) {
        if (!HasActivePurchase(product)) current.Purchases.push_back(product);
        current.Buyers[product] = std::move(buyer);
        storage.Save(current);
    }
    void Remove(const std::string& product) {
        current.Buyers.erase(product);
        if (std::erase(current.Purchases, product) > 0) storage.Save(current);
    }

private:
    LocalStorageJSONObject<CurrentActivePurchases> storage{"VantrelModules.InAppPurchase.Data",
                                                           "CurrentActivePurchases"};
    CurrentActivePurchases current = storage.Load();
};

}  // namespace InAppPurchase
