#include "cloud/client/RequestFactory.h"
#include "cloud/client/TeamRecords.h"

using enum AuthenticationMode;

RequestFor<NullResult> RequestFactory::CreateChangeTeamOwnerRequest(ChangeTeamOwnerParameters body,
                                                                    RequestPriority priority) const {
    return Make<NullResult>("/team/v1/change-owner", Device, body, priority);
}

RequestFor<CreateTeamResult> RequestFactory::CreateCreateTeamRequest(CreateTeamParameters body,
                                                                     RequestPriority priority) const {
    return Make<CreateTeamResult>("/team/v1/create", Device, body, priority);
}

RequestFor<GetTeamResult> RequestFactory::CreateGetTeamRequest(GetTeamParameters body, RequestPriority priority) const {
    return Make<GetTeamResult>("/team/v1/get", Device, body, priority);
}

RequestFor<GetFriendsInTeamsResult> RequestFactory::CreateGetFriendsInTeamsRequest(NullParameters body,
                                                                                   RequestPriority priority) const {
    return Make<GetFriendsInTeamsResult>("/team/v1/get-friends", Device, body, priority);
}

RequestFor<TeamInboxGetNewCountResult> RequestFactory::CreateGetInboxNewItemsCountRequest(
    TeamInboxGetNewCountParameters body, RequestPriority priority) const {
    return Make<TeamInboxGetNewCountResult>("/team/v1/inbox/get-new-count", Device, body, priority);
}

RequestFor<AcceptTeamInviteResult> RequestFactory::CreateAcceptInviteToTeamRequest(RespondToTeamInviteParameters body,
                                                                                   RequestPriority priority) const {
    return Make<AcceptTeamInviteResult>("/team/v1/invite/accept", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateCreateInviteToTeamRequest(CreateTeamInviteParameters body,
                                                                       RequestPriority priority) const {
    return Make<NullResult>("/team/v1/invite/create", Device, body, priority);
}

RequestFor<GetTeamInvitesResult> RequestFactory::CreateGetInvitesToTeamRequest(NullParameters body,
                                                                               RequestPriority priority) const {
    return Make<GetTeamInvitesResult>("/team/v1/invite/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateRejectInviteToTeamRequest(RespondToTeamInviteParameters body,
                                                                       RequestPriority priority) const {
    return Make<NullResult>("/team/v1/invite/reject", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateJoinTeamRequest(JoinTeamParameters body, RequestPriority priority) const {
    return Make<NullResult>("/team/v1/join", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateAcceptTeamJoinRequestRequest(RespondToTeamJoinRequestParameters body,
                                                                          RequestPriority priority) const {
    return Make<NullResult>("/team/v1/join/accept", Device, body, priority);
}

RequestFor<GetJoinTeamRequestsResult> RequestFactory::CreateGetJoinTeamRequestsRequest(NullParameters body,
                                                                                       RequestPriority priority) const {
    return Make<GetJoinTeamRequestsResult>("/team/v1/join/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateRejectTeamJoinRequestRequest(RespondToTeamJoinRequestParameters body,
                                                                          RequestPriority priority) const {
    return Make<NullResult>("/team/v1/join/reject", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateJoinTeamRequestRequest(JoinTeamRequestParameters body,
                                                                    RequestPriority priority) const {
    return Make<NullResult>("/team/v1/join/request", Device, body, priority);
}

RequestFor<GetTeamLeaderboardResult> RequestFactory::CreateGetTeamLeaderboardRequest(GetTeamLeaderboardParameters body,
                                                                                     RequestPriority priority) const {
    return Make<GetTeamLeaderboardResult>("/team/v1/leaderboard/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateLeaveTeamRequest(NullParameters body, RequestPriority priority) const {
    return Make<NullResult>("/team/v1/leave", Device, body, priority);
}

RequestFor<GetTeamUserLeaderboardResult> RequestFactory::CreateGetTeamUserLeaderboardRequest(
    GetTeamUserLeaderboardParameters body, RequestPriority priority) const {
    return Make<GetTeamUserLeaderboardResult>("/team/v1/profile-leaderboard/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateRemoveTeamMemberRequest(RemoveTeamMemberParameters body,
                                                                     RequestPriority priority) const {
    return Make<NullResult>("/team/v1/remove-member", Device, body, priority);
}

RequestFor<SearchTeamResult> RequestFactory::CreateSearchTeamRequest(SearchTeamParameters body,
                                                                     RequestPriority priority) const {
    return Make<SearchTeamResult>("/team/v1/search", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUpdateTeamRequest(UpdateTeamParameters body,
                                                               RequestPriority priority) const {
    return Make<NullResult>("/team/v1/update", Device, body, priority);
}
