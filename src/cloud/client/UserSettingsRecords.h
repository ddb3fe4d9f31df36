#pragma once

#include <optional>
#include <string>

#include "runtime/JsonSerializer.h"

// The document in which the backend keeps a player's settings, each part by the names of its states.
struct UserSettingsDTO {
    std::optional<std::string> id;
    Json privateSettings, publicSettings;
    std::optional<std::string> userId;
    int version = 0;

    static void Describe(auto& type) {
        type.Json("_id", &UserSettingsDTO::id)
            .Json("userId", &UserSettingsDTO::userId)
            .Json("version", &UserSettingsDTO::version);
        type.Json("privateSettings", &UserSettingsDTO::privateSettings)
            .Json("publicSettings", &UserSettingsDTO::publicSettings);
    }
};
