#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "runtime/LocalStorage.h"
#include "shop/IPurchaseFlow.h"

namespace InAppPurchase {

struct PersistableState {
    bool IsPayingUser = false;
    std::vector<std::string> GrantedPurchases;  // digests of the store's tokens, the latest last

    void MergeFromOther(const PersistableState& newest, const PersistableState* last);
    void LeavePaid() { IsPayingUser = false; }
    void KeepPaid(const PersistableState& former) { IsPayingUser |= former.IsPayingUser; }
    static void Describe(auto& type) {
        type.With(PrivateSettings<PersistableState>("iap")).Json("pu", &PersistableState::IsPayingUser);
        type.Json("gp", &PersistableState::GrantedPurchases);
    }
};

struct GrantedHere {
    std::vector<std::string> GrantedPurchases;
    static void Describe(auto& type) { type.Json("GrantedPurchases", &GrantedHere::GrantedPurchases); }
};

// What was paid and given. It follows the player to other devices, since the store's purchases do too; and it stays on
// this one, where the same store may meet another player next.
class User final : public IUser {
public:
    explicit User(std::shared_ptr<IUserSettings> settings) : settings(std::move(settings)) {}

    Event<> purchaseWasGranted;

    bool IsPayingUser() const override { return State().IsPayingUser; }
    void MarkAsPayingUser() override;

    // Whether the goods of a purchase were given. Call RememberGranted in the same step in which they are, so that a
    // file contains both or neither.
    bool HasGranted(const std::string& purchaseToken) const;
    void RememberGranted(const std::string& purchaseToken, bool hasPresentPlayerPaid = true);
    // Keeps a purchase from being forgotten while the store still reports it.
    void KeepRemembering(const std::string& purchaseToken);

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }

    std::shared_ptr<IUserSettings> settings;
    LocalStorageJSONObject<GrantedHere> storage{"VantrelModules.InAppPurchase.Data", "GrantedPurchases"};
    GrantedHere here = storage.Load();
};

}  // namespace InAppPurchase
