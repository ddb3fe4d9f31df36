#include "cloud/client/RequestFactory.h"

#include <gtest/gtest.h>

#include <set>

#include "cloud/client/ContentRecords.h"
#include "cloud/client/DeviceRecords.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/client/LevelDashRecords.h"
#include "cloud/client/SocialChallengeRecords.h"
#include "cloud/client/TeamHelpRecords.h"
#include "cloud/client/TeamRecords.h"
#include "cloud/client/TournamentRecords.h"
#include "cloud/client/UserRecords.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/client/UserSupportRecords.h"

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
        {"/devices/v1/backup/save", Device, factory.CreateBackupSaveRequest({}, Default), R"({"userSettings":""})"},
        {"/devices/v1/create-or-update", DeviceRegistration, factory.CreateCreateOrUpdateDeviceRequest({}, Default), R"({"device":{"gameThriveId":"","pushEnabled":false,"store":"","systemLanguage":"","type":"","uid":""}})"},
        {"/game/v1/ab-tests/get", Device, factory.CreateAbTestsGetRequest({.targetingParameters = table}, Default), R"({"running":[],"supportedHashes":[],"targetingParameters":{"x":1}})"},
        {"/game/v1/ab-tests/info", Device, factory.CreateAbTestsInfoRequest({}, Default), R"({"fields":[],"ids":[]})"},
        {"/game/v1/asset-bundles/get", Device, factory.CreateAssetBundlesGetRequest({.targetingParameters = table}, Default), R"({"targetingParameters":{"x":1},"version":0})"},
        {"/game/v1/engagement-reward/claim", Device, factory.CreateEngagementRewardClaimRequest({}, Default), R"({"rewardId":""})"},
        {"/game/v1/engagement-reward/get", Device, factory.CreateEngagementRewardGetRequest({}, Default), R"({"rewardId":""})"},
        {"/game/v1/features/get", Device, factory.CreateFeaturesGetRequest({.acceptedVersions = {{"a", 2}}, .targetingParameters = table}, Default), R"({"acceptedVersions":{"a":2},"running":[],"targetingParameters":{"x":1}})"},
        {"/game/v1/generic-tournament/get-past-unclaimed", Device, factory.CreateGenericTournamentGetPastUnclaimedRequest({}, Default), R"({"kind":""})"},
        {"/game/v1/generic-tournament/join", Device, factory.CreateGenericTournamentJoinRequest({.joinparams = table}, Default), R"({"featureId":"","joinparams":{"x":1}})"},
        {"/game/v1/generic-tournament/present", Device, factory.CreateGenericTournamentPresentRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/generic-tournament/status", Device, factory.CreateGenericTournamentStatusRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/generic-tournament/submit", Device, factory.CreateGenericTournamentSubmitRequest({.score = table}, Default), R"({"featureId":"","score":{"x":1}})"},
        {"/game/v1/leaderboards/get", User, factory.CreateLeaderboardsGetRequest({}, Default), R"({"leaderboard":0})"},
        {"/game/v1/leaderboards/submit", User, factory.CreateLeaderboardsSubmitRequest({}, Default), R"({"score":{"leaderboard":0,"score":0}})"},
        {"/game/v1/level-dash/join", Device, factory.CreateLevelDashJoinRequest({}, Default), R"({"featureId":"","level":0})"},
        {"/game/v1/level-dash/reward-status", Device, factory.CreateLevelDashRewardStatusRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/level-dash/status", Device, factory.CreateLevelDashStatusRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/level-dash/submit-score", Device, factory.CreateLevelDashSubmitScoreRequest({}, Default), R"({"featureId":"","levelId":0})"},
        {"/game/v1/level-rating/get", Device, factory.CreateLevelRatingGetRequest({}, Default), R"({"levels":[]})"},
        {"/game/v1/social-challenge/get", User, factory.CreateSocialChallengeGetRequest({}, Default), R"({"challengeVersion":0})"},
        {"/game/v1/social-challenge/reseat", User, factory.CreateSocialChallengeReseatRequest({}, Default), R"({"challengeVersion":0})"},
        {"/game/v1/social-challenge/status", User, factory.CreateSocialChallengeStatusRequest({.expirationDate = "d"}, Default), R"({"challengeVersion":0,"expirationDate":"d","isPlaying":false})"},
        {"/game/v1/social-challenge/submitChest", User, factory.CreateSocialChallengeSubmitChestRequest({}, Default), R"({"challengeVersion":0,"chestRank":0})"},
        {"/game/v1/social-challenge/submitLevel", User, factory.CreateSocialChallengeSubmitLevelRequest({}, Default), R"({"challengeVersion":0,"levelId":0})"},
        {"/game/v1/star-tournament/present", Device, factory.CreateStarTournamentPresentRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/star-tournament/status", Device, factory.CreateStarTournamentStatusRequest({}, Default), R"({"featureId":""})"},
        {"/game/v1/tournament/get", Device, factory.CreateTournamentGetRequest({}, Default), R"({"periodId":0,"tournamentId":0})"},
        {"/game/v1/tournament/join", Device, factory.CreateTournamentJoinRequest({}, Default), R"({"tournamentType":0})"},
        {"/game/v1/tournament/present", Device, factory.CreateTournamentPresentRequest({}, Default), R"({"periodId":0,"tournamentId":0})"},
        {"/game/v1/tournament/status", Device, factory.CreateTournamentStatusRequest({}, Default), R"({})"},
        {"/game/v1/tournament/submit", Device, factory.CreateTournamentSubmitRequest({}, Default), R"({"periodId":0,"score":{"leaderboard":0,"score":0},"tournamentId":0})"},
        {"/game/v1/user-settings/create", User, factory.CreateUserSettingsCreateRequest({{.privateSettings = table, .publicSettings = table}}, Default), R"({"userSettings":{"privateSettings":{"x":1},"publicSettings":{"x":1},"version":0}})"},
        {"/game/v1/user-settings/delete", User, factory.CreateUserSettingsDeleteRequest({}, Default), R"({})"},
        {"/game/v1/user-settings/get", User, factory.CreateUserSettingsGetRequest({}, Default), R"({})"},
        {"/game/v1/user-settings/get-friends", User, factory.CreateGetFriendsDataRequest({}, Default), R"({})"},
        {"/game/v1/user-settings/get-other", Device, factory.CreateUserSettingsGetOtherRequest({}, Default), R"({"userId":""})"},
        {"/game/v1/user-settings/update", User, factory.CreateUserSettingsUpdateRequest({{.id = "i", .userId = "u"}}, Default), R"({"userSettings":{"_id":"i","userId":"u","version":0}})"},
        {"/game/v1/user-support-conversations/apply-backup", Device, factory.CreateUserSupportConversationsApplyBackupRequest({}, Default), R"({"messageId":""})"},
        {"/game/v1/user-support-conversations/check-unread", Device, factory.CreateUserSupportConversationCheckUnreadRequest({}, Default), R"({})"},
        {"/game/v1/user-support-conversations/claim-all-attachments", Device, factory.CreateUserSupportConversationsClaimAllAttachmentsRequest({}, Default), R"({})"},
        {"/game/v1/user-support-conversations/claim-attachments", Device, factory.CreateUserSupportConversationsClaimAttachmentsRequest({}, Default), R"({"attachmentNames":[],"messageId":""})"},
        {"/game/v1/user-support-conversations/dismiss-backup", Device, factory.CreateUserSupportConversationsDismissBackupRequest({}, Default), R"({"messageId":""})"},
        {"/game/v1/user-support-conversations/generate-partial-upload-request", Device, factory.CreateUserSupportConversationsGeneratePartialUploadRequestRequest({}, Default), R"({})"},
        {"/game/v1/user-support-conversations/get-all", Device, factory.CreateUserSupportConversationsGetAllRequest({}, Default), R"({})"},
        {"/game/v1/user-support-conversations/set-conversation-read", Device, factory.CreateUserSupportConversationsSetConversationsReadRequest({}, Default), R"({"read":false})"},
        {"/game/v1/user-support-conversations/submit", Device, factory.CreateUserSupportConversationsSubmitRequest({{.senderEmail = "e", .senderName = "n", .context = "c", .fileAttachments = {{}}, .meta = table}}, Default), R"({"message":{"body":"","context":"c","fileAttachments":[{"fileName":"","fileType":"","url":""}],"meta":{"x":1},"senderEmail":"e","senderName":"n"}})"},
        {"/game/v2/generic-tournament/present", Device, factory.CreateGenericTournamentPresentV2Request({}, Default), R"({"featureId":""})"},
        {"/game/v2/star-tournament/join", Device, factory.CreateStarTournamentJoinRequest({}, Default), R"({"featureId":"","level":0})"},
        {"/game/v2/star-tournament/submit-score", Device, factory.CreateStarTournamentSubmitScoreRequest({}, Default), R"({"featureId":"","levelId":0,"stars":0})"},
        {"/game/v2/user-settings/patch", User, factory.CreateUserSettingsPathRequest({.set = table, .unset = table}, Default), R"({"set":{"x":1},"unset":{"x":1},"version":0})"},
        {"/game/v3/configuration/get", Device, factory.CreateConfigurationGetRequest({.targetingParameters = table}, Default), R"({"targetingParameters":{"x":1},"version":0})"},
        {"/game/v3/generic-tournament/get-past-unclaimed", Device, factory.CreateGenericTournamentProfileGetPastUnclaimedRequest({}, Default), R"({"kind":""})"},
        {"/game/v3/generic-tournament/join", Device, factory.CreateGenericTournamentProfileJoinRequest({.joinparams = table, .score = table}, Default), R"({"featureId":"","joinparams":{"x":1},"score":{"x":1}})"},
        {"/game/v3/generic-tournament/present", Device, factory.CreateGenericTournamentProfilePresentRequest({}, Default), R"({"featureId":""})"},
        {"/game/v3/generic-tournament/status", Device, factory.CreateGenericTournamentProfileStatusRequest({}, Default), R"({"featureId":""})"},
        {"/game/v3/generic-tournament/submit", Device, factory.CreateGenericTournamentProfileSubmitRequest({.score = table}, Default), R"({"featureId":"","score":{"x":1}})"},
        {"/game/v3/scheduled-features/get", Device, factory.CreateScheduledFeaturesGetRequest({{.targetingParameters = table}}, Default), R"({"acceptedVersions":{},"running":[],"targetingParameters":{"x":1}})"},
        {"/profile/v1/create", Device, factory.CreateCreateProfileRequest({.avatar = AvatarDTO{.features = table}, .publicData = table}, Default), R"({"avatar":{"features":{"x":1},"type":"","value":""},"publicData":{"x":1}})"},
        {"/profile/v1/get", Device, factory.CreateGetProfileRequest({}, Default), R"({})"},
        {"/profile/v1/inbox/get", Device, factory.CreateGetProfileInboxRequest({}, Default), R"({})"},
        {"/profile/v1/inbox/useItem", Device, factory.CreateUseProfileInboxItemRequest({}, Default), R"({"inboxItemId":""})"},
        {"/profile/v1/update", Device, factory.CreateUpdateProfileRequest({}, Default), R"({})"},
        {"/team/v1/change-owner", Device, factory.CreateChangeTeamOwnerRequest({}, Default), R"({"newOwnerId":""})"},
        {"/team/v1/chat/get", Device, factory.CreateGetTeamChatRequest({.lastReceivedMessageId = "i", .lastReceivedMessageTimestamp = "t", .limit = 0}, Default), R"({"lastReceivedMessageId":"i","lastReceivedMessageTimestamp":"t","limit":0})"},
        {"/team/v1/chat/send", Device, factory.CreateSendTeamChatMessageRequest({}, Default), R"({"text":""})"},
        {"/team/v1/create", Device, factory.CreateCreateTeamRequest({{.name = "n", .description = "", .type = "open", .banner = "b", .requiredLevel = 0}}, Default), R"({"team":{"banner":"b","description":"","name":"n","requiredLevel":0,"type":"open"}})"},
        {"/team/v1/get", Device, factory.CreateGetTeamRequest({}, Default), R"({"fields":null,"teamId":""})"},
        {"/team/v1/get-friends", Device, factory.CreateGetFriendsInTeamsRequest({}, Default), R"({})"},
        {"/team/v1/helps/claim", Device, factory.CreateClaimBoostersInTeamRequest({}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v1/helps/request", Device, factory.CreateRequestBoostersInTeamRequest({}, Default), R"({"amount":0})"},
        {"/team/v1/helps/send", Device, factory.CreateSendBoosterInTeamRequest({}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v1/inbox/get-new-count", Device, factory.CreateGetInboxNewItemsCountRequest({}, Default), R"({"lastReceivedInboxTimestamp":""})"},
        {"/team/v1/invite/accept", Device, factory.CreateAcceptInviteToTeamRequest({}, Default), R"({"inviteId":""})"},
        {"/team/v1/invite/create", Device, factory.CreateCreateInviteToTeamRequest({}, Default), R"({"invitedProfileId":""})"},
        {"/team/v1/invite/get", Device, factory.CreateGetInvitesToTeamRequest({}, Default), R"({})"},
        {"/team/v1/invite/reject", Device, factory.CreateRejectInviteToTeamRequest({}, Default), R"({"inviteId":""})"},
        {"/team/v1/join", Device, factory.CreateJoinTeamRequest({}, Default), R"({"teamId":""})"},
        {"/team/v1/join/accept", Device, factory.CreateAcceptTeamJoinRequestRequest({}, Default), R"({"requestId":""})"},
        {"/team/v1/join/get", Device, factory.CreateGetJoinTeamRequestsRequest({}, Default), R"({})"},
        {"/team/v1/join/reject", Device, factory.CreateRejectTeamJoinRequestRequest({}, Default), R"({"requestId":""})"},
        {"/team/v1/join/request", Device, factory.CreateJoinTeamRequestRequest({}, Default), R"({"teamId":""})"},
        {"/team/v1/leaderboard/get", Device, factory.CreateGetTeamLeaderboardRequest({.country = "DK", .maxResults = 5}, Default), R"({"country":"DK","maxResults":5})"},
        {"/team/v1/leave", Device, factory.CreateLeaveTeamRequest({}, Default), R"({})"},
        {"/team/v1/level-help/attempt-update", Device, factory.CreateUpdateLevelHelpRequestAttemptRequest({}, Default), R"({"levelHelpRequestId":"","passedLevel":false})"},
        {"/team/v1/level-help/claim", Device, factory.CreateClaimLevelHelpRewardRequest({}, Default), R"({"levelHelpRequestId":""})"},
        {"/team/v1/level-help/get-by-profile", Device, factory.CreateGetLevelHelpRequestByProfileRequest({}, Default), R"({})"},
        {"/team/v1/level-help/request", Device, factory.CreateCreateLevelHelpRequestRequest({}, Default), R"({"attempts":0,"levelDatabaseId":"","levelId":0})"},
        {"/team/v1/lives/request", Device, factory.CreateRequestLivesInTeamRequest({}, Default), R"({"amount":0})"},
        {"/team/v1/lives/send", Device, factory.CreateSendLifeInTeamRequest({}, Default), R"({"lifeRequestId":""})"},
        {"/team/v1/profile-leaderboard/get", Device, factory.CreateGetTeamUserLeaderboardRequest({}, Default), R"({})"},
        {"/team/v1/remove-member", Device, factory.CreateRemoveTeamMemberRequest({}, Default), R"({"profileId":""})"},
        {"/team/v1/search", Device, factory.CreateSearchTeamRequest({.filters = TeamSearchFilterDTO{.country = "DK", .name = "n", .maxRequiredLevel = 0, .full = false, .type = "open"}, .sortField = "score", .descending = false, .maxResults = 5}, Default), R"({"descending":false,"filters":{"country":"DK","full":false,"maxRequiredLevel":0,"name":"n","type":"open"},"maxResults":5,"sortField":"score"})"},
        {"/team/v1/update", Device, factory.CreateUpdateTeamRequest({}, Default), R"({"team":{}})"},
        {"/team/v2/helps/claim", Device, factory.CreateClaimTierBoostersInTeamRequest({}, Default), R"({"inventoryItemRequestId":""})"},
        {"/team/v2/helps/request", Device, factory.CreateRequestTierBoostersInTeamRequest({}, Default), R"({"tiers":[],"type":""})"},
        {"/team/v2/helps/send", Device, factory.CreateSendTierBoosterInTeamRequest({}, Default), R"({"inventoryItemRequestId":"","type":""})"},
        {"/users/v1/delete", User, factory.CreateUserDeleteRequest({}, Default), R"({})"},
        {"/users/v1/logout-from-current-device", User, factory.CreateLogoutFromCurrentDeviceRequest({}, Default), R"({})"},
        {"/users/v1/logout-from-device", User, factory.CreateLogoutFromDeviceUserRequest({}, Default), R"({})"},
        {"/users/v2/delete", Device, factory.CreateUserDelete2Request({}, Default), R"({"userId":""})"},
        {"/users/v4/create-or-update", Device, factory.CreateCreateOrUpdateUserRequest({}, Default), R"({"user":{"accessToken":"","accountType":"","displayName":"","externalId":"","friendIds":[]}})"}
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
    const auto present = factory.CreateTournamentPresentRequest({}, RequestPriority::Default);
    present->Answer(
        R"({"returnCode":0,"presentResult":-2,"tournamentId":30000000001,"entries":[{"scores":{"3":700}}]})");
    EXPECT_EQ(present->GetResponse().GetResult().presentResult, PresentResultEnum::Unknown);
    EXPECT_EQ(present->GetResponse().GetResult().tournamentId, 30000000001);
    EXPECT_EQ(present->GetResponse().GetResult().entries.at(0).scores.at("3"), 700);

    const auto dash = factory.CreateLevelDashStatusRequest({}, RequestPriority::Default);
    dash->Answer(R"({"competitors":{"users":[{"_id":"u","displayName":"Ann","pushEnabled":true}]}})");
    EXPECT_EQ(dash->GetResponse().GetResult().rewardStatus, RewardStatusEnum::TournamentActive);
    const CloudUserDTO& user = dash->GetResponse().GetResult().competitors->users.at(0);
    EXPECT_EQ(user.id + user.displayName, "uAnn");
    EXPECT_TRUE(user.pushEnabled);
    dash->Answer(R"({"rewardStatus":"PreviouslyPresented"})");
    EXPECT_EQ(dash->GetResponse().GetResult().rewardStatus, RewardStatusEnum::PreviouslyPresented);

    const auto status = factory.CreateGenericTournamentStatusRequest({}, RequestPriority::Default);
    status->Answer(
        R"({"featureId":"f","entry":{"__v":2,"_id":"e","updatedAt":"2024-05-01T12:00:00Z","score":{"stars":4}}})");
    const auto& entry = status->GetResponse().GetResult().entry;
    EXPECT_EQ(entry->id, "e");
    EXPECT_EQ(entry->v, 2);
    EXPECT_EQ(entry->updatedAt, DateTime::Of(2024, 5, 1, 12, 0, 0, DateTime::Kind::Utc));
    EXPECT_EQ(entry->score["stars"].AsInteger(), 4);

    const auto scores = factory.CreateLeaderboardsGetRequest({}, RequestPriority::Default);
    scores->Answer(R"({"scores":{"7":[{"score":5,"userId":"u","leaderboard":7}]}})");
    EXPECT_EQ(scores->GetResponse().GetResult().scores.at("7").at(0).score, 5);

    const auto team = factory.CreateGetTeamRequest({}, RequestPriority::Default);
    team->Answer(R"({"team":{"type":"closed","members":[{"userName":"Ann","helps":3}]}})");
    EXPECT_EQ(team->GetResponse().GetResult().team->type, TeamDTO::TypeEnum::closed);
    EXPECT_EQ(team->GetResponse().GetResult().team->members.at(0).userName, "Ann");

    const auto features = factory.CreateScheduledFeaturesGetRequest({}, RequestPriority::Default);
    features->Answer(R"({"available":[{"id":"f","endAt":4000000000}]})");
    EXPECT_EQ(features->GetResponse().GetResult().available.at(0).endAt, 4000000000);
}
