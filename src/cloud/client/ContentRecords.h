// What the backend serves to each player in its own way: configuration, A/B tests, features, downloads.
#pragma once

#include <string>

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
