#include "support/core/SupportUser.h"

#include <algorithm>
#include <ranges>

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
        for (const std::string& letter : std::exchange(details.OnTheirWay, {}) | std::views::reverse)
            details.PutBack(letter);
        owner = std::move(present);
    }
    return details;
}

void User::Save() { LocalStorageJSONObject<UserDetails>("UserSupport", KeyOf(*owner)).Save(details); }

void User::SetStoredMessage(std::string message) {
    if (Details().StoredMessage == message) return;
    details.StoredMessage = std::move(message);
    Save();
}

void User::BeginSending(const std::string& letter) {
    Details().OnTheirWay.push_back(letter);
    Save();
}

void User::EndSending(const std::string& letter, bool hasArrived) {
    auto& letters = Details().OnTheirWay;
    const auto found = std::ranges::find(letters, letter);
    if (found == letters.end()) return;  // it is another player's
    letters.erase(found);
    if (!hasArrived) details.PutBack(letter);
    Save();
}

void User::Forget(const CloudUser& user) {
    LocalStorageJSONObject<UserDetails>("UserSupport", KeyOf(user.externalId)).Delete();
    if (owner == user.externalId) owner.reset();
}

std::string User::Name() const {
    if (std::string name = account->GetDisplayName(); !name.empty()) return name;
    return Text::ToUtf8(Text::ToCodePoints(Details().Name).substr(0, maxNameLength));
}

}  // namespace UserSupport
