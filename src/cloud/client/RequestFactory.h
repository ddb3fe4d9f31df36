#pragma once

#include <memory>

#include "cloud/client/CloudRequest.h"

// The records are only declared here. Each family has a header: include that of the endpoint you call.
struct AbTestsGetInfoParameters;
struct AbTestsGetParameters;
struct AbTestsGetResult;
struct AbTestsInfoResult;
struct AcceptTeamInviteResult;
struct AssetBundlesGetParameters;
struct AssetBundlesGetResult;
struct BackupSaveParameters;
struct ChangeTeamOwnerParameters;
struct ClaimBoostersInTeamParameters;
struct ClaimBoostersInTeamResult;
struct ClaimLevelHelpParameters;
struct ClaimLevelHelpResult;
struct ClaimTierBoostersInTeamResult;
struct ConfigurationGetParameters;
struct ConfigurationGetResult;
struct CreateLevelHelpRequestParameters;
struct CreateLevelHelpRequestResult;
struct CreateOrUpdateDeviceParameters;
struct CreateOrUpdateDeviceResult;
struct CreateOrUpdateProfileParameters;
struct CreateOrUpdateUserParameters;
struct CreateOrUpdateUserResult;
struct CreateTeamInviteParameters;
struct CreateTeamParameters;
struct CreateTeamResult;
struct EngagementRewardClaimParameters;
struct EngagementRewardClaimResult;
struct EngagementRewardGetParameters;
struct EngagementRewardGetResult;
struct FeaturesGetParameters;
struct FeaturesGetResult;
struct GenericTournamentGetPastUnclaimedParameters;
struct GenericTournamentIdParameters;
struct GenericTournamentJoinParameters;
struct GenericTournamentPresentResult;
struct GenericTournamentProfilePresentResult;
struct GenericTournamentProfileStatusResult;
struct GenericTournamentStatusResult;
struct GenericTournamentSubmitParameters;
struct GetFriendsDataResult;
struct GetFriendsInTeamsResult;
struct GetJoinTeamRequestsResult;
struct GetLevelHelpRequestByProfileResult;
struct GetTeamChatParameters;
struct GetTeamChatResult;
struct GetTeamInvitesResult;
struct GetTeamLeaderboardParameters;
struct GetTeamLeaderboardResult;
struct GetTeamParameters;
struct GetTeamResult;
struct GetTeamUserLeaderboardParameters;
struct GetTeamUserLeaderboardResult;
struct InboxGetResult;
struct InboxUseItemParameters;
struct JoinTeamParameters;
struct JoinTeamRequestParameters;
struct LeaderboardSubmitParameters;
struct LeaderboardSubmitResult;
struct LeaderboardsGetParameters;
struct LeaderboardsGetResult;
struct LevelDashJoinParameters;
struct LevelDashResult;
struct LevelDashStatusParameters;
struct LevelDashSubmitParameters;
struct LevelRatingGetParameters;
struct LevelRatingGetResult;
struct ProfileResult;
struct RemoveTeamMemberParameters;
struct RequestBoostersInTeamParameters;
struct RequestBoostersInTeamResult;
struct RequestLivesInTeamParameters;
struct RequestLivesInTeamResult;
struct RequestTierBoostersInTeamParameters;
struct RespondToTeamInviteParameters;
struct RespondToTeamJoinRequestParameters;
struct ScheduledFeaturesGetParameters;
struct ScheduledFeaturesGetResult;
struct SearchTeamParameters;
struct SearchTeamResult;
struct SendBoosterInTeamParameters;
struct SendLifeInTeamParameters;
struct SendTeamChatMessageParameters;
struct SendTierBoosterInTeamParameters;
struct SocialChallengeGetResult;
struct SocialChallengeReseatResult;
struct SocialChallengeStatusParameters;
struct SocialChallengeStatusResult;
struct SocialChallengeSubmitChestParameters;
struct SocialChallengeSubmitLevelParameters;
struct SocialChallengeSubmitResult;
struct SocialChallengeVersionParameters;
struct StarTournamentJoinParameters;
struct StarTournamentPresentResult;
struct StarTournamentStatusParameters;
struct StarTournamentStatusResult;
struct StarTournamentSubmitParameters;
struct TeamInboxGetNewCountParameters;
struct TeamInboxGetNewCountResult;
struct TournamentJoinParameters;
struct TournamentPresentResult;
struct TournamentReferenceParameters;
struct TournamentResult;
struct TournamentSubmitParameters;
struct UpdateLevelHelpRequestParameters;
struct UpdateLevelHelpRequestResult;
struct UpdateTeamParameters;
struct UserDeleteParameters;
struct UserSettingsGetOtherParameters;
struct UserSettingsParameters;
struct UserSettingsPatchParameters;
struct UserSettingsResult;
struct UserSupportBackupParameters;
struct UserSupportConversationCheckUnreadResult;
struct UserSupportConversationsClaimAllAttachmentsResult;
struct UserSupportConversationsClaimAttachmentsParameters;
struct UserSupportConversationsClaimAttachmentsResult;
struct UserSupportConversationsGeneratePartialUploadRequestResult;
struct UserSupportConversationsSetConversationsReadParameters;
struct UserSupportConversationsSubmitParameters;
struct UserSupportConversationsSubmitResult;
struct UserSupportMessagesResult;

template <class Result>
using RequestFor = std::shared_ptr<CloudRequest<Result>>;

// Makes the requests for all endpoints of the backend. Each endpoint is one line in requests/…Requests.cpp.
class RequestFactory {
public:
    explicit RequestFactory(std::shared_ptr<ICloudRequestRunner> runner) : runner(std::move(runner)) {}

    // DeviceRecords.h
    RequestFor<NullResult> CreateBackupSaveRequest(BackupSaveParameters body, RequestPriority priority) const;
    RequestFor<CreateOrUpdateDeviceResult> CreateCreateOrUpdateDeviceRequest(CreateOrUpdateDeviceParameters body,
                                                                             RequestPriority priority) const;

    // UserRecords.h
    RequestFor<NullResult> CreateUserDeleteRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateLogoutFromCurrentDeviceRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateLogoutFromDeviceUserRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateUserDelete2Request(UserDeleteParameters body, RequestPriority priority) const;
    RequestFor<CreateOrUpdateUserResult> CreateCreateOrUpdateUserRequest(CreateOrUpdateUserParameters body,
                                                                         RequestPriority priority) const;
    RequestFor<ProfileResult> CreateCreateProfileRequest(CreateOrUpdateProfileParameters body,
                                                         RequestPriority priority) const;
    RequestFor<ProfileResult> CreateGetProfileRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<InboxGetResult> CreateGetProfileInboxRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateUseProfileInboxItemRequest(InboxUseItemParameters body,
                                                            RequestPriority priority) const;
    RequestFor<ProfileResult> CreateUpdateProfileRequest(CreateOrUpdateProfileParameters body,
                                                         RequestPriority priority) const;

    // UserSettingsRecords.h
    RequestFor<UserSettingsResult> CreateUserSettingsCreateRequest(UserSettingsParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<NullResult> CreateUserSettingsDeleteRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsGetRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<GetFriendsDataResult> CreateGetFriendsDataRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsGetOtherRequest(UserSettingsGetOtherParameters body,
                                                                     RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsUpdateRequest(UserSettingsParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsPathRequest(UserSettingsPatchParameters body,
                                                                 RequestPriority priority) const;

    // ContentRecords.h
    RequestFor<AbTestsGetResult> CreateAbTestsGetRequest(AbTestsGetParameters body, RequestPriority priority) const;
    RequestFor<AbTestsInfoResult> CreateAbTestsInfoRequest(AbTestsGetInfoParameters body,
                                                           RequestPriority priority) const;
    RequestFor<AssetBundlesGetResult> CreateAssetBundlesGetRequest(AssetBundlesGetParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<EngagementRewardClaimResult> CreateEngagementRewardClaimRequest(EngagementRewardClaimParameters body,
                                                                               RequestPriority priority) const;
    RequestFor<EngagementRewardGetResult> CreateEngagementRewardGetRequest(EngagementRewardGetParameters body,
                                                                           RequestPriority priority) const;
    RequestFor<FeaturesGetResult> CreateFeaturesGetRequest(FeaturesGetParameters body, RequestPriority priority) const;
    RequestFor<LevelRatingGetResult> CreateLevelRatingGetRequest(LevelRatingGetParameters body,
                                                                 RequestPriority priority) const;
    RequestFor<ConfigurationGetResult> CreateConfigurationGetRequest(ConfigurationGetParameters body,
                                                                     RequestPriority priority) const;
    RequestFor<ScheduledFeaturesGetResult> CreateScheduledFeaturesGetRequest(ScheduledFeaturesGetParameters body,
                                                                             RequestPriority priority) const;

    // UserSupportRecords.h
    RequestFor<NullResult> CreateUserSupportConversationsApplyBackupRequest(UserSupportBackupParameters body,
                                                                            RequestPriority priority) const;
    RequestFor<UserSupportConversationCheckUnreadResult> CreateUserSupportConversationCheckUnreadRequest(
        NullParameters body, RequestPriority priority) const;
    RequestFor<UserSupportConversationsClaimAllAttachmentsResult>
    CreateUserSupportConversationsClaimAllAttachmentsRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<UserSupportConversationsClaimAttachmentsResult> CreateUserSupportConversationsClaimAttachmentsRequest(
        UserSupportConversationsClaimAttachmentsParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateUserSupportConversationsDismissBackupRequest(UserSupportBackupParameters body,
                                                                              RequestPriority priority) const;
    RequestFor<UserSupportConversationsGeneratePartialUploadRequestResult>
    CreateUserSupportConversationsGeneratePartialUploadRequestRequest(NullParameters body,
                                                                      RequestPriority priority) const;
    RequestFor<UserSupportMessagesResult> CreateUserSupportConversationsGetAllRequest(NullParameters body,
                                                                                      RequestPriority priority) const;
    RequestFor<NullResult> CreateUserSupportConversationsSetConversationsReadRequest(
        UserSupportConversationsSetConversationsReadParameters body, RequestPriority priority) const;
    RequestFor<UserSupportConversationsSubmitResult> CreateUserSupportConversationsSubmitRequest(
        UserSupportConversationsSubmitParameters body, RequestPriority priority) const;

    // LeaderboardRecords.h
    RequestFor<LeaderboardsGetResult> CreateLeaderboardsGetRequest(LeaderboardsGetParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<LeaderboardSubmitResult> CreateLeaderboardsSubmitRequest(LeaderboardSubmitParameters body,
                                                                        RequestPriority priority) const;

    // TournamentRecords.h
    RequestFor<GenericTournamentStatusResult> CreateGenericTournamentGetPastUnclaimedRequest(
        GenericTournamentGetPastUnclaimedParameters body, RequestPriority priority) const;
    RequestFor<GenericTournamentStatusResult> CreateGenericTournamentJoinRequest(GenericTournamentJoinParameters body,
                                                                                 RequestPriority priority) const;
    RequestFor<GenericTournamentPresentResult> CreateGenericTournamentPresentRequest(GenericTournamentIdParameters body,
                                                                                     RequestPriority priority) const;
    RequestFor<GenericTournamentStatusResult> CreateGenericTournamentStatusRequest(GenericTournamentIdParameters body,
                                                                                   RequestPriority priority) const;
    RequestFor<NullResult> CreateGenericTournamentSubmitRequest(GenericTournamentSubmitParameters body,
                                                                RequestPriority priority) const;
    RequestFor<StarTournamentPresentResult> CreateStarTournamentPresentRequest(StarTournamentStatusParameters body,
                                                                               RequestPriority priority) const;
    RequestFor<StarTournamentStatusResult> CreateStarTournamentStatusRequest(StarTournamentStatusParameters body,
                                                                             RequestPriority priority) const;
    RequestFor<TournamentResult> CreateTournamentGetRequest(TournamentReferenceParameters body,
                                                            RequestPriority priority) const;
    RequestFor<TournamentResult> CreateTournamentJoinRequest(TournamentJoinParameters body,
                                                             RequestPriority priority) const;
    RequestFor<TournamentPresentResult> CreateTournamentPresentRequest(TournamentReferenceParameters body,
                                                                       RequestPriority priority) const;
    RequestFor<TournamentResult> CreateTournamentStatusRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<TournamentResult> CreateTournamentSubmitRequest(TournamentSubmitParameters body,
                                                               RequestPriority priority) const;
    RequestFor<GenericTournamentPresentResult> CreateGenericTournamentPresentV2Request(
        GenericTournamentIdParameters body, RequestPriority priority) const;
    RequestFor<StarTournamentStatusResult> CreateStarTournamentJoinRequest(StarTournamentJoinParameters body,
                                                                           RequestPriority priority) const;
    RequestFor<NullResult> CreateStarTournamentSubmitScoreRequest(StarTournamentSubmitParameters body,
                                                                  RequestPriority priority) const;
    RequestFor<GenericTournamentProfileStatusResult> CreateGenericTournamentProfileGetPastUnclaimedRequest(
        GenericTournamentGetPastUnclaimedParameters body, RequestPriority priority) const;
    RequestFor<GenericTournamentProfileStatusResult> CreateGenericTournamentProfileJoinRequest(
        GenericTournamentJoinParameters body, RequestPriority priority) const;
    RequestFor<GenericTournamentProfilePresentResult> CreateGenericTournamentProfilePresentRequest(
        GenericTournamentIdParameters body, RequestPriority priority) const;
    RequestFor<GenericTournamentProfileStatusResult> CreateGenericTournamentProfileStatusRequest(
        GenericTournamentIdParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateGenericTournamentProfileSubmitRequest(GenericTournamentSubmitParameters body,
                                                                       RequestPriority priority) const;

    // LevelDashRecords.h
    RequestFor<LevelDashResult> CreateLevelDashJoinRequest(LevelDashJoinParameters body,
                                                           RequestPriority priority) const;
    RequestFor<LevelDashResult> CreateLevelDashRewardStatusRequest(LevelDashStatusParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<LevelDashResult> CreateLevelDashStatusRequest(LevelDashStatusParameters body,
                                                             RequestPriority priority) const;
    RequestFor<LevelDashResult> CreateLevelDashSubmitScoreRequest(LevelDashSubmitParameters body,
                                                                  RequestPriority priority) const;

    // SocialChallengeRecords.h
    RequestFor<SocialChallengeGetResult> CreateSocialChallengeGetRequest(SocialChallengeVersionParameters body,
                                                                         RequestPriority priority) const;
    RequestFor<SocialChallengeReseatResult> CreateSocialChallengeReseatRequest(SocialChallengeVersionParameters body,
                                                                               RequestPriority priority) const;
    RequestFor<SocialChallengeStatusResult> CreateSocialChallengeStatusRequest(SocialChallengeStatusParameters body,
                                                                               RequestPriority priority) const;
    RequestFor<SocialChallengeSubmitResult> CreateSocialChallengeSubmitChestRequest(
        SocialChallengeSubmitChestParameters body, RequestPriority priority) const;
    RequestFor<SocialChallengeSubmitResult> CreateSocialChallengeSubmitLevelRequest(
        SocialChallengeSubmitLevelParameters body, RequestPriority priority) const;

    // TeamHelpRecords.h
    RequestFor<GetTeamChatResult> CreateGetTeamChatRequest(GetTeamChatParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateSendTeamChatMessageRequest(SendTeamChatMessageParameters body,
                                                            RequestPriority priority) const;
    RequestFor<ClaimBoostersInTeamResult> CreateClaimBoostersInTeamRequest(ClaimBoostersInTeamParameters body,
                                                                           RequestPriority priority) const;
    RequestFor<RequestBoostersInTeamResult> CreateRequestBoostersInTeamRequest(RequestBoostersInTeamParameters body,
                                                                               RequestPriority priority) const;
    RequestFor<NullResult> CreateSendBoosterInTeamRequest(SendBoosterInTeamParameters body,
                                                          RequestPriority priority) const;
    RequestFor<UpdateLevelHelpRequestResult> CreateUpdateLevelHelpRequestAttemptRequest(
        UpdateLevelHelpRequestParameters body, RequestPriority priority) const;
    RequestFor<ClaimLevelHelpResult> CreateClaimLevelHelpRewardRequest(ClaimLevelHelpParameters body,
                                                                       RequestPriority priority) const;
    RequestFor<GetLevelHelpRequestByProfileResult> CreateGetLevelHelpRequestByProfileRequest(
        NullParameters body, RequestPriority priority) const;
    RequestFor<CreateLevelHelpRequestResult> CreateCreateLevelHelpRequestRequest(CreateLevelHelpRequestParameters body,
                                                                                 RequestPriority priority) const;
    RequestFor<RequestLivesInTeamResult> CreateRequestLivesInTeamRequest(RequestLivesInTeamParameters body,
                                                                         RequestPriority priority) const;
    RequestFor<NullResult> CreateSendLifeInTeamRequest(SendLifeInTeamParameters body, RequestPriority priority) const;
    RequestFor<ClaimTierBoostersInTeamResult> CreateClaimTierBoostersInTeamRequest(ClaimBoostersInTeamParameters body,
                                                                                   RequestPriority priority) const;
    RequestFor<RequestBoostersInTeamResult> CreateRequestTierBoostersInTeamRequest(
        RequestTierBoostersInTeamParameters body, RequestPriority priority) const;
    RequestFor<RequestBoostersInTeamResult> CreateSendTierBoosterInTeamRequest(SendTierBoosterInTeamParameters body,
                                                                               RequestPriority priority) const;

    // TeamRecords.h
    RequestFor<NullResult> CreateChangeTeamOwnerRequest(ChangeTeamOwnerParameters body, RequestPriority priority) const;
    RequestFor<CreateTeamResult> CreateCreateTeamRequest(CreateTeamParameters body, RequestPriority priority) const;
    RequestFor<GetTeamResult> CreateGetTeamRequest(GetTeamParameters body, RequestPriority priority) const;
    RequestFor<GetFriendsInTeamsResult> CreateGetFriendsInTeamsRequest(NullParameters body,
                                                                       RequestPriority priority) const;
    RequestFor<TeamInboxGetNewCountResult> CreateGetInboxNewItemsCountRequest(TeamInboxGetNewCountParameters body,
                                                                              RequestPriority priority) const;
    RequestFor<AcceptTeamInviteResult> CreateAcceptInviteToTeamRequest(RespondToTeamInviteParameters body,
                                                                       RequestPriority priority) const;
    RequestFor<NullResult> CreateCreateInviteToTeamRequest(CreateTeamInviteParameters body,
                                                           RequestPriority priority) const;
    RequestFor<GetTeamInvitesResult> CreateGetInvitesToTeamRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateRejectInviteToTeamRequest(RespondToTeamInviteParameters body,
                                                           RequestPriority priority) const;
    RequestFor<NullResult> CreateJoinTeamRequest(JoinTeamParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateAcceptTeamJoinRequestRequest(RespondToTeamJoinRequestParameters body,
                                                              RequestPriority priority) const;
    RequestFor<GetJoinTeamRequestsResult> CreateGetJoinTeamRequestsRequest(NullParameters body,
                                                                           RequestPriority priority) const;
    RequestFor<NullResult> CreateRejectTeamJoinRequestRequest(RespondToTeamJoinRequestParameters body,
                                                              RequestPriority priority) const;
    RequestFor<NullResult> CreateJoinTeamRequestRequest(JoinTeamRequestParameters body, RequestPriority priority) const;
    RequestFor<GetTeamLeaderboardResult> CreateGetTeamLeaderboardRequest(GetTeamLeaderboardParameters body,
                                                                         RequestPriority priority) const;
    RequestFor<NullResult> CreateLeaveTeamRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<GetTeamUserLeaderboardResult> CreateGetTeamUserLeaderboardRequest(GetTeamUserLeaderboardParameters body,
                                                                                 RequestPriority priority) const;
    RequestFor<NullResult> CreateRemoveTeamMemberRequest(RemoveTeamMemberParameters body,
                                                         RequestPriority priority) const;
    RequestFor<SearchTeamResult> CreateSearchTeamRequest(SearchTeamParameters body, RequestPriority priority) const;
    RequestFor<NullResult> CreateUpdateTeamRequest(UpdateTeamParameters body, RequestPriority priority) const;

private:
    // In the name of the player who is signed in now.
    template <class Result, class Parameters>
    RequestFor<Result> Make(std::string_view endpoint, AuthenticationMode mode, const Parameters& body,
                            RequestPriority priority) const {
        return std::make_shared<CloudRequest<Result>>(runner, endpoint, mode, priority,
                                                      JsonSerializer::ObjectToHashtable(body), runner->CurrentUser());
    }
    // What is as good for whoever signs in meanwhile.
    template <class Result, class Parameters>
    RequestFor<Result> MakeForDevice(std::string_view endpoint, AuthenticationMode mode, const Parameters& body,
                                     RequestPriority priority) const {
        return std::make_shared<CloudRequest<Result>>(runner, endpoint, mode, priority,
                                                      JsonSerializer::ObjectToHashtable(body));
    }

    std::shared_ptr<ICloudRequestRunner> runner;
};
