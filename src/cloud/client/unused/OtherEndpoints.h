// Not used by the game: single endpoints of families of which it uses others.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/ContentRecords.h"
#include "cloud/client/DeviceRecords.h"
#include "cloud/client/Endpoint.h"
#include "cloud/client/UserRecords.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/client/UserSupportRecords.h"
#include "runtime/JsonSerializer.h"

// The newest version of `features/get`, with the same records.
struct ScheduledFeaturesGetParameters : FeaturesGetParameters {
    static void Describe(auto& type) { type.template Extends<FeaturesGetParameters>(); }
};

struct ScheduledFeaturesGetResult : FeaturesGetResult {
    static void Describe(auto& type) { type.template Extends<FeaturesGetResult>(); }
};

inline constexpr Endpoint<ScheduledFeaturesGetParameters, ScheduledFeaturesGetResult> CreateScheduledFeaturesGetRequest{
    .path = "/game/v3/scheduled-features/get", .subject = RequestSubject::Anybody};

struct AbTestsGetInfoParameters {
    std::vector<std::string> ids, fields;

    static void Describe(auto& type) {
        type.Json("ids", &AbTestsGetInfoParameters::ids).Json("fields", &AbTestsGetInfoParameters::fields);
    }
};

struct AbTestInfoDTO {
    std::string id, publishId;
    std::optional<int> definitionVersion;
    std::string definitionHash, definitionName;
    std::vector<AbTestGroupDTO> groups;

    static void Describe(auto& type) {
        type.Json("_id", &AbTestInfoDTO::id)
            .Json("publishId", &AbTestInfoDTO::publishId)
            .Json("definitionVersion", &AbTestInfoDTO::definitionVersion);
        type.Json("definitionHash", &AbTestInfoDTO::definitionHash)
            .Json("definitionName", &AbTestInfoDTO::definitionName)
            .Json("groups", &AbTestInfoDTO::groups);
    }
};

struct AbTestsInfoResult {
    std::vector<AbTestInfoDTO> tests;

    static void Describe(auto& type) { type.Json("tests", &AbTestsInfoResult::tests); }
};

inline constexpr Endpoint<AbTestsGetInfoParameters, AbTestsInfoResult> CreateAbTestsInfoRequest{
    .path = "/game/v1/ab-tests/info", .subject = RequestSubject::Anybody};

struct LevelRatingGetParameters {
    std::vector<std::string> levels;

    static void Describe(auto& type) { type.Json("levels", &LevelRatingGetParameters::levels); }
};

struct LevelRatingEmotionDTO {
    std::string emotion;
    int count = 0;

    static void Describe(auto& type) {
        type.Json("emotion", &LevelRatingEmotionDTO::emotion).Json("count", &LevelRatingEmotionDTO::count);
    }
};

struct LevelRatingDTO {
    std::string levelHash;
    std::vector<LevelRatingEmotionDTO> emotions;

    static void Describe(auto& type) {
        type.Json("levelHash", &LevelRatingDTO::levelHash).Json("emotions", &LevelRatingDTO::emotions);
    }
};

struct LevelRatingGetResult {
    std::vector<LevelRatingDTO> ratings;

    static void Describe(auto& type) { type.Json("ratings", &LevelRatingGetResult::ratings); }
};

inline constexpr Endpoint<LevelRatingGetParameters, LevelRatingGetResult> CreateLevelRatingGetRequest{
    .path = "/game/v1/level-rating/get", .subject = RequestSubject::Anybody};

struct BackupSaveParameters {
    std::string userSettings;
    static void Describe(auto& type) { type.Json("userSettings", &BackupSaveParameters::userSettings); }
};

inline constexpr Endpoint<BackupSaveParameters, NullResult> CreateBackupSaveRequest{"/devices/v1/backup/save"};

struct InboxGetResultSender {
    std::optional<AvatarDTO> avatar;
    std::string userName;

    static void Describe(auto& type) {
        type.Json("avatar", &InboxGetResultSender::avatar).Json("userName", &InboxGetResultSender::userName);
    }
};

struct InboxGetResultProfileInbox {
    std::string id, type;
    std::optional<InboxGetResultSender> sender;

    static void Describe(auto& type) {
        type.Json("_id", &InboxGetResultProfileInbox::id)
            .Json("type", &InboxGetResultProfileInbox::type)
            .Json("sender", &InboxGetResultProfileInbox::sender);
    }
};

struct InboxGetResult {
    std::vector<InboxGetResultProfileInbox> profileInbox;

    static void Describe(auto& type) { type.Json("profileInbox", &InboxGetResult::profileInbox); }
};

inline constexpr Endpoint<NullParameters, InboxGetResult> CreateGetProfileInboxRequest{"/profile/v1/inbox/get"};

struct InboxUseItemParameters {
    std::string inboxItemId;

    static void Describe(auto& type) { type.Json("inboxItemId", &InboxUseItemParameters::inboxItemId); }
};

inline constexpr Endpoint<NullParameters, NullResult> CreateLogoutFromCurrentDeviceRequest{
    "/users/v1/logout-from-current-device", AuthenticationMode::User};
inline constexpr Endpoint<InboxUseItemParameters, NullResult> CreateUseProfileInboxItemRequest{
    "/profile/v1/inbox/useItem"};

struct UserSettingsGetOtherParameters {
    std::string userId;

    static void Describe(auto& type) { type.Json("userId", &UserSettingsGetOtherParameters::userId); }
};

inline constexpr Endpoint<NullParameters, NullResult> CreateUserSettingsDeleteRequest{"/game/v1/user-settings/delete",
                                                                                      AuthenticationMode::User};
inline constexpr Endpoint<UserSettingsGetOtherParameters, UserSettingsResult> CreateUserSettingsGetOtherRequest{
    "/game/v1/user-settings/get-other"};
inline constexpr Endpoint<UserSettingsParameters, UserSettingsResult> CreateUserSettingsUpdateRequest{
    "/game/v1/user-settings/update", AuthenticationMode::User};

struct UserSupportConversationsClaimAllAttachmentsResult {
    std::vector<UserSupportAttachmentDTO> claimedAttachments;

    static void Describe(auto& type) {
        type.Json("claimedAttachments", &UserSupportConversationsClaimAllAttachmentsResult::claimedAttachments);
    }
};

inline constexpr Endpoint<NullParameters, UserSupportConversationsClaimAllAttachmentsResult>
    CreateUserSupportConversationsClaimAllAttachmentsRequest{
        "/game/v1/user-support-conversations/claim-all-attachments"};
