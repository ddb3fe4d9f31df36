#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "cloud/sync/PresentPlayer.h"
#include "runtime/LocalStorage.h"
#include "shop/IGoogleIABWrapper.h"
#include "shop/ShopItem.h"

namespace InAppPurchase {

struct ActivePurchase {
    std::string Product, SessionId;
    std::string Buyer;             // the mark of a CloudUser
    std::optional<ShopItem> Item;  // what he was shown, if it is from the catalogue
    std::string Payment;           // the store's token, once it has told of a payment

    static void Describe(auto& type) {
        type.Json("product", &ActivePurchase::Product).Json("sessionId", &ActivePurchase::SessionId);
        type.Json("buyer", &ActivePurchase::Buyer).Json("item", &ActivePurchase::Item);
        type.Json("payment", &ActivePurchase::Payment);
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
    // The session of a payment that wasn't given yet. It stays the same, whatever the store returns later, and whoever
    // asks for the product. If the store returns none, it is the last one without a payment when this one is first
    // reported. For a payment that this game hasn't asked for, it is what the store says.
    std::string SessionOf(const StorePurchase& payment) {
        const std::string &token = payment.PurchaseToken, &returned = payment.DeveloperPayload;
        if (token.empty()) return returned;
        ActivePurchase* last = nullptr;
        for (ActivePurchase& asked : current.Sessions) {
            if (asked.Product != payment.ProductId) continue;
            if (asked.Payment == token) return asked.SessionId;
            if (asked.Payment.empty() && (returned.empty() || asked.SessionId == returned)) last = &asked;
        }
        const bool isOver = payment.State == PurchaseState::Canceled || payment.State == PurchaseState::Refunded;
        if (!last || isOver) return returned;
        last->Payment = token;
        Save();
        return last->SessionId;
    }
    // What a payment is for, and whose. Empty when this game hasn't asked for it.
    ActivePurchase Find(const std::string& product, const std::string& sessionId) const {
        for (const ActivePurchase& asked : current.Sessions) {
            if (asked.Product == product && asked.SessionId == sessionId) return asked;
        }
        return {};
    }
    void Add(ActivePurchase purchase) {
        constexpr std::size_t mostRemembered = 50;  // most of those that aren't settled soon are never paid
        current.Sessions.push_back(std::move(purchase));
        if (current.Sessions.size() > mostRemembered) current.Sessions.erase(current.Sessions.begin());
        Save();
    }
    // Forgets all sessions for a product that was paid, except those with another payment, which may still come.
    void Remove(const std::string& product, const std::string& payment) {
        const auto isOver = [&](const ActivePurchase& asked) {
            return asked.Product == product && (asked.Payment.empty() || asked.Payment == payment);
        };
        if (std::erase_if(current.Sessions, isOver) > 0) Save();
    }
    // What was asked for in this game before the present player signed in with it stays his, whoever plays later.
    void Adopt(const PresentPlayer& player) {
        const std::string mark = player.Mark();
        bool isAnyNew = false;  // saving would forget the products of an older file, which has no sessions
        for (ActivePurchase& asked : current.Sessions) {
            if (asked.Buyer == mark || !player.Owns(asked.Buyer)) continue;
            asked.Buyer = mark;
            isAnyNew = true;
        }
        if (isAnyNew) Save();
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
