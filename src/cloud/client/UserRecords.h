// Players who have signed in, and the profiles that they show to others.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"

// A user as others may know him.
struct BasicCloudUserDTO {
    std::string externalId, id, displayName, accountType;

    static void Describe(auto& type) {
        type.Json("externalId", &BasicCloudUserDTO::externalId)
            .Json("_id", &BasicCloudUserDTO::id)
            .Json("displayName", &BasicCloudUserDTO::displayName);
        type.Json("accountType", &BasicCloudUserDTO::accountType);
    }
};

// A user with the secret that signs his requests. The backend sends those of friends, too: never keep them.
struct CloudUserDTO : BasicCloudUserDTO {
    std::string authSecret;
    bool pushEnabled = false;

    static void Describe(auto& type) {
        type.template Extends<BasicCloudUserDTO>()
            .Json("authSecret", &CloudUserDTO::authSecret)
            .Json("pushEnabled", &CloudUserDTO::pushEnabled);
    }
};

// Who the player is in the account that he signs in with.
struct UserInformationDTO {
    std::string accessToken, externalId;
    std::vector<std::string> friendIds;
    std::string displayName;
    std::optional<bool> pushEnabled;
    std::string accountType;

    static void Describe(auto& type) {
        type.Json("accessToken", &UserInformationDTO::accessToken)
            .Json("externalId", &UserInformationDTO::externalId)
            .Json("friendIds", &UserInformationDTO::friendIds);
        type.Json("displayName", &UserInformationDTO::displayName)
            .Json("pushEnabled", &UserInformationDTO::pushEnabled)
            .Json("accountType", &UserInformationDTO::accountType);
    }
};

struct CreateOrUpdateUserParameters {
    UserInformationDTO user;

    static void Describe(auto& type) { type.Json("user", &CreateOrUpdateUserParameters::user); }
};

struct CreateOrUpdateUserResult {
    std::optional<CloudUserDTO> user;

    static void Describe(auto& type) { type.Json("user", &CreateOrUpdateUserResult::user); }
};

inline constexpr Endpoint<CreateOrUpdateUserParameters, CreateOrUpdateUserResult> CreateCreateOrUpdateUserRequest{
    .path = "/users/v4/create-or-update", .subject = RequestSubject::Anybody};

struct UserDeleteParameters {
    std::string userId;

    static void Describe(auto& type) { type.Json("userId", &UserDeleteParameters::userId); }
};

inline constexpr Endpoint<UserDeleteParameters, NullResult> CreateUserDelete2Request{
    .path = "/users/v2/delete", .subject = RequestSubject::Anybody};

struct AvatarDTO {
    std::string type, value;
    Json features;

    static void Describe(auto& type) {
        type.Json("type", &AvatarDTO::type).Json("value", &AvatarDTO::value).Json("features", &AvatarDTO::features);
    }
};

// How a player shows himself to others.
struct ProfileDTO {
    std::string id, userName, country;
    Json publicData;
    std::string userId, deviceId;
    std::optional<AvatarDTO> avatar;

    static void Describe(auto& type) {
        type.Json("_id", &ProfileDTO::id).Json("userName", &ProfileDTO::userName).Json("country", &ProfileDTO::country);
        type.Json("publicData", &ProfileDTO::publicData)
            .Json("userId", &ProfileDTO::userId)
            .Json("deviceId", &ProfileDTO::deviceId);
        type.Json("avatar", &ProfileDTO::avatar);
    }
};

struct CreateOrUpdateProfileParameters {
    std::optional<std::string> userName;
    std::optional<AvatarDTO> avatar;
    Json publicData;

    static void Describe(auto& type) {
        type.Json("userName", &CreateOrUpdateProfileParameters::userName)
            .Json("avatar", &CreateOrUpdateProfileParameters::avatar)
            .Json("publicData", &CreateOrUpdateProfileParameters::publicData);
    }
};

struct ProfileResult {
    std::optional<ProfileDTO> profile;

    static void Describe(auto& type) { type.Json("profile", &ProfileResult::profile); }
};

inline constexpr Endpoint<NullParameters, NullResult> CreateUserDeleteRequest{
    "/users/v1/delete", AuthenticationMode::User, RequestSubject::Player};
inline constexpr Endpoint<NullParameters, NullResult> CreateLogoutFromDeviceUserRequest{
    "/users/v1/logout-from-device", AuthenticationMode::User, RequestSubject::Player};
inline constexpr Endpoint<CreateOrUpdateProfileParameters, ProfileResult> CreateCreateProfileRequest{
    .path = "/profile/v1/create", .subject = RequestSubject::Player};
inline constexpr Endpoint<NullParameters, ProfileResult> CreateGetProfileRequest{.path = "/profile/v1/get",
                                                                                 .subject = RequestSubject::Player};
inline constexpr Endpoint<CreateOrUpdateProfileParameters, ProfileResult> CreateUpdateProfileRequest{
    .path = "/profile/v1/update", .subject = RequestSubject::Player};
