// The scores of players in each level.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"

struct LeaderboardsGetParameters {
    int leaderboard = 0;

    static void Describe(auto& type) { type.Json("leaderboard", &LeaderboardsGetParameters::leaderboard); }
};

struct LeaderboardScoreDTO {
    int score = 0;
    std::string userId;
    int leaderboard = 0;

    static void Describe(auto& type) {
        type.Json("score", &LeaderboardScoreDTO::score)
            .Json("userId", &LeaderboardScoreDTO::userId)
            .Json("leaderboard", &LeaderboardScoreDTO::leaderboard);
    }
};

// The keys are the numbers of the leaderboards, as text.
struct LeaderboardsGetResult {
    std::map<std::string, std::vector<LeaderboardScoreDTO>> scores;

    static void Describe(auto& type) { type.Json("scores", &LeaderboardsGetResult::scores); }
};

inline constexpr Endpoint<LeaderboardsGetParameters, LeaderboardsGetResult> CreateLeaderboardsGetRequest{
    "/game/v1/leaderboards/get", AuthenticationMode::User, RequestSubject::Player};

struct LeaderboardSubmitDTO {
    int score = 0, leaderboard = 0;

    static void Describe(auto& type) {
        type.Json("score", &LeaderboardSubmitDTO::score).Json("leaderboard", &LeaderboardSubmitDTO::leaderboard);
    }
};

struct LeaderboardSubmitParameters {
    LeaderboardSubmitDTO score;

    static void Describe(auto& type) { type.Json("score", &LeaderboardSubmitParameters::score); }
};

struct LeaderboardSubmitResult {
    std::optional<LeaderboardScoreDTO> score;

    static void Describe(auto& type) { type.Json("score", &LeaderboardSubmitResult::score); }
};

inline constexpr Endpoint<LeaderboardSubmitParameters, LeaderboardSubmitResult> CreateLeaderboardsSubmitRequest{
    "/game/v1/leaderboards/submit", AuthenticationMode::User, RequestSubject::Player};
