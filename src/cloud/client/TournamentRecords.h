// Tournaments: the one with tickets, the generic one of scheduled features in all its versions, and that for stars.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "cloud/client/Endpoint.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

// Whether the player has seen the result of a tournament.
enum class PresentResultEnum : int {
    Unknown = -2,
    NoValidEntry = -1,
    TournamentActive = 0,
    Presented = 1,
    PreviouslyPresented = 2
};

template <>
inline constexpr auto enumerationMembers<PresentResultEnum> = std::array{
    EnumerationMember{-2, "Unknown"}, EnumerationMember{-1, "NoValidEntry"}, EnumerationMember{0, "TournamentActive"},
    EnumerationMember{1, "Presented"}, EnumerationMember{2, "PreviouslyPresented"}};

enum class TournamentTypeEnum : int { Unknown, Bronze, Silver, Gold };

struct TournamentReferenceParameters {
    int periodId = 0;
    std::int64_t tournamentId = 0;

    static void Describe(auto& type) {
        type.Json("periodId", &TournamentReferenceParameters::periodId)
            .Json("tournamentId", &TournamentReferenceParameters::tournamentId);
    }
};

struct TournamentJoinParameters {
    TournamentTypeEnum tournamentType = TournamentTypeEnum::Unknown;

    static void Describe(auto& type) { type.Json("tournamentType", &TournamentJoinParameters::tournamentType); }
};

struct TournamentSubmitParameters {
    int periodId = 0;
    std::int64_t tournamentId = 0;
    LeaderboardSubmitDTO score;  // its leaderboard is the level's index in the tournament

    static void Describe(auto& type) {
        type.Json("periodId", &TournamentSubmitParameters::periodId)
            .Json("tournamentId", &TournamentSubmitParameters::tournamentId)
            .Json("score", &TournamentSubmitParameters::score);
    }
};

// A participant, with his score in each of the tournament's levels.
struct TournamentEntryDTO {
    std::string userId, deviceId;
    std::map<std::string, int> scores;

    static void Describe(auto& type) {
        type.Json("userId", &TournamentEntryDTO::userId)
            .Json("deviceId", &TournamentEntryDTO::deviceId)
            .Json("scores", &TournamentEntryDTO::scores);
    }
};

// `ends` and `closes` are seconds from the moment of the answer.
struct TournamentResult {
    std::vector<TournamentEntryDTO> entries;
    std::vector<BasicCloudUserDTO> users;
    int periodId = 0;
    std::int64_t tournamentId = 0;
    int ends = 0, closes = 0;

    static void Describe(auto& type) {
        type.Json("entries", &TournamentResult::entries)
            .Json("users", &TournamentResult::users)
            .Json("periodId", &TournamentResult::periodId);
        type.Json("tournamentId", &TournamentResult::tournamentId)
            .Json("ends", &TournamentResult::ends)
            .Json("closes", &TournamentResult::closes);
    }
};

inline constexpr Endpoint<TournamentReferenceParameters, TournamentResult> CreateTournamentGetRequest{
    "/game/v1/tournament/get"};
inline constexpr Endpoint<TournamentJoinParameters, TournamentResult> CreateTournamentJoinRequest{
    "/game/v1/tournament/join"};
inline constexpr Endpoint<NullParameters, TournamentResult> CreateTournamentStatusRequest{"/game/v1/tournament/status"};
inline constexpr Endpoint<TournamentSubmitParameters, TournamentResult> CreateTournamentSubmitRequest{
    "/game/v1/tournament/submit"};

struct TournamentPresentResult : TournamentResult {
    PresentResultEnum presentResult = PresentResultEnum::Unknown;

    static void Describe(auto& type) {
        type.template Extends<TournamentResult>().Json("presentResult", &TournamentPresentResult::presentResult);
    }
};

inline constexpr Endpoint<TournamentReferenceParameters, TournamentPresentResult> CreateTournamentPresentRequest{
    "/game/v1/tournament/present"};

// A tournament belongs to a scheduled feature. Its scores are tables that the players of the feature agree on.
struct GenericTournamentIdParameters {
    std::string featureId;

    static void Describe(auto& type) { type.Json("featureId", &GenericTournamentIdParameters::featureId); }
};

struct GenericTournamentJoinParameters {
    std::string featureId;
    Json joinparams, score;

    static void Describe(auto& type) {
        type.Json("featureId", &GenericTournamentJoinParameters::featureId)
            .Json("joinparams", &GenericTournamentJoinParameters::joinparams)
            .Json("score", &GenericTournamentJoinParameters::score);
    }
};

struct GenericTournamentSubmitParameters {
    std::string featureId;
    Json score;

    static void Describe(auto& type) {
        type.Json("featureId", &GenericTournamentSubmitParameters::featureId)
            .Json("score", &GenericTournamentSubmitParameters::score);
    }
};

inline constexpr Endpoint<GenericTournamentSubmitParameters, NullResult> CreateGenericTournamentSubmitRequest{
    "/game/v1/generic-tournament/submit"};

struct GenericTournamentGetPastUnclaimedParameters {
    std::string kind;

    static void Describe(auto& type) { type.Json("kind", &GenericTournamentGetPastUnclaimedParameters::kind); }
};

struct GenericTournamentBaseEntryDTO {
    int v = 0;
    std::string type;
    DateTime updatedAt;
    int tournamentTier = 0;
    bool presented = false;
    DateTime createdAt;
    std::string featureId;
    std::int64_t tournamentId = 0;

    static void Describe(auto& type) {
        type.Json("__v", &GenericTournamentBaseEntryDTO::v)
            .Json("type", &GenericTournamentBaseEntryDTO::type)
            .Json("updatedAt", &GenericTournamentBaseEntryDTO::updatedAt);
        type.Json("tournamentTier", &GenericTournamentBaseEntryDTO::tournamentTier)
            .Json("presented", &GenericTournamentBaseEntryDTO::presented)
            .Json("createdAt", &GenericTournamentBaseEntryDTO::createdAt);
        type.Json("featureId", &GenericTournamentBaseEntryDTO::featureId)
            .Json("tournamentId", &GenericTournamentBaseEntryDTO::tournamentId);
    }
};

struct GenericTournamentPlayerEntryDTO : GenericTournamentBaseEntryDTO {
    std::string id, user, device;
    Json score;

    static void Describe(auto& type) {
        type.template Extends<GenericTournamentBaseEntryDTO>()
            .Json("_id", &GenericTournamentPlayerEntryDTO::id)
            .Json("user", &GenericTournamentPlayerEntryDTO::user)
            .Json("device", &GenericTournamentPlayerEntryDTO::device);
        type.Json("score", &GenericTournamentPlayerEntryDTO::score);
    }
};

struct GenericTournamentEntryDTO {
    std::string id, user, device;
    Json score;

    static void Describe(auto& type) {
        type.Json("_id", &GenericTournamentEntryDTO::id)
            .Json("user", &GenericTournamentEntryDTO::user)
            .Json("device", &GenericTournamentEntryDTO::device);
        type.Json("score", &GenericTournamentEntryDTO::score);
    }
};

struct GenericTournamentCompetitorsDTO {
    std::vector<GenericTournamentEntryDTO> entries;
    std::vector<BasicCloudUserDTO> users;

    static void Describe(auto& type) {
        type.Json("entries", &GenericTournamentCompetitorsDTO::entries)
            .Json("users", &GenericTournamentCompetitorsDTO::users);
    }
};

struct GenericTournamentBaseResponseDTO {
    std::optional<GenericTournamentPlayerEntryDTO> entry;
    std::optional<GenericTournamentCompetitorsDTO> competitors;

    static void Describe(auto& type) {
        type.Json("entry", &GenericTournamentBaseResponseDTO::entry)
            .Json("competitors", &GenericTournamentBaseResponseDTO::competitors);
    }
};

struct GenericTournamentStatusResult : GenericTournamentBaseResponseDTO {
    std::optional<GenericTournamentCompetitorsDTO> rawCompetitors;
    std::string featureId;
    int endAt = 0;

    static void Describe(auto& type) {
        type.template Extends<GenericTournamentBaseResponseDTO>()
            .Json("rawCompetitors", &GenericTournamentStatusResult::rawCompetitors)
            .Json("featureId", &GenericTournamentStatusResult::featureId)
            .Json("endAt", &GenericTournamentStatusResult::endAt);
    }
};

inline constexpr Endpoint<GenericTournamentGetPastUnclaimedParameters, GenericTournamentStatusResult>
    CreateGenericTournamentGetPastUnclaimedRequest{"/game/v1/generic-tournament/get-past-unclaimed"};
inline constexpr Endpoint<GenericTournamentJoinParameters, GenericTournamentStatusResult>
    CreateGenericTournamentJoinRequest{"/game/v1/generic-tournament/join"};
inline constexpr Endpoint<GenericTournamentIdParameters, GenericTournamentStatusResult>
    CreateGenericTournamentStatusRequest{"/game/v1/generic-tournament/status"};

struct GenericTournamentPresentResult : GenericTournamentBaseResponseDTO {
    PresentResultEnum presentResult = PresentResultEnum::Unknown;

    static void Describe(auto& type) {
        type.template Extends<GenericTournamentBaseResponseDTO>().Json("presentResult",
                                                                       &GenericTournamentPresentResult::presentResult);
    }
};

inline constexpr Endpoint<GenericTournamentIdParameters, GenericTournamentPresentResult>
    CreateGenericTournamentPresentRequest{"/game/v1/generic-tournament/present"};
