// Not used by the game: the teams of players, with their members, their requests to join, and their ranks.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

struct TeamUserDTO : ProfileDTO {
    int score = 0, helps = 0;

    static void Describe(auto& type) {
        // A Describe in a derived record hides the one of its base, so the fields of the profile
        // come in through Extends. The word `template` is needed because `type` is a deduced
        // parameter: without it the `<` would be read as a comparison.
        type.template Extends<ProfileDTO>().Json("score", &TeamUserDTO::score).Json("helps", &TeamUserDTO::helps);
    }
};

struct TeamDTO {
    enum class TypeEnum : int { open, closed };

    // An enum here, but plain text in CreateTeamParametersTeam and TeamSearchFilterDTO, so the
    // compiler does not catch a misspelt type in what is sent.
    TypeEnum type = TypeEnum::open;
    std::string id, name, description, banner;
    int requiredLevel = 0;
    std::string owner;
    // The list and membersCount are filled from separate keys, and nothing here keeps them equal.
    // A record may hold membersCount 12 beside an empty list, so code that needs the size of the
    // team must choose which of the two it means.
    std::vector<TeamUserDTO> members;
    int membersCount = 0;
    std::string country;
    int score = 0, helps = 0;

    static void Describe(auto& type) {
        type.Json("type", &TeamDTO::type).Json("_id", &TeamDTO::id).Json("name", &TeamDTO::name);
        type.Json("description", &TeamDTO::description)
            .Json("banner", &TeamDTO::banner)
            .Json("requiredLevel", &TeamDTO::requiredLevel);
        type.Json("owner", &TeamDTO::owner)
            .Json("members", &TeamDTO::members)
            .Json("membersCount", &TeamDTO::membersCount);
        type.Json("country", &TeamDTO::country).Json("score", &TeamDTO::score).Json("helps", &TeamDTO::helps);
    }
};

// What creating a team gives back. To have the rest of the team, pass this id as the teamId of
// CreateGetTeamRequest. Note the two keys: a record names its own id "_id", a request names it
// "teamId".
struct TeamIdDTO {
    std::string id;

    static void Describe(auto& type) { type.Json("_id", &TeamIdDTO::id); }
};

// Serves both the friends in teams and the leaderboard of players. Either half may be without a
// value, so test each before reading it.
struct TeamUserWithTeamDTO {
    std::optional<TeamUserDTO> profile;
    std::optional<TeamDTO> team;

    static void Describe(auto& type) {
        type.Json("profile", &TeamUserWithTeamDTO::profile).Json("team", &TeamUserWithTeamDTO::team);
    }
};

// Two ids are within reach here, that of the invite and team->id. Accepting and rejecting take an
// inviteId, so the id of the team is the wrong one to send there.
struct TeamInviteDTO {
    std::string id, createdAt;
    std::optional<ProfileDTO> inviter;
    std::optional<TeamDTO> team;

    static void Describe(auto& type) {
        type.Json("_id", &TeamInviteDTO::id)
            .Json("createdAt", &TeamInviteDTO::createdAt)
            .Json("inviter", &TeamInviteDTO::inviter);
        type.Json("team", &TeamInviteDTO::team);
    }
};

struct JoinRequestDTO {
    // createdAt stays text as it was received. Nothing here parses it, so code that sorts or
    // compares by time has to convert it first.
    std::string id, createdAt;
    std::optional<ProfileDTO> profile;

    static void Describe(auto& type) {
        type.Json("_id", &JoinRequestDTO::id)
            .Json("createdAt", &JoinRequestDTO::createdAt)
            .Json("profile", &JoinRequestDTO::profile);
    }
};

// Shared by creating and updating, so a field added here goes into both requests. The optionals
// keep "not given" apart from a real zero or empty text: requiredLevel set to 0 is a value to
// store, while std::nullopt says nothing about the level. The type does not insist on a name, so a
// caller that creates a team has to see to that.
struct CreateTeamParametersTeam {
    std::optional<std::string> name, description, type, banner;
    std::optional<int> requiredLevel;

    static void Describe(auto& type) {
        type.Json("name", &CreateTeamParametersTeam::name)
            .Json("description", &CreateTeamParametersTeam::description)
            .Json("type", &CreateTeamParametersTeam::type);
        type.Json("banner", &CreateTeamParametersTeam::banner)
            .Json("requiredLevel", &CreateTeamParametersTeam::requiredLevel);
    }
};

struct CreateTeamParameters {
    // Nests the properties one level down, as in {"team": {"name": "Foxes", "requiredLevel": 10}}.
    // Flattening the record would change the body that is sent.
    CreateTeamParametersTeam team;

    static void Describe(auto& type) { type.Json("team", &CreateTeamParameters::team); }
};

struct CreateTeamResult {
    std::optional<TeamIdDTO> team;

    static void Describe(auto& type) { type.Json("team", &CreateTeamResult::team); }
};

// A constant, not a function, despite its name. The first template argument is the record to send
// and the second the one to read the answer into, and both must fit the path, which the compiler
// cannot check. `inline` lets several source files include this header and share one object.
inline constexpr Endpoint<CreateTeamParameters, CreateTeamResult> CreateCreateTeamRequest{"/team/v1/create"};

// Members without a value leave that property of the team as it is.
struct UpdateTeamParameters {
    // The body holds no team id, so a caller cannot choose here which team is changed.
    CreateTeamParametersTeam team;

    static void Describe(auto& type) { type.Json("team", &UpdateTeamParameters::team); }
};

inline constexpr Endpoint<UpdateTeamParameters, NullResult> CreateUpdateTeamRequest{"/team/v1/update"};

// Without `fields` it asks for all of them.
struct GetTeamParameters {
    std::string teamId;
    // An empty list still has a value, so it is not the case of asking for all fields. Use
    // std::nullopt for that.
    std::optional<std::vector<std::string>> fields;

    static void Describe(auto& type) {
        type.Json("teamId", &GetTeamParameters::teamId).Json("fields", &GetTeamParameters::fields);
    }
};

struct GetTeamResult {
    std::optional<TeamDTO> team;

    static void Describe(auto& type) { type.Json("team", &GetTeamResult::team); }
};

inline constexpr Endpoint<GetTeamParameters, GetTeamResult> CreateGetTeamRequest{"/team/v1/get"};

// A criterion without a value differs from one that is false or zero: full = false is a demand,
// std::nullopt is none.
struct TeamSearchFilterDTO {
    std::optional<std::string> country, name;
    std::optional<int> maxRequiredLevel;
    std::optional<bool> full;
    std::optional<std::string> type;

    static void Describe(auto& type) {
        type.Json("country", &TeamSearchFilterDTO::country)
            .Json("name", &TeamSearchFilterDTO::name)
            .Json("maxRequiredLevel", &TeamSearchFilterDTO::maxRequiredLevel);
        type.Json("full", &TeamSearchFilterDTO::full).Json("type", &TeamSearchFilterDTO::type);
    }
};

struct SearchTeamParameters {
    // Filters can be missing on two levels: the whole record, or single criteria within it.
    std::optional<TeamSearchFilterDTO> filters;
    std::optional<std::string> sortField;
    std::optional<bool> descending;
    std::optional<int> maxResults;

    static void Describe(auto& type) {
        type.Json("filters", &SearchTeamParameters::filters)
            .Json("sortField", &SearchTeamParameters::sortField)
            .Json("descending", &SearchTeamParameters::descending);
        type.Json("maxResults", &SearchTeamParameters::maxResults);
    }
};

struct SearchTeamResult {
    // A plain vector, so the caller cannot tell an answer with an empty list from one that found
    // nothing to list.
    std::vector<TeamDTO> teams;

    static void Describe(auto& type) { type.Json("teams", &SearchTeamResult::teams); }
};

inline constexpr Endpoint<SearchTeamParameters, SearchTeamResult> CreateSearchTeamRequest{"/team/v1/search"};

struct JoinTeamParameters {
    std::string teamId;

    static void Describe(auto& type) { type.Json("teamId", &JoinTeamParameters::teamId); }
};

inline constexpr Endpoint<JoinTeamParameters, NullResult> CreateJoinTeamRequest{"/team/v1/join"};

// Has the same shape as JoinTeamParameters but is a type of its own, so the compiler keeps the
// body for joining apart from the body for asking to join.
struct JoinTeamRequestParameters {
    std::string teamId;

    static void Describe(auto& type) { type.Json("teamId", &JoinTeamRequestParameters::teamId); }
};

inline constexpr Endpoint<JoinTeamRequestParameters, NullResult> CreateJoinTeamRequestRequest{"/team/v1/join/request"};

// Names the new owner but not the team, as with removing a member and inviting: those bodies too
// hold just the id of a profile.
struct ChangeTeamOwnerParameters {
    std::string newOwnerId;

    static void Describe(auto& type) { type.Json("newOwnerId", &ChangeTeamOwnerParameters::newOwnerId); }
};

inline constexpr Endpoint<ChangeTeamOwnerParameters, NullResult> CreateChangeTeamOwnerRequest{"/team/v1/change-owner"};

struct RemoveTeamMemberParameters {
    std::string profileId;

    static void Describe(auto& type) { type.Json("profileId", &RemoveTeamMemberParameters::profileId); }
};

inline constexpr Endpoint<RemoveTeamMemberParameters, NullResult> CreateRemoveTeamMemberRequest{
    "/team/v1/remove-member"};

struct CreateTeamInviteParameters {
    std::string invitedProfileId;

    static void Describe(auto& type) { type.Json("invitedProfileId", &CreateTeamInviteParameters::invitedProfileId); }
};

inline constexpr Endpoint<CreateTeamInviteParameters, NullResult> CreateCreateInviteToTeamRequest{
    "/team/v1/invite/create"};

// One body for accepting and rejecting an invite. The answers differ: rejecting gives NullResult,
// accepting gives an outcome, and so its endpoint stands below AcceptTeamInviteResult, which has
// to be declared first.
struct RespondToTeamInviteParameters {
    std::string inviteId;

    static void Describe(auto& type) { type.Json("inviteId", &RespondToTeamInviteParameters::inviteId); }
};

inline constexpr Endpoint<RespondToTeamInviteParameters, NullResult> CreateRejectInviteToTeamRequest{
    "/team/v1/invite/reject"};

struct RespondToTeamJoinRequestParameters {
    std::string requestId;

    static void Describe(auto& type) { type.Json("requestId", &RespondToTeamJoinRequestParameters::requestId); }
};

// This endpoint and the next have the same type, so swapping them compiles. The path alone decides
// whether the request is accepted or rejected.
inline constexpr Endpoint<RespondToTeamJoinRequestParameters, NullResult> CreateAcceptTeamJoinRequestRequest{
    "/team/v1/join/accept"};
inline constexpr Endpoint<RespondToTeamJoinRequestParameters, NullResult> CreateRejectTeamJoinRequestRequest{
    "/team/v1/join/reject"};

struct TeamInboxGetNewCountParameters {
    // Sent as text without any check here, so the caller must keep it in the form the backend
    // expects.
    std::string lastReceivedInboxTimestamp;

    static void Describe(auto& type) {
        type.Json("lastReceivedInboxTimestamp", &TeamInboxGetNewCountParameters::lastReceivedInboxTimestamp);
    }
};

struct GetFriendsInTeamsResult {
    std::vector<TeamUserWithTeamDTO> friends;

    static void Describe(auto& type) { type.Json("friends", &GetFriendsInTeamsResult::friends); }
};

inline constexpr Endpoint<NullParameters, GetFriendsInTeamsResult> CreateGetFriendsInTeamsRequest{
    "/team/v1/get-friends"};

struct GetTeamInvitesResult {
    std::vector<TeamInviteDTO> invites;

    static void Describe(auto& type) { type.Json("invites", &GetTeamInvitesResult::invites); }
};

inline constexpr Endpoint<NullParameters, GetTeamInvitesResult> CreateGetInvitesToTeamRequest{"/team/v1/invite/get"};

struct GetJoinTeamRequestsResult {
    std::vector<JoinRequestDTO> joinRequests;

    static void Describe(auto& type) { type.Json("joinRequests", &GetJoinTeamRequestsResult::joinRequests); }
};

inline constexpr Endpoint<NullParameters, GetJoinTeamRequestsResult> CreateGetJoinTeamRequestsRequest{
    "/team/v1/join/get"};

struct AcceptTeamInviteResult {
    // Free text and not an enum, so a caller that branches on it should also handle a value it
    // does not know.
    std::string outcome;

    static void Describe(auto& type) { type.Json("outcome", &AcceptTeamInviteResult::outcome); }
};

inline constexpr Endpoint<RespondToTeamInviteParameters, AcceptTeamInviteResult> CreateAcceptInviteToTeamRequest{
    "/team/v1/invite/accept"};

struct TeamInboxGetNewCountResult {
    // Counted apart: 2 invites and 3 requests to join make 5 new items, a sum the caller has to
    // form itself.
    int invites = 0, joinRequests = 0;

    static void Describe(auto& type) {
        type.Json("invites", &TeamInboxGetNewCountResult::invites)
            .Json("joinRequests", &TeamInboxGetNewCountResult::joinRequests);
    }
};

inline constexpr Endpoint<TeamInboxGetNewCountParameters, TeamInboxGetNewCountResult>
    CreateGetInboxNewItemsCountRequest{"/team/v1/inbox/get-new-count"};

struct GetTeamLeaderboardParameters {
    std::optional<std::string> country;
    std::optional<int> maxResults;

    static void Describe(auto& type) {
        type.Json("country", &GetTeamLeaderboardParameters::country)
            .Json("maxResults", &GetTeamLeaderboardParameters::maxResults);
    }
};

struct GetTeamLeaderboardResult {
    // TeamDTO has a score but no rank, so a place in the table has to come from the position in
    // this list or from comparing scores.
    std::vector<TeamDTO> teams;

    static void Describe(auto& type) { type.Json("teams", &GetTeamLeaderboardResult::teams); }
};

inline constexpr Endpoint<GetTeamLeaderboardParameters, GetTeamLeaderboardResult> CreateGetTeamLeaderboardRequest{
    "/team/v1/leaderboard/get"};

// The same two fields as GetTeamLeaderboardParameters, yet a separate type, so either leaderboard
// can gain a parameter without touching the other.
struct GetTeamUserLeaderboardParameters {
    std::optional<std::string> country;
    std::optional<int> maxResults;

    static void Describe(auto& type) {
        type.Json("country", &GetTeamUserLeaderboardParameters::country)
            .Json("maxResults", &GetTeamUserLeaderboardParameters::maxResults);
    }
};

struct GetTeamUserLeaderboardResult {
    std::vector<TeamUserWithTeamDTO> profiles;

    static void Describe(auto& type) { type.Json("profiles", &GetTeamUserLeaderboardResult::profiles); }
};

inline constexpr Endpoint<NullParameters, NullResult> CreateLeaveTeamRequest{"/team/v1/leave"};
inline constexpr Endpoint<GetTeamUserLeaderboardParameters, GetTeamUserLeaderboardResult>
    CreateGetTeamUserLeaderboardRequest{"/team/v1/profile-leaderboard/get"};
