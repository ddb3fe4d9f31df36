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

    // Whether the goods of this purchase were given. To be remembered in the very step in which they are: so a file
    // holds both or neither.
    bool HasGranted(const std::string& purchaseToken) const;
    void RememberGranted(const std::string& purchaseToken, bool hasPresentPlayerPaid = true);
    void KeepRemembering(const std::string& purchaseToken);  // one that the store still reports

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }

    std::shared_ptr<IUserSettings> settings;
    LocalStorageJSONObject<GrantedHere> storage{"VantrelModules.InAppPurchase.Data", "GrantedPurchases"};
    GrantedHere here = storage.Load();
};

}  // namespace InAppPurchase
