// Not used by the game: a challenge with levels and chests among players who have signed in.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

struct SocialChallengeVersionParameters {
    int challengeVersion = 0;

    static void Describe(auto& type) {
        type.Json("challengeVersion", &SocialChallengeVersionParameters::challengeVersion);
    }
};

struct SocialChallengeStatusParameters {
    int challengeVersion = 0;
    bool isPlaying = false;
    std::optional<std::string> expirationDate;

    static void Describe(auto& type) {
        type.Json("challengeVersion", &SocialChallengeStatusParameters::challengeVersion)
            .Json("isPlaying", &SocialChallengeStatusParameters::isPlaying)
            .Json("expirationDate", &SocialChallengeStatusParameters::expirationDate);
    }
};

struct SocialChallengeSubmitChestParameters {
    int challengeVersion = 0, chestRank = 0;

    static void Describe(auto& type) {
        type.Json("challengeVersion", &SocialChallengeSubmitChestParameters::challengeVersion)
            .Json("chestRank", &SocialChallengeSubmitChestParameters::chestRank);
    }
};

struct SocialChallengeSubmitLevelParameters {
    int challengeVersion = 0, levelId = 0;

    static void Describe(auto& type) {
        type.Json("challengeVersion", &SocialChallengeSubmitLevelParameters::challengeVersion)
            .Json("levelId", &SocialChallengeSubmitLevelParameters::levelId);
    }
};

struct SocialChallengeUserEntryDTO {
    int challengeId = 0, challengeEntryId = 0, highestLevelCompleted = 0, highestChestOpened = 0;

    static void Describe(auto& type) {
        type.Json("challengeId", &SocialChallengeUserEntryDTO::challengeId)
            .Json("challengeEntryId", &SocialChallengeUserEntryDTO::challengeEntryId)
            .Json("highestLevelCompleted", &SocialChallengeUserEntryDTO::highestLevelCompleted);
        type.Json("highestChestOpened", &SocialChallengeUserEntryDTO::highestChestOpened);
    }
};

struct SocialChallengePlayerDTO {
    std::string userId;
    int highestLevelCompleted = 0;

    static void Describe(auto& type) {
        type.Json("userId", &SocialChallengePlayerDTO::userId)
            .Json("highestLevelCompleted", &SocialChallengePlayerDTO::highestLevelCompleted);
    }
};

struct SocialChallengeGetResult {
    std::vector<CloudUserDTO> users;
    std::vector<SocialChallengePlayerDTO> entries;

    static void Describe(auto& type) {
        type.Json("users", &SocialChallengeGetResult::users).Json("entries", &SocialChallengeGetResult::entries);
    }
};

inline constexpr Endpoint<SocialChallengeVersionParameters, SocialChallengeGetResult> CreateSocialChallengeGetRequest{
    "/game/v1/social-challenge/get", AuthenticationMode::User};

struct SocialChallengeReseatResult {
    std::optional<SocialChallengeUserEntryDTO> userEntry;

    static void Describe(auto& type) { type.Json("userEntry", &SocialChallengeReseatResult::userEntry); }
};

inline constexpr Endpoint<SocialChallengeVersionParameters, SocialChallengeReseatResult>
    CreateSocialChallengeReseatRequest{"/game/v1/social-challenge/reseat", AuthenticationMode::User};

struct SocialChallengeStatusResult {
    int secondsLeft = 0;
    std::optional<SocialChallengeUserEntryDTO> userEntry;

    static void Describe(auto& type) {
        type.Json("secondsLeft", &SocialChallengeStatusResult::secondsLeft)
            .Json("userEntry", &SocialChallengeStatusResult::userEntry);
    }
};

inline constexpr Endpoint<SocialChallengeStatusParameters, SocialChallengeStatusResult>
    CreateSocialChallengeStatusRequest{"/game/v1/social-challenge/status", AuthenticationMode::User};

struct SocialChallengeSubmitResult {
    bool submitted = false;

    static void Describe(auto& type) { type.Json("submitted", &SocialChallengeSubmitResult::submitted); }
};

inline constexpr Endpoint<SocialChallengeSubmitChestParameters, SocialChallengeSubmitResult>
    CreateSocialChallengeSubmitChestRequest{"/game/v1/social-challenge/submitChest", AuthenticationMode::User};
inline constexpr Endpoint<SocialChallengeSubmitLevelParameters, SocialChallengeSubmitResult>
    CreateSocialChallengeSubmitLevelRequest{"/game/v1/social-challenge/submitLevel", AuthenticationMode::User};
