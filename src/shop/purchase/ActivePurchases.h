#pragma once

#include <algorithm>
#include <optional>
#include <ranges>
#include <string>
#include <vector>

#include "runtime/LocalStorage.h"
#include "shop/ShopItem.h"

namespace InAppPurchase {

struct ActivePurchase {
    std::string Product, SessionId;
    std::string Buyer;             // the mark of a CloudUser
    std::optional<ShopItem> Item;  // what he was shown, if it is from the catalogue

    static void Describe(auto& type) {
        type.Json("product", &ActivePurchase::Product).Json("sessionId", &ActivePurchase::SessionId);
        type.Json("buyer", &ActivePurchase::Buyer).Json("item", &ActivePurchase::Item);
    }
};

struct CurrentActivePurchases {
    std::vector<std::string> Purchases;    // the products
    std::vector<ActivePurchase> Sessions;  // the latest last

    static void Describe(auto& type) {
        type.Json("CurrentActivePurchases", &CurrentActivePurchases::Purchases);
        type.Json("Sessions", &CurrentActivePurchases::Sessions);
    }
};

// What the store was asked to sell, and hasn't settled. The list survives a restart. Several players may wait for the
// same product: one has left the store without paying yet, and another one plays now.
class ActivePurchases {
public:
    bool HasActivePurchase(const std::string& product) const {
        return std::ranges::count(current.Purchases, product) > 0;
    }
    // What a payment is for, and whose. If the store doesn't tell its session, it belongs to who asked for the product
    // last. Empty when this game hasn't asked for it.
    ActivePurchase Find(const std::string& product, const std::string& sessionId) const {
        for (const ActivePurchase& asked : current.Sessions | std::views::reverse) {
            if (asked.Product == product && (sessionId.empty() || asked.SessionId == sessionId)) return asked;
        }
        return {};
    }
    void Add(ActivePurchase purchase) {
        constexpr std::size_t mostRemembered = 50;  // most of those that aren't settled soon are never paid
        current.Sessions.push_back(std::move(purchase));
        if (current.Sessions.size() > mostRemembered) current.Sessions.erase(current.Sessions.begin());
        Save();
    }
    // Forgets all sessions for a product that was paid. The store has sold it to nobody else meanwhile.
    void Remove(const std::string& product) {
        if (std::erase_if(current.Sessions, [&](const auto& asked) { return asked.Product == product; }) > 0) Save();
    }
    void GiveUp(const std::string& sessionId) {
        if (std::erase_if(current.Sessions, [&](const auto& asked) { return asked.SessionId == sessionId; }) > 0)
            Save();
    }

private:
    void Save() {
        current.Purchases.clear();
        for (const ActivePurchase& asked : current.Sessions) {
            if (!HasActivePurchase(asked.Product)) current.Purchases.push_back(asked.Product);
        }
        storage.Save(current);
    }

    LocalStorageJSONObject<CurrentActivePurchases> storage{"VantrelModules.InAppPurchase.Data",
                                                           "CurrentActivePurchases"};
    CurrentActivePurchases current = storage.Load();
};

}  // namespace InAppPurchase
