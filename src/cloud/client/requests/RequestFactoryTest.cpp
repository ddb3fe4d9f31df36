#include "cloud/client/RequestFactory.h"

#include <gtest/gtest.h>

#include <set>

#include "cloud/client/ContentRecords.h"
#include "cloud/client/DeviceRecords.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/client/LevelDashRecords.h"
#include "cloud/client/TournamentRecords.h"
#include "cloud/client/UserRecords.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/client/UserSupportRecords.h"
#include "cloud/client/unused/OtherEndpoints.h"
#include "cloud/client/unused/SocialChallengeRecords.h"
#include "cloud/client/unused/TeamHelpRecords.h"
#include "cloud/client/unused/TeamRecords.h"
#include "cloud/client/unused/TournamentVariants.h"

namespace {

struct Nobody final : ICloudRequestRunner {
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest>) override { return {}; }
};

}  // namespace

// Each endpoint with its path, who signs it, and what is sent. Texts, tables and records that nobody has set are left
// out; numbers, flags and lists always go along.
TEST(RequestFactory, SpeaksAsTheBackendUnderstands) {
    using enum AuthenticationMode;
    using enum RequestPriority;
    const RequestFactory factory(std::make_shared<Nobody>());
    const Json table = JsonTable{{"x", 1}};
    struct Endpoint {
        std::string path;
        AuthenticationMode mode;
        std::shared_ptr<ICloudRequest> request;
        std::string body;
    };
    // clang-format off
    const Endpoint endpoints[] = {
        {"/devices/v1/backup/save", Device, factory.Make(CreateBackupSaveRequest, {}, Default), R"({"userSettings":""})"},
        {"/devices/v1/create-or-update", DeviceRegistration, factory.Make(CreateCreateOrUpdateDeviceRequest, {}, Default), R"({"device":{"gameThriveId":"","pushEnabled":false,"store":"","systemLanguage":"","type":"","uid":""}})"},
        {"/game/v1/ab-tests/get", Device, factory.Make(CreateAbTestsGetRequest, {.targetingParameters = table}, Default), R"({"running":[],"supportedHashes":[],"targetingParameters":{"x":1}})"},
        {"/game/v1/ab-tests/info", Device, factory.Make(CreateAbTestsInfoRequest, {}, Default), R"({"fields":[],"ids":[]})"},
        {"/game/v1/asset-bundles/get", Device, factory.Make(CreateAssetBundlesGetRequest, {.targetingParameters = table}, Default), R"({"targetingParameters":{"x":1},"version":0})"},
        {"/game/v1/engagement-reward/claim", Device, factory.Make(CreateEngagementRewardClaimRequest, {}, Default), R"({"rewardId":""})"},
        {"/game/v1/engagement-reward/get", Device, factory.Make(CreateEngagementRewardGetRequest, {}, Default), R"({"rewardId":""})"},
        {"/game/v1/features/get", Device, factory.Make(CreateFeaturesGetRequest, {.acceptedVersions = {{"a", 2}}, .targetingParameters = table}, Default), R"({"acceptedVersions":{"a":2},"running":[],"targetingParameters":{"x":1}})"},
        {"/game/v1/generic-tournament/get-past-unclaimed", Device, factory.Make(CreateGenericTournamentGetPastUnclaimedRequest, {}, Default), R"({"kind":""})"},
        {"/game/v1/generic-tournament/join", Device, factory.Make(CreateGenericTournamentJoinRequest, {.joinparams = table}, Default), R"({"featureId":"","joinparams":{"x":1}})"},
        {"/game/v1/generic-tournament/present", Device, factory.Make(CreateGenericTournamentPresentRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/generic-tournament/status", Device, factory.Make(CreateGenericTournamentStatusRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/generic-tournament/submit", Device, factory.Make(CreateGenericTournamentSubmitRequest, {.score = table}, Default), R"({"featureId":"","score":{"x":1}})"},
        {"/game/v1/leaderboards/get", User, factory.Make(CreateLeaderboardsGetRequest, {}, Default), R"({"leaderboard":0})"},
        {"/game/v1/leaderboards/submit", User, factory.Make(CreateLeaderboardsSubmitRequest, {}, Default), R"({"score":{"leaderboard":0,"score":0}})"},
        {"/game/v1/level-dash/join", Device, factory.Make(CreateLevelDashJoinRequest, {}, Default), R"({"featureId":"","level":0})"},
        {"/game/v1/level-dash/reward-status", Device, factory.Make(CreateLevelDashRewardStatusRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/level-dash/status", Device, factory.Make(CreateLevelDashStatusRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/level-dash/submit-score", Device, factory.Make(CreateLevelDashSubmitScoreRequest, {}, Default), R"({"featureId":"","levelId":0})"},
        {"/game/v1/level-rating/get", Device, factory.Make(CreateLevelRatingGetRequest, {}, Default), R"({"levels":[]})"},
        {"/game/v1/social-challenge/get", User, factory.Make(CreateSocialChallengeGetRequest, {}, Default), R"({"challengeVersion":0})"},
        {"/game/v1/social-challenge/reseat", User, factory.Make(CreateSocialChallengeReseatRequest, {}, Default), R"({"challengeVersion":0})"},
        {"/game/v1/social-challenge/status", User, factory.Make(CreateSocialChallengeStatusRequest, {.expirationDate = "d"}, Default), R"({"challengeVersion":0,"expirationDate":"d","isPlaying":false})"},
        {"/game/v1/social-challenge/submitChest", User, factory.Make(CreateSocialChallengeSubmitChestRequest, {}, Default), R"({"challengeVersion":0,"chestRank":0})"},
        {"/game/v1/social-challenge/submitLevel", User, factory.Make(CreateSocialChallengeSubmitLevelRequest, {}, Default), R"({"challengeVersion":0,"levelId":0})"},
        {"/game/v1/star-tournament/present", Device, factory.Make(CreateStarTournamentPresentRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/star-tournament/status", Device, factory.Make(CreateStarTournamentStatusRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v1/tournament/get", Device, factory.Make(CreateTournamentGetRequest, {}, Default), R"({"periodId":0,"tournamentId":0})"},
        {"/game/v1/tournament/join", Device, factory.Make(CreateTournamentJoinRequest, {}, Default), R"({"tournamentType":0})"},
        {"/game/v1/tournament/present", Device, factory.Make(CreateTournamentPresentRequest, {}, Default), R"({"periodId":0,"tournamentId":0})"},
        {"/game/v1/tournament/status", Device, factory.Make(CreateTournamentStatusRequest, {}, Default), R"({})"},
        {"/game/v1/tournament/submit", Device, factory.Make(CreateTournamentSubmitRequest, {}, Default), R"({"periodId":0,"score":{"leaderboard":0,"score":0},"tournamentId":0})"},
        {"/game/v1/user-settings/create", User, factory.Make(CreateUserSettingsCreateRequest, {{.privateSettings = table, .publicSettings = table}}, Default), R"({"userSettings":{"privateSettings":{"x":1},"publicSettings":{"x":1},"version":0}})"},
        {"/game/v1/user-settings/delete", User, factory.Make(CreateUserSettingsDeleteRequest, {}, Default), R"({})"},
        {"/game/v1/user-settings/get", User, factory.Make(CreateUserSettingsGetRequest, {}, Default), R"({})"},
        {"/game/v1/user-settings/get-friends", User, factory.Make(CreateGetFriendsDataRequest, {}, Default), R"({})"},
        {"/game/v1/user-settings/get-other", Device, factory.Make(CreateUserSettingsGetOtherRequest, {}, Default), R"({"userId":""})"},
        {"/game/v1/user-settings/update", User, factory.Make(CreateUserSettingsUpdateRequest, {{.id = "i", .userId = "u"}}, Default), R"({"userSettings":{"_id":"i","userId":"u","version":0}})"},
        {"/game/v1/user-support-conversations/apply-backup", Device, factory.Make(CreateUserSupportConversationsApplyBackupRequest, {}, Default), R"({"messageId":""})"},
        {"/game/v1/user-support-conversations/check-unread", Device, factory.Make(CreateUserSupportConversationCheckUnreadRequest, {}, Default), R"({})"},
        {"/game/v1/user-support-conversations/claim-all-attachments", Device, factory.Make(CreateUserSupportConversationsClaimAllAttachmentsRequest, {}, Default), R"({})"},
        {"/game/v1/user-support-conversations/claim-attachments", Device, factory.Make(CreateUserSupportConversationsClaimAttachmentsRequest, {}, Default), R"({"attachmentNames":[],"messageId":""})"},
        {"/game/v1/user-support-conversations/dismiss-backup", Device, factory.Make(CreateUserSupportConversationsDismissBackupRequest, {}, Default), R"({"messageId":""})"},
        {"/game/v1/user-support-conversations/generate-partial-upload-request", Device, factory.Make(CreateUserSupportConversationsGeneratePartialUploadRequestRequest, {}, Default), R"({})"},
        {"/game/v1/user-support-conversations/get-all", Device, factory.Make(CreateUserSupportConversationsGetAllRequest, {}, Default), R"({})"},
        {"/game/v1/user-support-conversations/set-conversation-read", Device, factory.Make(CreateUserSupportConversationsSetConversationsReadRequest, {}, Default), R"({"read":false})"},
        {"/game/v1/user-support-conversations/submit", Device, factory.Make(CreateUserSupportConversationsSubmitRequest, {{.senderEmail = "e", .senderName = "n", .context = "c", .fileAttachments = {{}}, .meta = table}}, Default), R"({"message":{"body":"","context":"c","fileAttachments":[{"fileName":"","fileType":"","url":""}],"meta":{"x":1},"senderEmail":"e","senderName":"n"}})"},
        {"/game/v2/generic-tournament/present", Device, factory.Make(CreateGenericTournamentPresentV2Request, {}, Default), R"({"featureId":""})"},
        {"/game/v2/star-tournament/join", Device, factory.Make(CreateStarTournamentJoinRequest, {}, Default), R"({"featureId":"","level":0})"},
        {"/game/v2/star-tournament/submit-score", Device, factory.Make(CreateStarTournamentSubmitScoreRequest, {}, Default), R"({"featureId":"","levelId":0,"stars":0})"},
        {"/game/v2/user-settings/patch", User, factory.Make(CreateUserSettingsPathRequest, {.set = table, .unset = table}, Default), R"({"set":{"x":1},"unset":{"x":1},"version":0})"},
        {"/game/v3/configuration/get", Device, factory.Make(CreateConfigurationGetRequest, {.targetingParameters = table}, Default), R"({"targetingParameters":{"x":1},"version":0})"},
        {"/game/v3/generic-tournament/get-past-unclaimed", Device, factory.Make(CreateGenericTournamentProfileGetPastUnclaimedRequest, {}, Default), R"({"kind":""})"},
        {"/game/v3/generic-tournament/join", Device, factory.Make(CreateGenericTournamentProfileJoinRequest, {.joinparams = table, .score = table}, Default), R"({"featureId":"","joinparams":{"x":1},"score":{"x":1}})"},
        {"/game/v3/generic-tournament/present", Device, factory.Make(CreateGenericTournamentProfilePresentRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v3/generic-tournament/status", Device, factory.Make(CreateGenericTournamentProfileStatusRequest, {}, Default), R"({"featureId":""})"},
        {"/game/v3/generic-tournament/submit", Device, factory.Make(CreateGenericTournamentProfileSubmitRequest, {.score = table}, Default), R"({"featureId":"","score":{"x":1}})"},
        {"/game/v3/scheduled-features/get", Device, factory.Make(CreateScheduledFeaturesGetRequest, {{.targetingParameters = table}}, Default), R"({"acceptedVersions":{},"running":[],"targetingParameters":{"x":1}})"},
        {"/profile/v1/create", Device, factory.Make(CreateCreateProfileRequest, {.avatar = AvatarDTO{.features = table}, .publicData = table}, Default), R"({"avatar":{"features":{"x":1},"type":"","value":""},"publicData":{"x":1}})"},
        {"/profile/v1/get", Device, factory.Make(CreateGetProfileRequest, {}, Default), R"({})"},
        {"/profile/v1/inbox/get", Device, factory.Make(CreateGetProfileInboxRequest, {}, Default), R"({})"},
        {"/profile/v1/inbox/useItem", Device, factory.Make(CreateUseProfileInboxItemRequest, {}, Default), R"({"inboxItemId":""})"},
        {"/profile/v1/update", Device, factory.Make(CreateUpdateProfileRequest, {}, Default), R"({})"},
        {"/team/v1/change-owner", Device, factory.Make(CreateChangeTeamOwnerRequest, {}, Default), R"({"newOwnerId":""})"},
        {"/team/v1/chat/get", Device, factory.Make(CreateGetTeamChatRequest, {.lastReceivedMessageId = "i", .lastReceivedMessageTimestamp = "t", .limit = 0}, Default), R"({"lastReceivedMessageId":"i","lastReceivedMessageTimestamp":"t","limit":0})"},
        {"/team/v1/chat/send", Device, factory.Make(CreateSendTeamChatMessageRequest, {}, Default), R"({"text":""})"},
        {"/team/v1/create", Device, factory.Make(CreateCreateTeamRequest, {{.name = "n", .description = "", .type = "open", .banner = "b", .requiredLevel = 0}}, Default), R"({"team":{"banner":"b","description":"","name":"n","requiredLevel":0,"type":"open"}})"},
        {"/team/v1/get", Device, factory.Make(CreateGetTeamRequest, {}, Default), R"({"fields":null,"teamId":""})"},
        {"/team/v1/get-friends", Device, factory.Make(CreateGetFriendsInTeamsRequest, {}, Default), R"({})"},
        {"/team/v1/helps/claim", Device, factory.Make(CreateClaimBoostersInTeamRequest, {}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v1/helps/request", Device, factory.Make(CreateRequestBoostersInTeamRequest, {}, Default), R"({"amount":0})"},
        {"/team/v1/helps/send", Device, factory.Make(CreateSendBoosterInTeamRequest, {}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v1/inbox/get-new-count", Device, factory.Make(CreateGetInboxNewItemsCountRequest, {}, Default), R"({"lastReceivedInboxTimestamp":""})"},
        {"/team/v1/invite/accept", Device, factory.Make(CreateAcceptInviteToTeamRequest, {}, Default), R"({"inviteId":""})"},
        {"/team/v1/invite/create", Device, factory.Make(CreateCreateInviteToTeamRequest, {}, Default), R"({"invitedProfileId":""})"},
        {"/team/v1/invite/get", Device, factory.Make(CreateGetInvitesToTeamRequest, {}, Default), R"({})"},
        {"/team/v1/invite/reject", Device, factory.Make(CreateRejectInviteToTeamRequest, {}, Default), R"({"inviteId":""})"},
        {"/team/v1/join", Device, factory.Make(CreateJoinTeamRequest, {}, Default), R"({"teamId":""})"},
        {"/team/v1/join/accept", Device, factory.Make(CreateAcceptTeamJoinRequestRequest, {}, Default), R"({"requestId":""})"},
        {"/team/v1/join/get", Device, factory.Make(CreateGetJoinTeamRequestsRequest, {}, Default), R"({})"},
        {"/team/v1/join/reject", Device, factory.Make(CreateRejectTeamJoinRequestRequest, {}, Default), R"({"requestId":""})"},
        {"/team/v1/join/request", Device, factory.Make(CreateJoinTeamRequestRequest, {}, Default), R"({"teamId":""})"},
        {"/team/v1/leaderboard/get", Device, factory.Make(CreateGetTeamLeaderboardRequest, {.country = "DK", .maxResults = 5}, Default), R"({"country":"DK","maxResults":5})"},
        {"/team/v1/leave", Device, factory.Make(CreateLeaveTeamRequest, {}, Default), R"({})"},
        {"/team/v1/level-help/attempt-update", Device, factory.Make(CreateUpdateLevelHelpRequestAttemptRequest, {}, Default), R"({"levelHelpRequestId":"","passedLevel":false})"},
        {"/team/v1/level-help/claim", Device, factory.Make(CreateClaimLevelHelpRewardRequest, {}, Default), R"({"levelHelpRequestId":""})"},
        {"/team/v1/level-help/get-by-profile", Device, factory.Make(CreateGetLevelHelpRequestByProfileRequest, {}, Default), R"({})"},
        {"/team/v1/level-help/request", Device, factory.Make(CreateCreateLevelHelpRequestRequest, {}, Default), R"({"attempts":0,"levelDatabaseId":"","levelId":0})"},
        {"/team/v1/lives/request", Device, factory.Make(CreateRequestLivesInTeamRequest, {}, Default), R"({"amount":0})"},
        {"/team/v1/lives/send", Device, factory.Make(CreateSendLifeInTeamRequest, {}, Default), R"({"lifeRequestId":""})"},
        {"/team/v1/profile-leaderboard/get", Device, factory.Make(CreateGetTeamUserLeaderboardRequest, {}, Default), R"({})"},
        {"/team/v1/remove-member", Device, factory.Make(CreateRemoveTeamMemberRequest, {}, Default), R"({"profileId":""})"},
        {"/team/v1/search", Device, factory.Make(CreateSearchTeamRequest, {.filters = TeamSearchFilterDTO{.country = "DK", .name = "n", .maxRequiredLevel = 0, .full = false, .type = "open"}, .sortField = "score", .descending = false, .maxResults = 5}, Default), R"({"descending":false,"filters":{"country":"DK","full":false,"maxRequiredLevel":0,"name":"n","type":"open"},"maxResults":5,"sortField":"score"})"},
        {"/team/v1/update", Device, factory.Make(CreateUpdateTeamRequest, {}, Default), R"({"team":{}})"},
        {"/team/v2/helps/claim", Device, factory.Make(CreateClaimTierBoostersInTeamRequest, {}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v2/helps/request", Device, factory.Make(CreateRequestTierBoostersInTeamRequest, {}, Default), R"({"tiers":[],"type":""})"},
        {"/team/v2/helps/send", Device, factory.Make(CreateSendTierBoosterInTeamRequest, {}, Default), R"({"inventoryItemRequestId":"","type":""})"},
        {"/users/v1/delete", User, factory.Make(CreateUserDeleteRequest, {}, Default), R"({})"},
        {"/users/v1/logout-from-current-device", User, factory.Make(CreateLogoutFromCurrentDeviceRequest, {}, Default), R"({})"},
        {"/users/v1/logout-from-device", User, factory.Make(CreateLogoutFromDeviceUserRequest, {}, Default), R"({})"},
        {"/users/v2/delete", Device, factory.Make(CreateUserDelete2Request, {}, Default), R"({"userId":""})"},
        {"/users/v4/create-or-update", Device, factory.Make(CreateCreateOrUpdateUserRequest, {}, Default), R"({"user":{"accessToken":"","accountType":"","displayName":"","externalId":"","friendIds":[]}})"}
    };
    // clang-format on
    std::set<std::string> paths;
    for (const auto& [path, mode, request, body] : endpoints) {
        EXPECT_EQ(request->endpoint, path);
        EXPECT_EQ(request->authenticationMode, mode) << path;
        EXPECT_EQ(request->parameters.Write(), body) << path;
        paths.insert(path);
    }
    EXPECT_EQ(paths.size(), 102u);
}

// Answers whose records build on others, or hold maps and numbers with names.
TEST(RequestFactory, UnderstandsTheBackend) {
    const RequestFactory factory(std::make_shared<Nobody>());
    const auto present = factory.Make(CreateTournamentPresentRequest, {}, RequestPriority::Default);
    present->Answer(
        R"({"returnCode":0,"presentResult":-2,"tournamentId":30000000001,"entries":[{"scores":{"3":700}}]})");
    EXPECT_EQ(present->GetResponse().GetResult().presentResult, PresentResultEnum::Unknown);
    EXPECT_EQ(present->GetResponse().GetResult().tournamentId, 30000000001);
    EXPECT_EQ(present->GetResponse().GetResult().entries.at(0).scores.at("3"), 700);

    const auto dash = factory.Make(CreateLevelDashStatusRequest, {}, RequestPriority::Default);
    dash->Answer(R"({"competitors":{"users":[{"_id":"u","displayName":"Ann","pushEnabled":true}]}})");
    EXPECT_EQ(dash->GetResponse().GetResult().rewardStatus, RewardStatusEnum::TournamentActive);
    const CloudUserDTO& user = dash->GetResponse().GetResult().competitors->users.at(0);
    EXPECT_EQ(user.id + user.displayName, "uAnn");
    EXPECT_TRUE(user.pushEnabled);
    dash->Answer(R"({"rewardStatus":"PreviouslyPresented"})");
    EXPECT_EQ(dash->GetResponse().GetResult().rewardStatus, RewardStatusEnum::PreviouslyPresented);

    const auto status = factory.Make(CreateGenericTournamentStatusRequest, {}, RequestPriority::Default);
    status->Answer(
        R"({"featureId":"f","entry":{"__v":2,"_id":"e","updatedAt":"2024-05-01T12:00:00Z","score":{"stars":4}}})");
    const auto& entry = status->GetResponse().GetResult().entry;
    EXPECT_EQ(entry->id, "e");
    EXPECT_EQ(entry->v, 2);
    EXPECT_EQ(entry->updatedAt, DateTime::Of(2024, 5, 1, 12, 0, 0, DateTime::Kind::Utc));
    EXPECT_EQ(entry->score["stars"].AsInteger(), 4);

    const auto scores = factory.Make(CreateLeaderboardsGetRequest, {}, RequestPriority::Default);
    scores->Answer(R"({"scores":{"7":[{"score":5,"userId":"u","leaderboard":7}]}})");
    EXPECT_EQ(scores->GetResponse().GetResult().scores.at("7").at(0).score, 5);

    const auto team = factory.Make(CreateGetTeamRequest, {}, RequestPriority::Default);
    team->Answer(R"({"team":{"type":"closed","members":[{"userName":"Ann","helps":3}]}})");
    EXPECT_EQ(team->GetResponse().GetResult().team->type, TeamDTO::TypeEnum::closed);
    EXPECT_EQ(team->GetResponse().GetResult().team->members.at(0).userName, "Ann");

    const auto features = factory.Make(CreateScheduledFeaturesGetRequest, {}, RequestPriority::Default);
    features->Answer(R"({"available":[{"id":"f","endAt":4000000000}]})");
    EXPECT_EQ(features->GetResponse().GetResult().available->at(0).endAt, 4000000000);
}
