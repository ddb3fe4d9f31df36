#include "support/core/SupportUser.h"

#include "base/Text.h"

namespace UserSupport {

namespace {

constexpr std::size_t maxNameLength = 50;

std::string KeyOf(const std::string& owner) { return owner + "_User"; }

}  // namespace

User::UserDetails& User::Details() const {
    const auto external = account->GetExternalUser();
    if (std::string present = external ? external->id : ""; owner != present) {
        details = LocalStorageJSONObject<UserDetails>("UserSupport", KeyOf(present)).Load();
        owner = std::move(present);
    }
    return details;
}

void User::Save() { LocalStorageJSONObject<UserDetails>("UserSupport", KeyOf(*owner)).Save(details); }

void User::Forget(const CloudUser& user) {
    LocalStorageJSONObject<UserDetails>("UserSupport", KeyOf(user.externalId)).Delete();
    if (owner == user.externalId) owner.reset();
}

std::string User::Name() const {
    if (std::string name = account->GetDisplayName(); !name.empty()) return name;
    return Text::ToUtf8(Text::ToCodePoints(Details().Name).substr(0, maxNameLength));
}

}  // namespace UserSupport
