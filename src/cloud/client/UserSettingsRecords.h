#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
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

inline constexpr Endpoint<UserSettingsParameters, UserSettingsResult> CreateUserSettingsCreateRequest{
    "/game/v1/user-settings/create", AuthenticationMode::User};
inline constexpr Endpoint<NullParameters, UserSettingsResult> CreateUserSettingsGetRequest{
    "/game/v1/user-settings/get", AuthenticationMode::User, RequestSubject::Player};
inline constexpr Endpoint<UserSettingsPatchParameters, UserSettingsResult> CreateUserSettingsPathRequest{
    "/game/v2/user-settings/patch", AuthenticationMode::User};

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

inline constexpr Endpoint<NullParameters, GetFriendsDataResult> CreateGetFriendsDataRequest{
    "/game/v1/user-settings/get-friends", AuthenticationMode::User, RequestSubject::Player};
