#pragma once

#include "analytics/BasicEvent.h"
#include "levels/LevelDatabase.h"

// The player wants to play a level, and has tapped its dot or a button.
struct MapPlayClickedEvent final : BasicEvent {
    MapPlayClickedEvent() = default;
    MapPlayClickedEvent(const LevelProxy& level, std::string buttonClicked)
        : levelNumber(level.HumanNumber()),
          levelDatabaseName(level.RootDatabase()->GetMapAndLevelsIdentifier().Text()),
          buttonClicked(std::move(buttonClicked)) {}

    int levelNumber = 0;
    std::string levelDatabaseName, buttonClicked;

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"mapPlayClicked"})
            .Parameter("LevelNumber", &MapPlayClickedEvent::levelNumber)
            .Parameter("LevelDatabaseName", &MapPlayClickedEvent::levelDatabaseName)
            .Parameter("buttonClicked", &MapPlayClickedEvent::buttonClicked);
    }
};
