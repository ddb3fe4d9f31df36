// What analytics hears of a streak.
#pragma once

#include <string>

#include "analytics/BasicEvent.h"

struct HotStreakBasicEvent : BasicEvent {
    std::string featureInstanceId;
    int levelMapNumber = 0;
    int tierReached = 0;  // counted from 1; 0 below the first

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .Parameter("FeatureInstanceID", &HotStreakBasicEvent::featureInstanceId)
            .Parameter("LevelMapNumber", &HotStreakBasicEvent::levelMapNumber)
            .Parameter("TierReached", &HotStreakBasicEvent::tierReached);
    }
};

struct HotStreakTierReachedEvent : HotStreakBasicEvent {  // each win
    static void Describe(auto& type) {
        type.template Extends<HotStreakBasicEvent>().With(AnalyticsEvent{"hotStreakTierReached"});
    }
};

struct HotStreakLostEvent : HotStreakBasicEvent {
    int streakLength = 0;
    static void Describe(auto& type) {
        type.template Extends<HotStreakBasicEvent>().With(AnalyticsEvent{"hotStreakLost"});
        type.Parameter("StreakLength", &HotStreakLostEvent::streakLength);
    }
};
