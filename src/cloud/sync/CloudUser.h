#pragma once

#include <string>

#include "base/Text.h"

// A player who is registered with the backend.
struct CloudUser {
    std::string cloudId;
    std::string externalId;   // in the account that the player signed in with
    std::string accountType;  // "facebook" or "apple"
    std::string displayName;
    std::string authSecret;
    bool pushEnabled = false;
    std::string firstId;  // empty: this device knows no other id of him

    // Who he is on this device: the id under which it knew him first. He gets another one when the backend has
    // forgotten him, or when he comes back after his account was deleted elsewhere. What is kept here stays his.
    const std::string& PlayerId() const { return firstId.empty() ? cloudId : firstId; }
    // Whatever this device keeps for a player bears this mark, such as a payment that waits for him. It tells him from
    // others, but not who he was, so it may outlast his account. Older games have stored the id in its place. Only
    // names of preferences may contain the id, since they are stored hashed.
    static std::string MarkOf(const std::string& playerId);
    std::string Mark() const { return MarkOf(PlayerId()); }

    // Cut to `maxLength` characters.
    std::string GetFirstName(std::size_t maxLength) const {
        const auto characters = Text::ToCodePoints(displayName.substr(0, displayName.find(' ')));
        return Text::ToUtf8(std::u32string_view(characters).substr(0, maxLength));
    }

    static void Describe(auto& type) {
        type.Json("_id", &CloudUser::cloudId)
            .Json("externalId", &CloudUser::externalId)
            .Json("accountType", &CloudUser::accountType);
        type.Json("displayName", &CloudUser::displayName)
            .Json("authSecret", &CloudUser::authSecret)
            .Json("pushEnabled", &CloudUser::pushEnabled)
            .Json("firstId", &CloudUser::firstId);
    }
};
