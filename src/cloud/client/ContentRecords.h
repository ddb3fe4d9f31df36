// What the backend serves to each player in its own way: configuration, A/B tests, features, downloads.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"

struct ConfigurationGetParameters {
    int version = 0;  // of the configuration that is here
    Json targetingParameters;

    static void Describe(auto& type) {
        type.Json("version", &ConfigurationGetParameters::version)
            .Json("targetingParameters", &ConfigurationGetParameters::targetingParameters);
    }
};

struct ConfigurationGetResult {
    Json configuration;  // the whole document; nothing when ours is the latest
    static void Describe(auto& type) { type.Json("configuration", &ConfigurationGetResult::configuration); }
};

inline constexpr Endpoint<ConfigurationGetParameters, ConfigurationGetResult> CreateConfigurationGetRequest{
    .path = "/game/v3/configuration/get", .subject = RequestSubject::Anybody};

struct AbTestsGetParameters {
    std::vector<std::string> running, supportedHashes;
    Json targetingParameters;

    static void Describe(auto& type) {
        type.Json("running", &AbTestsGetParameters::running)
            .Json("supportedHashes", &AbTestsGetParameters::supportedHashes)
            .Json("targetingParameters", &AbTestsGetParameters::targetingParameters);
    }
};

struct AbTestGroupDTO {
    std::string id;
    bool control = false;
    Json config;
    std::string name;

    static void Describe(auto& type) {
        type.Json("_id", &AbTestGroupDTO::id).Json("control", &AbTestGroupDTO::control);
        type.Json("config", &AbTestGroupDTO::config).Json("name", &AbTestGroupDTO::name);
    }
};

struct AbTestDTO {
    std::string id, publishId;
    int definitionVersion = 0;
    std::string definitionHash, definitionName;
    std::optional<AbTestGroupDTO> group;

    static void Describe(auto& type) {
        type.Json("_id", &AbTestDTO::id)
            .Json("publishId", &AbTestDTO::publishId)
            .Json("definitionVersion", &AbTestDTO::definitionVersion);
        type.Json("definitionHash", &AbTestDTO::definitionHash)
            .Json("definitionName", &AbTestDTO::definitionName)
            .Json("group", &AbTestDTO::group);
    }
};

struct AbTestsGetResult {
    std::optional<std::vector<AbTestDTO>> tests;  // an empty list ends all tests, none doesn't
    static void Describe(auto& type) { type.Json("tests", &AbTestsGetResult::tests); }
};

inline constexpr Endpoint<AbTestsGetParameters, AbTestsGetResult> CreateAbTestsGetRequest{
    .path = "/game/v1/ab-tests/get", .subject = RequestSubject::Anybody};

struct FeaturesGetParameters {
    std::map<std::string, int> acceptedVersions;  // of the metadata, by the types of features that can run here
    Json targetingParameters;
    std::vector<std::string> running;  // the ids of those that are active

    static void Describe(auto& type) {
        type.Json("acceptedVersions", &FeaturesGetParameters::acceptedVersions)
            .Json("targetingParameters", &FeaturesGetParameters::targetingParameters)
            .Json("running", &FeaturesGetParameters::running);
    }
};

// Something that runs by a schedule, such as a tournament or an offer.
struct FeatureDTO {
    std::string id, type, name;
    std::int64_t startAt = 0, endAt = 0;
    int maxDuration = 0, minDuration = 0;
    Json meta;
    int metaVersion = 0;

    static void Describe(auto& type) {
        type.Json("id", &FeatureDTO::id).Json("type", &FeatureDTO::type).Json("name", &FeatureDTO::name);
        type.Json("startAt", &FeatureDTO::startAt)
            .Json("endAt", &FeatureDTO::endAt)
            .Json("maxDuration", &FeatureDTO::maxDuration);
        type.Json("minDuration", &FeatureDTO::minDuration)
            .Json("meta", &FeatureDTO::meta)
            .Json("metaVersion", &FeatureDTO::metaVersion);
    }
};

struct FeaturesGetResult {
    std::optional<std::vector<FeatureDTO>> upcoming, available, unavailable, unsupported;

    static void Describe(auto& type) {
        type.Json("upcoming", &FeaturesGetResult::upcoming)
            .Json("available", &FeaturesGetResult::available)
            .Json("unavailable", &FeaturesGetResult::unavailable);
        type.Json("unsupported", &FeaturesGetResult::unsupported);
    }
};

inline constexpr Endpoint<FeaturesGetParameters, FeaturesGetResult> CreateFeaturesGetRequest{
    .path = "/game/v1/features/get", .subject = RequestSubject::Anybody};

struct AssetBundlesGetParameters {
    int version = 0;
    Json targetingParameters;

    static void Describe(auto& type) {
        type.Json("version", &AssetBundlesGetParameters::version)
            .Json("targetingParameters", &AssetBundlesGetParameters::targetingParameters);
    }
};

struct AssetBundleDTO {
    std::string url, filename, updatedAt, externalId;

    static void Describe(auto& type) {
        type.Json("URL", &AssetBundleDTO::url)
            .Json("Filename", &AssetBundleDTO::filename)
            .Json("UpdatedAt", &AssetBundleDTO::updatedAt);
        type.Json("ExternalId", &AssetBundleDTO::externalId);
    }
};

// With the return code 1 it holds nothing: the list that is here is the latest.
struct AssetBundlesGetResult {
    int version = 0;
    std::optional<std::map<std::string, AssetBundleDTO>> assetBundles;  // an empty list takes all away, none doesn't

    static void Describe(auto& type) {
        type.Json("version", &AssetBundlesGetResult::version)
            .Json("assetBundles", &AssetBundlesGetResult::assetBundles);
    }
};

inline constexpr Endpoint<AssetBundlesGetParameters, AssetBundlesGetResult> CreateAssetBundlesGetRequest{
    .path = "/game/v1/asset-bundles/get", .subject = RequestSubject::Anybody};

struct EngagementRewardGetParameters {
    std::string rewardId;

    static void Describe(auto& type) { type.Json("rewardId", &EngagementRewardGetParameters::rewardId); }
};

struct EngagementRewardPrizeDTO {
    int amount = 0;
    std::string name;
    std::string gameEnum;  // the item, of the type `name`

    static void Describe(auto& type) {
        type.Json("amount", &EngagementRewardPrizeDTO::amount)
            .Json("name", &EngagementRewardPrizeDTO::name)
            .Json("gameEnum", &EngagementRewardPrizeDTO::gameEnum);
    }
};

struct EngagementRewardDTO {
    std::string campaignId, rewardId, network;
    std::vector<EngagementRewardPrizeDTO> prizes;
    std::string claimedByDeviceId, claimedAt;

    static void Describe(auto& type) {
        type.Json("campaignId", &EngagementRewardDTO::campaignId)
            .Json("rewardId", &EngagementRewardDTO::rewardId)
            .Json("network", &EngagementRewardDTO::network);
        type.Json("prizes", &EngagementRewardDTO::prizes)
            .Json("claimedByDeviceId", &EngagementRewardDTO::claimedByDeviceId)
            .Json("claimedAt", &EngagementRewardDTO::claimedAt);
    }
};

struct EngagementRewardGetResult {
    std::optional<EngagementRewardDTO> reward;

    static void Describe(auto& type) { type.Json("reward", &EngagementRewardGetResult::reward); }
};

inline constexpr Endpoint<EngagementRewardGetParameters, EngagementRewardGetResult> CreateEngagementRewardGetRequest{
    "/game/v1/engagement-reward/get"};

struct EngagementRewardClaimParameters {
    std::string rewardId;

    static void Describe(auto& type) { type.Json("rewardId", &EngagementRewardClaimParameters::rewardId); }
};

struct EngagementRewardClaimResult {
    bool claimed = false;

    static void Describe(auto& type) { type.Json("claimed", &EngagementRewardClaimResult::claimed); }
};

inline constexpr Endpoint<EngagementRewardClaimParameters, EngagementRewardClaimResult>
    CreateEngagementRewardClaimRequest{"/game/v1/engagement-reward/claim"};
