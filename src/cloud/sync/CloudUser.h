#pragma once

#include <string>

// A player who is registered with the backend.
struct CloudUser {
    std::string cloudId;
    std::string externalId;   // in the account that the player signed in with
    std::string accountType;  // "facebook" or "apple"
    std::string displayName;
    std::string authSecret;
    bool pushEnabled = false;

    static void Describe(auto& type) {
        type.Json("_id", &CloudUser::cloudId)
            .Json("externalId", &CloudUser::externalId)
            .Json("accountType", &CloudUser::accountType);
        type.Json("displayName", &CloudUser::displayName)
            .Json("authSecret", &CloudUser::authSecret)
            .Json("pushEnabled", &CloudUser::pushEnabled);
    }
};
