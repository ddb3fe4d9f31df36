#include "support/core/SupportUser.h"

#include <algorithm>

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

void User::SetStoredMessage(std::string message) {
    if (Details().StoredMessage == message) return;
    details.StoredMessage = std::move(message);
    Save();
}

void User::BeginSending(const std::string& letter) {
    ++sending;
    Details().OnTheirWay.push_back(letter);
    Save();
}

void User::EndSending(const std::string& letter, bool hasArrived) {
    --sending;
    auto& letters = Details().OnTheirWay;
    if (const auto found = std::ranges::find(letters, letter); hasArrived && found != letters.end()) {
        letters.erase(found);
        Save();
    }
    if (sending == 0 && !letters.empty()) lettersReturned.Raise();
}

std::string User::TakeBackLetters() {
    if (sending > 0 || Details().OnTheirWay.empty()) return {};
    std::string text;
    for (const std::string& letter : std::exchange(details.OnTheirWay, {})) text += (text.empty() ? "" : " ") + letter;
    Save();
    return text;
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
