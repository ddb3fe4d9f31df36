// What the backend serves to each player in its own way: configuration, A/B tests, features, downloads.
#pragma once

#include <optional>
#include <string>
#include <vector>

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
