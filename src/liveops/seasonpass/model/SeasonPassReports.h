// What analytics hears of the season.
#pragma once

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "liveops/seasonpass/model/SeasonPassPoints.h"
#include "liveops/seasonpass/model/SeasonPassRewards.h"

struct SeasonPassBasicEvent : BasicEvent {
    std::string featureInstanceId;
    bool purchasedSeasonPass = false;

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .Parameter("FeatureInstanceId", &SeasonPassBasicEvent::featureInstanceId)
            .Parameter("PurchasedSeasonPass", &SeasonPassBasicEvent::purchasedSeasonPass);
    }
};
struct SeasonPassReceivePointsEvent : SeasonPassBasicEvent {
    int points = 0, totalPoints = 0, level = 0;

    static void Describe(auto& type) {
        using Event = SeasonPassReceivePointsEvent;
        type.template Extends<SeasonPassBasicEvent>().With(AnalyticsEvent{"seasonPassReceivePoints"});
        type.Parameter("Points", &Event::points).Parameter("TotalPoints", &Event::totalPoints);
        type.Parameter("Level", &Event::level);
    }
};
struct SeasonPassClaimRewardEvent : SeasonPassBasicEvent {
    int stage = 0;  // its number
    std::string category;

    static void Describe(auto& type) {
        using Event = SeasonPassClaimRewardEvent;
        type.template Extends<SeasonPassBasicEvent>().With(AnalyticsEvent{"seasonPassClaimReward"});
        type.Parameter("Stage", &Event::stage).Parameter("Category", &Event::category);
    }
};

// Reports both for as long as the game runs.
void ReportSeasonPass(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<SeasonPassActivation> activation,
                      std::shared_ptr<SeasonPassProgression> progression, SeasonPassPlayLevelController& levels,
                      SeasonPassRewardsController& rewards);
