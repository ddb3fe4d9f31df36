// Not used by the game: the chat of a team, and how its members help each other with boosters, lives and levels.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "cloud/client/UserRecords.h"
#include "runtime/JsonSerializer.h"

struct ReceivedItemsDTO {
    std::string sender, sendDate;

    static void Describe(auto& type) {
        type.Json("sender", &ReceivedItemsDTO::sender).Json("sendDate", &ReceivedItemsDTO::sendDate);
    }
};

struct DonorDTO {
    std::optional<ProfileDTO> sender;
    std::string sendDate, type;

    static void Describe(auto& type) {
        type.Json("sender", &DonorDTO::sender).Json("sendDate", &DonorDTO::sendDate).Json("type", &DonorDTO::type);
    }
};

struct InventoryItemDTO {
    std::string id;
    double amount = 0;
    std::vector<DonorDTO> receivedItems;

    static void Describe(auto& type) {
        type.Json("_id", &InventoryItemDTO::id)
            .Json("amount", &InventoryItemDTO::amount)
            .Json("receivedItems", &InventoryItemDTO::receivedItems);
    }
};

struct CreatedItemRequestDTO {
    std::string id;

    static void Describe(auto& type) { type.Json("_id", &CreatedItemRequestDTO::id); }
};

struct RequestTierBoosterDTO {
    int helps = 0, reward = 0;

    static void Describe(auto& type) {
        type.Json("helps", &RequestTierBoosterDTO::helps).Json("reward", &RequestTierBoosterDTO::reward);
    }
};

struct BoostersRequestDTO {
    std::string id;
    std::optional<ProfileDTO> profile;
    int amount = 0;
    std::vector<ReceivedItemsDTO> receivedItems;
    std::string createdAt;

    static void Describe(auto& type) {
        type.Json("_id", &BoostersRequestDTO::id)
            .Json("profile", &BoostersRequestDTO::profile)
            .Json("amount", &BoostersRequestDTO::amount);
        type.Json("receivedItems", &BoostersRequestDTO::receivedItems)
            .Json("createdAt", &BoostersRequestDTO::createdAt);
    }
};

struct TierBoostersRequestDTO {
    std::string id;
    std::optional<ProfileDTO> profile;
    int amount = 0;
    std::vector<ReceivedItemsDTO> receivedItems;
    std::string createdAt, type;
    std::vector<RequestTierBoosterDTO> tiers;

    static void Describe(auto& type) {
        type.Json("_id", &TierBoostersRequestDTO::id)
            .Json("profile", &TierBoostersRequestDTO::profile)
            .Json("amount", &TierBoostersRequestDTO::amount);
        type.Json("receivedItems", &TierBoostersRequestDTO::receivedItems)
            .Json("createdAt", &TierBoostersRequestDTO::createdAt)
            .Json("type", &TierBoostersRequestDTO::type);
        type.Json("tiers", &TierBoostersRequestDTO::tiers);
    }
};

struct LivesRequestDTO {
    std::string id;
    std::optional<ProfileDTO> profile;
    int amount = 0;
    std::vector<ReceivedItemsDTO> receivedLives;
    std::string createdAt;

    static void Describe(auto& type) {
        type.Json("_id", &LivesRequestDTO::id)
            .Json("profile", &LivesRequestDTO::profile)
            .Json("amount", &LivesRequestDTO::amount);
        type.Json("receivedLives", &LivesRequestDTO::receivedLives).Json("createdAt", &LivesRequestDTO::createdAt);
    }
};

struct LevelHelpAttemptDTO {
    std::optional<ProfileDTO> profile;
    std::string attemptedAt;
    bool passedLevel = false;

    static void Describe(auto& type) {
        type.Json("profile", &LevelHelpAttemptDTO::profile)
            .Json("attemptedAt", &LevelHelpAttemptDTO::attemptedAt)
            .Json("passedLevel", &LevelHelpAttemptDTO::passedLevel);
    }
};

struct LevelHelpRequestDTO {
    std::string id;
    int attempts = 0;
    std::string levelDatabaseId;
    int levelId = 0;
    std::string team;
    bool claimed = false;
    std::optional<ProfileDTO> profile;
    std::vector<LevelHelpAttemptDTO> helpers;
    std::string createdAt, updatedAt;

    static void Describe(auto& type) {
        type.Json("_id", &LevelHelpRequestDTO::id)
            .Json("attempts", &LevelHelpRequestDTO::attempts)
            .Json("levelDatabaseId", &LevelHelpRequestDTO::levelDatabaseId);
        type.Json("levelId", &LevelHelpRequestDTO::levelId)
            .Json("team", &LevelHelpRequestDTO::team)
            .Json("claimed", &LevelHelpRequestDTO::claimed);
        type.Json("profile", &LevelHelpRequestDTO::profile)
            .Json("helpers", &LevelHelpRequestDTO::helpers)
            .Json("createdAt", &LevelHelpRequestDTO::createdAt);
        type.Json("updatedAt", &LevelHelpRequestDTO::updatedAt);
    }
};

struct ChatMessageDTO {
    std::string id, text;
    Json meta;
    std::optional<ProfileDTO> sender;
    std::string team, type, createdAt;

    static void Describe(auto& type) {
        type.Json("_id", &ChatMessageDTO::id).Json("text", &ChatMessageDTO::text).Json("meta", &ChatMessageDTO::meta);
        type.Json("sender", &ChatMessageDTO::sender)
            .Json("team", &ChatMessageDTO::team)
            .Json("type", &ChatMessageDTO::type);
        type.Json("createdAt", &ChatMessageDTO::createdAt);
    }
};

struct GetTeamChatParameters {
    std::optional<std::string> lastReceivedMessageId, lastReceivedMessageTimestamp;
    std::optional<int> limit;

    static void Describe(auto& type) {
        type.Json("lastReceivedMessageId", &GetTeamChatParameters::lastReceivedMessageId)
            .Json("lastReceivedMessageTimestamp", &GetTeamChatParameters::lastReceivedMessageTimestamp)
            .Json("limit", &GetTeamChatParameters::limit);
    }
};

struct GetTeamChatResult {
    std::vector<ChatMessageDTO> messages;
    std::vector<LivesRequestDTO> lifeRequests;
    std::vector<BoostersRequestDTO> helpRequests;
    std::vector<TierBoostersRequestDTO> tierHelpRequests;
    std::vector<LevelHelpRequestDTO> levelHelpRequests;
    bool fullRefresh = false;
    int onlineMembersCount = 0;

    static void Describe(auto& type) {
        type.Json("messages", &GetTeamChatResult::messages)
            .Json("lifeRequests", &GetTeamChatResult::lifeRequests)
            .Json("helpRequests", &GetTeamChatResult::helpRequests);
        type.Json("tierHelpRequests", &GetTeamChatResult::tierHelpRequests)
            .Json("levelHelpRequests", &GetTeamChatResult::levelHelpRequests)
            .Json("fullRefresh", &GetTeamChatResult::fullRefresh);
        type.Json("onlineMembersCount", &GetTeamChatResult::onlineMembersCount);
    }
};

inline constexpr Endpoint<GetTeamChatParameters, GetTeamChatResult> CreateGetTeamChatRequest{"/team/v1/chat/get"};

struct SendTeamChatMessageParameters {
    std::string text;

    static void Describe(auto& type) { type.Json("text", &SendTeamChatMessageParameters::text); }
};

inline constexpr Endpoint<SendTeamChatMessageParameters, NullResult> CreateSendTeamChatMessageRequest{
    "/team/v1/chat/send"};

struct RequestBoostersInTeamParameters {
    int amount = 0;

    static void Describe(auto& type) { type.Json("amount", &RequestBoostersInTeamParameters::amount); }
};

struct RequestBoostersInTeamResult {
    std::optional<CreatedItemRequestDTO> inventoryItemRequest;

    static void Describe(auto& type) {
        type.Json("inventoryItemRequest", &RequestBoostersInTeamResult::inventoryItemRequest);
    }
};

inline constexpr Endpoint<RequestBoostersInTeamParameters, RequestBoostersInTeamResult>
    CreateRequestBoostersInTeamRequest{"/team/v1/helps/request"};

struct SendBoosterInTeamParameters {
    std::string inventoryItemRequestId;

    static void Describe(auto& type) {
        type.Json("inventoryItemRequestId", &SendBoosterInTeamParameters::inventoryItemRequestId);
    }
};

inline constexpr Endpoint<SendBoosterInTeamParameters, NullResult> CreateSendBoosterInTeamRequest{
    "/team/v1/helps/send"};

struct ClaimBoostersInTeamParameters {
    std::string inventoryItemRequestId;

    static void Describe(auto& type) {
        type.Json("inventoryItemRequestId", &ClaimBoostersInTeamParameters::inventoryItemRequestId);
    }
};

struct ClaimBoostersInTeamResult {
    std::string id;
    std::optional<double> amount;
    std::optional<InventoryItemDTO> inventoryItemRequest;

    static void Describe(auto& type) {
        type.Json("_id", &ClaimBoostersInTeamResult::id)
            .Json("amount", &ClaimBoostersInTeamResult::amount)
            .Json("inventoryItemRequest", &ClaimBoostersInTeamResult::inventoryItemRequest);
    }
};

inline constexpr Endpoint<ClaimBoostersInTeamParameters, ClaimBoostersInTeamResult> CreateClaimBoostersInTeamRequest{
    "/team/v1/helps/claim"};

struct RequestTierBoostersInTeamParameters {
    std::vector<RequestTierBoosterDTO> tiers;
    std::string type;

    static void Describe(auto& type) {
        type.Json("tiers", &RequestTierBoostersInTeamParameters::tiers)
            .Json("type", &RequestTierBoostersInTeamParameters::type);
    }
};

inline constexpr Endpoint<RequestTierBoostersInTeamParameters, RequestBoostersInTeamResult>
    CreateRequestTierBoostersInTeamRequest{"/team/v2/helps/request"};

struct SendTierBoosterInTeamParameters {
    std::string inventoryItemRequestId, type;

    static void Describe(auto& type) {
        type.Json("inventoryItemRequestId", &SendTierBoosterInTeamParameters::inventoryItemRequestId)
            .Json("type", &SendTierBoosterInTeamParameters::type);
    }
};

inline constexpr Endpoint<SendTierBoosterInTeamParameters, RequestBoostersInTeamResult>
    CreateSendTierBoosterInTeamRequest{"/team/v2/helps/send"};

struct InventoryTierItemDTO {
    std::string id, type;
    std::vector<RequestTierBoosterDTO> tiers;
    int receivedHelps = 0;

    static void Describe(auto& type) {
        type.Json("_id", &InventoryTierItemDTO::id)
            .Json("type", &InventoryTierItemDTO::type)
            .Json("tiers", &InventoryTierItemDTO::tiers);
        type.Json("receivedHelps", &InventoryTierItemDTO::receivedHelps);
    }
};

struct ClaimTierBoostersInTeamResult {
    std::optional<InventoryTierItemDTO> inventoryItemRequest;

    static void Describe(auto& type) {
        type.Json("inventoryItemRequest", &ClaimTierBoostersInTeamResult::inventoryItemRequest);
    }
};

inline constexpr Endpoint<ClaimBoostersInTeamParameters, ClaimTierBoostersInTeamResult>
    CreateClaimTierBoostersInTeamRequest{"/team/v2/helps/claim"};

struct RequestLivesInTeamParameters {
    int amount = 0;

    static void Describe(auto& type) { type.Json("amount", &RequestLivesInTeamParameters::amount); }
};

struct RequestLivesInTeamResult {
    std::optional<CreatedItemRequestDTO> livesRequest;

    static void Describe(auto& type) { type.Json("livesRequest", &RequestLivesInTeamResult::livesRequest); }
};

inline constexpr Endpoint<RequestLivesInTeamParameters, RequestLivesInTeamResult> CreateRequestLivesInTeamRequest{
    "/team/v1/lives/request"};

struct SendLifeInTeamParameters {
    std::string lifeRequestId;

    static void Describe(auto& type) { type.Json("lifeRequestId", &SendLifeInTeamParameters::lifeRequestId); }
};

inline constexpr Endpoint<SendLifeInTeamParameters, NullResult> CreateSendLifeInTeamRequest{"/team/v1/lives/send"};

struct CreateLevelHelpRequestParameters {
    std::string levelDatabaseId;
    int levelId = 0, attempts = 0;

    static void Describe(auto& type) {
        type.Json("levelDatabaseId", &CreateLevelHelpRequestParameters::levelDatabaseId)
            .Json("levelId", &CreateLevelHelpRequestParameters::levelId)
            .Json("attempts", &CreateLevelHelpRequestParameters::attempts);
    }
};

struct CreateLevelHelpRequestResult {
    std::optional<LevelHelpRequestDTO> levelHelpRequest;

    static void Describe(auto& type) { type.Json("levelHelpRequest", &CreateLevelHelpRequestResult::levelHelpRequest); }
};

inline constexpr Endpoint<CreateLevelHelpRequestParameters, CreateLevelHelpRequestResult>
    CreateCreateLevelHelpRequestRequest{"/team/v1/level-help/request"};

struct GetLevelHelpRequestByProfileResult {
    std::optional<LevelHelpRequestDTO> levelHelpRequest;

    static void Describe(auto& type) {
        type.Json("levelHelpRequest", &GetLevelHelpRequestByProfileResult::levelHelpRequest);
    }
};

inline constexpr Endpoint<NullParameters, GetLevelHelpRequestByProfileResult> CreateGetLevelHelpRequestByProfileRequest{
    "/team/v1/level-help/get-by-profile"};

struct UpdateLevelHelpRequestParameters {
    std::string levelHelpRequestId;
    bool passedLevel = false;

    static void Describe(auto& type) {
        type.Json("levelHelpRequestId", &UpdateLevelHelpRequestParameters::levelHelpRequestId)
            .Json("passedLevel", &UpdateLevelHelpRequestParameters::passedLevel);
    }
};

struct UpdateLevelHelpRequestResult {
    std::optional<LevelHelpRequestDTO> levelHelpRequest;

    static void Describe(auto& type) { type.Json("levelHelpRequest", &UpdateLevelHelpRequestResult::levelHelpRequest); }
};

inline constexpr Endpoint<UpdateLevelHelpRequestParameters, UpdateLevelHelpRequestResult>
    CreateUpdateLevelHelpRequestAttemptRequest{"/team/v1/level-help/attempt-update"};

struct ClaimLevelHelpParameters {
    std::string levelHelpRequestId;

    static void Describe(auto& type) { type.Json("levelHelpRequestId", &ClaimLevelHelpParameters::levelHelpRequestId); }
};

struct ClaimLevelHelpResult {
    static void Describe(auto&) {}
};

inline constexpr Endpoint<ClaimLevelHelpParameters, ClaimLevelHelpResult> CreateClaimLevelHelpRewardRequest{
    "/team/v1/level-help/claim"};
