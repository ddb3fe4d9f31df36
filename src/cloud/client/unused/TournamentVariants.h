// Not used by the game: tournaments for stars, those among profiles, and other versions of their endpoints.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "cloud/client/TournamentRecords.h"
#include "runtime/JsonSerializer.h"

struct GenericTournamentProfilePlayerEntryDTO : GenericTournamentBaseEntryDTO {
    std::string id, profile;
    // Kept as raw JSON, so the record does not fix the kind of the score. Code that wants a number
    // has to check what it holds before converting it.
    Json score;

    static void Describe(auto& type) {
        type.template Extends<GenericTournamentBaseEntryDTO>()
            .Json("_id", &GenericTournamentProfilePlayerEntryDTO::id)
            .Json("profile", &GenericTournamentProfilePlayerEntryDTO::profile)
            .Json("score", &GenericTournamentProfilePlayerEntryDTO::score);
    }
};

// The newest form of the tournament names profiles in place of users and devices.
struct GenericTournamentProfileEntryDTO {
    std::string id, profile;
    Json score;

    static void Describe(auto& type) {
        type.Json("_id", &GenericTournamentProfileEntryDTO::id)
            .Json("profile", &GenericTournamentProfileEntryDTO::profile)
            .Json("score", &GenericTournamentProfileEntryDTO::score);
    }
};

// An entry has its profile as text, while the ProfileDTO records stand in a list of their own.
// Nothing here promises that both lists have the same length or order, so match them by content
// and not by index, and allow for an entry that finds no partner.
struct GenericTournamentProfileCompetitorsDTO {
    std::vector<GenericTournamentProfileEntryDTO> entries;
    std::vector<ProfileDTO> profiles;

    static void Describe(auto& type) {
        type.Json("entries", &GenericTournamentProfileCompetitorsDTO::entries)
            .Json("profiles", &GenericTournamentProfileCompetitorsDTO::profiles);
    }
};

// The part common to the status and present answers. Both members may lack a value, so test them
// before use.
struct GenericTournamentProfileBaseResponseDTO {
    std::optional<GenericTournamentProfilePlayerEntryDTO> entry;
    std::optional<GenericTournamentProfileCompetitorsDTO> competitors;

    static void Describe(auto& type) {
        type.Json("entry", &GenericTournamentProfileBaseResponseDTO::entry)
            .Json("competitors", &GenericTournamentProfileBaseResponseDTO::competitors);
    }
};

struct GenericTournamentProfileStatusResult : GenericTournamentProfileBaseResponseDTO {
    // Has the same type as the inherited competitors but a key of its own. The two are filled
    // independently, and code that reads one must not count on the other being there.
    std::optional<GenericTournamentProfileCompetitorsDTO> rawCompetitors;
    std::string featureId;
    int endAt = 0;

    static void Describe(auto& type) {
        // Extends brings in "entry" and "competitors" from the base. Without it this Describe
        // would cover its own three keys alone, and the inherited members would stay empty.
        type.template Extends<GenericTournamentProfileBaseResponseDTO>()
            .Json("rawCompetitors", &GenericTournamentProfileStatusResult::rawCompetitors)
            .Json("featureId", &GenericTournamentProfileStatusResult::featureId)
            .Json("endAt", &GenericTournamentProfileStatusResult::endAt);
    }
};

// Looking for a past tournament, joining one and asking for its status share one result type, so
// the same code can handle the three answers. Their parameters differ, which keeps the bodies from
// being mixed up.
inline constexpr Endpoint<GenericTournamentGetPastUnclaimedParameters, GenericTournamentProfileStatusResult>
    CreateGenericTournamentProfileGetPastUnclaimedRequest{"/game/v3/generic-tournament/get-past-unclaimed"};
inline constexpr Endpoint<GenericTournamentJoinParameters, GenericTournamentProfileStatusResult>
    CreateGenericTournamentProfileJoinRequest{"/game/v3/generic-tournament/join"};
inline constexpr Endpoint<GenericTournamentIdParameters, GenericTournamentProfileStatusResult>
    CreateGenericTournamentProfileStatusRequest{"/game/v3/generic-tournament/status"};

struct GenericTournamentProfilePresentResult : GenericTournamentProfileBaseResponseDTO {
    // Starts as TournamentActive, so a record that has not been filled yet reads as a tournament
    // still running and not as one with a result to show.
    PresentResultEnum presentResult = PresentResultEnum::TournamentActive;

    static void Describe(auto& type) {
        type.template Extends<GenericTournamentProfileBaseResponseDTO>().Json(
            "presentResult", &GenericTournamentProfilePresentResult::presentResult);
    }
};

inline constexpr Endpoint<GenericTournamentIdParameters, GenericTournamentProfilePresentResult>
    CreateGenericTournamentProfilePresentRequest{"/game/v3/generic-tournament/present"};

// Sent for both the status and the present endpoint of the star tournament, so a field added here
// appears in both bodies.
struct StarTournamentStatusParameters {
    std::string featureId;

    static void Describe(auto& type) { type.Json("featureId", &StarTournamentStatusParameters::featureId); }
};

struct StarTournamentJoinParameters {
    std::string featureId;
    int level = 0;

    static void Describe(auto& type) {
        type.Json("featureId", &StarTournamentJoinParameters::featureId)
            .Json("level", &StarTournamentJoinParameters::level);
    }
};

// Carries both the stars and the level they belong to. Both numbers start at 0, which cannot be
// told from a real 0, so set them before sending.
struct StarTournamentSubmitParameters {
    std::string featureId;
    int stars = 0, levelId = 0;

    static void Describe(auto& type) {
        type.Json("featureId", &StarTournamentSubmitParameters::featureId)
            .Json("stars", &StarTournamentSubmitParameters::stars)
            .Json("levelId", &StarTournamentSubmitParameters::levelId);
    }
};

// The versions in the paths differ within the star tournament: submitting and joining use v2,
// status and present use v1. Do not align them for looks, since another version is another
// endpoint.
inline constexpr Endpoint<StarTournamentSubmitParameters, NullResult> CreateStarTournamentSubmitScoreRequest{
    "/game/v2/star-tournament/submit-score"};

struct StarTournamentEntryDTO {
    // Competitors are known by user and device here, where the profile form above has a single
    // profile.
    std::string userId, deviceId;
    int stars = 0, maxLevel = 0;

    static void Describe(auto& type) {
        type.Json("userId", &StarTournamentEntryDTO::userId)
            .Json("deviceId", &StarTournamentEntryDTO::deviceId)
            .Json("stars", &StarTournamentEntryDTO::stars);
        type.Json("maxLevel", &StarTournamentEntryDTO::maxLevel);
    }
};

// The player's own entry is that of a competitor plus the id of the tournament, so code that takes
// a StarTournamentEntryDTO by reference works for both.
struct StarTournamentPlayerEntryDTO : StarTournamentEntryDTO {
    std::int64_t tournamentId = 0;

    static void Describe(auto& type) {
        type.template Extends<StarTournamentEntryDTO>().Json("tournamentId",
                                                             &StarTournamentPlayerEntryDTO::tournamentId);
    }
};

struct StarTournamentCompetitorsDTO {
    std::vector<StarTournamentEntryDTO> entries;
    std::vector<BasicCloudUserDTO> users;

    static void Describe(auto& type) {
        type.Json("entries", &StarTournamentCompetitorsDTO::entries)
            .Json("users", &StarTournamentCompetitorsDTO::users);
    }
};

struct StarTournamentStatusResult {
    std::optional<StarTournamentPlayerEntryDTO> entry;
    std::optional<StarTournamentCompetitorsDTO> competitors;
    std::string featureId;
    // 64 bits wide, so values above 2147483647 fit. Keep that width when copying it into other
    // variables.
    std::int64_t endAt = 0;

    static void Describe(auto& type) {
        type.Json("entry", &StarTournamentStatusResult::entry)
            .Json("competitors", &StarTournamentStatusResult::competitors)
            .Json("featureId", &StarTournamentStatusResult::featureId);
        type.Json("endAt", &StarTournamentStatusResult::endAt);
    }
};

inline constexpr Endpoint<StarTournamentStatusParameters, StarTournamentStatusResult> CreateStarTournamentStatusRequest{
    "/game/v1/star-tournament/status"};
inline constexpr Endpoint<StarTournamentJoinParameters, StarTournamentStatusResult> CreateStarTournamentJoinRequest{
    "/game/v2/star-tournament/join"};

// Has no entry of the player, unlike GenericTournamentProfilePresentResult. Code that needs the
// tournamentId has to take it from a StarTournamentStatusResult.
struct StarTournamentPresentResult {
    PresentResultEnum presentResult = PresentResultEnum::TournamentActive;
    std::optional<StarTournamentCompetitorsDTO> competitors;

    static void Describe(auto& type) {
        type.Json("presentResult", &StarTournamentPresentResult::presentResult)
            .Json("competitors", &StarTournamentPresentResult::competitors);
    }
};

inline constexpr Endpoint<StarTournamentStatusParameters, StarTournamentPresentResult>
    CreateStarTournamentPresentRequest{"/game/v1/star-tournament/present"};
// Takes the same parameters as the v3 present endpoint above but answers with
// GenericTournamentPresentResult, so path and result type have to be changed together.
inline constexpr Endpoint<GenericTournamentIdParameters, GenericTournamentPresentResult>
    CreateGenericTournamentPresentV2Request{"/game/v2/generic-tournament/present"};
inline constexpr Endpoint<GenericTournamentSubmitParameters, NullResult> CreateGenericTournamentProfileSubmitRequest{
    "/game/v3/generic-tournament/submit"};
