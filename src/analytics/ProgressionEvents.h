// Services outside of the game hear how far players get: of each level, of chosen ones by a name of their own, and of
// those that are reached on the first day.
#pragma once

#include <vector>

#include "base/Event.h"
#include "platform/ConfigProvider.h"

struct TrackedValues {
    std::vector<int> values, inFirst24Hours;  // as players count them
    static void Describe(auto& type) {
        type.Json("Values", &TrackedValues::values).Json("InFirst24Hours", &TrackedValues::inFirst24Hours);
    }
};
struct ExternalAnalyticsProgressionEventsConfig {
    bool enabled = false;
    TrackedValues trackedLevels, trackedChapters;
    static void Describe(auto& type) {
        using Config = ExternalAnalyticsProgressionEventsConfig;
        type.With(ConfigProvider{"ExternalAnalyticsProgressionEventsConfig"})
            .Json("Enabled", &Config::enabled)
            .Json("CompletedLevels", &Config::trackedLevels)
            .Json("CompletedChapters", &Config::trackedChapters);
    }
};

// What players complete on the main map for the first time.
class IClientProgressionEvents {
public:
    virtual ~IClientProgressionEvents() = default;
    Event<int> levelCompleted, chapterCompleted;
};

// For whoever sees it happen.
class IClientProgressionEventsLogger {
public:
    virtual ~IClientProgressionEventsLogger() = default;
    virtual void LogLevelCompleted(int levelNumber) = 0;
};

class ClientProgressionEvents final : public IClientProgressionEvents, public IClientProgressionEventsLogger {
public:
    void LogLevelCompleted(int levelNumber) override { levelCompleted.Raise(levelNumber); }
};
