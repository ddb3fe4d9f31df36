#pragma once

#include "platform/ConfigProvider.h"

// How many lives players have, and how fast they come back. All times are seconds.
struct LivesConfig {
    int LifeRegenerationTime = 0;
    int NotLoggedInMaxlives = 0, LoggedInMaxlives = 0;
    int InfiniteLivesDurationInSeconds = 0;  // of the unlimited lives that come with a pack of coins
    int InfiniteLivesPopupInterval = 0;      // at least, between two offers of them
    int LevelRequiredForInfiniteLivesPopup = 0;
    int MinSecondsBetweenShowSendLivesAtStart = 0;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"LivesConfig"})
            .Json("LifeRegenerationTime", &LivesConfig::LifeRegenerationTime)
            .Json("NotLoggedInMaxlives", &LivesConfig::NotLoggedInMaxlives);
        type.Json("LoggedInMaxlives", &LivesConfig::LoggedInMaxlives)
            .Json("InfiniteLivesDurationInSeconds", &LivesConfig::InfiniteLivesDurationInSeconds);
        type.Json("InfiniteLivesPopupInterval", &LivesConfig::InfiniteLivesPopupInterval)
            .Json("LevelRequiredForInfiniteLivesPopup", &LivesConfig::LevelRequiredForInfiniteLivesPopup);
        type.Json("MinSecondsBetweenShowSendLivesAtStart", &LivesConfig::MinSecondsBetweenShowSendLivesAtStart);
    }
};
