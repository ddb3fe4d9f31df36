#pragma once

#include <memory>
#include <optional>
#include <string>

#include "cloud/client/CloudRequest.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/IUserSettingsStatus.h"
#include "cloud/sync/UserSettingsProvider.h"
#include "platform/SystemInfo.h"
#include "runtime/Stored.h"

// Remembers that the backend has refused this version of the game. Then nothing is synchronized until the game was
// updated, or the player signs out.
class SettingsCompatibility final : public IUserSettingsStatus {
public:
    SettingsCompatibility(std::shared_ptr<IUserSettingsProvider> views, std::shared_ptr<ISystemInfo> systemInfo)
        : views(std::move(views)), systemInfo(std::move(systemInfo)) {}

    bool IsCompatible() const { return !stored->minCompatibleVersion; }
    void UpdateState(const CloudResponse<UserSettingsResult>& response);
    // Forgets the refusal when the game was updated since.
    void CheckVersion();
    void Clear();

    CompatibilityStatus GetCompatibilityStatus() const override {
        return {IsCompatible(), stored->minCompatibleVersion.value_or("")};
    }

private:
    struct CompatibilityData {
        std::optional<std::string> minCompatibleVersion;
        static void Describe(auto& type) {
            type.Json("minCompatibleVersion", &CompatibilityData::minCompatibleVersion);
        }
    };

    std::shared_ptr<IUserSettingsProvider> views;
    std::shared_ptr<ISystemInfo> systemInfo;
    Stored<CompatibilityData> stored{"UserSettings", "CompatibilityStore"};
};
