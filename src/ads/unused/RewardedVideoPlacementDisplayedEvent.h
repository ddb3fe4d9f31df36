#pragma once

#include "analytics/BasicEvent.h"

// A player sees that a video is offered to him.
struct RewardedVideoPlacementDisplayedEvent : BasicEvent {
    std::string location;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"RewardedVideoPlacementDisplayed"});
        type.Parameter("Location", &RewardedVideoPlacementDisplayedEvent::location);
    }
};
