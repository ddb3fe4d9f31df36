#pragma once

#include <memory>
#include <optional>
#include <string>

#include "analytics/AnalyticsEvent.h"

// The base of the game's own events: the state of the player, which decorators fill in.
struct BasicEvent {
    std::optional<std::string> allActiveFeatureTypes, allActiveFeatureInstances;  // joined by commas
    std::optional<int> userLives;
    std::optional<std::string> levelSessionId;  // of the level that is being played
    std::optional<int> userProgression;         // the farthest unlocked main level
    std::optional<double> userProgressionWithGates;
    std::optional<int> configVersion;
    std::optional<std::string> flowLocation;  // the flows on the stack: "MainMapFlow/LevelFlow"
    std::optional<std::string> context;       // the part of the game: "main", "daily"

    static void Describe(auto& type) {
        type.Parameter("AllActiveFeatureTypes", &BasicEvent::allActiveFeatureTypes)
            .Parameter("AllActiveFeatureInstances", &BasicEvent::allActiveFeatureInstances);
        type.Parameter("UserLives", &BasicEvent::userLives, requiredParameter)
            .Parameter("LevelSessionId", &BasicEvent::levelSessionId);
        type.Parameter("UserProgression", &BasicEvent::userProgression)
            .Parameter("UserProgressionWithGates", &BasicEvent::userProgressionWithGates);
        type.Parameter("ConfigVersion", &BasicEvent::configVersion, requiredParameter)
            .Parameter("FlowLocation", &BasicEvent::flowLocation);
        type.Parameter("Context", &BasicEvent::context);
    }
};

// Names the part of the game that the player is in.
class IAnalyticsContextProvider {
public:
    virtual ~IAnalyticsContextProvider() = default;
    virtual std::string CreateContextString() const = 0;
};
