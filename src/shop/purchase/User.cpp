#include "shop/purchase/User.h"

#include <algorithm>

#include "runtime/Codecs.h"

namespace InAppPurchase {

namespace {

// Most purchases are settled within seconds, so a few are enough. Those that the store keeps reporting are moved to the
// end of the list.
constexpr std::size_t mostRemembered = 50;

// The settings contain only digests, which are of no use in the store.
std::string Digest(const std::string& purchaseToken) {
    return Codecs::ToHex(Codecs::Sha256(purchaseToken)).substr(0, 24);
}

void Remember(std::vector<std::string>& digests, const std::string& digest) {
    std::erase(digests, digest);
    digests.push_back(digest);
    if (digests.size() > mostRemembered) digests.erase(digests.begin());
}

}  // namespace

void PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState* last) {
    IsPayingUser = IsPayingUser || newest.IsPayingUser || (last && last->IsPayingUser);
    std::vector<std::string> all = newest.GrantedPurchases;
    for (const std::string& digest : GrantedPurchases) Remember(all, digest);
    GrantedPurchases = std::move(all);
}

void User::MarkAsPayingUser() {
    State().IsPayingUser = true;
    settings->SaveLocalSettings();
}

bool User::HasGranted(const std::string& purchaseToken) const {
    const std::string digest = Digest(purchaseToken);
    return std::ranges::count(State().GrantedPurchases, digest) + std::ranges::count(here.GrantedPurchases, digest) > 0;
}

void User::RememberGranted(const std::string& purchaseToken, bool hasPresentPlayerPaid) {
    KeepRemembering(purchaseToken);
    if (hasPresentPlayerPaid) MarkAsPayingUser();
    purchaseWasGranted.Raise();
}

void User::KeepRemembering(const std::string& purchaseToken) {
    if (purchaseToken.empty()) return;
    Remember(State().GrantedPurchases, Digest(purchaseToken));
    Remember(here.GrantedPurchases, Digest(purchaseToken));
    storage.Save(here);
}

}  // namespace InAppPurchase
