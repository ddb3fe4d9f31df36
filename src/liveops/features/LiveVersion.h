// Tells players who come back to the map that there is a newer game.
#pragma once

#include "base/DateTime.h"
#include "platform/ConfigProvider.h"

struct LiveVersionConfig {
    int VersionNumber = 0;  // of the newest game that is out
    DateTime ExpectedUtcDate;
    bool NotifyAll = false;                                // else only those who have nearly played through
    int MaxLevelsFromEndLevelNotificationRequirement = 0;  // how many levels before the end they are told

    static void Describe(auto& type) {
        type.With(ConfigProvider{"LiveVersionConfig"})
            .Json("VersionNumber", &LiveVersionConfig::VersionNumber)
            .Json("ExpectedUtcDate", &LiveVersionConfig::ExpectedUtcDate);
        type.Json("NotifyAll", &LiveVersionConfig::NotifyAll)
            .Json("MaxLevelsFromEndLevelNotificationRequirement",
                  &LiveVersionConfig::MaxLevelsFromEndLevelNotificationRequirement);
    }
};

class ILiveVersionManager {
public:
    virtual ~ILiveVersionManager() = default;
    virtual bool DoesVersionNeedUpdating() const = 0;
    virtual bool IsAllowedToNotify() const = 0;
    virtual std::optional<DateTime> GetExpectedUtcUpdateDate() const = 0;
    virtual bool HasStorePage() const = 0;  // where the newer one can be had
    virtual void OpenStorePage() = 0;
};
