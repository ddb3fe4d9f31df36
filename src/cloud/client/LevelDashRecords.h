// A race through the levels of the map.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

// Like `PresentResultEnum`, with a value for a dash whose state nobody has asked for yet.
enum class RewardStatusEnum : int {
    Default = -100,
    Unknown = -2,
    NoValidEntry = -1,
    TournamentActive = 0,
    Presented = 1,
    PreviouslyPresented = 2
};

template <>
inline constexpr auto enumerationMembers<RewardStatusEnum> =
    std::array{EnumerationMember{-100, "Default"},    EnumerationMember{-2, "Unknown"},
               EnumerationMember{-1, "NoValidEntry"}, EnumerationMember{0, "TournamentActive"},
               EnumerationMember{1, "Presented"},     EnumerationMember{2, "PreviouslyPresented"}};

struct LevelDashStatusParameters {
    std::string featureId;

    static void Describe(auto& type) { type.Json("featureId", &LevelDashStatusParameters::featureId); }
};

struct LevelDashJoinParameters {
    std::string featureId;
    int level = 0;

    static void Describe(auto& type) {
        type.Json("featureId", &LevelDashJoinParameters::featureId).Json("level", &LevelDashJoinParameters::level);
    }
};

struct LevelDashSubmitParameters {
    std::string featureId;
    int levelId = 0;

    static void Describe(auto& type) {
        type.Json("featureId", &LevelDashSubmitParameters::featureId)
            .Json("levelId", &LevelDashSubmitParameters::levelId);
    }
};

struct LevelDashEntryDTO {
    std::string userId, deviceId;
    int maxLevel = 0;
    std::int64_t tournamentId = 0;

    static void Describe(auto& type) {
        type.Json("userId", &LevelDashEntryDTO::userId)
            .Json("deviceId", &LevelDashEntryDTO::deviceId)
            .Json("maxLevel", &LevelDashEntryDTO::maxLevel);
        type.Json("tournamentId", &LevelDashEntryDTO::tournamentId);
    }
};

struct LevelDashCompetitorsDTO {
    std::vector<LevelDashEntryDTO> entries;
    std::vector<CloudUserDTO> users;

    static void Describe(auto& type) {
        type.Json("entries", &LevelDashCompetitorsDTO::entries).Json("users", &LevelDashCompetitorsDTO::users);
    }
};

// The answer of all endpoints of the dash.
struct LevelDashResult {
    RewardStatusEnum rewardStatus = RewardStatusEnum::TournamentActive;
    std::optional<LevelDashEntryDTO> entry;
    std::string featureId;
    std::int64_t endAt = 0;
    std::optional<LevelDashCompetitorsDTO> competitors;

    static void Describe(auto& type) {
        type.Json("rewardStatus", &LevelDashResult::rewardStatus)
            .Json("entry", &LevelDashResult::entry)
            .Json("featureId", &LevelDashResult::featureId);
        type.Json("endAt", &LevelDashResult::endAt).Json("competitors", &LevelDashResult::competitors);
    }
};

inline constexpr Endpoint<LevelDashJoinParameters, LevelDashResult> CreateLevelDashJoinRequest{
    "/game/v1/level-dash/join"};
inline constexpr Endpoint<LevelDashStatusParameters, LevelDashResult> CreateLevelDashRewardStatusRequest{
    "/game/v1/level-dash/reward-status"};
inline constexpr Endpoint<LevelDashStatusParameters, LevelDashResult> CreateLevelDashStatusRequest{
    "/game/v1/level-dash/status"};
inline constexpr Endpoint<LevelDashSubmitParameters, LevelDashResult> CreateLevelDashSubmitScoreRequest{
    "/game/v1/level-dash/submit-score"};
