#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

// The document in which the backend keeps a player's settings, each part by the names of its states.
struct UserSettingsDTO {
    std::optional<std::string> id;
    Json privateSettings, publicSettings;
    std::optional<std::string> userId;
    int version = 0;

    static void Describe(auto& type) {
        type.Json("_id", &UserSettingsDTO::id)
            .Json("userId", &UserSettingsDTO::userId)
            .Json("version", &UserSettingsDTO::version);
        type.Json("privateSettings", &UserSettingsDTO::privateSettings)
            .Json("publicSettings", &UserSettingsDTO::publicSettings);
    }
};

struct UserSettingsParameters {
    UserSettingsDTO userSettings;
    static void Describe(auto& type) { type.Json("userSettings", &UserSettingsParameters::userSettings); }
};

// Values by their paths in the document: "privateSettings.in.coins".
struct UserSettingsPatchParameters {
    int version = 0;  // of the document that is changed
    Json set, unset;
    static void Describe(auto& type) {
        type.Json("version", &UserSettingsPatchParameters::version)
            .Json("set", &UserSettingsPatchParameters::set)
            .Json("unset", &UserSettingsPatchParameters::unset);
    }
};

struct UserSettingsResult {
    std::optional<UserSettingsDTO> userSettings;
    std::optional<std::string> minCompatibleVersion;  // of the game
    static void Describe(auto& type) {
        type.Json("userSettings", &UserSettingsResult::userSettings)
            .Json("minCompatibleVersion", &UserSettingsResult::minCompatibleVersion);
    }
};

struct UserSettingsGetOtherParameters {
    std::string userId;

    static void Describe(auto& type) { type.Json("userId", &UserSettingsGetOtherParameters::userId); }
};

// What everybody may read of a friend's settings.
struct FriendUserSettingsDTO {
    std::string id, userId;
    Json publicSettings;
    int version = 0;

    static void Describe(auto& type) {
        type.Json("_id", &FriendUserSettingsDTO::id)
            .Json("userId", &FriendUserSettingsDTO::userId)
            .Json("publicSettings", &FriendUserSettingsDTO::publicSettings);
        type.Json("version", &FriendUserSettingsDTO::version);
    }
};

struct GetFriendsDataResult {
    std::vector<CloudUserDTO> friends;
    std::vector<FriendUserSettingsDTO> settings;

    static void Describe(auto& type) {
        type.Json("friends", &GetFriendsDataResult::friends).Json("settings", &GetFriendsDataResult::settings);
    }
};
